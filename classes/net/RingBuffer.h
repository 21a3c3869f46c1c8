#pragma once

#include <memory>

/// A queue of bytes in a fixed space.
class RingBuffer {
public:
    explicit RingBuffer(int size) : m_bytes(std::make_unique_for_overwrite<char[]>(size)), m_size(size) {}

    /// Each moves as many of the bytes as it can and tells how many.
    int Write(const char* source, int count);
    int Read(char* destination, int count);

    /// Forgets the content.
    void Empty() { m_readPosition = m_used = 0; }
    bool IsEmpty() const { return m_used == 0; }
    int FreeSize() const { return m_size - m_used; }

private:
    std::unique_ptr<char[]> m_bytes; ///< Not cleared: what is never used takes no memory.
    int m_size;
    int m_readPosition = 0;
    int m_used = 0;
};
