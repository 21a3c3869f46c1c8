#pragma once

#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/scene/Layer.h"
#include "mirel2d/scene/Scene.h"

#include <gtest/gtest.h>

#include <functional>
#include <map>
#include <string>
#include <utility>

namespace mirel2d::test {

/// What happened, as words separated by blanks.
class Journal {
public:
    void note(const std::string& word) { m_text += (m_text.empty() ? "" : " ") + word; }
    /// All since the last time.
    std::string take() { return std::exchange(m_text, {}); }

private:
    std::string m_text;
};

/// A layer that notes its calls as "name.call" and runs a reaction inside the call, if it has one.
class Probe : public Layer {
public:
    Probe(Journal& journal, std::string name) : m_journal(journal) { setName(std::move(name)); }
    ~Probe() override { happen("died"); }

    /// Only the calls named here are noted.
    Probe* on(const std::string& call, std::function<void()> reaction = {}) {
        m_reactions[call] = std::move(reaction);
        return this;
    }

    void onEnter() override {
        happen("enter");
        Layer::onEnter();
    }
    void onEnterTransitionDidFinish() override {
        happen("shown");
        Layer::onEnterTransitionDidFinish();
    }
    void onExit() override {
        happen("exit");
        Layer::onExit();
    }
    void draw(Renderer*, const Mat4&, uint32_t) override { happen("draw"); }
    void update(float) override { happen("update"); }
    void onKeyReleased(KeyCode, Event*) override { happen("key"); }
    bool onTouchBegan(Touch*, Event*) override {
        happen("began");
        return claims;
    }
    void onTouchMoved(Touch*, Event*) override { happen("moved"); }
    void onTouchEnded(Touch*, Event*) override { happen("ended"); }
    void onTouchCancelled(Touch*, Event*) override { happen("cancelled"); }

    bool claims = false;

private:
    /// Notes after the reaction, so that a node that died inside it is caught.
    void happen(const std::string& call) {
        const auto found = m_reactions.find(call);
        if (found == m_reactions.end())
            return;
        if (found->second)
            found->second();
        m_journal.note(getName() + "." + call);
    }

    Journal& m_journal;
    std::map<std::string, std::function<void()>> m_reactions;
};

/// The engine without a view, with an empty scene running. Nothing counted may outlive a test.
class EngineTest : public testing::Test {
protected:
    static constexpr double kFrame = 0.02;

    void SetUp() override {
        m_livingBefore = Ref::livingCount();
        scene = Scene::create();
        director.runWithScene(scene);
        step();
    }

    void TearDown() override {
        director.end();
        EXPECT_EQ(Ref::livingCount(), m_livingBefore);
    }

    void step(int frames = 1) {
        while (frames-- > 0)
            director.step(kFrame);
    }

    /// A probe that only its parent holds.
    Probe* add(Node* parent, std::string name, int zOrder = 0) {
        const auto probe = makeRef<Probe>(journal, std::move(name));
        parent->addChild(probe, zOrder);
        return probe;
    }

    void touch(TouchPhase phase, Vec2 point = {}, int id = 0) { events.dispatchTouch(phase, id, point); }

    Director& director = *Director::getInstance();
    EventDispatcher& events = *director.getEventDispatcher();
    Scene* scene = nullptr;
    Journal journal;

private:
    int m_livingBefore = 0;
};

} // namespace mirel2d::test
