/*
 * Collects wishes for single controls while a UI is built, and carries them out against the real
 * screen height later. I_customBackgroundParsing reads the text of a custom control and fills one
 * of three stores: scroll options, layouts or the button group. The two I_Realign methods then
 * find the controls by name and move or stretch them. They empty the stores as they go, so the
 * parsing has to come first and each note works once.
 */
#include "ui/layer/Interface_customBackground.h"

#include "STRINGUTIL.h"
#include "mirel2d/base/Director.h"
#include "z4/anim/XTrackData.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <map>
#include <utility>

using namespace mirel2d;

namespace {

using Background = Interface_customBackground;

/// Anything shorter names no control.
constexpr std::size_t kShortestList = 3;
/// No layout has this number; callers pass it for none.
constexpr cLayout::eLayout kNoLayout{4};

/// Stretches a sprite by that much, keeping its upper edge.
void growDownwards(Node& node, float growth) {
    auto* sprite = dynamic_cast<CCZ4Sprite*>(&node);
    Rect art;
    if (!sprite || !sprite->aniGetBoundingRect(&art, false) || art.size.height <= 0)
        return;
    // For art 100 high and a growth of 20, the vertical scale gains 0.2 and y drops by 10. That
    // drop cancels the half of the growth that would otherwise go upwards.
    sprite->setNativeScale(sprite->getNativeScale() + Vec2{0, growth / art.size.height});
    sprite->setPositionY(sprite->getPositionY() - growth / 2);
}

void realign(Node& node, Background::ScrollOption option, float extra) {
    const float y = node.getPositionY();
    // With y at 60 and an extra of 100, kToExtra gives 100, kHalfwayToExtra 80, kDownByHalf 10 and
    // kDownByAll -40.
    switch (option) {
    case Background::kToExtra:
        return node.setPositionY(extra);
    case Background::kHalfwayToExtra:
        return node.setPositionY((y + extra) / 2);
    case Background::kDownByHalf:
        return node.setPositionY(y - extra / 2);
    case Background::kDownByAll:
        return node.setPositionY(y - extra);
    case Background::kGrowByHalf:
        return growDownwards(node, extra / 2);
    }
}

} // namespace

bool Interface_customBackground::I_customBackgroundParsing(const CCZ4ControlProperty* property, Utf8View type,
                                                           Utf8View ownName) {
    // A false result sends the control on to the framework in createDefaultControl. A custom
    // control is therefore taken only if its track has a script with a positive value and some
    // text.
    const XTrackData* track = property && type == "<custom>" ? property->track() : nullptr;
    if (!track || !track->script || track->script->value <= 0 || track->freeText.empty())
        return false;
    if (ownName == "group") {
        // The group gets its text whole, while the other two kinds are read line by line.
        m_groupedButtons.setOrder(track->freeText);
        return true;
    }
    if ((ownName != "layout" && ownName != "scroll") || track->freeText.size() < kShortestList)
        return false;
    for (const std::string& line : STRINGUTIL::Split(track->freeText, "\n")) {
        if (ownName == "layout")
            parseLayoutLine(line);
        else
            parseScrollLine(line);
    }
    return true;
}

void Interface_customBackground::parseLayoutLine(const std::string& line) {
    using enum cLayout::eLayout;
    static const std::map<std::string_view, cLayout::eLayout> layouts{
        {"<>>", Stretch}, {"<<>", Move}, {"<<>>", Fill}, {"top", ToTop}, {"bottom", ToBottom}};

    std::vector<std::string> pieces = STRINGUTIL::Split(line, "=");
    if (pieces.size() < 2)
        return;
    // "panel = <>>" splits into "panel " and " <>>"; without the trimming neither the name nor the
    // layout word would match.
    for (std::string& piece : pieces)
        STRINGUTIL::trim(piece, " ");
    if (const auto found = layouts.find(pieces[1]); found != layouts.end())
        I_pushVirtualLayout(pieces[0], found->second);
}

void Interface_customBackground::parseScrollLine(const std::string& line) {
    static const std::map<std::string_view, ScrollOption> options{
        {"t", kToExtra}, {"b", kDownByHalf}, {"bt", kDownByAll}, {"resize", kGrowByHalf}};

    const std::vector<std::string> pieces = STRINGUTIL::Split(line, "|");
    if (pieces.empty())
        return;
    // Unlike a layout line, which is dropped when its word is missing or unknown, a scroll line
    // with just a name still counts.
    const auto found = pieces.size() > 1 ? options.find(pieces[1]) : options.end();
    I_scrollBarOption(pieces[0], found != options.end() ? found->second : kHalfwayToExtra);
}

void Interface_customBackground::I_scrollBarOption(Utf8View name, ScrollOption option) {
    m_scrollExtensions.push_back({std::string(name), option});
}

void Interface_customBackground::I_pushVirtualLayout(Utf8View name, cLayout::eLayout layout) {
    if (!name.empty() && layout != kNoLayout)
        m_virtualLayouts.push_back({std::string(name), layout});
}

void Interface_customBackground::I_RealignScrollExtInfo(CCZ4UILayer* layer) {
    if (!layer)
        return;
    // This may be 0, and the options still run: the two downward moves and the growth then change
    // nothing, but kToExtra sets y to 0 and kHalfwayToExtra halves it.
    const float extra = Director::getInstance()->getWorldSize().height - cLayout::s_designSize.height;
    // The list is taken out of the member before use. If it stayed, kDownByAll would push its
    // control further down each time the layer entered a scene.
    for (const auto& [name, option] : std::exchange(m_scrollExtensions, {})) {
        if (Node* node = layer->getControl(name))
            realign(*node, option, extra);
    }
}

void Interface_customBackground::I_RealignVirtualPositionInfo(CCZ4UILayer* layer) {
    if (layer) {
        for (const auto& [name, layout] : std::exchange(m_virtualLayouts, {}))
            cLayout::setPositionByLayout(layout, layer->getControl(name));
    }
    m_groupedButtons.updateButtonResize(this);
    m_groupedButtons.clear();
}

void Interface_customBackground::_convertScale(Vec2& result, bool useX, bool useY, const Vec2& scale,
                                               const Vec2& value) {
    // On an axis that is not used, the scale passes through alone: a scale of (0.5, 0.5) and a
    // value of (2, 3) with only useX set give (1, 0.5).
    result = {useX ? value.x * scale.x : scale.x, useY ? value.y * scale.y : scale.y};
}
