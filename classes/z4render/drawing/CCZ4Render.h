#pragma once

/// Starts the render library and joins it to the engine: its GL state goes through the engine's cache, and what it
/// draws is counted with the engine's frame.
class CCZ4Render {
public:
    /// The first call runs `init`.
    static CCZ4Render* sharedZ4Render();

    /// True at once when the library runs already. After a failure it can be tried again.
    bool init();
    void cleanup();
    bool isInitialized() const { return m_initialized; }

    /// Carry the library's resources over a lost GL surface; see `Z4ResManager`.
    void restoreResource();
    void processDeviceLost();
    void processDeviceRestore();

private:
    CCZ4Render();
    ~CCZ4Render();

    bool m_initialized = false;
};
