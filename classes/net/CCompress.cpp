/*
 * Picks a coder by the compression type of a frame header and runs zlib through it. UtilCompress
 * and UtilDecompress get the shared coder from GetCompress, and its work ends in runZlib. An
 * unknown type and a zlib failure give the same empty result.
 */
#include "net/CCompress.h"

#include "net/FrameHeader.h"

#include <zlib.h>

namespace {

std::optional<int> runZlib(decltype(&compress) code, std::string_view source, std::span<char> destination) {
    // Goes in as the room in the destination and comes back as the number of bytes written.
    uLongf length = destination.size();
    const int status = code(reinterpret_cast<Bytef*>(destination.data()), &length,
                            reinterpret_cast<const Bytef*>(source.data()), source.size());
    return status == Z_OK ? std::optional(static_cast<int>(length)) : std::nullopt;
}

/// A type is its kind while compression is wanted, and ten times that once it is done.
int kindOf(int type) {
    // For example, 1 stays 1 and 10 becomes 1, while 7 to 9 become 0.
    return type < 7 ? type : type / 10;
}

} // namespace

std::optional<int> CUtilZip::Compress(std::string_view source, std::span<char> destination) {
    return runZlib(compress, source, destination);
}

std::optional<int> CUtilZip::Decompress(std::string_view source, std::span<char> destination) {
    return runZlib(uncompress, source, destination);
}

CCompress* GetCompress(int type) {
    static CZIP zip;
    return kindOf(type) == FrameHeader::kZlibWanted ? &zip : nullptr;
}

std::optional<int> UtilCompress(int type, std::span<char> destination, std::string_view source) {
    CCompress* coder = GetCompress(type);
    return coder ? coder->Compress(source, destination) : std::nullopt;
}

std::optional<int> UtilDecompress(int type, std::span<char> destination, std::string_view source) {
    CCompress* coder = GetCompress(type);
    return coder ? coder->Decompress(source, destination) : std::nullopt;
}
