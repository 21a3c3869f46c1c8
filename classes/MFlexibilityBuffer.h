#pragma once

#include <array>
#include <cstdint>
#include <string_view>
#include <vector>

/// Where the text helpers put their results: 128 bytes inside the object, more on the heap. It never shrinks.
class MFlexibilityBuffer {
public:
    static constexpr std::uint32_t kInlineCapacity = 128;

    /// Grows to `size` zeroed bytes, the old ones in front when `keep` is set. A buffer that is large enough
    /// already is cleared, whatever `keep` says.
    void AllocMemory(std::uint32_t size, bool keep = false);

    /// Clears the buffer and stores the text with its terminator. The text may lie in this buffer.
    void assign(std::string_view text);
    void assign(std::u16string_view text);

    std::uint32_t capacity() const { return m_heap.empty() ? kInlineCapacity : m_heapBytes; }
    char* data() { return reinterpret_cast<char*>(m_heap.empty() ? m_inline.data() : m_heap.data()); }
    /// The content as UTF-8 and as UTF-16 text.
    const char* c_str() const { return reinterpret_cast<const char*>(w_str()); }
    const char16_t* w_str() const { return m_heap.empty() ? m_inline.data() : m_heap.data(); }

private:
    void assignBytes(const void* bytes, std::size_t size, std::size_t terminatorSize);

    std::array<char16_t, kInlineCapacity / sizeof(char16_t)> m_inline{};
    std::vector<char16_t> m_heap;
    std::uint32_t m_heapBytes = 0;
};
