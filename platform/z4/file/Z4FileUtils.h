#pragma once

#include "z4/text/TextView.h"

#include <optional>
#include <string>

/// Finds and reads the game's files. A relative path is looked for among the patched files first, then in the added
/// search paths, then among the packaged files. May be used on any thread.
namespace Z4FileUtils {

/// The full path of a file; empty when there is none. `patchedFirst` false leaves the patched files out.
std::string FindFileBySearchPath(Utf8View path, bool patchedFirst = true);
bool IsFileExist(Utf8View path);
/// The whole file (a zero byte follows its last one, as in any string); nothing when it is missing or unreadable.
std::optional<std::string> GetFileData(Utf8View path);
/// What follows the last separator of a path.
std::string ExtractFileName(Utf8View path);

/// A further folder to search; the one added last is searched first.
void AddSearchPath(Utf8View folder);
void RemoveSearchPath(Utf8View folder);
/// Asks that files which were just unpacked be found. They always are: no look-up is remembered.
inline void ClearSearchPath() {}

/// Settles the folder of patched files, inside the writable folder: each server has its own.
void updateCDNDataPath(Utf8View server);
/// The folder of patched files, with its trailing separator; it also holds their "VersionInfo.ini". It comes with
/// the first patch.
std::string GetCDNDataPath();
/// The folder whose files win over all others; empty for none.
void SetDownloadedCachePath(Utf8View folder);
bool HasDownloadedCachePath();

/// Which of a phone's storages is written to. A desktop has one writable folder, whatever the type.
inline void SetWritablePathType(int /*type*/) {}

/// Whether GetFileData reports a missing file in a message box. Off at first: loaders report in their own words.
void SetIsPopupNotify(bool notify);
bool GetIsPopupNotify();

} // namespace Z4FileUtils
