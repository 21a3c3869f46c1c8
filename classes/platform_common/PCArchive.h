#pragma once

#include "FixedText.h"
#include "platform_common/RecordReader.h"

#include <cstdint>
#include <string>
#include <string_view>
#include <type_traits>

/// The byte stream under an archive.
class PCArchiveBase {
public:
    virtual ~PCArchiveBase() = default;

    /// Copies up to `count` bytes and tells how many there were.
    virtual uint32_t Read(void* destination, uint32_t count) = 0;
    virtual void Write(const void* source, uint32_t count) = 0;
};

/// A stream over the caller's memory. It never grows: what does not fit is not written.
class PCArchiveMemory final : public PCArchiveBase {
public:
    PCArchiveMemory(void* block, uint32_t size);
    /// A stream that can only be read.
    explicit PCArchiveMemory(std::string_view bytes);

    uint32_t Read(void* destination, uint32_t count) override;
    void Write(const void* source, uint32_t count) override;

    uint32_t Position() const { return m_position; }
    bool AtEnd() const { return m_position == m_size; }

private:
    const char* m_readBlock;
    char* m_writeBlock;
    uint32_t m_size;
    uint32_t m_position = 0;
};

/// Numbers, and records that consist of numbers. An array would be a text.
template <class T>
concept ArchiveValue = !std::is_array_v<T> && (PackedRecord<T> || std::is_same_v<T, float>);

/// Values and UTF-16 texts, little-endian and without padding, to or from a stream.
/// Reading past the end is no error: the bytes that are missing leave their destination as it was.
class PCArchive {
public:
    enum Mode { store = 0, load = 1 };

    PCArchive(PCArchiveBase* stream, Mode mode) : m_stream(stream), m_mode(mode) {}

    /// Lets go of the stream; nothing is read or written afterwards.
    void Close() { m_stream = nullptr; }
    bool IsLoading() const { return m_mode != store; }

    template <ArchiveValue T>
    PCArchive& operator<<(const T& value) {
        Write(&value, sizeof value);
        return *this;
    }
    template <ArchiveValue T>
    PCArchive& operator>>(T& value) {
        Read(&value, sizeof value);
        return *this;
    }

    /// A text: the Unicode marker, its length, its units; no terminator. Null is the empty text.
    PCArchive& operator<<(const char16_t* text);
    template <size_t Units>
    PCArchive& operator<<(const FixedUtf16<Units>& text) {
        return *this << text.utf16().c_str();
    }

    /// A text that is longer than the member is cut; the stream stays in step.
    template <size_t Units>
    PCArchive& operator>>(FixedUtf16<Units>& text) {
        text.set(ReadString());
        return *this;
    }

    /// A text of any length. One without the Unicode marker has a byte for each unit.
    std::u16string ReadString();

    /// The prefix of a text: 1, 3, 7 or 15 bytes, after 3 for the Unicode marker.
    void WriteStringLength(uint32_t length, bool unicode);
    /// `charSize` becomes 2 after the Unicode marker, else 1. Bytes that are missing count as 0.
    uint32_t ReadStringLength(int& charSize);

    uint32_t Read(void* destination, uint32_t count);
    void Write(const void* source, uint32_t count);

private:
    PCArchiveBase* m_stream;
    Mode m_mode;
};
