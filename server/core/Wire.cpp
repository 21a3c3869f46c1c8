#include "server/core/Wire.h"

namespace server {
namespace {

using google::protobuf::FieldDescriptor;

void setDefault(google::protobuf::Message& message, const FieldDescriptor& field) {
    const google::protobuf::Reflection& fields = *message.GetReflection();
    switch (field.cpp_type()) {
    case FieldDescriptor::CPPTYPE_INT32:
        return fields.SetInt32(&message, &field, field.default_value_int32());
    case FieldDescriptor::CPPTYPE_UINT32:
        return fields.SetUInt32(&message, &field, field.default_value_uint32());
    case FieldDescriptor::CPPTYPE_INT64:
        return fields.SetInt64(&message, &field, field.default_value_int64());
    case FieldDescriptor::CPPTYPE_DOUBLE:
        return fields.SetDouble(&message, &field, field.default_value_double());
    case FieldDescriptor::CPPTYPE_BOOL:
        return fields.SetBool(&message, &field, field.default_value_bool());
    case FieldDescriptor::CPPTYPE_STRING:
        return fields.SetString(&message, &field, "");
    default: // the schema requires no other kind of field
        return;
    }
}

std::unique_ptr<google::protobuf::Message> completed(const google::protobuf::Message& partial) {
    std::unique_ptr<google::protobuf::Message> message(partial.New());
    message->CopyFrom(partial);
    const google::protobuf::Descriptor& type = *message->GetDescriptor();
    for (int i = 0; i < type.field_count(); ++i) {
        const FieldDescriptor& field = *type.field(i);
        if (field.is_required() && !message->GetReflection()->HasField(*message, &field))
            setDefault(*message, field);
    }
    return message;
}

} // namespace

std::string wireText(std::string_view utf8) {
    // No text has more UTF-16 units than it has bytes in UTF-8.
    std::string field((utf8.size() + 1) * sizeof(char16_t), '\0');
    writeUtf16Field(field.data(), field.size(), Utf8View(utf8));
    return textBytes(readText(field));
}

std::string goldText(int64_t amount) {
    std::string digits = std::to_string(amount);
    for (auto place = std::ssize(digits) - 3; place > 0; place -= 3)
        digits.insert(static_cast<size_t>(place), 1, ',');
    return digits + " gold";
}

Frame completeFrame(int id, const google::protobuf::Message& message) {
    return message.IsInitialized() ? Frame(id, message) : Frame(id, *completed(message));
}

Frame completeFrame(const google::protobuf::Message& message) {
    return message.IsInitialized() ? Frame(message) : Frame(*completed(message));
}

} // namespace server
