#include "net/CCommProto.h"

#include <climits>

#include <google/protobuf/message_lite.h>

bool CCommProto::SetData(int id, const google::protobuf::MessageLite& message) {
    const size_t size = message.ByteSizeLong();
    if (!SetHeader(id) || size > INT_MAX - FrameHeader::kSize)
        return false;
    // Unlike the plain forms, this one does not end the program over a missing required field.
    message.SerializeWithCachedSizesToArray(reinterpret_cast<uint8_t*>(Extend(static_cast<int>(size))));
    return true;
}

bool CCommProto::GetData(char* frame, int length, google::protobuf::MessageLite* message) {
    m_wellFormed = m_complete = false;
    if (!message || !GetHeader(frame, length))
        return false;
    const std::string_view body = Remaining();
    m_wellFormed = message->ParsePartialFromArray(body.data(), static_cast<int>(body.size()));
    m_complete = m_wellFormed && message->IsInitialized();
    return true;
}
