#pragma once

/// Patched files are on trial from the start of the program until the sign-in stands on the screen. A game that
/// dies before leaves its mark in their folder, and the next start does without them.
///
/// It is no fault of theirs when the player closes the game on the way, or when a download is broken off.
namespace PatchTrial {

/// From now on the files of the data path win over those of the program, unless a game has died with them.
void begin();
/// They have passed, or the game has ended in good order.
void end();

} // namespace PatchTrial
