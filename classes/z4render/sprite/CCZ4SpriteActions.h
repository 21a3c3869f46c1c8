#pragma once

#include "mirel2d/actions/Action.h"
#include "z4render/sprite/CCZ4Sprite.h"

// Actions that drive a CCZ4Sprite. On any other target they do nothing. Creators give autoreleased actions.

/// Plays one item on its target and, with `wait`, lasts as long as that item. The sprite given at creation only
/// serves to measure it; without one the `init` forms give false.
class CCZ4ActPlay : public mirel2d::ActionInterval {
public:
    using Sprite = mirel2d::CCZ4Sprite;

    static CCZ4ActPlay* actionWithSprite(Sprite* sprite, bool wait);
    static CCZ4ActPlay* actionWithType(Sprite* sprite, Sprite::DrawingType type, int number, bool wait);
    static CCZ4ActPlay* actionWithSheet(Sprite* sprite, int sheetNo);
    static CCZ4ActPlay* actionWithScene(Sprite* sprite, int sceneNo, bool wait);
    static CCZ4ActPlay* actionWithMultiScene(Sprite* sprite, int multiSceneNo, bool wait);
    /// These two give null without a sprite.
    static CCZ4ActPlay* actionWithSceneName(Sprite* sprite, const char* name, bool wait);
    static CCZ4ActPlay* actionWithMultiSceneName(Sprite* sprite, const char* name, bool wait);

    bool initWithSprite(Sprite* sprite, bool wait);
    bool initWithType(Sprite* sprite, Sprite::DrawingType type, int number, bool wait);
    bool initWithSheet(Sprite* sprite, int sheetNo);
    bool initWithScene(Sprite* sprite, int sceneNo, bool wait);
    bool initWithMultiScene(Sprite* sprite, int multiSceneNo, bool wait);
    bool initWithSceneName(Sprite* sprite, const char* name, bool wait);
    bool initWithMultiSceneName(Sprite* sprite, const char* name, bool wait);

    void startWithTarget(mirel2d::Node* target) override;
    /// The sprite advances by itself.
    void update(float /*progress*/) override {}

private:
    Sprite::DrawingType m_drawingType = Sprite::DrawingType::None;
    int m_drawingNo = -1;
};

/// Pauses the sprite and winds it from its progress to `ratio`; no events fire.
class CCZ4ActPlayRatioTo : public mirel2d::ActionInterval {
public:
    static CCZ4ActPlayRatioTo* create(float duration, float ratio);
    static CCZ4ActPlayRatioTo* actionWithDuration(float duration, float ratio) { return create(duration, ratio); }

    bool initWithDuration(float duration, float ratio);
    void startWithTarget(mirel2d::Node* target) override;
    void update(float progress) override;

private:
    float m_fromRatio = 0;
    float m_toRatio = 0;
};

/// Calls one play control of the sprite as soon as it starts.
template <void (mirel2d::CCZ4Sprite::*control)()>
class CCZ4InstControl : public mirel2d::ActionInstant {
public:
    static CCZ4InstControl* create() { return mirel2d::makeAutoreleased<CCZ4InstControl>(); }
    static CCZ4InstControl* action() { return create(); }

    void startWithTarget(mirel2d::Node* target) override {
        ActionInstant::startWithTarget(target);
        if (auto* sprite = dynamic_cast<mirel2d::CCZ4Sprite*>(target))
            (sprite->*control)();
    }
};

using CCZ4InstPlay = CCZ4InstControl<&mirel2d::CCZ4Sprite::playAnimation>;
using CCZ4InstPause = CCZ4InstControl<&mirel2d::CCZ4Sprite::pauseAnimation>;
using CCZ4InstResume = CCZ4InstControl<&mirel2d::CCZ4Sprite::resumeAnimation>;
using CCZ4InstStop = CCZ4InstControl<&mirel2d::CCZ4Sprite::stopAnimation>;

class CCZ4InstSetRepeatCount : public mirel2d::ActionInstant {
public:
    static CCZ4InstSetRepeatCount* actionWithRepeat(float count);

    bool initWithRepeat(float count);
    void startWithTarget(mirel2d::Node* target) override;

private:
    float m_repeatCount = 1;
};
