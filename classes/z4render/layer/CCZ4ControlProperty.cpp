/*
 * Looks the track up in the sprite anew on each call.
 */
#include "z4render/layer/CCZ4ControlProperty.h"

#include "z4render/sprite/CCZ4Sprite.h"

XTrackData* CCZ4ControlProperty::track() const {
    return sprite ? sprite->aniGetTrack(trackIndex) : nullptr;
}
