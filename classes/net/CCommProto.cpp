#include "net/CCommProto.h"

#include <google/protobuf/io/coded_stream.h>
#include <google/protobuf/message_lite.h>
#include <google/protobuf/wire_format_lite.h>

#include <climits>

namespace {

/// How long the part of a damaged body is that ends with a whole field.
int lengthOfWholeFields(std::string_view body) {
    using google::protobuf::internal::WireFormatLite;
    google::protobuf::io::CodedInputStream fields(reinterpret_cast<const uint8_t*>(body.data()),
                                                  static_cast<int>(body.size()));
    int length = 0;
    while (const uint32_t tag = fields.ReadTag()) {
        if (!WireFormatLite::SkipField(&fields, tag))
            break;
        length = fields.CurrentPosition();
    }
    return length;
}

} // namespace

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
    if (!m_wellFormed) // the field that is cut short would be there with a part of its value
        message->ParsePartialFromArray(body.data(), lengthOfWholeFields(body));
    return true;
}
