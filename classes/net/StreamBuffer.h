#pragma once

#include <memory>
#include <span>
#include <string_view>

/// Bytes on their way to or from a socket, in a fixed space. They always stand at its front.
class StreamBuffer {
public:
    /// Makes an empty buffer of this capacity, which must be positive.
    bool Init(int capacity);
    void Destroy();

    /// Appends all of the bytes or none, and tells how many.
    int AddData(const void* source, int count);
    /// Removes bytes from the front; false when there are not so many.
    bool DelData(int count);
    /// Moves the whole content out if it fits, and tells how many bytes that were.
    int GetData(void* destination, int capacity);
    std::string_view PeekData() const { return {m_bytes.get(), static_cast<size_t>(m_used)}; }

    /// AddData under a one-byte mask, and the way back for bytes that are in the buffer.
    int AddDataEncode(const void* source, int count);
    bool DataDecode(int offset, int count);

    /// For writing in place: fill some of the free space, then say how much.
    std::span<char> FreeSpace() { return {m_bytes.get() + m_used, m_bytes.get() + m_capacity}; }
    bool AddUsedSize(int count);

private:
    bool Fits(int count) const { return count >= 0 && count <= m_capacity - m_used; }

    std::unique_ptr<char[]> m_bytes; ///< Not cleared: what is never used takes no memory.
    int m_capacity = 0;
    int m_used = 0;
};
