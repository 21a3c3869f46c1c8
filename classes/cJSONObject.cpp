#include "cJSONObject.h"

#include <cJSON.h>

#include <algorithm>
#include <cstdlib>
#include <limits>
#include <memory>
#include <string_view>

// The library reads every number into a double, which cannot hold all whole numbers of 64 bits. So a long one keeps
// its digits in the item's `valuestring`, which a number has no other use for and which is freed with the item.

namespace {

constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
constexpr std::size_t kDigitsOfDouble = std::numeric_limits<double>::digits10;

/// Takes the next number out of the rest of a well-formed document.
std::string_view takeNumber(std::string_view& rest) {
    std::size_t start = 0;
    for (bool inString = false; start < rest.size(); ++start) {
        const char c = rest[start];
        if (c == '"')
            inString = !inString;
        else if (inString && c == '\\')
            ++start;
        else if (!inString && (c == '-' || (c >= '0' && c <= '9')))
            break;
    }
    rest.remove_prefix(std::min(start, rest.size()));
    const std::string_view number = rest.substr(0, rest.find_first_not_of("0123456789+-.eE"));
    rest.remove_prefix(number.size());
    return number;
}

/// In the order of the document.
template <class Visit>
void forEachNumber(cJSON* item, const Visit& visit) {
    if (cJSON_IsNumber(item))
        visit(*item);
    for (cJSON* child = item ? item->child : nullptr; child; child = child->next)
        forEachNumber(child, visit);
}

void keepLongNumbers(cJSON* root, std::string_view text) {
    forEachNumber(root, [&](cJSON& item) {
        const std::string_view digits = takeNumber(text);
        if (digits.size() <= kDigitsOfDouble || digits.find_first_not_of("0123456789", 1) != digits.npos)
            return;
        item.valuestring = static_cast<char*>(cJSON_malloc(digits.size() + 1));
        *std::ranges::copy(digits, item.valuestring).out = '\0';
    });
}

std::int64_t wholeValue(const cJSON& number) {
    if (number.valuestring)
        return std::strtoll(number.valuestring, nullptr, 10);
    constexpr double kLimit = 0x1p63;
    return number.valuedouble >= kLimit ? INT64_MAX
                                        : static_cast<std::int64_t>(std::max(number.valuedouble, -kLimit));
}

} // namespace

void cJSONObject::set(cJSON* item, bool owned) {
    if (m_owned && m_item != item)
        cJSON_Delete(m_item);
    m_item = item;
    m_owned = owned;
}

bool cJSONObject::parse(Utf8View text) {
    if (text.empty())
        return false;
    if (text.starts_with(kByteOrderMark))
        text.remove_prefix(kByteOrderMark.size());
    cJSON* root = cJSON_Parse(std::string(text).c_str());
    keepLongNumbers(root, text);
    set(root, true);
    return isValid();
}

std::string cJSONObject::placeOfMistake(Utf8View text) {
    const std::string document(text);
    const char* place = document.c_str();
    cJSON_Delete(cJSON_ParseWithOpts(document.c_str(), &place, false));
    const std::string_view before(document.c_str(), place);
    const auto line = std::ranges::count(before, '\n') + 1;
    const auto column = before.size() - (before.rfind('\n') + 1) + 1;
    return "line " + std::to_string(line) + ", column " + std::to_string(column);
}

cJSON* cJSONObject::getObjectItem(Key key) const {
    if (key.name)
        return cJSON_IsObject(m_item) ? cJSON_GetObjectItem(m_item, key.name) : nullptr;
    return cJSON_IsArray(m_item) ? cJSON_GetArrayItem(m_item, key.index) : nullptr;
}

int cJSONObject::getArraySize() const {
    return cJSON_IsArray(m_item) ? cJSON_GetArraySize(m_item) : -1;
}

bool cJSONObject::getNextElement(cJSONObject& element) const {
    cJSON* first = cJSON_IsArray(m_item) ? m_item->child : nullptr;
    element.set(element.isValid() ? element.m_item->next : first, false);
    return element.isValid();
}

bool cJSONObject::getParamObject(Key key, cJSONObject& out) const {
    cJSON* item = getObjectItem(key);
    if (!item)
        return false;
    if (&out == this && m_owned) // stepping into its own document, which is about to be freed
        out.set(cJSON_DetachItemViaPointer(m_item, item), true);
    else
        out.set(item, false);
    return true;
}

bool cJSONObject::getParamString(Key key, std::string& out) const {
    const char* text = cJSON_GetStringValue(getObjectItem(key));
    if (text)
        out = text;
    return text != nullptr;
}

bool cJSONObject::getParamInt(Key key, int& out) const {
    const cJSON* item = getObjectItem(key);
    if (!cJSON_IsNumber(item))
        return false;
    out = item->valueint;
    return true;
}

bool cJSONObject::getParamInt64(Key key, std::int64_t& out) const {
    const cJSON* item = getObjectItem(key);
    if (!cJSON_IsNumber(item))
        return false;
    out = wholeValue(*item);
    return true;
}

std::string cJSONObject::toString() const {
    const std::unique_ptr<cJSON, decltype(&cJSON_Delete)> copy(cJSON_Duplicate(m_item, true), cJSON_Delete);
    forEachNumber(copy.get(), [](cJSON& number) {
        if (number.valuestring)
            number.type = (number.type & ~cJSON_Number) | cJSON_Raw;
    });
    const std::unique_ptr<char, decltype(&cJSON_free)> text(cJSON_PrintUnformatted(copy.get()), cJSON_free);
    return text ? text.get() : "";
}
