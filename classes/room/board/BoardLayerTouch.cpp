// What all board views do with a finger: following it, and magnifying the board under a long press.

#include "room/board/BoardLayerBase.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "z4render/drawing/CCZ4ClippingLayer.h"

#include <algorithm>
#include <cmath>

using namespace mirel2d;

namespace {

constexpr float kLongPressSeconds = 0.3f;
constexpr float kZoomSeconds = 0.2f;
/// A finger that has gone this far both across and up is dragging, not resting.
constexpr float kRestingReach = 25;

// Only this finger aims, plays and zooms; further ones are claimed on the skin and otherwise
// ignored.
bool isFirstFinger(const Touch* touch) {
    return touch->getID() == 0;
}

} // namespace

// In the stone layer's own units, so a place means the same crossing while the board is enlarged.
Vec2 BoardLayerBase::placeOf(const Touch& touch) const {
    return m_stoneLayer->convertTouchToNodeSpace(&touch);
}

/// The skin is all that can be touched, and of an enlarged one only what its window shows: buttons lie around it.
bool BoardLayerBase::isOnSkin(const Touch& touch) const {
    const auto* window = dynamic_cast<const CCZ4ClippingLayer*>(getParent());
    const Rect skin{m_origin, {BoardGeometry::kSide, BoardGeometry::kSide}};
    return isVisibleInTree() && skin.contains(convertTouchToNodeSpace(&touch)) &&
           (!window || window->getWorldClippingRect().contains(touch.getLocation()));
}

bool BoardLayerBase::onTouchBegan(Touch* touch, Event* /*event*/) {
    if (!isOnSkin(*touch))
        return false;
    if (!isFirstFinger(touch))
        return true;
    m_pressPos = placeOf(*touch);
    m_pressedSeconds = 0;
    m_touchDown = touchDown(m_pressPos);
    // A long press can enlarge the board only if the view follows the touch and the player's
    // setting allows it.
    m_zoomArmed = m_touchDown && GetPlayerMgr()->settings.pressmode;
    return m_touchDown;
}

void BoardLayerBase::onTouchMoved(Touch* touch, Event* /*event*/) {
    if (!isFirstFinger(touch))
        return;
    const Vec2 place = placeOf(*touch);
    // Moving 40 across and 10 up keeps the zoom armed; 30 both ways disarms it.
    if (std::abs(place.x - m_pressPos.x) > kRestingReach && std::abs(place.y - m_pressPos.y) > kRestingReach)
        m_zoomArmed = false;
    if (isOnSkin(*touch))
        touchMoved(place);
}

void BoardLayerBase::onTouchEnded(Touch* touch, Event* event) {
    // The lift is handled before the shared clean-up, since `touchOver` may hide the target.
    if (isFirstFinger(touch) && isOnSkin(*touch))
        touchLifted(placeOf(*touch));
    onTouchCancelled(touch, event);
}

void BoardLayerBase::onTouchCancelled(Touch* touch, Event* /*event*/) {
    if (!isFirstFinger(touch))
        return;
    m_touchDown = m_zoomArmed = false;
    // Harmless for a board that was not enlarged: `m_actionTime` is 0, so the next `update` goes
    // straight to `kPressNone`.
    m_pressMode = kPressZoomingOut;
    touchOver();
}

bool BoardLayerBase::IsPressInsideTime(float seconds) const {
    return m_touchDown && m_pressedSeconds < seconds;
}

// `m_actionTime` runs up to `kZoomSeconds` and stays there, then runs back to 0. A finger lifted
// halfway therefore shrinks the board from the size it has reached, without a jump.
void BoardLayerBase::update(float dt) {
    if (m_pressMode == kPressZoomedIn) {
        m_actionTime = std::min(m_actionTime + dt, kZoomSeconds);
    } else if (m_pressMode == kPressZoomingOut) {
        m_actionTime = std::max(m_actionTime - dt, 0.f);
        if (m_actionTime == 0)
            m_pressMode = kPressNone;
    } else if (m_zoomArmed && m_geometry.isFullSize()) {
        m_pressedSeconds += dt;
        if (m_pressedSeconds > kLongPressSeconds)
            zoomIn();
    }
    applyMagnifier();
}

void BoardLayerBase::zoomIn() {
    ZeviPlaySound(kSoundZoom);
    m_pressMode = kPressZoomedIn;
    m_zoomArmed = false;
    m_pressedSeconds = m_actionTime = 0;
    // Fixed for the whole zoom, so the board does not shift when the aim moves on.
    m_zoomCentre = m_stoneLayer->getPosition() + m_geometry.placeOf(m_point);
}

void BoardLayerBase::ZoomOut() {
    // A second call while shrinking does nothing and plays no second sound.
    if (m_pressMode != kPressZoomedIn)
        return;
    m_pressMode = kPressZoomingOut;
    ZeviPlaySound(kSoundZoom);
}

void BoardLayerBase::applyMagnifier() {
    // Growth goes from 0 to 1, so the scale goes from 1 to 2. After 0.1 seconds it is 1.5, and the
    // shift by half of `m_zoomCentre` makes up for the distance that scaling adds.
    const float growth = m_actionTime / kZoomSeconds;
    if (std::exchange(m_shownGrowth, growth) == growth)
        return;
    setScale(1 + growth);
    setPosition(m_startPos - m_zoomCentre * growth);
}
