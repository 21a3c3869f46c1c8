/*
 * Both directions share a helper that gives mbed TLS a buffer and then cuts it to the bytes
 * written, or to nothing on an error.
 */
#include "z4/text/Base64.h"

#include <mbedtls/base64.h>

namespace {

template <class Coder>
std::string code(Coder coder, std::string_view input, std::size_t room) {
    std::string output(room, '\0');
    std::size_t written = 0;
    const int error = coder(reinterpret_cast<unsigned char*>(output.data()), output.size(), &written,
                            reinterpret_cast<const unsigned char*>(input.data()), input.size());
    output.resize(error ? 0 : written);
    return output;
}

} // namespace

std::string base64encode(std::string_view bytes) {
    // Four characters for each group of up to three bytes, plus a terminator: 4 bytes need 8 + 1.
    return code(mbedtls_base64_encode, bytes, (bytes.size() + 2) / 3 * 4 + 1);
}

std::string base64decode(std::string_view text) {
    return code(mbedtls_base64_decode, text, text.size());
}
