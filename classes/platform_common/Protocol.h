#pragma once

// Where clients look for the servers, and which protocol both speak.

#include <cstdint>

/// That of the master server and of the game servers.
inline constexpr int kProtocolVersion = 829;
inline constexpr std::uint16_t kMasterPort = 20890;
/// That of the practice server. A client learns a game server's port from the master server.
inline constexpr std::uint16_t kGamePort = 20891;
/// That of the configuration, the patches and the web pages. The setting "base_url" names it as well.
inline constexpr std::uint16_t kWebPort = 20880;

/// The path of a professional game record goes on with its number and ".sgf".
inline constexpr std::uint16_t kRecordPort = 32002;
inline constexpr char kRecordPath[] = "/Sgf_UploadFiles/Chongbo/chong";
