#pragma once

#include <rapidjson/document.h>

#include <cstdint>
#include <map>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

/// A JSON object whose members keep the order of their adding. Values are copied in; an empty key adds nothing, and
/// a number that is not finite is written as 0.
class YrbJsonObject {
public:
    using Handle = std::shared_ptr<YrbJsonObject>;

    YrbJsonObject& add(std::string_view key, bool value);
    YrbJsonObject& add(std::string_view key, std::string_view text);
    YrbJsonObject& add(std::string_view key, const char* text) { return add(key, std::string_view(text)); }
    YrbJsonObject& add(std::string_view key, std::int32_t number);
    YrbJsonObject& add(std::string_view key, double number);
    YrbJsonObject& add(std::string_view key, const std::map<std::string, std::string>& texts);
    YrbJsonObject& add(std::string_view key, const std::vector<std::string>& texts);
    YrbJsonObject& add(std::string_view key, const std::vector<float>& numbers);
    YrbJsonObject& add(std::string_view key, const std::vector<Handle>& objects);
    /// Only an object or an array is added.
    YrbJsonObject& add(std::string_view key, const rapidjson::Document& document);

    const rapidjson::Document& getJsonObject() const { return m_document; }
    std::string getJsonString() const;

private:
    YrbJsonObject& addMember(std::string_view key, rapidjson::Value value);

    /// Small blocks, since every node of a scene gets an object of its own.
    rapidjson::MemoryPoolAllocator<> m_pool{1024};
    rapidjson::Document m_document{rapidjson::kObjectType, &m_pool};
};

class YrbJsonArray {
public:
    YrbJsonArray& addToArray(std::string_view text);
    YrbJsonArray& addToArray(const YrbJsonObject::Handle& object) { return addToArray(object->getJsonObject()); }
    YrbJsonArray& addToArray(const rapidjson::Document& document);

    const rapidjson::Document& getJsonArray() const { return m_document; }
    std::string getJsonString() const;

private:
    rapidjson::Document m_document{rapidjson::kArrayType};
};
