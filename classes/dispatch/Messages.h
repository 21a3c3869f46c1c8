#pragma once

// How messages are read and sent. Whoever names one includes CommProtoMSG.pb.h too.

#include "platform_common/MessageId.h"

#include <functional>
#include <string_view>

class CCommMsg;
namespace google::protobuf {
class MessageLite;
}

/// Gets a received frame, which is valid during the call, and tells whether all of its body could be read.
using FrameHandler = std::function<bool(char* frame, int length)>;

/// How much of a frame's body could be read. A whole one may still lack required fields.
enum class Body { None, Part, Whole };

Body readFrame(char* frame, int length, google::protobuf::MessageLite& message);
/// A packed body is read whole or not at all.
Body readFrame(char* frame, int length, CCommMsg& message);

/// Hands on the message in a frame of which at least that much could be read.
template <class Message, class Handler>
FrameHandler reading(Body needed, Handler handler) {
    return [needed, handler = std::move(handler)](char* frame, int length) {
        Message message;
        const Body read = readFrame(frame, length, message);
        if (read >= needed)
            handler(message);
        return read == Body::Whole;
    };
}

/// For the answer to a request that waits: its arrival ends the waiting, whatever is in it.
FrameHandler endingTheWait(FrameHandler handler);

/// Whether the `user_cn` field of a message holds the signed-in player's user code or id. Each handler whose
/// message may be about somebody else asks this; the other messages have anything in that field.
bool namesThisPlayer(std::string_view userCodeField);

// A sent message is lost unless the connection stands.

/// For one of the few types that have two ids; the id of all others follows from the type.
void sendToGameServer(int id, const google::protobuf::MessageLite& message);
void sendToMasterServer(int id, const google::protobuf::MessageLite& message);
/// Not while the same message awaits its answer, for a minute at most. A new connection forgets it.
void sendOnceToGameServer(int id, const google::protobuf::MessageLite& message, int answerId);

template <class Message>
void sendToGameServer(const Message& message) {
    sendToGameServer(MsgId::of<Message>, message);
}
template <class Message>
void sendToMasterServer(const Message& message) {
    sendToMasterServer(MsgId::of<Message>, message);
}

/// For a request that is not to be made twice by whoever taps again before it is answered.
template <class Answer, class Message>
void sendOnceToGameServer(const Message& message) {
    sendOnceToGameServer(MsgId::of<Message>, message, MsgId::of<Answer>);
}
