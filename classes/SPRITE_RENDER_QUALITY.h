#pragma once

/// Lets weak devices leave out tracks of the art: one whose free text says {"showLevel": N} is drawn only on a
/// device of at least that level. A level counts when it is at least 1 and below the highest.
class SPRITE_RENDER_QUALITY {
public:
    /// The levels are read from the files that are loaded from now on.
    static void registerSpriteTrackVisibleControlFunc();
    static void unregisterSpriteTrackVisibleControlFunc();
    static void setLowspecDeviceLevel(int level);
};
