/*
 * Moves numbers and texts between variables and a byte stream. The archive adds the format, above
 * all the length prefixes of texts, and passes the bytes to a stream, whose version over memory
 * clips each transfer to the room left in its block. A null stream reads as no data and swallows
 * writes, so running out shows in the byte count of a read and not as an error.
 */
#include "platform_common/PCArchive.h"

#include <algorithm>

namespace {

// A length with all bits set means that a wider one follows.
constexpr uint8_t kWider8 = 0xFF;
constexpr uint16_t kWider16 = 0xFFFF;
constexpr uint32_t kWider32 = 0xFFFFFFFF;
constexpr uint16_t kUnicodeMarker = 0xFFFE;

template <class T>
T take(PCArchive& archive) {
    T value = 0;
    archive >> value;
    return value;
}

} // namespace

PCArchiveMemory::PCArchiveMemory(void* block, uint32_t size)
    : m_readBlock(static_cast<char*>(block)), m_writeBlock(static_cast<char*>(block)), m_size(size) {}

PCArchiveMemory::PCArchiveMemory(std::string_view bytes)
    : m_readBlock(bytes.data()), m_writeBlock(nullptr), m_size(static_cast<uint32_t>(bytes.size())) {}

uint32_t PCArchiveMemory::Read(void* destination, uint32_t count) {
    // The position never passes the size, so the difference cannot wrap. With 3 bytes left and 8
    // asked for, 3 are copied and the rest of the destination is untouched.
    count = std::min(count, m_size - m_position);
    std::copy_n(m_readBlock + m_position, count, static_cast<char*>(destination));
    m_position += count;
    return count;
}

void PCArchiveMemory::Write(const void* source, uint32_t count) {
    if (!m_writeBlock)
        return;
    count = std::min(count, m_size - m_position);
    std::copy_n(static_cast<const char*>(source), count, m_writeBlock + m_position);
    m_position += count;
}

uint32_t PCArchive::Read(void* destination, uint32_t count) {
    return m_stream ? m_stream->Read(destination, count) : 0;
}

void PCArchive::Write(const void* source, uint32_t count) {
    if (m_stream)
        m_stream->Write(source, count);
}

// A value that marks a wider length cannot be a length itself: 254 fits in one byte, 255 takes the
// 16-bit form. That form ends below 0xFFFE, which the reader would take for the Unicode marker. A
// Unicode text of 300 units gets the prefix FF FE FF FF 2C 01.
void PCArchive::WriteStringLength(uint32_t length, bool unicode) {
    if (unicode)
        *this << kWider8 << kUnicodeMarker;
    if (length < kWider8) {
        *this << static_cast<uint8_t>(length);
    } else if (length < kUnicodeMarker) {
        *this << kWider8 << static_cast<uint16_t>(length);
    } else if (length < kWider32) {
        *this << kWider8 << kWider16 << length;
    } else {
        *this << kWider8 << kWider16 << kWider32 << uint64_t{length};
    }
}

uint32_t PCArchive::ReadStringLength(int& charSize) {
    charSize = 1;
    if (const auto length = take<uint8_t>(*this); length != kWider8)
        return length;
    auto length16 = take<uint16_t>(*this);
    if (length16 == kUnicodeMarker) {
        charSize = 2;
        if (const auto length = take<uint8_t>(*this); length != kWider8)
            return length;
        length16 = take<uint16_t>(*this);
    }
    if (length16 != kWider16)
        return length16;
    if (const auto length = take<uint32_t>(*this); length != kWider32)
        return length;
    return static_cast<uint32_t>(take<uint64_t>(*this));
}

PCArchive& PCArchive::operator<<(const char16_t* text) {
    const std::u16string_view units = text ? text : u"";
    WriteStringLength(units.size(), true);
    Write(units.data(), units.size() * sizeof(char16_t));
    return *this;
}

std::u16string PCArchive::ReadString() {
    int charSize = 1;
    std::u16string text;
    // Unit by unit, so that the memory taken follows the bytes that are there and not the length that is claimed.
    for (uint32_t left = ReadStringLength(charSize); left > 0; --left) {
        // Starts at 0 because a text of single bytes fills just the low half.
        char16_t unit = 0;
        // Half a unit at the end of the data is dropped.
        if (Read(&unit, charSize) != static_cast<uint32_t>(charSize))
            break;
        text.push_back(unit);
    }
    return text;
}
