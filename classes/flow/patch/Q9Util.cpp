#include "flow/patch/Q9Util.h"

#include "cJSONObject.h"
#include "z4/text/Base64.h"

#include <cjson/cJSON.h>
#include <mbedtls/md.h>

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <sstream>

namespace Q9Util {
namespace {

constexpr const char* kPathSeparators = "/\\";

const mbedtls_md_info_t* md5() {
    return mbedtls_md_info_from_type(MBEDTLS_MD_MD5);
}

std::string digestText(const stMD5CheckSum& digest) {
    return base64encode({reinterpret_cast<const char*>(digest.data()), digest.size()});
}

std::string inDirectory(const std::string& directory, const std::string& name) {
    return directory.ends_with('/') ? directory + name : directory + "/" + name;
}

/// The texts of an optional array; false when an element is none.
bool readTexts(const cJSONObject& object, const char* key, std::vector<std::string>& texts) {
    cJSONObject array;
    object.getParamObject(key, array);
    cJSONObject element;
    while (array.getNextElement(element)) {
        const char* text = cJSON_GetStringValue(element.getItem());
        if (!text)
            return false;
        texts.emplace_back(text);
    }
    return true;
}

} // namespace

std::string _getFilePath(std::string_view path) {
    return std::string(path.substr(0, path.find_last_of(kPathSeparators)));
}

std::string _getFileName(std::string_view path) {
    return std::string(path.substr(path.find_last_of(kPathSeparators) + 1));
}

bool _wildcard_match(std::string_view pattern, std::string_view name) {
    if (pattern.empty() || name.empty())
        return pattern.empty() && name.empty();
    if (pattern.front() != '*')
        return (pattern.front() == '?' || pattern.front() == name.front()) &&
               _wildcard_match(pattern.substr(1), name.substr(1));
    for (; !name.empty(); name.remove_prefix(1)) {
        if (_wildcard_match(pattern.substr(1), name))
            return true;
    }
    return false;
}

bool makeMD5CheckSum(std::string_view bytes, stMD5CheckSum& digest) {
    return !bytes.empty() &&
           mbedtls_md(md5(), reinterpret_cast<const std::uint8_t*>(bytes.data()), bytes.size(), digest.data()) == 0;
}

bool convertBase64(std::string_view bytes, std::string& text) {
    text = base64encode(bytes);
    return !text.empty();
}

bool makeBase64CheckSum(std::string_view bytes, std::string& checksum) {
    stMD5CheckSum digest;
    if (!makeMD5CheckSum(bytes, digest))
        return false;
    checksum = digestText(digest);
    return true;
}

void CCheckSumDiff::update(const std::string& name, eSTATUS status) {
    if (status == eSTATUS::Equal)
        m_statuses.erase(name);
    else
        m_statuses[name] = status;
}

int CCheckSumDiff::getCount(eSTATUS status) const {
    return static_cast<int>(std::ranges::count_if(m_statuses, [=](auto& entry) { return entry.second == status; }));
}

std::string CCheckSumDiff::getJSONData() const {
    cJSONObject root;
    root.set(cJSON_CreateObject(), true);
    cJSON* modified = cJSON_AddArrayToObject(root.getItem(), "ModFiles");
    cJSON* added = cJSON_AddArrayToObject(root.getItem(), "NewFiles");
    cJSON_AddArrayToObject(root.getItem(), "Missing");
    for (const auto& [name, status] : m_statuses) {
        if (status != eSTATUS::OnOneSide)
            cJSON_AddItemToArray(status == eSTATUS::New ? added : modified, cJSON_CreateString(name.c_str()));
    }
    return root.toString();
}

cJSON* CCheckSumDiff::_AddNewJSONObject(cJSON* object, const char* key) {
    cJSON* member = cJSON_GetObjectItemCaseSensitive(object, key);
    return member ? member : cJSON_AddObjectToObject(object, key);
}

bool CCheckSumCreator::fail(Error error) {
    m_error = error;
    return false;
}

bool CCheckSumCreator::loadfile(const std::string& descriptionPath) {
    std::ostringstream description;
    if (!(description << std::ifstream(descriptionPath, std::ios::binary).rdbuf()))
        return fail(Error::NoDescriptionFile);
    const bool hasDirectory = descriptionPath.find_first_of(kPathSeparators) != std::string::npos;
    return load(description.str(), hasDirectory ? _getFilePath(descriptionPath) + "/" : ".");
}

bool CCheckSumCreator::load(std::string_view description, const std::string& directory) {
    clear();
    cJSONObject root;
    if (!root.parse(description))
        return fail(description.empty() ? Error::NoDescription : Error::DescriptionNotJson);
    std::vector<std::string> patterns;
    if (!readTexts(root, "patterns", patterns))
        return fail(Error::PatternNotText);

    std::vector<std::string> names;
    const auto add = [&](const std::string& name) { return addCheckSum(inDirectory(directory, name), name); };
    return (patterns.empty() || addCheckSumDir(directory, patterns)) && readTexts(root, "filenames", names) &&
           std::ranges::all_of(names, add);
}

bool CCheckSumCreator::addCheckSumDir(const std::string& directory, const std::vector<std::string>& patterns) {
    if (directory.empty())
        return fail(Error::NoDirectory);
    std::error_code error;
    for (std::filesystem::directory_iterator entry(directory, error), end; entry != end; entry.increment(error)) {
        const std::string name = entry->path().filename();
        const auto matches = [&](const std::string& pattern) { return _wildcard_match(pattern, name); };
        if (std::ranges::any_of(patterns, matches) && !addCheckSum(entry->path()))
            return false;
    }
    return !error;
}

bool CCheckSumCreator::addCheckSum(const std::string& path, const std::string& name) {
    if (path.empty())
        return fail(Error::NoFilePath);
    stMD5CheckSum digest;
    if (mbedtls_md_file(md5(), path.c_str(), digest.data()) != 0)
        return fail(Error::FileUnreadable);
    m_checksums[name.empty() ? _getFileName(path) : name] = digestText(digest);
    return true;
}

std::string CCheckSumCreator::getJSONData() const {
    cJSONObject root;
    root.set(cJSON_CreateObject(), true);
    for (const auto& [name, checksum] : m_checksums)
        cJSON_AddStringToObject(root.getItem(), name.c_str(), checksum.c_str());
    return root.toString();
}

std::string CCheckSumCreator::getTotalMD5Str() const {
    std::string total;
    makeBase64CheckSum(getJSONData(), total);
    return total;
}

bool CCheckSumCreator::compareCheckSumJSONData(std::string_view other, CCheckSumDiff& diff) const {
    using enum CCheckSumDiff::eSTATUS;
    diff.clear();
    for (const auto& entry : m_checksums)
        diff.update(entry.first, OnOneSide);
    cJSONObject root;
    if (!root.parse(other) || !cJSON_IsObject(root.getItem()))
        return false;
    for (const cJSON* member = root.getItem()->child; member; member = member->next) {
        const auto own = m_checksums.find(member->string);
        if (own == m_checksums.end())
            diff.update(member->string, OnOneSide);
        else
            diff.update(own->first,
                        cJSON_IsString(member) && own->second == member->valuestring ? Equal : Modified);
    }
    return true;
}

int makeFileCheckSumTotalMD5Str(const std::string& descriptionPath, std::string& total) {
    CCheckSumCreator manifest;
    total = manifest.loadfile(descriptionPath) ? manifest.getTotalMD5Str() : "";
    return total.empty() ? std::max(static_cast<int>(manifest.getError()), 1) : 0;
}

} // namespace Q9Util
