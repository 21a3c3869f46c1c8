#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

/// A stream of items, each a 32-bit length and that many bytes, behind the 32-bit size of the whole.
class SerializeBuffer {
public:
    explicit SerializeBuffer(int capacity = 0);

    /// Empties the stream.
    void Clear();

    /// Appends an item; for a length of 0 or less, only the length.
    void PushData(int length, const void* source);
    /// Appends a text with its terminator; null is an item of length 0.
    void PushString(const char16_t* text);

    /// Loads a received stream for reading. One that is shorter than it says is refused and leaves this empty.
    bool SetDataStream(std::string_view stream);

    /// The next item, valid until the stream changes; nothing at the end, or when the item runs past the end.
    std::optional<std::string_view> TakeItem();
    /// Copies as much of the next item as the destination holds. Returns the item's length, or -1 when there is
    /// none.
    int TakeData(void* destination, size_t capacity);

    int StreamSize() const { return static_cast<int>(m_data.size()); }
    /// The whole stream, its size included.
    std::string_view GetDataStream() const { return m_data; }

private:
    void UpdateSize();

    std::string m_data;
    std::optional<size_t> m_cursor; ///< none until a stream is loaded
};
