#pragma once

#include <string>

/// A script track can stand for art in another animation file. Its script text is "link" or "link:FOLDER", its free
/// text "PATH?scene=NAME" or "PATH?multi=NAME".
namespace FileLinkUtil {

/// Reads the script text of a link.
class CMetaParser {
public:
    /// False when the text is not that of a link.
    bool parse(const char* text);

    std::string folder; ///< When not empty, replaces the folder of the linked path.
};

/// Reads the free text of a link.
class CUrlParser {
public:
    bool parse(const char* text);

    std::string path;
    std::string name;
    bool isMultiScene = false;
};

/// A path cut into folder (without a closing separator) and file name.
class CPathParser {
public:
    /// False for a path without a file name.
    bool init(const char* path);
    /// Resolves `linked` against the folder of `base`. False when it would climb above the root of `base`.
    static bool combine(const CPathParser& base, const CPathParser& linked, std::string& out, char separator);

    std::string folder;
    std::string fileName;
};

} // namespace FileLinkUtil
