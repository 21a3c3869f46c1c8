#pragma once

#include "net/CCommMsg.h"

namespace google::protobuf {
class MessageLite;
}

/// A frame whose body is one message of the schema.
class CCommProto : public CCommMsg {
public:
    /// Builds the frame. A message that lacks required fields goes out as it is.
    bool SetData(int id, const google::protobuf::MessageLite& message);

    /// Reads a received frame into the message. True once the frame is accepted, even when its body is cut short
    /// or lacks required fields: the message then holds what was read.
    bool GetData(char* frame, int length, google::protobuf::MessageLite* message);

    /// Whether the last GetData read the whole body.
    bool IsWellFormed() const { return m_wellFormed; }
    /// Whether it also found every required field.
    bool IsComplete() const { return m_complete; }

private:
    bool m_wellFormed = false;
    bool m_complete = false;
};
