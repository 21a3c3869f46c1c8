#pragma once

#include <cstdint>

namespace mirel2d {
class FiniteTimeAction;
class Node;
} // namespace mirel2d

/// How a popup comes and goes. Any other number means no animation.
enum class ePopupActionType : std::int32_t {
    None,
    Default, ///< Whatever CCZ4Popup's default is.
    Spring,
    FoldVertically,
    FoldHorizontally,
    Fade,
    Spin,
    Slide, ///< From and to below the screen.
};
using ePopupOpenActionType = ePopupActionType;
using ePopupCloseActionType = ePopupActionType;

/// Puts `window` into the state that the animation starts from. Both give null for a type that names no animation.
mirel2d::FiniteTimeAction* ccz4CreatePopupOpenAction(ePopupOpenActionType type, mirel2d::Node& window);
mirel2d::FiniteTimeAction* ccz4CreatePopupCloseAction(ePopupCloseActionType type);
