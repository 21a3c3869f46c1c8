/*
 * Looks the track up anew each time; null without a sprite.
 */
#include "z4render/CCZ4ControlProperty.h"

#include "z4render/CCZ4Sprite.h"

XTrackData* CCZ4ControlProperty::track() const {
    return sprite ? sprite->aniGetTrack(trackIndex) : nullptr;
}
