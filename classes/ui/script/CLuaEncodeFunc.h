#pragma once

#include <array>
#include <cstdint>
#include <string>
#include <string_view>

/// Coded script files: a header, then the script combined with the setting "script_key" and written as Base64.
/// This is a file format, not a protection: a coded file deserves no more trust than a plain one.
class CLuaEncodeFunc {
public:
    struct HeaderInfo {
        std::uint32_t headerSize;
        std::uint32_t version;
        std::uint32_t reserved;
        std::array<char, 116> tag;
    };
    static_assert(sizeof(HeaderInfo) == 128);

    virtual ~CLuaEncodeFunc() = default;

    /// A coded file is this header followed by what `encode` gives.
    static HeaderInfo createHeaderInfo() { return {sizeof(HeaderInfo), 1, 0, {"LUAC"}}; }
    static std::string encode(std::string_view script) { return encryptWithBase64(script); }

    /// Whether the file begins with the header.
    static bool checkHeaderInfo(std::string_view file);
    /// The script of a coded file; empty when its body is malformed.
    static std::string decode(std::string_view file);

    static std::string encryptWithBase64(std::string_view text);
    static std::string decryptWithBase64(std::string_view text);
    /// A text that is nothing but the mark keeps it.
    static std::string_view withoutByteOrderMark(std::string_view text);
};
