#include "net/RingBuffer.h"

#include <algorithm>

int RingBuffer::Write(const char* source, int count) {
    count = std::min(count, FreeSize());
    if (!source || count < 1)
        return 0;
    const int position = (m_readPosition + m_used) % Size();
    const int beforeWrap = std::min(count, Size() - position);
    std::copy_n(source, beforeWrap, m_bytes.data() + position);
    std::copy_n(source + beforeWrap, count - beforeWrap, m_bytes.data());
    m_used += count;
    return count;
}

int RingBuffer::Read(char* destination, int count) {
    count = std::min(count, m_used);
    if (!destination || count < 1)
        return 0;
    const int beforeWrap = std::min(count, Size() - m_readPosition);
    std::copy_n(m_bytes.data() + m_readPosition, beforeWrap, destination);
    std::copy_n(m_bytes.data(), count - beforeWrap, destination + beforeWrap);
    m_readPosition = (m_readPosition + count) % Size();
    m_used -= count;
    return count;
}
