/*
 * Builds JSON trees with rapidjson and writes them as compact text. The add overloads turn their
 * argument into a Value, through valueOf or arrayOf where it needs copying or checking, and
 * addMember appends it. Strings and nested objects are copied into the receiver's own pool,
 * because a Value must not point into the memory of a document that may be destroyed first.
 */
#include "testagent/YrbJson.h"

#include <rapidjson/stringbuffer.h>
#include <rapidjson/writer.h>

#include <cmath>

using rapidjson::Value;

namespace {

using Pool = rapidjson::MemoryPoolAllocator<>;

// An empty view may hold a null pointer, so a literal stands in for it and rapidjson gets a valid
// address.
Value valueOf(std::string_view text, Pool& pool) {
    return Value(text.empty() ? "" : text.data(), static_cast<rapidjson::SizeType>(text.size()), pool);
}

/// The writer would end the text at a number that JSON cannot hold.
Value valueOf(double number, Pool&) {
    return Value(std::isfinite(number) ? number : 0.0);
}

Value valueOf(const YrbJsonObject::Handle& object, Pool& pool) {
    return Value(object->getJsonObject(), pool);
}

// The item type picks the valueOf overload: strings are copied as text, floats widen to double and
// pass the finite check, and handles have their whole tree copied.
Value arrayOf(const auto& items, Pool& pool) {
    Value array(rapidjson::kArrayType);
    // Memory of a pool is not given back piece by piece, so growing the array in steps could leave
    // its outgrown blocks behind.
    array.Reserve(static_cast<rapidjson::SizeType>(items.size()), pool);
    for (const auto& item : items)
        array.PushBack(valueOf(item, pool), pool);
    return array;
}

std::string compactText(const Value& value) {
    rapidjson::StringBuffer buffer;
    rapidjson::Writer<rapidjson::StringBuffer> writer(buffer);
    value.Accept(writer);
    return {buffer.GetString(), buffer.GetSize()};
}

} // namespace

// AddMember moves the value in and does not look for an earlier member of that name, so adding a
// key twice writes it twice. The value's memory must come from m_pool.
YrbJsonObject& YrbJsonObject::addMember(std::string_view key, Value value) {
    if (!key.empty())
        m_document.AddMember(valueOf(key, m_pool), value, m_pool);
    return *this;
}

YrbJsonObject& YrbJsonObject::add(std::string_view key, bool value) {
    return addMember(key, Value(value));
}

YrbJsonObject& YrbJsonObject::add(std::string_view key, std::string_view text) {
    return addMember(key, valueOf(text, m_pool));
}

YrbJsonObject& YrbJsonObject::add(std::string_view key, std::int32_t number) {
    return addMember(key, Value(number));
}

YrbJsonObject& YrbJsonObject::add(std::string_view key, double number) {
    return addMember(key, valueOf(number, m_pool));
}

// The members come out sorted by name, as the map holds them. An empty name inside the map is
// kept, unlike an empty key.
YrbJsonObject& YrbJsonObject::add(std::string_view key, const std::map<std::string, std::string>& texts) {
    Value object(rapidjson::kObjectType);
    for (const auto& [name, text] : texts)
        object.AddMember(valueOf(name, m_pool), valueOf(text, m_pool), m_pool);
    return addMember(key, std::move(object));
}

YrbJsonObject& YrbJsonObject::add(std::string_view key, const std::vector<std::string>& texts) {
    return addMember(key, arrayOf(texts, m_pool));
}

YrbJsonObject& YrbJsonObject::add(std::string_view key, const std::vector<float>& numbers) {
    return addMember(key, arrayOf(numbers, m_pool));
}

YrbJsonObject& YrbJsonObject::add(std::string_view key, const std::vector<Handle>& objects) {
    return addMember(key, arrayOf(objects, m_pool));
}

// A default-constructed document holds null, for example, and leaves the object as it was.
YrbJsonObject& YrbJsonObject::add(std::string_view key, const rapidjson::Document& document) {
    return document.IsObject() || document.IsArray() ? addMember(key, Value(document, m_pool)) : *this;
}

std::string YrbJsonObject::getJsonString() const {
    return compactText(m_document);
}

YrbJsonArray& YrbJsonArray::addToArray(std::string_view text) {
    m_document.PushBack(valueOf(text, m_document.GetAllocator()), m_document.GetAllocator());
    return *this;
}

// A document of any kind is appended here, even one that holds null, unlike in the object's add.
YrbJsonArray& YrbJsonArray::addToArray(const rapidjson::Document& document) {
    m_document.PushBack(Value(document, m_document.GetAllocator()), m_document.GetAllocator());
    return *this;
}

std::string YrbJsonArray::getJsonString() const {
    return compactText(m_document);
}
