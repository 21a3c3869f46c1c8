#pragma once

#include <optional>
#include <span>
#include <string_view>

/// A coder of frame bodies. Both ways give the length of the output; nothing when the input is damaged or the
/// output does not fit.
class CCompress {
public:
    virtual ~CCompress() = default;

    virtual std::optional<int> Compress(std::string_view source, std::span<char> destination) = 0;
    virtual std::optional<int> Decompress(std::string_view source, std::span<char> destination) = 0;
};

/// zlib streams, with header and checksum.
namespace CUtilZip {
std::optional<int> Compress(std::string_view source, std::span<char> destination);
std::optional<int> Decompress(std::string_view source, std::span<char> destination);
} // namespace CUtilZip

class CZIP final : public CCompress {
public:
    std::optional<int> Compress(std::string_view source, std::span<char> destination) override {
        return CUtilZip::Compress(source, destination);
    }
    std::optional<int> Decompress(std::string_view source, std::span<char> destination) override {
        return CUtilZip::Decompress(source, destination);
    }
};

/// The coder for the compression type of a frame header; null when there is none. Coders keep nothing between
/// calls, so one of each serves everybody.
CCompress* GetCompress(int type);

/// Codes with the coder of a compression type.
std::optional<int> UtilCompress(int type, std::span<char> destination, std::string_view source);
std::optional<int> UtilDecompress(int type, std::span<char> destination, std::string_view source);
