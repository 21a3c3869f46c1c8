/*
 * Plays an animated UI at its own speed and can take it down when an animation that does not loop
 * ends. m_speed scales the time in update, for the end test as well as for the base. setUseControl
 * acts on the controls and on the tracks that drive them, while setVisible can carry its change
 * down to the layers below as touch.
 */
#include "ui/layer/CCZ4AnimationUILayerEx.h"

#include "mirel2d/actions/CallFunc.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>

using namespace mirel2d;

CCZ4AnimationUILayerEx* CCZ4AnimationUILayerEx::simpleUI(const char* file, const char* multiScene) {
    return makeInitialized<CCZ4AnimationUILayerEx>(
        [&](CCZ4AnimationUILayerEx& layer) { return layer.initWithMultiSceneOfFile(file, multiScene, true); });
}

void CCZ4AnimationUILayerEx::setUseControl(std::initializer_list<std::string_view> names) {
    for (Node* control : m_controlNodes) {
        const bool inUse = std::ranges::count(names, getCommand(control)) > 0;
        setControlInUse(control, inUse);
        // The animation would show it again.
        if (const auto property =
                std::ranges::find(m_controlProperties, getCommand(control), &ControlProperty::name);
            property != m_controlProperties.end())
            setDisableVisibleCtrl(property->trackIndex, !inUse);
    }
}

float CCZ4AnimationUILayerEx::getScriptDelay(const char* scriptName) const {
    return m_uiSprite ? m_uiSprite->getScriptDelay(getMultiSceneName().c_str(), scriptName) : 0;
}

void CCZ4AnimationUILayerEx::SetColor(const Color3B& color) {
    for (CCZ4Sprite* sprite : sprites())
        sprite->setColor(color);
}

void CCZ4AnimationUILayerEx::setVisible(bool visible) {
    CCZ4ExtendedLayer::setVisible(visible);
    if (getRecursiveTouchEnabled())
        recursiveLayerTouchEnabled(visible);
}

void CCZ4AnimationUILayerEx::update(float dt) {
    // The action runs after this frame's updates, so the last pose is still applied.
    if (!aniGetPlayLoop() && getVolatilize() && aniGetLength() <= aniGetCurrentTime() + m_speed * dt)
        runAction(CallFunc::create([this] { destroyUI(); }));
    // Scaled like the end test above, or the two would disagree: at speed 2 a frame of 0.05 s
    // moves the animation by 0.1 s.
    CCZ4ExtendedLayer::update(m_speed * dt);
}
