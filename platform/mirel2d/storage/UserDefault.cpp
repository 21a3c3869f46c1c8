/*
 * Keeps settings as text in a map that is read from one file when the instance is made. The typed
 * getters and setters go through `getString` and `setString`, so the map holds strings alone. A
 * setter only marks the store as changed; `flush` then writes the whole map, and leaves the file
 * alone when nothing is marked.
 */
#include "mirel2d/storage/UserDefault.h"

#include "mirel2d/base/Paths.h"

#include <charconv>
#include <cmath>
#include <utility>

namespace mirel2d {
namespace {

UserDefault* s_instance = nullptr;

// The whole text has to be one finite number: "12" gives 12, but "12px" stops before the end and
// gives `otherwise`, as do "inf" and an integer out of range.
template <class Number>
Number parsed(const std::string& text, Number otherwise) {
    Number value{};
    const char* end = text.data() + text.size();
    const auto result = std::from_chars(text.data(), end, value);
    return result.ec == std::errc() && result.ptr == end && std::isfinite(value) ? value : otherwise;
}

} // namespace

UserDefault::UserDefault()
    : m_path(Paths::writableFolder() + "preferences.ini"), m_values(KeyValueFile::read(m_path)) {}

UserDefault* UserDefault::getInstance() {
    if (!s_instance)
        s_instance = new UserDefault();
    return s_instance;
}

void UserDefault::destroyInstance() {
    if (s_instance)
        s_instance->flush();
    delete std::exchange(s_instance, nullptr);
}

bool UserDefault::getBool(std::string_view key, bool otherwise) const {
    const std::string text = getString(key);
    // Text that is neither word, as for an absent key, gives `otherwise`.
    return text == "true" || (otherwise && text != "false");
}

int UserDefault::getInteger(std::string_view key, int otherwise) const {
    return parsed(getString(key), otherwise);
}

float UserDefault::getFloat(std::string_view key, float otherwise) const {
    return parsed(getString(key), otherwise);
}

std::string UserDefault::getString(std::string_view key, std::string_view otherwise) const {
    const auto entry = m_values.find(key);
    return entry != m_values.end() ? entry->second : std::string(otherwise);
}

void UserDefault::setBool(std::string_view key, bool value) {
    setString(key, value ? "true" : "false");
}

void UserDefault::setInteger(std::string_view key, int value) {
    setString(key, std::to_string(value));
}

void UserDefault::setFloat(std::string_view key, float value) {
    char text[32];
    // `to_chars` adds no terminating zero, so its end pointer sets the length. The text reads back
    // as the same float.
    setString(key, {text, std::to_chars(text, text + sizeof text, value).ptr});
}

void UserDefault::setString(std::string_view key, std::string_view value) {
    m_values[std::string(key)] = value;
    m_isChanged = true;
}

bool UserDefault::flush() {
    if (m_isChanged)
        m_isChanged = !KeyValueFile::write(m_path, m_values);
    return !m_isChanged;
}

} // namespace mirel2d
