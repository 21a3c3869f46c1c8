#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/text/TextView.h"
#include "z4render/layer/CCZ4ControlProperty.h"

#include <cstdint>
#include <string>

class CCZ4UILayer;
namespace mirel2d {
class CCZ4Font;
}

/// The steps that popups and layers which grow with their texts have in common.
namespace CCZ4Stretching {

/// The control whose art is stretched.
inline constexpr const char* kFrameName = "<scene>resize";
/// A wrap width at which no text wraps.
inline constexpr float kOneLineWidth = 10240;

/// The bits of CCZ4ControlProperty::layoutFlags: how a control follows the frame's growth.
enum LayoutFlag : std::uint64_t {
    kWiden = 1,
    kHeighten = 2,
    kMoveUp = 4,
    kMoveDown = 8,
    kMoveLeft = 16,
    kMoveRight = 32
};

inline mirel2d::Size larger(mirel2d::Size a, mirel2d::Size b) {
    return {std::max(a.width, b.width), std::max(a.height, b.height)};
}
inline mirel2d::Size smaller(mirel2d::Size a, mirel2d::Size b) {
    return {std::min(a.width, b.width), std::min(a.height, b.height)};
}
inline mirel2d::Size plus(mirel2d::Size a, mirel2d::Size b) {
    return {a.width + b.width, a.height + b.height};
}
inline mirel2d::Size minus(mirel2d::Size a, mirel2d::Size b) {
    return plus(a, b * -1);
}

/// The room that a text would need in the label, which is left as it was. With `keepWidth`, a text of more than one
/// line takes all of the wrap width.
mirel2d::Size measureWrapped(mirel2d::CCZ4Font& font, float wrapWidth, Utf8View text, bool keepWidth);
float measureLine(mirel2d::CCZ4Font& font, Utf8View text);

/// Gives those flags to the label of that name, which may be a child control. Null when there is none.
CCZ4ControlProperty* findTextProperty(const CCZ4UILayer& layer, const std::string& ownName, std::uint64_t flags);
/// The flags that keep a top-level control on its side of the body.
std::uint64_t flagsBeside(const CCZ4ControlProperty& body, const CCZ4ControlProperty& control,
                          const mirel2d::Node& node, const mirel2d::Node& uiNode);

/// Gives how far the frame's centre moves: art stretches about its own origin, wherever that lies.
mirel2d::Vec2 stretchFrame(mirel2d::CCZ4Sprite& sprite, const CCZ4ControlProperty& frame, mirel2d::Size growth);
/// Where a control belongs when the frame has grown up and to the right, its lower left corner staying. That corner
/// is also where the frame's children count from.
mirel2d::Rect grownRect(const CCZ4ControlProperty& control, mirel2d::Size growth);
/// Moves the node there; a label gets the rectangle as its box.
void placeControl(mirel2d::Node& node, const mirel2d::Rect& rect);

} // namespace CCZ4Stretching
