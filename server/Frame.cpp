/*
 * Builds frames from protobuf messages, finding the id by the type's name in MessageCatalog, and
 * packs several frames into one.
 */
#include "server/Frame.h"

#include "platform_common/MessageCatalog.h"
#include "platform_common/MessageId.h"
#include "server/FrameCoder.h"

#include <stdexcept>

namespace server {
namespace {

int idOf(const google::protobuf::Message& message) {
    const std::string& type = message.GetDescriptor()->name();
    if (const auto id = MessageCatalog::idOf(type))
        return *id;
    throw std::invalid_argument(type + " has no message id");
}

} // namespace

// Partial, so a message without its required fields is still serialised; `as` refuses such a body.
Frame::Frame(int id, const google::protobuf::Message& message) : Frame(id, message.SerializePartialAsString()) {}

Frame::Frame(const google::protobuf::Message& message) : Frame(idOf(message), message) {}

Frame Frame::bundle(std::span<const Frame> frames) {
    std::string block;
    for (const Frame& frame : frames)
        block += plainBytes(frame);
    // The body is the count, the block's length and the block. Bodies of 3 and 5 bytes give a
    // block of 19 + 21 = 40 bytes and so a body of 48.
    return {MsgId::MSG_USER_PRESS_PACKET, int32Bytes(frames.size()) + int32Bytes(block.size()) + block};
}

bool Frame::carries(const google::protobuf::Descriptor& type) const {
    return MessageCatalog::typeOf(id) == type.name();
}

} // namespace server
