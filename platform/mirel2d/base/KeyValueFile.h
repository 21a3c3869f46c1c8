#pragma once

#include <map>
#include <string>

/// Text files of "name = value" lines and '#' comments. A backslash escapes what a line cannot hold.
namespace mirel2d::KeyValueFile {

using Entries = std::map<std::string, std::string, std::less<>>;

/// A missing file has no entries. Lines that are no entry are passed over, with one log line for the file.
Entries read(const std::string& path);

/// Replaces the file in one step, so that a crash or a power cut leaves the old or the new one. Only its owner can
/// read it. One that cannot be read now stays, whatever it holds. A failure is logged.
bool write(const std::string& path, const Entries& entries);

} // namespace mirel2d::KeyValueFile
