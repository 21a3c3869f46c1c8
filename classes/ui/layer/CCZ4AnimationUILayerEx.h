#pragma once

#include "ui/layer/CCZ4ExtendedLayer.h"
#include "z4render/layer/CCZ4AnimationUILayer.h"

#include <initializer_list>

extern template class CCZ4ExtendedLayer<CCZ4AnimationUILayer>;

/// An animated UI with the game's widgets, a speed, and an end at which it can remove itself. No script takes over
/// its buttons.
class CCZ4AnimationUILayerEx : public CCZ4ExtendedLayer<CCZ4AnimationUILayer> {
public:
    /// Autoreleased and playing; null when the file or the multi-scene is missing.
    static CCZ4AnimationUILayerEx* simpleUI(const char* file, const char* multiScene);
    /// Games in progress have no layers of their own kind: always null.
    static CCZ4AnimationUILayerEx* createGameUI(const char*, const char*) { return nullptr; }
    CCZ4AnimationUILayerEx() { enableCommandHandler(false); }

    /// While set, hiding the layer also switches touch off for all below it.
    virtual bool getRecursiveTouchEnabled() const { return m_touchFollowsVisibility; }
    virtual void setRecursiveTouchEnabled(bool enabled) { m_touchFollowsVisibility = enabled; }
    /// While set, the layer removes itself at the end of an animation that does not loop.
    virtual bool getVolatilize() const { return m_volatilize; }
    virtual void setVolatilize(bool volatilize) { m_volatilize = volatilize; }
    void setSpeed(float speed) { m_speed = speed; }

    /// Only these controls are shown and found from now on.
    void setUseControl(std::initializer_list<std::string_view> names);
    /// When a script track of the UI starts, in seconds.
    float getScriptDelay(const char* scriptName) const;
    /// Tints the sprites, and not the labels.
    void SetColor(const mirel2d::Color3B& color);

    void setVisible(bool visible) override;
    void update(float dt) override;
    void onCommandScript(mirel2d::Ref*, const char*, XTrackData*, bool&) override {}

private:
    bool m_touchFollowsVisibility = false;
    bool m_volatilize = false;
    float m_speed = 1;
};
