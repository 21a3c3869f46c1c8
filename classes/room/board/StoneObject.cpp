/*
 * Shows one crossing: its stone, and above it a number, last-move marker, board mark or territory
 * square. `ChangeInfo` sets the stone and clears the marks, so `ChangeMark` and `ChangeCounting`
 * have to come after it. When these show something over the stone they hide the number and marker,
 * which the next `ChangeInfo` brings back. The child sprites and labels are made on first use and
 * then kept.
 */
#include "room/board/StoneObject.h"

#include "rules/MarkInfo.h"
#include "z4render/label/CCZ4Font.h"

#include <string>

using namespace mirel2d;

namespace {

/// The sheets for 19 lines. Those of a mark are for a light ground; the next one is for a black stone.
enum StonePicture {
    kLastOnWhite = 3,
    kSquareMark = 4,
    // Has no version for a black stone: the next sheet is `kLastOnBlack`.
    kCrossMark = 6,
    kLastOnBlack = 7,
    kStarPoint = 8,
    kTargetMarker = 10,
    kCircleMark = 11,
    kTriangleMark = 13,
};
// Added for boards that are not full size, so `kStarPoint` is sheet 8 or 22.
constexpr int kLargePictures = 14;

enum StoneLayerOrder { kZLastMove, kZMark, kZNumber, kZMarkLabel };

constexpr const char* kStoneArt = "spr/stone.z4spr";
constexpr const char* kStoneFont = "font/NanumGothicBold.ttf";
constexpr Color4B kInkOnBlack{255, 255, 255, 255};
constexpr Color4B kInkOnLight{0, 0, 0, 255};
constexpr Color4B kLastOnBlackInk{255, 192, 77, 255};
constexpr Color4B kLastOnWhiteInk{196, 36, 10, 255};
constexpr Color4B kLabelHalo{244, 232, 204, 255};

int sheetFor(int picture, BoardGeometry geometry) {
    return picture + (geometry.isFullSize() ? 0 : kLargePictures);
}

void hide(Node* node) {
    if (node)
        node->setVisible(false);
}

} // namespace

// A colour's value is itself the number of its picture.
int StoneObject::stoneSheet(int colour, BoardGeometry geometry) {
    return sheetFor(colour, geometry);
}

int StoneObject::targetSheet(BoardGeometry geometry) {
    return sheetFor(kTargetMarker, geometry);
}

int StoneObject::starSheet(BoardGeometry geometry) {
    return sheetFor(kStarPoint, geometry);
}

CCZ4Sprite* StoneObject::picture(int sheet) {
    auto* sprite = makeAutoreleased<CCZ4Sprite>();
    sprite->initSheetWithFile(kStoneArt, sheet);
    return sprite;
}

StoneObject* StoneObject::CreateStone(tagPOINTTTYPE point) {
    auto* stone = makeAutoreleased<StoneObject>();
    stone->initWithFile(kStoneArt);
    stone->m_point = point;
    // Needs `m_point`, from which it takes the position and visibility.
    stone->SetBoardLine(kMaxBoardLines);
    return stone;
}

void StoneObject::SetBoardLine(int lines) {
    m_geometry = {lines};
    setPosition(m_geometry.placeOf(m_point));
    setScale(m_geometry.stoneScale());
    // A crossing beyond a smaller board is only hidden, so it can return when the board grows:
    // with 9 lines, point (12, 3) is out of sight.
    setVisible(m_geometry.contains(m_point));
    // Repeats the present state, because the sheets depend on the board's size.
    ChangeInfo(m_colour, m_isLastMove);
}

void StoneObject::ChangeInfo(int colour, bool isLastMove) {
    // Values other than the two players' colours count as an empty point.
    m_colour = isPlayer(colour) ? colour : STONE_EMPTY;
    m_isLastMove = isLastMove;
    if (m_colour != STONE_EMPTY)
        setSheet(stoneSheet(m_colour, m_geometry));
    hideMarks();
    showNumberOrMarker();
}

void StoneObject::SetMoveNum(int number) {
    // An unchanged number redraws nothing, so this does not bring back a label that a mark has
    // hidden.
    if (std::exchange(m_number, number) != number)
        showNumberOrMarker();
}

/// A stone has no room for both, so a number marks the last move by its colour.
void StoneObject::showNumberOrMarker() {
    hide(m_numberLabel);
    hide(m_lastMoveSprite);
    const bool onWhite = m_colour == STONE_WHITE;
    if (m_number > 0) {
        const Color4B plain = onWhite ? kInkOnLight : kInkOnBlack;
        const Color4B last = onWhite ? kLastOnWhiteInk : kLastOnBlackInk;
        showText(label(m_numberLabel, kZNumber), std::to_string(m_number), m_isLastMove ? last : plain);
    } else if (m_isLastMove && m_colour != STONE_EMPTY) {
        sprite(m_lastMoveSprite, kZLastMove).setSheet(sheetFor(onWhite ? kLastOnWhite : kLastOnBlack, m_geometry));
    }
}

// An empty owner gets a cross. A square appears on an empty point or on a stone of the other
// colour; a stone on its own side's territory keeps its number or marker.
void StoneObject::ChangeCounting(int owner, float scale) {
    hideMarks();
    if (owner == STONE_EMPTY)
        return showMarkSheet(kCrossMark);
    if (!isPlayer(owner) || owner == m_colour || scale <= 0)
        return;
    std::string scene = owner == STONE_BLACK ? "B_MK_SQUARE" : "W_MK_SQUARE";
    if (!m_geometry.isFullSize())
        scene += "_BIG";
    CCZ4Sprite& square = sprite(m_markSprite, kZMark);
    square.setSceneWithName(scene.c_str(), false);
    square.setScale(scale);
    m_territory = owner;
    hide(m_lastMoveSprite);
    hide(m_numberLabel);
}

void StoneObject::ChangeMark(const tagMARK_INFO& mark) {
    hideMarks();
    if (mark.type == MARK_NONE)
        return;
    hide(m_numberLabel);
    hide(m_lastMoveSprite);
    const bool onBlack = m_colour == STONE_BLACK;
    switch (mark.type) {
    case MARK_CIRCLE:
        // `onBlack` adds 0 or 1, so a circle is picture 11, or 12 on a black stone.
        return showMarkSheet(kCircleMark + onBlack);
    case MARK_TRIANGLE:
        return showMarkSheet(kTriangleMark + onBlack);
    case MARK_SQUARE:
        return showMarkSheet(kSquareMark + onBlack);
    case MARK_CROSS:
        return showMarkSheet(kCrossMark);
    default:
        break;
    }
    // Other mark types are shown as their text.
    CCZ4Font& text = label(m_markLabel, kZMarkLabel);
    showText(text, mark.text, onBlack ? kInkOnBlack : kInkOnLight);
    // The lines would run through a letter on an empty point.
    text.setOutline(kLabelHalo, 0.2f, 4);
    text.enableOutline(m_colour == STONE_EMPTY);
}

void StoneObject::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    // Only the stone's own picture is skipped. Hiding the node instead would also hide the marks
    // of an empty point.
    if (m_colour != STONE_EMPTY)
        CCZ4Sprite::draw(renderer, transform, flags);
}

void StoneObject::showMarkSheet(int picture) {
    CCZ4Sprite& mark = sprite(m_markSprite, kZMark);
    mark.setSheet(sheetFor(picture, m_geometry));
    // The sprite is shared with `ChangeCounting`, which may have left it at another scale.
    mark.setScale(1);
}

void StoneObject::hideMarks() {
    m_territory = STONE_EMPTY;
    hide(m_markSprite);
    hide(m_markLabel);
}

void StoneObject::showText(CCZ4Font& label, const std::string& text, Color4B color) const {
    const float side = m_geometry.stoneSize();
    label.setText(text);
    label.setTextColor(color);
    // Three characters need smaller type: with a side of 40, "99" gets size 22.4 and "100" gets
    // 18.4.
    label.setFontSize(side * (text.size() < 3 ? 0.56f : 0.46f));
    // The layout is set again only when the stone size has changed.
    if (label.getLayoutWidth() != side)
        label.setLayoutContent({side, side}, CCZ4Font::kAlignCenter, CCZ4Font::kVertCenter);
}

// The slot is taken by reference, so the member keeps the new child for later calls. Callers
// choose the sheet or scene themselves, since picture 0 is only a start.
CCZ4Sprite& StoneObject::sprite(CCZ4Sprite*& slot, int zOrder) {
    if (!slot) {
        slot = picture(0);
        addChild(slot, zOrder);
    }
    slot->setVisible(true);
    return *slot;
}

CCZ4Font& StoneObject::label(CCZ4Font*& slot, int zOrder) {
    if (!slot) {
        slot = CCZ4Font::fontWithFile(kStoneFont, m_geometry.stoneSize() / 2);
        slot->setAnchorPoint({0.5f, 0.5f});
        addChild(slot, zOrder);
    }
    slot->setVisible(true);
    return *slot;
}
