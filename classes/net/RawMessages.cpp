/*
 * Unpacks a bundle in two steps: OnGet takes the count and the length of the block, then repeated
 * calls of NextFrame walk through the block and hand out pointers into the bundle's own memory.
 */
#include "net/RawMessages.h"

bool CMSG_USER_PRESS_PACKET::OnGet(char* frame, int length) {
    struct Head {
        int32_t count;
        int32_t blockLength;
    };
    // Cleared first, so that NextFrame yields null after a failed read.
    m_framesLeft = m_bytesLeft = 0;
    if (!GetHeader(frame, length))
        return false;
    const auto head = readRecord<Head>(TakeData(sizeof(Head)).value_or(""));
    if (!head || !TakeData(head->blockLength))
        return false;
    m_framesLeft = head->count;
    m_bytesLeft = head->blockLength;
    return true;
}

char* CMSG_USER_PRESS_PACKET::NextFrame() {
    if (m_framesLeft <= 0 || m_bytesLeft < FrameHeader::kSize)
        return nullptr;
    // Counted back from the end: with 30 bytes left of a 100-byte frame, the next one starts at
    // byte 70.
    char* inner = GetFrame() + GetTotalSize() - m_bytesLeft;
    const FrameHeader header = FrameHeader::of(inner);
    if (header.magic != FrameHeader::kMagic || !header.fitsIn(m_bytesLeft))
        return nullptr;
    --m_framesLeft;
    m_bytesLeft -= FrameHeader::kSize + header.bodyLength;
    return inner;
}
