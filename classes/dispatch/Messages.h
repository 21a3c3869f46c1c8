#pragma once

// One call to read a received message, and one to send a message.

#include "CommProtoMSG.pb.h"
#include "platform_common/MessageId.h"

#include <optional>
#include <string_view>

/// How much of a body must be sound.
enum class Body {
    Any,        ///< What could be read of it counts.
    WellFormed, ///< Its bytes parse to the end; required fields may be missing.
    Complete,   ///< It has every required field, too.
};

bool readFrame(char* frame, int length, google::protobuf::MessageLite& message, Body needed);

/// The message in a received frame; nothing when the frame or its body is refused.
template <class Message>
std::optional<Message> receive(char* frame, int length, Body needed = Body::Any) {
    std::optional<Message> message(std::in_place);
    if (!readFrame(frame, length, *message, needed))
        message.reset();
    return message;
}

/// Whether a `user_cn` field may mean the signed-in player: it holds their user code or id, or is empty.
bool namesThisPlayer(std::string_view userCodeField);

/// The same as `receive`, and nothing for an answer that is meant for another player.
template <class Message>
std::optional<Message> receiveOwn(char* frame, int length, Body needed = Body::Any) {
    std::optional<Message> message = receive<Message>(frame, length, needed);
    if (message && !namesThisPlayer(message->user_cn()))
        message.reset();
    return message;
}

// A sent message is lost unless the connection stands.

/// For one of the few types that have two ids; the id of all others follows from the type.
void sendToGameServer(int id, const google::protobuf::MessageLite& message);
void sendToMasterServer(int id, const google::protobuf::MessageLite& message);

template <class Message>
void sendToGameServer(const Message& message) {
    sendToGameServer(MsgId::of<Message>, message);
}
template <class Message>
void sendToMasterServer(const Message& message) {
    sendToMasterServer(MsgId::of<Message>, message);
}
