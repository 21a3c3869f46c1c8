/*
 * Write appends behind the stored bytes and Read takes the oldest, each in up to two copies where
 * the range passes the end of the space.
 */
#include "net/RingBuffer.h"

#include <algorithm>

int RingBuffer::Write(const char* source, int count) {
    count = std::min(count, FreeSize());
    // A buffer of size 0 also ends here, before the modulo.
    if (!source || count < 1)
        return 0;
    const int position = (m_readPosition + m_used) % m_size;
    // With size 10, read position 7 and 2 bytes used, writing 4 puts one byte at position 9 and
    // three at the front.
    const int beforeWrap = std::min(count, m_size - position);
    std::copy_n(source, beforeWrap, m_bytes.get() + position);
    std::copy_n(source + beforeWrap, count - beforeWrap, m_bytes.get());
    m_used += count;
    return count;
}

int RingBuffer::Read(char* destination, int count) {
    count = std::min(count, m_used);
    if (!destination || count < 1)
        return 0;
    const int beforeWrap = std::min(count, m_size - m_readPosition);
    std::copy_n(m_bytes.get() + m_readPosition, beforeWrap, destination);
    std::copy_n(m_bytes.get(), count - beforeWrap, destination + beforeWrap);
    m_readPosition = (m_readPosition + count) % m_size;
    m_used -= count;
    return count;
}
