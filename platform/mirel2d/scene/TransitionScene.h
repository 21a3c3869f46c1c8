#pragma once

#include "mirel2d/scene/Scene.h"

namespace mirel2d {

/// Runs in place of two scenes while one gives way to the other. It draws both, then its own
/// children. Touches in progress are cancelled; no touch begins and no key arrives meanwhile.
/// Subclasses start their actions in onEnter and end with finish().
class TransitionScene : public Scene {
public:
    /// False without a scene.
    bool initWithDuration(float seconds, Scene* incoming);

    float getDuration() const { return m_duration; }
    Scene* getInScene() const { return m_inScene.get(); }
    /// From onEnter on; an empty scene when none was running.
    Scene* getOutScene() const { return m_outScene.get(); }
    /// For the director, before onEnter.
    void setOutScene(Scene* outgoing);

    /// Hands over to the incoming scene before the next drawing.
    void finish() { m_finished = true; }
    bool isFinished() const { return m_finished; }
    virtual void hideOutShowIn();

    /// The incoming scene enters.
    void onEnter() override;
    /// The outgoing scene exits, and both are visible and in their places again.
    void onExit() override;
    void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) override;

protected:
    /// Whether the incoming scene is drawn over the outgoing one.
    virtual bool isInSceneOnTop() const { return true; }

private:
    RefPtr<Scene> m_inScene;
    RefPtr<Scene> m_outScene;
    float m_duration = 0;
    bool m_finished = false;
};

} // namespace mirel2d
