#pragma once

#include <string>
#include <string_view>

/// Bytes as padded Base64 text.
std::string base64encode(std::string_view bytes);
/// The bytes of a Base64 text; nothing when it is malformed.
std::string base64decode(std::string_view text);
