#pragma once

/// The agent that answers a test harness's questions about the screen. Not built yet, so it never starts.
class YrbSDK {
public:
    static bool initialize() { return false; }
};
