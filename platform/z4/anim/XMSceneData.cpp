#include "z4/anim/XMSceneData.h"

#include "z4/anim/XItems.h"

XTrackData* XMSceneData::GetPtrTrack(int trackNo) {
    return z4ItemAt(tracks, trackNo);
}

const XTrackData* XMSceneData::GetPtrTrack(int trackNo) const {
    return z4ItemAt(tracks, trackNo);
}

int XMSceneData::FindTrackIndexByName(const char* trackName) const {
    return z4NumberOf(tracks, trackName);
}
