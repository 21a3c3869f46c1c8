#pragma once

#include "mirel2d/scene/TransitionSlideIn.h"

/// The change of scene: a still picture of the old screen fades out while the new scene comes in.
class cZodazaSlideTransition : public mirel2d::TransitionSlideIn {
public:
    /// Where the new scene comes from. With `None` it lies under the picture from the start.
    enum class Type { None, FromLeft, FromRight, FromTop };

    /// Without a capture a half-dark veil fades out, and nothing moves.
    static cZodazaSlideTransition* create(float seconds, mirel2d::Scene* incoming, Type type,
                                          mirel2d::Node* capture);

    void onEnter() override;
    void onExit() override;

protected:
    bool isInSceneOnTop() const override { return m_type != Type::None; }
    void placeScenes() override;
    mirel2d::ActionInterval* createMovement() override;

private:
    void cover(Type type, mirel2d::Node* capture);
    mirel2d::Vec2 travel() const;

    Type m_type = Type::None;
    mirel2d::Node* m_cover = nullptr;
};
