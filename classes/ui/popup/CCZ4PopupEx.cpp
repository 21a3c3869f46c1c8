/*
 * Builds a popup that dims what lies behind it, reports the start and end of its opening, can hide
 * the scene it covers and reacts to the back key. The opening is one sequence: the start target,
 * the animation, then the finish step, which hides the scene for the type HidesScene.
 * m_sceneHidden remembers that hiding, and closing and leaving the scene both go through the same
 * restore step, so the scene is shown again once. Targets are copied before they are called,
 * because a target may destroy the popup.
 */
#include "ui/popup/CCZ4PopupEx.h"

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/KeepAlive.h"
#include "text/SCRIPTPARSINGUTIL.h"
#include "ui/layout/cLayoutComponents.h"
#include "ui/popup/BackKeyRule.h"
#include "ui/widgets/CCZ4SpriteACT.h"
#include "z4/anim/XTrackData.h"
#include "z4/text/Z4StringUtil.h"

#include <algorithm>
#include <utility>

using namespace mirel2d;

namespace {

constexpr Color4B kDimColor{0, 0, 0, 130};

/// Whether a text such as "fileName:a, msName:b" names a UI that is to be shown in a layer.
bool namesContent(Utf8View text) {
    std::map<std::string, std::string> entries;
    SCRIPTPARSINGUTIL::getTextParsingData(text, entries);
    const auto has = [&](const char* key) {
        return std::ranges::any_of(entries, [key](const auto& entry) { return z4stricmp(entry.first, key) == 0; });
    };
    // Both entries are needed: "fileName:a" alone gives false, and the control is then kept
    // whatever kind of node it is.
    return has("fileName") && has("msName");
}

} // namespace

CCZ4PopupEx* CCZ4PopupEx::simplePopup(const char* file, const char* multiScene, bool dimmed,
                                      ePopupOpenActionType openType) {
    return makeInitialized<CCZ4PopupEx>(
        [&](CCZ4PopupEx& popup) { return popup.initWithMultiSceneOfFile(file, multiScene, dimmed, openType); });
}

CCZ4PopupEx* CCZ4PopupEx::simplePopupForIngame(const char*, const char*, bool, ePopupOpenActionType) {
    return makeAutoreleased<CCZ4PopupEx>();
}

bool CCZ4PopupEx::initWithMultiSceneOfFile(const char* file, const char* multiScene, bool dimmed,
                                           ePopupOpenActionType openType) {
    // The base builds the UI first, since the background layer and the controls asked for below
    // exist only after that.
    if (!CCZ4Popup::initWithMultiSceneOfFile(file, multiScene, dimmed, openType))
        return false;
    if (getBackColorLayer()) {
        dimBackground(kDimColor);
        cLayoutPopupComponent::createLayoutPopupComponent(this);
    }
    if (hasControl("<layer>ingame_popup_scale"))
        setScale(getPopupScaleValue());
    return true;
}

Node* CCZ4PopupEx::createDefaultControl(ControlProperty* property) {
    Node* node = CCZ4ExtendedLayer::createDefaultControl(property);
    // A layer control that is a link comes out as a sprite, which cannot hold a UI.
    if (node && property->type == CCZ4UIControl::eType::Layer && namesContent(property->track()->freeText))
        return dynamic_cast<CCZ4Layer*>(node);
    return node;
}

void CCZ4PopupEx::onExit() {
    visibleSceneBG();
    CCZ4ExtendedLayer::onExit();
}

FiniteTimeAction* CCZ4PopupEx::createPopupOpenAction() {
    ePopupOpenActionType type = m_openActionType;
    if (type == ePopupActionType::Default)
        type = s_defaultPopupOpenActionType;
    // This comes after the default is resolved, so a default of kOpenByFadingAll ends as Fade too.
    if (type == kOpenByFadingAll)
        type = ePopupActionType::Fade;

    // Without a UI node there is no animation. The two callbacks are still put in the sequence,
    // but it gets neither guard nor tag, so isPlayingOpenAction does not report it.
    FiniteTimeAction* animation = m_uiNode ? ccz4CreatePopupOpenAction(type, *m_uiNode) : nullptr;
    FiniteTimeAction* opening = Sequence::create(
        {CallFunc::create([this] { OnOpenStart(); }), animation, CallFunc::create([this] { OnOpenFinish(); })});
    if (animation) {
        opening = guardOpening(opening);
        // The tag goes on what guardOpening returns, because that is the action handed out, and
        // closePopup later stops it by this tag.
        opening->setTag(kOpenActionTag);
    }
    return opening;
}

bool CCZ4PopupEx::isPlayingOpenAction() const {
    return m_uiNode && m_uiNode->getActionByTag(kOpenActionTag);
}

void CCZ4PopupEx::OnOpenStart() {
    if (const NodeTarget target = m_onOpenStart)
        target(this);
}

void CCZ4PopupEx::OnOpenFinish() {
    // The function that hides the scene is the application's and may drop the popup, yet
    // m_onOpenFinish is read after it.
    const auto alive = keepAlive(this);
    // A popup that is already closing has shown the scene again, and must not hide it once more.
    if (getTypePopupEx() == enTYPE_CCZ4POPUPEX::HidesScene && !isClosing())
        invisibleSceneBG();
    if (const NodeTarget target = m_onOpenFinish)
        target(this);
}

void CCZ4PopupEx::invisibleSceneBG() {
    // The flag is set before the call, so if the function itself makes the popup close,
    // visibleSceneBG still finds something to undo.
    m_sceneHidden = m_invisibleSceneBGFunc != nullptr;
    if (m_sceneHidden)
        m_invisibleSceneBGFunc(this);
}

void CCZ4PopupEx::visibleSceneBG() {
    // The flag is cleared before the call. When closePopup has shown the scene, the later onExit
    // finds false and does nothing.
    if (std::exchange(m_sceneHidden, false) && m_visibleSceneBGFunc)
        m_visibleSceneBGFunc();
}

void CCZ4PopupEx::closePopup(Action*) {
    const auto alive = keepAlive(this);
    visibleSceneBG();
    // Both targets are dropped, so an opening that is cut short here cannot report a start or a
    // finish any more.
    m_onOpenStart = m_onOpenFinish = {};
    // It would fade the popup in while the closing fades it out.
    if (m_uiNode)
        m_uiNode->stopActionByTag(kOpenActionTag);
    CCZ4Popup::closePopup(nullptr);
}

void CCZ4PopupEx::onKeyReleased(KeyCode key, Event* event) {
    if (!ccz4HearsAsBackKey(*this, key))
        return;
    const auto alive = keepAlive(this);
    if (const std::function<void()> target = m_onBackKey)
        target();
    // The target and the closing do not exclude each other: with both set, the target runs first.
    // The event stops here even if neither is set.
    if (getIsKeypad_closePopupEnabled())
        closePopup();
    if (event)
        event->stopPropagation();
}

void CCZ4PopupEx::setPopupTitleEffect() {
    auto* holder = getControlAs<CCZ4Layer>("<layer>titleEff");
    auto* effect = holder ? CCZ4SpriteACT::spriteMultiSceneWithFile(getFileName().c_str(), "titleEff") : nullptr;
    if (!effect)
        return;
    effect->setAniPlayLoop(true);
    effect->playAnimation();
    holder->addChild(effect);
}

void CCZ4PopupEx::playEndTarget(NodeTarget target) {
    // Without a UI sprite the target is dropped and is not called.
    if (m_uiSprite)
        m_uiSprite->playEndTarget(std::move(target));
}
