/*
 * Drives timers frame by frame and notifications post by post, mostly to see what happens when a
 * callback changes the list it is being called from. Service is the common target: its react hook
 * runs before tick or heard records anything, so a test can unschedule, release, register or post
 * in mid-dispatch. Where order matters, callbacks leave notes in the journal, and take() hands
 * these over as one string and empties it.
 */
#include "mirel2d/base/Scheduler.h"

#include "mirel2d/base/NotificationCenter.h"
#include "tests/engine/EngineTest.h"

#include <numeric>
#include <thread>
#include <vector>

namespace mirel2d::test {
namespace {

using SchedulerTest = EngineTest;
using NotificationTest = EngineTest;

/// A target that is no node, and so tidies up after itself.
struct Service : Ref {
    // Dropping the last reference is thereby enough to end timers and observers at once; the tests
    // that reset a service inside a callback count on it.
    ~Service() override {
        Node::getScheduler()->unscheduleAllForTarget(this);
        NotificationCenter::getInstance()->removeAllObservers(this);
    }

    void tick(float seconds) {
        // react may release the last outside reference to this object, so the line after it needs
        // a scheduler that holds the target until the callback returns.
        react();
        ticks.push_back(seconds);
    }
    void otherTick(float) { ++otherTicks; }
    void heard(Ref* object) {
        react();
        lastObject = object;
    }

    std::function<void()> react = [] {};
    std::vector<float> ticks;
    int otherTicks = 0;
    Ref* lastObject = nullptr;
};

TEST_F(SchedulerTest, TimersKeepTheirBeatAndReportAllTheTime) {
    const struct {
        float interval;
        double frame;
        int frames;
        // At most one call a frame: two frames of 10 s at an interval of 1 s give 2 calls, which
        // report 20 s between them, while 100 frames of 0.3 s give 30.
        size_t calls;
    } cases[] = {
        {1, 0.02, 49, 0},  {1, 0.02, 50, 1}, {0, 0.02, 7, 7}, {0.1f, 1.0 / 30, 3000, 1000},
        {1, 0.3, 100, 30}, {1, 1, 51, 51},   {1, 10, 2, 2},   {60, 0.02, 3000, 1},
    };
    for (const auto& each : cases) {
        SCOPED_TRACE(testing::Message() << each.interval << " s in frames of " << each.frame);
        const auto service = makeRef<Service>();
        director.getScheduler()->schedule(service, &Service::tick, each.interval);
        for (int i = 0; i < each.frames; ++i)
            director.step(each.frame);
        EXPECT_EQ(service->ticks.size(), each.calls);
        const double reported = std::accumulate(service->ticks.begin(), service->ticks.end(), 0.0);
        // Each case with calls ends on a beat, so the reported seconds add up to the whole running
        // time; the tolerance is there for rounding.
        EXPECT_NEAR(reported, each.calls ? each.frame * each.frames : 0, 1e-3);
    }
}

TEST_F(SchedulerTest, TheKeyIsTargetAndMember) {
    Scheduler& scheduler = *director.getScheduler();
    const auto service = makeRef<Service>();
    scheduler.schedule(service, &Service::tick, 1);
    scheduler.schedule(service, &Service::otherTick);
    step(30);
    scheduler.schedule(service, &Service::tick, 1);
    scheduler.unschedule(service, &Service::otherTick);
    scheduler.unschedule(service, &Service::otherTick);
    step(20);
    EXPECT_EQ(service->ticks.size(), 1u) << "scheduling again neither adds nor restarts";
    EXPECT_EQ(service->otherTicks, 30);
    EXPECT_FALSE(scheduler.isScheduled(service, &Service::otherTick));

    // Ten frames of 0.02 s hold two beats of the new interval, 1 + 2 = 3, whereas the old one
    // would have added none.
    scheduler.schedule(service, &Service::tick, 0.1f);
    step(10);
    EXPECT_EQ(service->ticks.size(), 3u);
}

TEST_F(SchedulerTest, ACallbackMayRescheduleItselfAndReleaseAnyTarget) {
    Scheduler& scheduler = *director.getScheduler();
    const auto again = makeRef<Service>();
    auto doomed = makeRef<Service>();
    auto victim = makeRef<Service>();
    again->react = [&] {
        scheduler.unschedule(again, &Service::tick);
        scheduler.schedule(again, &Service::tick);
    };
    doomed->react = [&] {
        // The running closure lives in doomed->react itself, so reading victim afterwards needs
        // the object alive too. victim was scheduled later and is still due in this frame.
        doomed.reset();
        victim.reset();
    };
    victim->react = [] { ADD_FAILURE(); };
    for (Service* service : {again, doomed, victim})
        scheduler.schedule(service, &Service::tick);
    step(3);
    EXPECT_EQ(again->ticks.size(), 3u);
    EXPECT_FALSE(doomed);
}

TEST_F(SchedulerTest, ANodesTimersWaitOutsideTheSceneAndEndWithCleanUp) {
    const auto probe = makeRef<Probe>(journal, "a");
    const auto ticks = [&] {
        step();
        return journal.take() == "a.update";
    };
    probe->on("update")->scheduleUpdate();
    EXPECT_FALSE(ticks());
    scene->addChild(probe);
    EXPECT_TRUE(ticks());
    probe->removeFromParent(false);
    EXPECT_FALSE(ticks());
    scene->addChild(probe);
    director.pause();
    EXPECT_FALSE(ticks());
    director.resume();
    EXPECT_TRUE(ticks());
    probe->removeFromParent();
    scene->addChild(probe);
    EXPECT_FALSE(ticks());
}

TEST_F(SchedulerTest, PostedFunctionsRunInOrderInTheNextFrame) {
    Scheduler& scheduler = *director.getScheduler();
    std::thread([&] {
        // Posted first, yet its inner function is queued while the queue is being run and so waits
        // for the following frame.
        scheduler.runOnMainThread([&] { scheduler.runOnMainThread([&] { journal.note("later"); }); });
        scheduler.runOnMainThread([&] { journal.note("one"); });
        scheduler.runOnMainThread([&] { journal.note("two"); });
    }).join();
    step();
    EXPECT_EQ(journal.take(), "one two");
    step();
    EXPECT_EQ(journal.take(), "later");
}

TEST_F(NotificationTest, ObserversMayComeGoAndPostDuringAPost) {
    NotificationCenter& center = *NotificationCenter::getInstance();
    auto closing = makeRef<Service>();
    auto victim = makeRef<Service>();
    const auto last = makeRef<Service>();
    const auto newcomer = makeRef<Service>();
    const auto nested = makeRef<Service>();
    closing->react = [&] {
        closing.reset();
        victim.reset();
        // newcomer joins too late for the post under way, but the nested post is delivered at
        // once, before closing leaves its own note.
        center.addObserver(newcomer, &Service::heard, "CLOSE");
        center.postNotification("REFRESH");
        journal.note("closing");
    };
    victim->react = [&] { journal.note("victim"); };
    last->react = [&] { journal.note("last"); };
    newcomer->react = [&] { journal.note("newcomer"); };
    nested->react = [&] { journal.note("nested"); };
    // last is registered twice and still heard once.
    for (Service* service : {closing, victim, last, last})
        center.addObserver(service, &Service::heard, "CLOSE");
    center.addObserver(nested, &Service::heard, "REFRESH");

    center.postNotification("CLOSE", scene);
    EXPECT_EQ(journal.take(), "nested closing last");
    EXPECT_EQ(last->lastObject, scene);

    center.removeObserver(last, "CLOSE");
    center.postNotification("CLOSE");
    center.postNotification("UNHEARD");
    EXPECT_EQ(journal.take(), "newcomer");
}

TEST_F(NotificationTest, AnObserverThatPostsFromItsDestructorDiesOnce) {
    struct Farewell : Service {
        // Runs before ~Service removes the observer, so the center still lists an object that is
        // already being destroyed; retaining and releasing it for the call would destroy it a
        // second time.
        ~Farewell() override { NotificationCenter::getInstance()->postNotification("CLOSE", this); }
    };
    auto service = makeRef<Farewell>();
    service->react = [] { ADD_FAILURE(); };
    NotificationCenter::getInstance()->addObserver(service, &Service::heard, "CLOSE");
    service.reset();
}

} // namespace
} // namespace mirel2d::test
