#pragma once

// The actions that change one property of their node. Each reads the value it starts from when it starts.

#include "mirel2d/actions/Action.h"
#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"

#include <cstdint>

namespace mirel2d {

class Show : public ActionInstant {
public:
    static Show* create();

    void update(float progress) override;
};

class Hide : public ActionInstant {
public:
    static Hide* create();

    void update(float progress) override;
};

/// Moves by an offset. Whatever else moves the node meanwhile is added to it.
class MoveBy : public ActionInterval {
public:
    static MoveBy* create(float duration, const Vec2& offset);

    MoveBy(float duration, const Vec2& offset) : ActionInterval(duration), m_offset(offset) {}
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    Vec2 m_offset;

private:
    Vec2 m_from;
    Vec2 m_lastSet;
};

/// Moves by the offset that leads from where the node is at the start to a position.
class MoveTo : public MoveBy {
public:
    static MoveTo* create(float duration, const Vec2& position);

    MoveTo(float duration, const Vec2& position) : MoveBy(duration, {}), m_to(position) {}
    void startWithTarget(Node* target) override;

private:
    Vec2 m_to;
};

class ScaleTo : public ActionInterval {
public:
    static ScaleTo* create(float duration, float scale);
    static ScaleTo* create(float duration, float scaleX, float scaleY);

    ScaleTo(float duration, const Vec2& scale) : ActionInterval(duration), m_to(scale) {}
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    Vec2 m_from;
    Vec2 m_to;
};

/// Turns clockwise by an angle in degrees.
class RotateBy : public ActionInterval {
public:
    static RotateBy* create(float duration, float degrees);

    RotateBy(float duration, float degrees) : ActionInterval(duration), m_turn(degrees) {}
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    float m_from = 0;
    float m_turn;
};

/// Turns to an angle in degrees, the shorter way round.
class RotateTo : public RotateBy {
public:
    static RotateTo* create(float duration, float degrees);

    RotateTo(float duration, float degrees) : RotateBy(duration, 0), m_to(degrees) {}
    void startWithTarget(Node* target) override;

private:
    float m_to;
};

/// Changes the opacity of the node alone, not of its children.
class FadeTo : public ActionInterval {
public:
    static FadeTo* create(float duration, std::uint8_t opacity);

    explicit FadeTo(float duration = 0, std::uint8_t opacity = 0)
        : ActionInterval(duration), m_toOpacity(opacity) {}
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    /// The opacity between start and end, truncated.
    std::uint8_t opacityAt(float progress) const;

    std::uint8_t m_fromOpacity = 0;
    std::uint8_t m_toOpacity;
};

/// A fade to fully opaque.
struct FadeIn {
    static FadeTo* create(float duration) { return FadeTo::create(duration, 255); }
};

/// A fade to fully transparent.
struct FadeOut {
    static FadeTo* create(float duration) { return FadeTo::create(duration, 0); }
};

/// Changes the colour of the node alone, not of its children.
class TintTo : public ActionInterval {
public:
    explicit TintTo(float duration = 0, const Color3B& color = {}) : ActionInterval(duration), m_toColor(color) {}
    void startWithTarget(Node* target) override;
    void update(float progress) override;

protected:
    /// The colour between start and end, each component truncated.
    Color3B colorAt(float progress) const;

    Color3B m_fromColor;
    Color3B m_toColor;
};

} // namespace mirel2d
