#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

struct cJSON;

/// Checks a set of data files against a list of checksums, for tools that make or examine a patch. MD5 tells a
/// damaged file from a sound one; it is no protection against a forged one.
namespace Q9Util {

using stMD5CheckSum = std::array<std::uint8_t, 16>;

/// What stands before and after the last slash or backslash; each is the whole text when there is none.
std::string _getFilePath(std::string_view path);
std::string _getFileName(std::string_view path);
/// '?' stands for any character, and '*' for any run that something follows: a star at the end matches nothing.
bool _wildcard_match(std::string_view pattern, std::string_view name);

// These three are false for an empty input.
bool makeMD5CheckSum(std::string_view bytes, stMD5CheckSum& digest);
bool convertBase64(std::string_view bytes, std::string& text);
bool makeBase64CheckSum(std::string_view bytes, std::string& checksum);

/// The names in which two manifests differ.
class CCheckSumDiff {
public:
    enum class eSTATUS { OnOneSide = 1, Modified, Equal, New };

    /// `Equal` takes the name off the list.
    void update(const std::string& name, eSTATUS status);
    int getCount(eSTATUS status) const;
    int getCountChanged() const { return getCount(eSTATUS::OnOneSide) + getCount(eSTATUS::Modified); }
    std::size_t size() const { return m_statuses.size(); }
    bool empty() const { return m_statuses.empty(); }
    void clear() { m_statuses.clear(); }

    /// {"ModFiles": [...], "NewFiles": [...], "Missing": []}
    std::string getJSONData() const;
    /// The member of that name, which is made as an empty object when it is missing. Null for a null argument.
    static cJSON* _AddNewJSONObject(cJSON* object, const char* key);

private:
    std::map<std::string, eSTATUS> m_statuses;
};

/// A manifest: for each file's name, the Base64 text of its MD5 digest.
class CCheckSumCreator {
public:
    enum class Error {
        None = 0,
        NoDescriptionFile = 101,
        NoDescription = 201,
        DescriptionNotJson = 202,
        PatternNotText = 203,
        NoFilePath = 301,
        FileUnreadable = 303,
        NoDirectory = 401,
    };

    /// Makes the manifest anew from {"patterns": [...], "filenames": [...]}, which names files of the directory.
    bool load(std::string_view description, const std::string& directory);
    /// The same from a file, for the directory that it lies in.
    bool loadfile(const std::string& descriptionPath);
    bool addCheckSumDir(const std::string& directory, const std::vector<std::string>& patterns);
    /// Without a name, under that of the file.
    bool addCheckSum(const std::string& path, const std::string& name = {});
    void clear() { *this = {}; }
    /// Of the last failure.
    Error getError() const { return m_error; }

    /// {"NAME": "CHECKSUM", ...}
    std::string getJSONData() const;
    /// One checksum for all of it.
    std::string getTotalMD5Str() const;
    /// Against another manifest's `getJSONData`; false when that is no JSON.
    bool compareCheckSumJSONData(std::string_view other, CCheckSumDiff& diff) const;

private:
    bool fail(Error error);

    std::map<std::string, std::string> m_checksums;
    Error m_error = Error::None;
};

/// The total checksum of what a description file names. 0, or the error's number (1 when it has none).
int makeFileCheckSumTotalMD5Str(const std::string& descriptionPath, std::string& total);
inline bool getFileCheckSumTotalMD5Str(const std::string& descriptionPath, std::string& total) {
    return makeFileCheckSumTotalMD5Str(descriptionPath, total) == 0;
}

} // namespace Q9Util
