#pragma once

#include <cstdint>

struct XTRACK_SCRIPT;

/// Where an event query stands. A fresh record starts a query; each call moves it to the next event.
struct XQUERYMSCENE {
    int trackNo = -1;
    std::uint64_t time = 0; ///< When the event is due, on the same growing clock as the window.
    int multiSceneNo = -1;
};

struct XQUERYMSCENE_SOUND : XQUERYMSCENE {
    const char* fileName = ""; ///< Lives as long as the animation file.
};

struct XQUERYMSCENE_SCRIPT : XQUERYMSCENE {
    const XTRACK_SCRIPT* script = nullptr;
};
