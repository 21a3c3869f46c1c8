#pragma once

#include <vector>

/// A queue of bytes in a fixed space.
class RingBuffer {
public:
    explicit RingBuffer(int size) : m_bytes(size) {}

    /// Each moves as many of the bytes as it can and tells how many.
    int Write(const char* source, int count);
    int Read(char* destination, int count);

    /// Forgets the content.
    void Empty() { m_readPosition = m_used = 0; }
    bool IsEmpty() const { return m_used == 0; }
    int FreeSize() const { return Size() - m_used; }

private:
    int Size() const { return static_cast<int>(m_bytes.size()); }

    std::vector<char> m_bytes;
    int m_readPosition = 0;
    int m_used = 0;
};
