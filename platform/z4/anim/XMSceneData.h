#pragma once

#include "z4/anim/XTrackData.h"

#include <cstdint>
#include <string>
#include <vector>

/// A timed composition of tracks, drawn in order: a screen, a popup, a list row, an effect.
struct XMSceneData {
    std::string name;
    std::uint32_t playTime = 0; ///< Milliseconds; 0 for a still.
    std::vector<XTrackData> tracks;

    int GetTrackCount() const { return static_cast<int>(tracks.size()); }
    /// Null for a number that the multi-scene lacks.
    XTrackData* GetPtrTrack(int trackNo);
    const XTrackData* GetPtrTrack(int trackNo) const;
    /// The first track of that name, or -1.
    int FindTrackIndexByName(const char* trackName) const;
};
