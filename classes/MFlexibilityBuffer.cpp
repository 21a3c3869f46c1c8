/*
 * Keeps a zeroed block inside the object or on the heap and stores terminated texts in it.
 */
#include "MFlexibilityBuffer.h"

#include <cstring>
#include <string>
#include <utility>

void MFlexibilityBuffer::AllocMemory(std::uint32_t size, bool keep) {
    if (size <= capacity()) {
        // Clears the whole capacity, so nothing of a longer earlier text remains behind a shorter
        // one.
        std::memset(data(), 0, capacity());
        return;
    }
    // Rounds up to whole units and starts zeroed: 129 bytes take 65 units, which is 130 bytes.
    std::vector<char16_t> block(size / sizeof(char16_t) + 1);
    if (keep)
        std::memcpy(block.data(), data(), capacity());
    m_heap = std::move(block);
    m_heapBytes = size;
}

void MFlexibilityBuffer::assign(std::string_view text) {
    assignBytes(text.data(), text.size(), sizeof(char));
}

void MFlexibilityBuffer::assign(std::u16string_view text) {
    assignBytes(text.data(), text.size() * sizeof(char16_t), sizeof(char16_t));
}

void MFlexibilityBuffer::assignBytes(const void* bytes, std::size_t size, std::size_t terminatorSize) {
    // Copied first, because AllocMemory clears or replaces the memory the text may lie in.
    const std::string copy(std::string_view(static_cast<const char*>(bytes), size));
    AllocMemory(static_cast<std::uint32_t>(size + terminatorSize));
    copy.copy(data(), size);
}
