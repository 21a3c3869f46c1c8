#pragma once

#include "ui/layout/cLayout.h"
#include "ui/widgets/groupedButtonControl.h"

#include <cstdint>
#include <string>
#include <vector>

/// The part of a layer that fits its controls to a screen taller than the design.
///
/// While the UI is built it notes what the layer's "<custom>" controls ask for, one control on each line:
///
///     <custom>layout    NAME = <>>  stretches      NAME = <<>  moves down      NAME = <<>>  fills the screen
///                       NAME = top, NAME = bottom  goes with that edge of the safe area
///     <custom>scroll    NAME|t, |b, |bt, |bb or |resize: see ScrollOption
///     <custom>group     the buttons of a row, from left to right
///
/// The notes are applied when the layer first enters a scene, and then dropped.
class Interface_customBackground {
public:
    /// What becomes of a control when the world is `extra` higher than the design.
    enum ScrollOption : std::int32_t {
        kToExtra,         ///< "t": its y becomes `extra`.
        kHalfwayToExtra,  ///< "bb", and any unknown word.
        kDownByHalf,      ///< "b"
        kDownByAll,       ///< "bt"
        kGrowByHalf = 11, ///< "resize": a sprite grows downwards.
    };

    virtual ~Interface_customBackground() = default;

    cLayout::eVerticalAnchor getVerticalAnchor() const { return m_verticalAnchor; }
    groupedButtonControl& getGroupedButtonControl() { return m_groupedButtons; }

    /// Reads one control; false when it is no "<custom>" control of the three, or says nothing.
    bool I_customBackgroundParsing(const CCZ4ControlProperty* property, Utf8View type, Utf8View ownName);
    void I_scrollBarOption(Utf8View name, ScrollOption option);
    void I_pushVirtualLayout(Utf8View name, cLayout::eLayout layout);

    /// Names that the layer lacks are skipped.
    void I_RealignScrollExtInfo(CCZ4UILayer* layer);
    /// Also widens the grouped buttons.
    void I_RealignVirtualPositionInfo(CCZ4UILayer* layer);

    /// The layers draw no background of their own, so there is nothing to put back.
    void I_resetCustomBackground() {}
    static void _convertScale(mirel2d::Vec2& result, bool useX, bool useY, const mirel2d::Vec2& scale,
                              const mirel2d::Vec2& value);

protected:
    /// A "<layout>" control changes it.
    cLayout::eVerticalAnchor m_verticalAnchor = cLayout::eVerticalAnchor::Bottom;

private:
    struct scrollExtInfo {
        std::string name;
        ScrollOption option;
    };
    struct virtualLayout {
        std::string name;
        cLayout::eLayout layout;
    };

    void parseLayoutLine(const std::string& line);
    void parseScrollLine(const std::string& line);

    std::vector<scrollExtInfo> m_scrollExtensions;
    std::vector<virtualLayout> m_virtualLayouts;
    groupedButtonControl m_groupedButtons;
};
