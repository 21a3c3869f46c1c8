// What a board view shows. Touches and the magnifier are in BoardLayerTouch.cpp.

#include "room/board/BoardLayerBase.h"

#include "dispatch/Notifications.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "mirel2d/base/NotificationCenter.h"
#include "room/RoomBase.h"
#include "room/board/BoardLines.h"
#include "room/board/StoneObject.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"
#include "z4render/drawing/CCZ4ClippingLayer.h"

#include <algorithm>

using namespace mirel2d;

namespace {

constexpr std::uint8_t kUnplayedOpacity = 150;

// The skin and the lines share a number but not a parent: the skin lies in this layer, the lines
// lie under the stones in the stone layer.
enum BoardOrder { kZSkin = -1, kZLines = -1, kZOverStones = 5, kZStoneLayer = 10 };

template <class T>
void removeAndForget(T*& node) {
    // The member is cleared before the node is removed, as the removal may destroy the node.
    if (node)
        std::exchange(node, nullptr)->removeFromParent();
}

} // namespace

BoardLayerBase::BoardLayerBase() {
    NotificationCenter::getInstance()->addObserver(this, &BoardLayerBase::RefreshBoardUI,
                                                   Notification::kBoardSkinChanged);
}

BoardLayerBase::~BoardLayerBase() {
    // Without this the centre could still call a board that is gone.
    NotificationCenter::getInstance()->removeAllObservers(this);
}

bool BoardLayerBase::init(float x0, float y0) {
    // A second init keeps the first origin and does not build the stones again.
    if (m_stoneLayer)
        return true;
    if (!CCZ4Layer::init())
        return false;
    m_origin = {x0, y0};
    setContentSize({BoardGeometry::kSide, BoardGeometry::kSide});
    setAnchorPoint({0, 0});
    // SetBoardLine uses the stone layer, the lines and every stone, so these must exist first.
    InitStones();
    SetBoardLine(kMaxBoardLines);
    setTouchEnabled(true);
    return true;
}

// Makes all 361 stones once. Smaller boards use the same objects, so a change of size creates
// none.
void BoardLayerBase::InitStones() {
    m_stoneLayer = ccz4CreateNode<CCZ4Layer>();
    addChild(m_stoneLayer, kZStoneLayer);
    m_lines = ccz4CreateNode<BoardLines>();
    m_stoneLayer->addChild(m_lines, kZLines);
    // From the upper left, so that a stone's shadow falls only under those drawn after it.
    for (int x = 0; x < kMaxBoardLines; ++x)
        for (int y = 0; y < kMaxBoardLines; ++y)
            m_stoneLayer->addChild(m_stones[x][y] = StoneObject::CreateStone({x, y}));
}

bool BoardLayerBase::mountIn(Node* frame) {
    if (!frame)
        return false;
    // Cancels the origin: with the skin at (10, 20) in the layer, the layer goes to (-10, -20) and
    // the skin starts at the frame's corner.
    m_startPos = -m_origin;
    setPosition(m_startPos);
    auto* window = CCZ4ClippingLayer::createClippingLayer({{0, 0}, getContentSize()}, this);
    window->setIgnoreAnchorPointForPosition(true);
    frame->addChild(window);
    return true;
}

void BoardLayerBase::onEnter() {
    CCZ4Layer::onEnter();
    // The stones were cleared when the board last left the scene, so entering has to draw them
    // again.
    RefreshBoardUI();
    RefreshUI();
}

void BoardLayerBase::onExit() {
    ClearStones();
    CCZ4Layer::onExit();
}

void BoardLayerBase::SetBoardLine(int lines) {
    m_geometry = {std::clamp(lines, kMinBoardLines, kMaxBoardLines)};
    // Moves the lower left crossing to its place on the skin. The margin is (480 - 18 * 25) / 2 +
    // 0.5 = 15.5 on 19 lines and (480 - 8 * 52) / 2 + 0.5 = 32.5 on 9.
    m_stoneLayer->setPosition(m_origin + Vec2{m_geometry.margin(), m_geometry.margin()});
    m_lines->setGeometry(m_geometry);
    for (const auto& column : m_stones)
        for (StoneObject* stone : column)
            stone->SetBoardLine(m_geometry.lines);
    // The target and the hint were placed and scaled for the old lines, so both go.
    HideTarget(false);
    StopStrokeAni();
    selectSkin();
}

void BoardLayerBase::RefreshBoardUI(Ref*) {
    // Without a board in use the art chosen before stays.
    if (const ZURIVBOARD_DATA* board = GetPlayerMgr()->boardInUse())
        m_skinArt = {board->file.utf8(), board->scene.utf8()};
    selectSkin();
}

void BoardLayerBase::selectSkin() {
    const auto& [file, name] = m_skinArt;
    if (file.empty())
        return;
    // Every size below 19 lines takes the "_9" scene.
    const std::string scene = name + (m_geometry.isFullSize() ? "" : "_9");
    // The old skin is removed only once the new one has loaded, so a failure leaves the board with
    // the skin it had.
    if (CCZ4Sprite* skin = CCZ4Sprite::spriteSceneWithFile(file.c_str(), scene.c_str())) {
        removeAndForget(m_skin);
        m_skin = skin;
        m_skin->setPosition(m_origin);
        addChild(m_skin, kZSkin);
    }
}

// The stones

void BoardLayerBase::RefreshUI() {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    const int id = GetRuleBoardId();
    if (!rules.IsValid(id))
        return ClearStones();
    // Has to come before the loops, which run over the lines of the geometry.
    if (const int lines = rules.GetBoardSize(id); lines != m_geometry.lines)
        SetBoardLine(lines);

    const tagPOINTTTYPE last = lastMove();
    const bool estimating = rules.IsCalcHouseMode(id);
    for (int x = 0; x < m_geometry.lines; ++x)
        for (int y = 0; y < m_geometry.lines; ++y) {
            StoneObject& stone = *m_stones[x][y];
            // ChangeInfo would take the territory away, so during an estimate a point that has
            // territory and an unchanged stone is passed over.
            if (estimating && isPlayer(stone.GetTerritory()) && stone.GetColour() == rules.GetStone(id, x, y))
                continue;
            stone.SetMoveNum(m_showStoneNumber ? shownNumber(rules.GetMoveNum(id, x, y)) : StoneObject::kNoNumber);
            stone.ChangeInfo(rules.GetStone(id, x, y), last == tagPOINTTTYPE{x, y});
        }
    // The loop has just wiped the count's territory, so it is drawn again; during an estimate it
    // would cover the estimate's.
    if (m_count && !estimating)
        ShowTerritory(*m_count);
}

tagPOINTTTYPE BoardLayerBase::lastMove() const {
    tagPOINTTTYPE point = kNoBoardPoint;
    GetRuleMgr()->GetLastMove(GetRuleBoardId(), point.x, point.y);
    return point;
}

void BoardLayerBase::ClearStones() {
    // Goes over the whole grid, whatever the current number of lines.
    for (const auto& column : m_stones)
        for (StoneObject* stone : column) {
            stone->SetMoveNum(StoneObject::kNoNumber);
            stone->ChangeInfo(STONE_EMPTY, false);
        }
}

void BoardLayerBase::ChangeStoneCounting(int x, int y, int owner, float scale) {
    if (StoneObject* stone = GetStoneObject(x, y))
        stone->ChangeCounting(owner, scale);
}

void BoardLayerBase::ShowTerritory(const ByteGrid& owners) {
    for (int x = 0; x < m_geometry.lines; ++x)
        for (int y = 0; y < m_geometry.lines; ++y) {
            // The sign gives the side and the size a percentage: 70 marks black at 0.7, -40 marks
            // white at 0.4. A 0 goes to white at scale 0.
            const int value = GameSystemMgr::GetCalcPowerValue(owners[x][y]);
            ChangeStoneCounting(x, y, value > 0 ? STONE_BLACK : STONE_WHITE,
                                static_cast<float>(std::abs(value)) / 100);
        }
}

void BoardLayerBase::ShowEstimate(const ByteGrid& owners) {
    ShowTerritory(owners);
    // The territory is drawn in either case, but the rule board takes over the values only while
    // it is estimating.
    if (GetRuleMgr()->IsCalcHouseMode(GetRuleBoardId()))
        GetRuleMgr()->CalcPowerHouse(GetRuleBoardId(), owners);
}

void BoardLayerBase::ShowCount(const ByteGrid& owners) {
    // Kept so that RefreshUI can draw the count again.
    m_count = owners;
    ShowTerritory(owners);
}

bool BoardLayerBase::isOccupied(tagPOINTTTYPE point) const {
    return isPlayer(GetRuleMgr()->GetStone(GetRuleBoardId(), point.x, point.y));
}

void BoardLayerBase::playMoveSound() const {
    GameSystemMgr::GamePlayTurnSound(GetRuleMgr()->GetLastCaptureCount(GetRuleBoardId()));
}

// The record

void BoardLayerBase::MoveN(int moves) {
    // From node 4, a step of -10 gives -6, which is raised to 0, the start. Without that limit it
    // would jump to the end of the record.
    const int id = GetRuleBoardId();
    // To the rule board a negative node is the last one.
    GetRuleMgr()->Play(id, moves == 0 ? 0 : std::max(GetRuleMgr()->GetCurrNode(id) + moves, 0));
}

void BoardLayerBase::MoveLast() {
    GetRuleMgr()->Play(GetRuleBoardId(), -1);
}

bool BoardLayerBase::IsLast() const {
    return GetRuleMgr()->IsLastMove(GetRuleBoardId());
}

// The target and the hint

CCZ4Sprite* BoardLayerBase::putOverStones(CCZ4Sprite* sprite, tagPOINTTTYPE point) {
    // As a child of the stone layer the sprite can use placeOf directly, whose places are measured
    // from the lower left crossing.
    m_stoneLayer->addChild(sprite, kZOverStones);
    sprite->setPosition(m_geometry.placeOf(point));
    sprite->setScale(m_geometry.stoneScale());
    return sprite;
}

CCZ4Sprite* BoardLayerBase::putUnplayedStone(int colour, tagPOINTTTYPE point) {
    CCZ4Sprite* stone = StoneObject::picture(StoneObject::stoneSheet(colour, m_geometry));
    stone->setOpacity(kUnplayedOpacity);
    return putOverStones(stone, point);
}

bool BoardLayerBase::aimAt(tagPOINTTTYPE point, int colour) {
    HideTarget(false);
    // Stored even when aiming then fails, so that BoardLayer::touchMoved does not try the same
    // point again until the finger reaches another.
    m_point = point;
    if (isOccupied(point) || !isPlayer(colour))
        return false;
    m_targetStone = putUnplayedStone(colour, point);
    if (marksTarget())
        m_targetMarker = putOverStones(StoneObject::picture(StoneObject::targetSheet(m_geometry)), point);
    m_lines->setAimed(point);
    // The facade has to know the point too: BoardLayer::NormalTouch compares the next touch with
    // it.
    GameSystem()->SetTargetPoint(point);
    return true;
}

void BoardLayerBase::HideTarget(bool zoomOut) {
    // The stone's pointer tells whether there is a target to clear. Shrinking does not depend on
    // it, so a magnified board can shrink without one.
    if (IsShowTarget()) {
        removeAndForget(m_targetStone);
        removeAndForget(m_targetMarker);
        m_lines->setAimed(kNoBoardPoint);
        GameSystem()->SetTargetPoint(kNoBoardPoint);
    }
    if (zoomOut)
        ZoomOut();
}

void BoardLayerBase::SetStrokeAni(int x, int y) {
    // The old hint goes first, so it also disappears when the new one is a pass or the player has
    // no colour.
    StopStrokeAni();
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (!room || !isPlayer(room->GetMyStone()))
        return;
    if (!m_geometry.contains({x, y})) {
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_STROKE_PASS"), 2);
        return;
    }
    m_strokePoint = {x, y};
    m_strokeStone = putUnplayedStone(room->GetMyStone(), m_strokePoint);
    m_strokeAni = CCZ4Sprite::spriteMultiSceneWithFile("spr/zuriv_matching.z4spr", "click");
    if (m_strokeAni) {
        // Replaces the scale that putOverStones has set: this animation grows with the pitch, by
        // 52 / 25 = 2.08 on 9 lines and 1 on 19.
        putOverStones(m_strokeAni, m_strokePoint)->setScale(m_geometry.pitch() / BoardGeometry().pitch());
        m_strokeAni->setAniPlayLoop(true);
        m_strokeAni->playAnimation();
    }
}

void BoardLayerBase::StopStrokeAni() {
    // Either sprite may be null here, as after a failed load of the animation; removeAndForget
    // passes over it.
    removeAndForget(m_strokeAni);
    removeAndForget(m_strokeStone);
    m_strokePoint = kNoBoardPoint;
}
