// The UI layer's life, look-ups, placement and decoration.

#include "z4render/layer/CCZ4UILayer.h"

#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/base/Missing.h"
#include "z4/anim/XMSceneData.h"
#include "z4/file/Z4FileUtils.h"
#include "z4render/node/CCZ4Rects.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

// An empty name gives null without a search. The maps compare with std::less<>, so a string_view
// is looked up without building a std::string first.
template <class T>
T* findByName(const CCZ4UILayer::ByName<T>& map, std::string_view name) {
    const auto found = name.empty() ? map.end() : map.find(name);
    return found != map.end() ? found->second : nullptr;
}

} // namespace

CCZ4UILayer* CCZ4UILayer::simpleUI(const char* file, const char* multiScene) {
    return makeInitialized<CCZ4UILayer>(&CCZ4UILayer::initWithMultiSceneOfFile, file, multiScene);
}

CCZ4UILayer::CCZ4UILayer() = default;
CCZ4UILayer::~CCZ4UILayer() = default;

void CCZ4UILayer::destroyUI() {
    // The target may release the last other reference to the layer. This hold keeps `this` valid
    // until removeFromParent has returned.
    const auto alive = keepAlive(this);
    // The call goes through a copy, so a target that sets or clears m_onDestroyTarget does not
    // destroy the function that is still running.
    if (const NodeTarget target = m_onDestroyTarget)
        target(this);
    removeFromParent();
}

void CCZ4UILayer::onAttachedToParent() {
    // The walk passes over other nodes and stops at the first CCZ4Layer, so layers further up have
    // no say. With priority 0 here, a layer at -5 gives -5, and one at 5 leaves 0.
    for (Node* ancestor = getParent(); ancestor; ancestor = ancestor->getParent()) {
        if (const auto* layer = dynamic_cast<CCZ4Layer*>(ancestor)) {
            setTouchPriority(std::min(getTouchPriority(), layer->getTouchPriority()));
            return;
        }
    }
}

// A miss is reported as well as returned as null, so code that can do without the control asks
// hasControl first, as makeControlProperty does.
Node* CCZ4UILayer::getControl(Utf8View name) const {
    Node* control = findByName(m_nodesByName, name);
    if (!control)
        reportMissing("control", std::string(name) + " of " + m_multiSceneName + " in " + m_fileName);
    return control;
}

// The name comes from getCommand, which works from the node and not from m_nodesByName. A control
// whose entry was erased here can therefore be put back under the same name by a later call with
// true. The control must not be null.
void CCZ4UILayer::setControlInUse(Node* control, bool inUse) {
    control->setVisible(inUse);
    if (inUse)
        m_nodesByName[getCommand(control)] = control;
    else
        m_nodesByName.erase(getCommand(control));
}

bool CCZ4UILayer::hasControl(Utf8View name) const {
    return findByName(m_nodesByName, name);
}

CCZ4UILayer::ControlProperty* CCZ4UILayer::getControlProperty(Utf8View name) const {
    return findByName(m_propertiesByName, name);
}

// The way leads through the node's name, so two controls that share one both get the later record.
// A node added by hand under a name of its own has no record and gives null.
CCZ4UILayer::ControlProperty* CCZ4UILayer::getControlProperty(const Ref* node) const {
    return getControlProperty(getCommand(node));
}

void CCZ4UILayer::updateUIRect(const Rect& rect, bool apply) {
    m_uiRect = rect;
    if (!apply)
        return;
    if (m_adjustedToPivot)
        adjustUINodeToPivot(true);
    else
        adjustUINodeToCenter();
}

void CCZ4UILayer::adjustUINodeToPivot(bool pivotAtCenter) {
    if (!m_uiNode)
        return;
    m_uiNode->setContentSize(m_uiRect.size);
    // Anchor and position name the same point, so the picture does not shift; only the fixed point
    // for scaling and turning changes. A rectangle at (100, 50) of 200 by 100 has its fixed point
    // at (200, 100).
    m_uiNode->setAnchorPoint(pivotAtCenter ? ccz4AnchorPointOfRectCenter(m_uiRect) : Vec2());
    m_uiNode->setPosition(pivotAtCenter ? m_uiRect.center() : Vec2());
    m_adjustedToPivot = true;
    m_pivotAtCenter = pivotAtCenter;
}

void CCZ4UILayer::adjustUINodeToCenter() {
    if (!m_uiNode)
        return;
    adjustUINodeToPivot(true);
    const Node* parent = m_uiNode->getParent();
    m_uiNode->setPosition(
        (parent ? parent->getContentSize() : Director::getInstance()->getLogicalWinSize()).center());
    // The call above has set this flag to true, so it must be cleared afterwards. updateUIRect and
    // adjustUINodeAgain choose the placement by it.
    m_adjustedToPivot = false;
}

void CCZ4UILayer::adjustUINodeAgain(bool keepLayerPosition) {
    const Vec2 position = getPosition();
    if (m_adjustedToPivot)
        adjustUINodeToPivot(m_pivotAtCenter);
    else
        adjustUINodeToCenter();
    if (keepLayerPosition)
        setPosition(position);
}

Sequence* CCZ4UILayer::getTrackAction(const char* trackName, bool relative) const {
    if (!m_uiSprite || Utf8View(trackName).empty())
        return nullptr;
    return getTrackAction(m_uiSprite->aniGetTrackNo(trackName), relative);
}

Sequence* CCZ4UILayer::getTrackAction(int trackIndex, bool relative) const {
    return m_uiSprite ? m_uiSprite->getTrackAction(m_uiSprite->aniGetTrack(trackIndex), relative) : nullptr;
}

bool CCZ4UILayer::runTrackAction(const char* multiSceneName, bool relative) {
    const XMSceneData* multiScene = m_uiSprite ? m_uiSprite->getMultiScene(multiSceneName) : nullptr;
    if (!multiScene)
        return false;
    // Tracks without a sprite control of their name are skipped, and the result is true even if
    // nothing moves. The look-up avoids getControl, which would report each unmatched track.
    // Actions already running are not stopped here.
    for (const XTrackData& track : multiScene->tracks) {
        auto* sprite = dynamic_cast<CCZ4Sprite*>(findByName(m_nodesByName, track.name));
        if (Sequence* action = sprite ? m_uiSprite->getTrackAction(&track, relative) : nullptr)
            sprite->runAction(action);
    }
    return true;
}

void CCZ4UILayer::stopAllTrackAction() {
    // The list of nodes, unlike the name map, also holds controls that are out of use and each of
    // several that share a name.
    for (Node* node : m_controlNodes)
        node->stopAllActions();
}

CCZ4Sprite* CCZ4UILayer::getEffectSpriteContainingTrack(const char* trackName) const {
    const int trackNo = m_uiSprite ? m_uiSprite->aniGetTrackNo(trackName) : -1;
    for (CCZ4Sprite* sprite : m_effectSprites) {
        int first = 0;
        int last = 0;
        sprite->getMultiSceneDrawingTrackScope(&first, &last);
        // The scope decides which sprite draws the track, and a negative end means no upper limit.
        // A scope of 4 to 6 takes track 5 but not 7; one of -1 to 2 takes track 0.
        if (sprite->aniGetTrack(trackNo) && trackNo >= first && (last < 0 || trackNo <= last))
            return sprite;
    }
    return nullptr;
}

void CCZ4UILayer::playEffectSpriteAnimation() {
    std::ranges::for_each(m_effectSprites, &CCZ4Sprite::playAnimation);
}

void CCZ4UILayer::pauseEffectSpriteAnimation() {
    std::ranges::for_each(m_effectSprites, &CCZ4Sprite::pauseAnimation);
}

void CCZ4UILayer::resumeEffectSpriteAnimation() {
    std::ranges::for_each(m_effectSprites, &CCZ4Sprite::resumeAnimation);
}

void CCZ4UILayer::stopEffectSpriteAnimation() {
    std::ranges::for_each(m_effectSprites, &CCZ4Sprite::stopAnimation);
}

// The default size stays as it is. Layers without a font name of their own read these values
// whenever they ask for their font, so a change reaches them too.
void CCZ4UILayer::setDefaultFont(Utf8View name, FontQuality quality) {
    s_defaultFontName = name;
    s_defaultFontQuality = quality;
}

std::string CCZ4UILayer::changeToDefaultSprFolder(Utf8View path) {
    // The folder is put in front unchanged, so it needs its own trailing separator, as in "spr/".
    return s_defaultSprFolder + Z4FileUtils::ExtractFileName(path);
}

void CCZ4UILayer::setFont(Utf8View name, float size, FontQuality quality) {
    m_fontName = name;
    m_fontSize = size;
    m_fontQuality = quality;
}
