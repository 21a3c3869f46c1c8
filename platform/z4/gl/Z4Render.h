#pragma once

/// Start and end of the render library.
class Z4Render {
public:
    static Z4Render* Singleton();

    /// Starts the glyph rasteriser and lets the engine's labels draw with it. False when it cannot start.
    bool Initialize();
    /// Drops the caches that outlive their users: font files and the atlases of glyphs and art.
    void Cleanup();
    bool IsInitialized() const { return m_initialized; }

private:
    bool m_initialized = false;
};
