#pragma once

class PatchFolder;

/// Patched files are on trial from the start of the program until the sign-in stands on the screen. A game that
/// dies before leaves its mark in their folder, and the next start leaves them aside.
///
/// It is no fault of theirs when the player closes the game on the way, or when a download is broken off.
class PatchTrial {
public:
    /// Whether a game has died during its trial. One that is still on its way has not.
    static bool wasLost(const PatchFolder& folder);

    static void begin(const PatchFolder& folder);
    /// They have passed, or the game has ended in good order.
    static void end();
};
