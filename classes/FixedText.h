#pragma once

#include "z4/text/TextView.h"

#include <cstddef>
#include <string>

// Texts in fields of a fixed width, as records and files hold them. Reading stops at the terminator or at the
// field's end, whichever comes first, and drops a last character that is not all there. Writing cuts at a whole
// character, always terminates and zeroes the rest of the field. No field needs to be aligned; widths are in bytes.

/// A little-endian UTF-16 field, such as the bytes field of a message.
std::u16string readUtf16Field(const void* field, std::size_t bytes);
std::string readUtf16FieldAsUtf8(const void* field, std::size_t bytes);
/// Malformed sequences become U+FFFD.
std::string readUtf8Field(const void* field, std::size_t bytes);

void writeUtf16Field(void* field, std::size_t bytes, Utf16View text);
void writeUtf16Field(void* field, std::size_t bytes, Utf8View text);
void writeUtf8Field(void* field, std::size_t bytes, Utf8View text);

/// A UTF-16 text of `Units` units, terminator included, as a member of a packed record. Use it in place of a
/// char16_t array, which may not stand at an odd offset.
template <std::size_t Units>
struct FixedUtf16 {
    unsigned char bytes[Units * sizeof(char16_t)];

    std::u16string utf16() const { return readUtf16Field(bytes, sizeof bytes); }
    std::string utf8() const { return readUtf16FieldAsUtf8(bytes, sizeof bytes); }
    void set(Utf16View text) { writeUtf16Field(bytes, sizeof bytes, text); }
    void set(Utf8View text) { writeUtf16Field(bytes, sizeof bytes, text); }
    bool empty() const { return bytes[0] == 0 && bytes[1] == 0; }
};

/// A UTF-8 text of `Bytes` bytes, terminator included, as a member of a packed record.
template <std::size_t Bytes>
struct FixedUtf8 {
    char bytes[Bytes];

    std::string utf8() const { return readUtf8Field(bytes, Bytes); }
    void set(Utf8View text) { writeUtf8Field(bytes, Bytes, text); }
};
