/*
 * Installs a load listener that goes through the animation scenes of a loaded sprite file and
 * copies the level found in a track's free text into the track. The device's own level is set
 * separately, under the same range check.
 */
#include "SPRITE_RENDER_QUALITY.h"

#include "cJSONObject.h"
#include "z4/anim/Z4Sprite.h"
#include "z4/anim/Z4XSprAni.h"

namespace {

bool counts(std::int16_t level) {
    return level >= 1 && level < Z4Sprite::getMaxShowDeviceLevel();
}

void readShowLevel(XTrackData& track) {
    cJSONObject options;
    int level = 0;
    // Tracks of another kind are not parsed at all, and a track that fails one of these tests
    // keeps the showLevel it had.
    if (track.kind == XTrackData::kScene && options.parse(track.freeText) &&
        options.getParamInt("showLevel", level) && counts(level))
        track.showLevel = level;
}

void readShowLevels(Z4Sprite* file) {
    Z4XSprAni* animations = file->GetXSprAni();
    for (int number = 0; animations && number < animations->GetMSceneCount(); ++number) {
        for (XTrackData& track : animations->GetMScenePt(number)->tracks)
            readShowLevel(track);
    }
}

} // namespace

void SPRITE_RENDER_QUALITY::registerSpriteTrackVisibleControlFunc() {
    Z4Sprite::setLoadListener(readShowLevels);
}

void SPRITE_RENDER_QUALITY::unregisterSpriteTrackVisibleControlFunc() {
    Z4Sprite::setLoadListener({});
}

void SPRITE_RENDER_QUALITY::setLowspecDeviceLevel(int level) {
    if (counts(level))
        Z4Sprite::setShowDeviceLevel(level);
}
