#pragma once

// How messages are read and sent.

#include "CommProtoMSG.pb.h"
#include "platform_common/MessageId.h"

#include <functional>
#include <string_view>

class CCommMsg;

/// Gets a whole received frame, which is valid during the call, and tells whether it could read it.
using FrameHandler = std::function<bool(char* frame, int length)>;

/// Whether the frame's body could be read to its end. Required fields may be missing.
bool readFrame(char* frame, int length, google::protobuf::MessageLite& message);
bool readFrame(char* frame, int length, CCommMsg& message);

/// Whether the `user_cn` field of a message means the signed-in player: it holds their user code or id, or is
/// empty.
bool namesThisPlayer(std::string_view userCodeField);

/// Hands on the message in a frame, unless it is damaged or meant for another player.
template <class Message, class Handler>
FrameHandler reading(Handler handler) {
    return [handler = std::move(handler)](char* frame, int length) {
        Message message;
        if (!readFrame(frame, length, message))
            return false;
        if constexpr (requires { message.user_cn(); }) {
            if (!namesThisPlayer(message.user_cn()))
                return true;
        }
        handler(message);
        return true;
    };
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
