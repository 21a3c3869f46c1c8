/*
 * Builds a stream of length-prefixed items and reads one back. The first four bytes hold the total
 * size, themselves included, so each change to the content ends in UpdateSize. Reading needs
 * SetDataStream first, which puts the cursor behind that size; Clear takes the cursor away again.
 */
#include "platform_common/SerializeBuffer.h"

#include "platform_common/RecordReader.h"

#include <utility>

namespace {
constexpr size_t kLengthSize = sizeof(int32_t);
}

SerializeBuffer::SerializeBuffer(int capacity) {
    m_data.reserve(std::max(capacity, 0));
    Clear();
}

void SerializeBuffer::Clear() {
    m_data.resize(kLengthSize);
    m_cursor.reset();
    UpdateSize();
}

void SerializeBuffer::UpdateSize() {
    m_data.replace(0, kLengthSize, recordBytes<int32_t>(StreamSize()));
}

void SerializeBuffer::PushData(int length, const void* source) {
    // A negative length is written as it is, and TakeItem reads it as an empty item.
    m_data += recordBytes<int32_t>(length);
    if (length > 0)
        m_data.append(static_cast<const char*>(source), length);
    UpdateSize();
}

void SerializeBuffer::PushString(const char16_t* text) {
    // An empty text still has its terminator and makes an item of 2 bytes, which keeps it distinct
    // from null.
    const size_t units = text ? std::u16string_view(text).size() + 1 : 0;
    PushData(static_cast<int>(units * sizeof(char16_t)), text);
}

bool SerializeBuffer::SetDataStream(std::string_view stream) {
    const int32_t size = readRecord<int32_t>(stream).value_or(0);
    // Comparing by value keeps a negative size from turning into a huge unsigned one. Fewer than
    // four bytes count as size 0 and fail here too.
    if (std::cmp_less(size, kLengthSize) || std::cmp_greater(size, stream.size())) {
        Clear();
        return false;
    }
    m_data = stream.substr(0, size);
    m_cursor = kLengthSize;
    return true;
}

std::optional<std::string_view> SerializeBuffer::TakeItem() {
    if (!m_cursor)
        return std::nullopt;
    const std::string_view rest = GetDataStream().substr(*m_cursor);
    const auto length = readRecord<int32_t>(rest);
    // The length was read, so at least four bytes remain and the subtraction cannot wrap. On
    // failure the cursor stays where it is.
    if (!length || std::cmp_greater(*length, rest.size() - kLengthSize))
        return std::nullopt;

    const std::string_view item = sizedField(rest.substr(kLengthSize), *length);
    *m_cursor += kLengthSize + item.size();
    return item;
}

int SerializeBuffer::TakeData(void* destination, size_t capacity) {
    const auto item = TakeItem();
    if (!item)
        return -1;
    // The cursor has already passed the whole item, so what does not fit is skipped. A result
    // above `capacity` tells the caller that the copy was cut.
    item->copy(static_cast<char*>(destination), capacity);
    return static_cast<int>(item->size());
}
