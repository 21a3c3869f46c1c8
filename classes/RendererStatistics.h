#pragma once

/// The device's memory that is neither free nor a cache, in megabytes; -1 when the file cannot be opened.
int usedMemoryMB(const char* memoryInfoFile = "/proc/meminfo");

/// Defines the entry points through which the Java side reads the memory in use and the counts of nodes, draw calls
/// and vertices. The counts are 0, and cannot be cleared, while there is no application object.
void defineRendererStatistics();
