#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4render/layer/CCZ4UIControl.h"

#include <cstdint>
#include <string>

namespace mirel2d {
class CCZ4Sprite;
class Node;
} // namespace mirel2d

/// What a UI layer knows of one control track; known to its users as CCZ4UILayer::ControlProperty.
struct CCZ4ControlProperty {
    /// The full name, tag included; at most 63 bytes.
    std::string name;
    /// As drawn: in the UI node's space, or in the parent control's for a child control.
    mirel2d::Rect rect;
    mirel2d::Vec2 center;
    /// The scale of the track's scene, or the one that fitted linked art into the rectangle.
    mirel2d::Vec2 scale{1, 1};
    int trackIndex = -1;
    /// The parent of a child control, else null.
    mirel2d::Node* parent = nullptr;
    /// For layers that resize: how the control follows.
    std::uint64_t layoutFlags = 0;
    CCZ4UIControl::eType type = CCZ4UIControl::eType::None;
    /// The layer's UI sprite.
    mirel2d::CCZ4Sprite* sprite = nullptr;

    /// The control's track; null when the sprite does not show a multi-scene that has it.
    XTrackData* track() const;
};
