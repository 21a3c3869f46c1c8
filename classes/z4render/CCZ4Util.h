#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

/// The icon of an installed app as RGBA pixels, from the Java side. An answer that is shorter than the size it
/// states counts as none.
namespace CCZ4Util {

/// Without an icon: no pixels and a size of 0.
void GetAndroidIcon(const std::string& package, std::vector<std::uint8_t>& pixels, int& width, int& height);
/// Without an icon the callback gets (null, 0, 0). The pixels last for the call only.
void GetAndroidIcon(const std::string& package,
                    const std::function<void(const char* pixels, int width, int height)>& callback);

} // namespace CCZ4Util
