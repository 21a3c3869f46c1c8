/*
 * Unpacks one harness request. The constructor stores the fields as they came, then tries to read
 * the parameter as JSON to get the searched value and the area. The command name decides which
 * member holds that value.
 */
#include "testagent/YrbMessage.h"

#include <rapidjson/document.h>

namespace {

constexpr std::pair<std::string_view, const char*> kSearchedMembers[] = {{"GetGameObjectListByName", "name"},
                                                                         {"GetGameObjectListByText", "text"},
                                                                         {"GetGameObjectListBySprite", "sprite"}};

// For GetGameObjectListByText, {"text": "OK"} gives OK. A missing member, one that is not a
// string, or a command outside the table gives empty text.
std::string searchedValue(std::string_view command, const rapidjson::Value& object) {
    for (const auto& [search, member] : kSearchedMembers) {
        if (search == command && object.HasMember(member) && object[member].IsString())
            return {object[member].GetString(), object[member].GetStringLength()};
    }
    return {};
}

// One entry that is not a number discards the whole area, so [0, 0, "x", 1] gives an empty one.
std::vector<float> searchedArea(const rapidjson::Value& object) {
    std::vector<float> area;
    if (!object.HasMember("position") || !object["position"].IsArray())
        return area;
    for (const rapidjson::Value& number : object["position"].GetArray()) {
        if (!number.IsNumber())
            return {};
        area.push_back(static_cast<float>(number.GetDouble()));
    }
    return area;
}

} // namespace

YrbMessage::YrbMessage(std::int32_t id, std::int32_t type, std::string message, std::string parameter,
                       std::int64_t key, std::vector<float> position)
    : m_id(id), m_type(type), m_message(std::move(message)), m_parameter(std::move(parameter)),
      m_position(std::move(position)), m_key(key) {
    rapidjson::Document document;
    // The iterative parser keeps deeply nested input from using up the call stack.
    document.Parse<rapidjson::kParseIterativeFlag>(m_parameter.data(), m_parameter.size());
    // Plain text or a JSON array stays the parameter exactly as it was sent.
    if (document.HasParseError() || !document.IsObject())
        return;
    m_parameter = searchedValue(m_message, document);
    if (m_position.empty())
        m_position = searchedArea(document);
}
