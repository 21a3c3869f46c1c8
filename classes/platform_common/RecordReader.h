#pragma once

// The one way packed records get out of a received field, and into one that is sent. Records are copied, never
// pointed at: a field is neither aligned nor as long as its sender claims.

#include "FixedText.h"

#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <optional>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

static_assert(std::endian::native == std::endian::little, "records are copied as they stand on the wire");

/// A type whose bytes in memory are its bytes on the wire: a number, or a record without padding.
template <class T>
concept PackedRecord = std::has_unique_object_representations_v<T> && !std::is_pointer_v<T>;

/// The record at the start of a field; nothing when the field is shorter. What follows the record is ignored.
template <PackedRecord T>
std::optional<T> readRecord(std::string_view field) {
    if (field.size() < sizeof(T))
        return std::nullopt;
    T record;
    std::memcpy(&record, field.data(), sizeof(T));
    return record;
}

/// The same, for a field that must be the record and no more (a move).
template <PackedRecord T>
std::optional<T> readExactRecord(std::string_view field) {
    return field.size() == sizeof(T) ? readRecord<T>(field) : std::nullopt;
}

/// The records of an array: as many as the count beside it says, but only those that are there whole.
/// `stride` is the size of an entry where the sender states one; entries too small for the record give nothing.
template <PackedRecord T>
std::vector<T> readRecords(std::string_view field, int64_t count = INT64_MAX, int64_t stride = sizeof(T)) {
    if (stride < static_cast<int64_t>(sizeof(T)))
        return {};
    std::vector<T> records(std::clamp<int64_t>(count, 0, std::ssize(field) / stride));
    for (size_t i = 0; i < records.size(); ++i)
        std::memcpy(&records[i], field.data() + i * stride, sizeof(T));
    return records;
}

/// A field cut to the size stated beside it, which never makes it longer.
inline std::string_view sizedField(std::string_view field, int64_t statedSize) {
    return field.substr(0, std::max<int64_t>(statedSize, 0));
}

/// A record as the content of a field.
template <PackedRecord T>
std::string recordBytes(const T& record) {
    return std::string(reinterpret_cast<const char*>(&record), sizeof(T));
}

/// Records back to back as the content of a field.
template <PackedRecord T>
std::string recordBytes(const std::vector<T>& records) {
    const auto* first = reinterpret_cast<const char*>(records.data());
    return std::string(first, first + records.size() * sizeof(T));
}

/// The UTF-16 text in a field, up to its terminator or the field's end.
inline std::u16string readText(std::string_view field) {
    return readUtf16Field(field.data(), field.size());
}

/// A UTF-16 text as the content of a field: its units and the terminator.
inline std::string textBytes(Utf16View text) {
    std::string field((text.size() + 1) * sizeof(char16_t), '\0');
    std::copy_n(reinterpret_cast<const char*>(text.data()), text.size() * sizeof(char16_t), field.data());
    return field;
}
