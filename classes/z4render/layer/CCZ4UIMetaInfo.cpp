/*
 * Turns the JSON settings of a UI into two track policies and a table of properties, and answers
 * questions about them. load parses the text and hands each section to the part that stores it;
 * several loads add up until clear. matchPolicy and getProperty then read only what was stored, so
 * the JSON tree is freed when load ends. Track names must match exactly, while property names go
 * through propertyKey both when stored and when asked for.
 */
#include "z4render/layer/CCZ4UIMetaInfo.h"

#include "STRINGUTIL.h"
#include "z4/text/Z4StringUtil.h"

#include <cJSON.h>

#include <memory>

namespace {

std::string propertyKey(Utf8View name) {
    std::string key(name);
    STRINGUTIL::make_lower(key);
    return key;
}

// A string comes without its quotes. Everything else is printed as JSON, so the array [1, 2] gives
// "1, 2", and strings inside an array keep their quotes. The printed buffer belongs to cJSON and
// is released with cJSON_free.
std::string propertyText(const cJSON* value) {
    if (cJSON_IsString(value))
        return value->valuestring;
    const std::unique_ptr<char, decltype(&cJSON_free)> printed(cJSON_Print(value), cJSON_free);
    std::string text(Utf8View(printed.get()));
    if (cJSON_IsArray(value))
        STRINGUTIL::trim(text, "[]");
    return text;
}

} // namespace

void CCZ4UIMetaInfo::CPolicyInfo::Add(const cJSON* policy) {
    const cJSON* trackNames = cJSON_GetObjectItem(policy, "tracknames");
    // "all" counts only as a plain string; inside an array it is a name like any other. Once set,
    // the flag outlasts further calls of Add.
    if (z4stricmp(cJSON_GetStringValue(trackNames), "all") == 0)
        m_all = true;
    _addDataWithJSON(m_trackNames, trackNames);
    _addDataWithJSON(m_excluded, cJSON_GetObjectItem(policy, "exclude"));
}

// The exclusions win over both "all" and a listed name.
bool CCZ4UIMetaInfo::CPolicyInfo::isMatch(Utf8View name) const {
    return (m_all || _isMatch(m_trackNames, name)) && !_isMatch(m_excluded, name);
}

void CCZ4UIMetaInfo::CPolicyInfo::_addDataWithJSON(Names& names, const cJSON* array) {
    if (!cJSON_IsArray(array))
        return;
    for (const cJSON* element = array->child; element; element = element->next) {
        if (cJSON_IsString(element))
            names.emplace(element->valuestring);
    }
}

bool CCZ4UIMetaInfo::CPolicyInfo::_isMatch(const Names& names, Utf8View name) {
    return name.isGiven() && names.contains(std::string_view(name));
}

bool CCZ4UIMetaInfo::load(Utf8View json) {
    const std::unique_ptr<cJSON, decltype(&cJSON_Delete)> root(cJSON_ParseWithLength(json.data(), json.size()),
                                                               cJSON_Delete);
    if (!cJSON_IsObject(root.get()))
        return false;
    m_timeline.Add(cJSON_GetObjectItem(root.get(), "timeline"));
    m_loopScene.Add(cJSON_GetObjectItem(root.get(), "loopscene"));
    _addPropertyWithJSON(cJSON_GetObjectItem(root.get(), "property"));
    return true;
}

bool CCZ4UIMetaInfo::matchPolicy(ePolicy policy, Utf8View name) const {
    switch (policy) {
    case ePolicy::Timeline:
        return m_timeline.isMatch(name);
    case ePolicy::LoopScene:
        return m_loopScene.isMatch(name);
    }
    return false;
}

bool CCZ4UIMetaInfo::getProperty(Utf8View name, std::string& value, bool remove) {
    const auto found = m_properties.find(propertyKey(name));
    if (found == m_properties.end())
        return false;
    // Copied before the erase, which destroys the entry.
    value = found->second;
    if (remove)
        m_properties.erase(found);
    return true;
}

void CCZ4UIMetaInfo::_addPropertyWithJSON(const cJSON* object) {
    // A name that is already there, in whatever letter case, gets the new value.
    for (const cJSON* member = object ? object->child : nullptr; member; member = member->next)
        m_properties[propertyKey(member->string)] = propertyText(member);
}
