/*
 * Keeps the bytes in one block from the front on, with m_used as the fill mark that appending
 * raises and removing lowers. Writers either pass data to AddData or AddDataEncode, or fill
 * FreeSpace and then report the amount through AddUsedSize.
 */
#include "net/StreamBuffer.h"

#include <algorithm>
#include <utility>

bool StreamBuffer::Init(int capacity) {
    if (capacity <= 0)
        return false;
    m_bytes = std::make_unique_for_overwrite<char[]>(capacity);
    m_capacity = capacity;
    m_used = 0;
    return true;
}

void StreamBuffer::Destroy() {
    *this = StreamBuffer();
}

int StreamBuffer::AddData(const void* source, int count) {
    if (!Fits(count))
        return 0;
    std::copy_n(static_cast<const char*>(source), count, FreeSpace().data());
    m_used += count;
    return count;
}

bool StreamBuffer::DelData(int count) {
    if (count < 0 || count > m_used)
        return false;
    // The rest moves to the front, since PeekData and GetData start reading there.
    std::shift_left(m_bytes.get(), m_bytes.get() + m_used, count);
    m_used -= count;
    return true;
}

int StreamBuffer::GetData(void* destination, int capacity) {
    // Content that does not fit stays in the buffer, and the result is 0.
    if (m_used > capacity)
        return 0;
    std::copy_n(m_bytes.get(), m_used, static_cast<char*>(destination));
    return std::exchange(m_used, 0);
}

bool StreamBuffer::AddUsedSize(int count) {
    if (!Fits(count))
        return false;
    m_used += count;
    return true;
}

int StreamBuffer::AddDataEncode(const void* source, int count) {
    const int added = AddData(source, count);
    // If nothing was added, this covers zero bytes at the end and changes nothing. Otherwise 0x41
    // becomes 0x1B, and a second pass makes it 0x41 again.
    DataDecode(m_used - added, added); // the mask is its own inverse
    return added;
}

bool StreamBuffer::DataDecode(int offset, int count) {
    constexpr char kMask = 0x5A;
    // Comparing with the difference avoids the sum of offset and count, which could overflow.
    if (offset < 0 || count < 0 || count > m_used - offset)
        return false;
    for (char& byte : std::span(m_bytes.get() + offset, count))
        byte ^= kMask;
    return true;
}
