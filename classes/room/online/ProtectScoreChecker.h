#pragma once

enum class ProtectScoreCheckType { AskToCount, AgreeToCount, Resign, Pass };

/// Asks before whatever cannot be taken back in an online game.
namespace ProtectScoreChecker {

/// Opens nothing unless that room is the active one.
void ShowProtectScorePopup(ProtectScoreCheckType action, int roomNum);
/// Answers an open question as silence would.
void CloseProtectScorePopup();

} // namespace ProtectScoreChecker
