#pragma once

#include <atomic>
#include <string>

/// Kills a process at one of its changes to the files of a folder: in the middle of a write, or just before or just
/// after a file is renamed or removed. It stands in for the C library's functions, so it also sees what streams,
/// SQLite and other threads do.
struct DiskTrap {
    static constexpr int kNever = -1;

    /// For the calling process, from now on. The trap must last as long.
    void watch(const std::string& folder);

    /// How many of those moments have passed, and at which the process dies.
    std::atomic<int> moments = 0;
    std::atomic<int> fatalMoment = kNever;
};
