#pragma once

// What a service needs to read and write messages: their classes and ids, records, and texts as UTF-8.

#include "platform_common/MessageId.h"
#include "platform_common/RecordReader.h"
#include "server/Frame.h"

#include <CommProtoMSG.pb.h>

namespace server {

using namespace ProtoMSG;

/// A text as the content of a bytes field.
std::string wireText(std::string_view utf8);

/// The text in a bytes field.
inline std::string utf8Text(std::string_view field) {
    return readUtf16FieldAsUtf8(field.data(), field.size());
}

/// As the players read it: "1,240,000 gold".
std::string goldText(int64_t amount);

/// The message with the required fields that are not set at their defaults, as the other side expects them all.
Frame completeFrame(int id, const google::protobuf::Message& message);
Frame completeFrame(const google::protobuf::Message& message);

} // namespace server
