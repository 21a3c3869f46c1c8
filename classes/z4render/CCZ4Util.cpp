/*
 * Unpacks an app icon that the Java side gives as bytes: a width, a height, then four bytes for
 * each pixel. An answer that is too short, or has a size of zero or less, leaves no pixels and 0
 * by 0.
 */
#include "z4render/CCZ4Util.h"

#include "java/JavaSide.h"

#include <cstring>

namespace CCZ4Util {

void GetAndroidIcon(const std::string& package, std::vector<std::uint8_t>& pixels, int& width, int& height) {
    constexpr std::uint64_t kBytesPerPixel = 4;
    pixels.clear();
    width = height = 0;

    const JavaSide::Bytes answer = javaSide().AppInfo.getAppIcon(package);
    struct {
        std::int32_t width, height;
    } header{};
    if (answer.size() < sizeof header)
        return;
    std::memcpy(&header, answer.data(), sizeof header);
    if (header.width <= 0 || header.height <= 0)
        return;
    // Multiplied in 64 bits from the start, so even the largest header values cannot overflow; 2
    // by 3 pixels need 24 bytes.
    const std::uint64_t size = kBytesPerPixel * header.width * header.height;
    if (size > answer.size() - sizeof header)
        return;

    const std::uint8_t* first = answer.data() + sizeof header;
    pixels.assign(first, first + size);
    width = header.width;
    height = header.height;
}

void GetAndroidIcon(const std::string& package, const std::function<void(const char*, int, int)>& callback) {
    std::vector<std::uint8_t> pixels;
    int width = 0;
    int height = 0;
    GetAndroidIcon(package, pixels, width, height);
    // The pixels go when this function returns, so the callback must copy what it keeps.
    if (callback)
        callback(pixels.empty() ? nullptr : reinterpret_cast<const char*>(pixels.data()), width, height);
}

} // namespace CCZ4Util
