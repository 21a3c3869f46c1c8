#pragma once

#include <string>
#include <string_view>

/// The device's protected storage, which the game only reads: "credentials.ini" in the player's folder, with lines
/// such as "ID = mirae". The file counts only while nobody but its owner has access to it (chmod 600).
namespace CredentialStore {

inline constexpr std::string_view kUserId = "ID";
inline constexpr std::string_view kPassword = "PW";

/// UTF-8, and empty when absent. A credential: never log it.
std::string get(std::string_view entry);

} // namespace CredentialStore
