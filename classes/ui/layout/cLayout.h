#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/text/TextView.h"

#include <array>
#include <cstdint>
#include <string>

class CCZ4UILayer;
struct XTrackData;
namespace mirel2d {
class CCZ4Sprite;
class Node;
} // namespace mirel2d

/// Turns the places of the design into places on the device.
///
/// The design lies in the middle of the screen, so a taller screen reaches beyond it equally at the top and the
/// bottom. A screen that uses that room is anchored `Middle`, which lifts it to the safe area's top edge; its list
/// is given `Stretch`, and what stands at its foot `Move`. A node that was placed by an anchor or a layout is
/// placed again when the screen changes (see cLayoutRestoreManager). Null nodes are ignored.
class cLayout {
public:
    /// The first five move a node by a share of what the safe area is larger than the design.
    enum class eVerticalAnchor : std::int32_t {
        None,
        Top,        ///< Up by all of it.
        Middle,     ///< Up by half: it keeps its distance from the top edge.
        Bottom,     ///< Not at all; the anchor of a layer that names none.
        Center,     ///< Up and to the right by half.
        Fixed,      ///< Not at all.
        SafeTop,    ///< y counts from the safe area's top edge.
        SafeMiddle, ///< As Middle.
        SafeBottom, ///< y counts from the safe area's bottom edge.
    };

    /// Any other node that is stretched grows by twice as much, and keeps none of its edges.
    enum class eLayout : std::int32_t {
        None,
        Stretch, ///< A list or a sprite grows downwards by what the safe area is taller than the design.
        Move,    ///< Moves down by that much.
        Fill,    ///< A sprite covers all of the screen.
        // For a screen that is not lifted, whose middle stays in the middle:
        ToTop = 5, ///< Keeps its distance from the safe area's top edge.
        ToBottom,  ///< The same for the bottom edge.
    };

    /// A rectangle of the device, and how far each of its edges lies from the design's.
    struct Offsets {
        float left;
        float right;
        float bottom;
        float top;
        mirel2d::Rect rect;
    };

    /// One place in a row of buttons, and the empty room in it that the neighbours may take.
    struct _groupedBttonEmptySpace {
        float leftSpace = 0;  ///< Widens the left neighbour.
        float rightSpace = 0; ///< Widens the right neighbour.
        bool enabled = false; ///< Whether its own button takes room.
        const _groupedBttonEmptySpace* previous = nullptr;
        const _groupedBttonEmptySpace* next = nullptr;
        std::string name; ///< The button's full control name.
    };

    cLayout() = delete;

    static inline mirel2d::Size s_designSize;
    /// The safe area, whose rectangle is kept at (0, 0), and all that the screen shows.
    static inline Offsets virtualSize{};
    static inline Offsets virtualScreenSize{};
    static constexpr std::array<mirel2d::Vec2, 5> s_anchorPoints{{{0, 0}, {0, 1}, {0, 0.5f}, {0, 0}, {0.5f, 0.5f}}};

    // Measures

    static void setDesignSize(float width, float height) { s_designSize = {width, height}; }
    static mirel2d::Size getDesignSize() { return s_designSize; }
    /// Reads `virtualSize` and `virtualScreenSize` from the director.
    static void updateSizeValues();
    /// In the world, and centred on it: what a notch takes at one edge is left free at the opposite one too.
    static mirel2d::Rect getSafeAreaRect();
    static mirel2d::Size getScreenSize();
    static mirel2d::Vec2 getScreenCenter() { return getScreenSize().center(); }
    /// How far the screen reaches above the design.
    static float GetTopOffsetY();
    /// Device size / design size; 1 without a view and while the world is fitted by its width.
    static float GetSafeAreaScaleX() { return scaleOf(virtualSize).x; }
    static float GetSafeAreaScaleY() { return scaleOf(virtualSize).y; }
    static float GetScreenAreaScaleX() { return scaleOf(virtualScreenSize).x; }
    static float GetScreenAreaScaleY() { return scaleOf(virtualScreenSize).y; }

    // Centring, in a space whose origin is the safe area's lower left corner

    static void setPositionToCenter(mirel2d::Node* node);
    /// Centres a box that has the node's position as its corner, in no more than the design's width.
    static void setPositionToCenterBySize(mirel2d::Node* node, const mirel2d::Size& size);
    static void setPositionToCenterByBoundingSize(mirel2d::CCZ4Sprite* sprite);
    static void setPositionToCenterByScriptSize(mirel2d::CCZ4Sprite* sprite, const char* scriptName);

    // Anchors

    /// Each call shifts the node from where it is.
    static void addPositionByAnchor(mirel2d::Node* node, eVerticalAnchor anchor);
    /// Puts the layer's UI where it was drawn, and shifts it from there.
    static void setPositionByAnchor(CCZ4UILayer* layer, eVerticalAnchor anchor);
    /// Both are zero from `Fixed` on.
    static mirel2d::Vec2 getAnchorPointByAnchor(eVerticalAnchor anchor);
    static mirel2d::Vec2 calOffsetForDesignToDevice(eVerticalAnchor anchor);
    /// Reads a "<layout>" control: the first letter of its script is the anchor (T, C or M, B for the safe ones; t,
    /// c or m, b), its rectangle is the UI's. False for any other control.
    static bool parserLayout(Utf8View tag, const XTrackData* track, eVerticalAnchor& anchor, mirel2d::Rect& rect);

    // Layouts

    /// Resizes the node for the layout and gives the position that it should get; (0, 0) for `None`.
    static mirel2d::Vec2 getDesginedLayoutPosition(eLayout layout, mirel2d::Node* node, bool setX);
    /// The same, and moves the node there.
    static void setPositionByLayout(eLayout layout, mirel2d::Node* node);
    /// Keeps the children in the middle of a node that has grown by `width`. A button's images stay.
    static void moveChildPositionByResize(mirel2d::Node* node, float width);

private:
    static mirel2d::Vec2 scaleOf(const Offsets& area);
};
