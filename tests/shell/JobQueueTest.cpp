/*
 * Runs jobs through the work manager on worker threads and checks that their results come back,
 * one per frame, on the thread that steps the Director. The jobs report into a shared Tally, whose
 * atomic counters the test polls before it steps frames by hand to collect results. The manager is
 * dropped with jobs finished, running and still queued. The last test does without it and lets a
 * bare thread release its own object.
 */
#include "ThreadWorkManager.h"
#include "mirel2d/base/Director.h"
#include "tests/support/LogCapture.h"

#include <gmock/gmock.h>

#include <latch>
#include <thread>

namespace {

/// What the jobs of a test have been through.
struct Tally {
    std::atomic<int> started = 0, worked = 0, deleted = 0;
    std::atomic<bool> held = false; ///< keeps the jobs inside their work
    // Needs no lock: it is filled in ProcessResultLogic(), which is checked to run on the test's
    // own thread.
    std::vector<int> results;
};

struct Job : ThreadWorkInterface {
    Job(Tally& into, int number = 0, int onWorker = kAnyWorker) : tally(into), id(number), worker(onWorker) {}
    ~Job() override { ++tally.deleted; }

    int GetWorkThread() override { return worker; }
    bool InitializeLogic() override { return id >= 0; }
    void ProcessThreadWorkLogic() override {
        EXPECT_NE(std::this_thread::get_id(), engineThread);
        ++tally.started;
        // Keeps its worker busy until held falls or, for a job that heeds it, until cancellation;
        // worked is counted either way.
        while (tally.held && !(heedsCancel && IsCancelled()))
            z4Sleep(1);
        ++tally.worked;
    }
    void ProcessResultLogic() override {
        EXPECT_EQ(std::this_thread::get_id(), engineThread);
        tally.results.push_back(id);
    }

    Tally& tally;
    const int id;
    const int worker;
    bool heedsCancel = true;
    const std::thread::id engineThread = std::this_thread::get_id();
};

/// Waits without running a frame.
bool reaches(const std::atomic<int>& count, int wanted) {
    for (int waited = 0; count < wanted && waited < 20'000; ++waited)
        z4Sleep(1);
    return count == wanted;
}

void frame() {
    mirel2d::Director::getInstance()->step(1.0 / 60);
}

class JobQueue : public testing::Test {
protected:
    Tally tally;
    mirel2d::RefPtr<ThreadWorkManager> manager = mirel2d::makeRef<ThreadWorkManager>();
};

TEST_F(JobQueue, HandsBackOneJobAFrameAndDeletesIt) {
    // All three are bound to worker 1, so they finish in the order they were added.
    for (const int id : {1, 2, 3})
        ASSERT_TRUE(manager->AddWork(new Job(tally, id, 1)));
    ASSERT_TRUE(reaches(tally.worked, 3)); // so the first two are waiting
    frame();
    EXPECT_THAT(tally.results, testing::ElementsAre(1));
    frame();
    EXPECT_THAT(tally.results, testing::ElementsAre(1, 2));
    EXPECT_EQ(tally.deleted, 2);
}

TEST_F(JobQueue, AWorkerPassesOverTheOtherOnesJobs) {
    ThreadWorkInterfaceQueue queue;
    Job forWorker1(tally, 0, 1), forAny(tally);
    queue.EnQueue(&forWorker1);
    queue.EnQueue(&forAny);
    EXPECT_EQ(queue.GetThreadWork(0), &forAny);
    EXPECT_EQ(queue.GetThreadWork(0), nullptr);
    EXPECT_EQ(queue.GetThreadWork(1), &forWorker1);
}

TEST_F(JobQueue, RefusesThe101stButLosesNoResult) {
    // A refused job stays the caller's, which is why these two can live on the stack.
    Job unready(tally, -1), tooMany(tally);
    EXPECT_FALSE(manager->AddWork(&unready));

    tally.held = true;
    // Waiting for the first two to start puts one in each worker, so ids 2 to 101 fill the 100
    // waiting places and the next job is refused. Without the wait, a job not yet fetched would
    // take up a place.
    for (int id = 0; id < 102; ++id) {
        ASSERT_TRUE(manager->AddWork(new Job(tally, id)));
        ASSERT_TRUE(reaches(tally.started, std::min(id + 1, 2)));
    }
    EXPECT_FALSE(manager->AddWork(&tooMany));

    tally.held = false;
    ASSERT_TRUE(reaches(tally.worked, 102)); // two more than the results have room for
    for (int frames = 0; tally.results.size() < 102 && frames < 20'000; ++frames, z4Sleep(1))
        frame();
    // Two workers finish in no fixed order, so the ids are compared as a set; 102 different ones
    // mean none lost or doubled.
    EXPECT_EQ(std::set(tally.results.begin(), tally.results.end()).size(), 102u);
}

TEST_F(JobQueue, ShutdownDeletesWhatIsLeftWithoutRunningIt) {
    manager->AddWork(new Job(tally, 1, 0));
    ASSERT_TRUE(reaches(tally.worked, 1));
    // At the reset, job 1 has an uncollected result, job 2 is inside its work and job 3 is queued
    // behind it.
    tally.held = true;
    manager->AddWork(new Job(tally, 2, 0));
    manager->AddWork(new Job(tally, 3, 0));
    ASSERT_TRUE(reaches(tally.started, 2));

    manager.reset();
    frame();
    EXPECT_TRUE(reaches(tally.deleted, 3));
    EXPECT_EQ(tally.started, 2);
    EXPECT_THAT(tally.results, testing::IsEmpty());
}

TEST_F(JobQueue, ShutdownDoesNotWaitForAStalledJob) {
    const LogCapture log;
    tally.held = true;
    auto* stalled = new Job(tally);
    // Must be set before AddWork(), after which a worker may read it at any moment.
    stalled->heedsCancel = false;
    manager->AddWork(stalled);
    ASSERT_TRUE(reaches(tally.started, 1));

    manager.reset();
    EXPECT_EQ(log.count("left behind"), 1);
    tally.held = false;
    EXPECT_TRUE(reaches(tally.deleted, 1)); // by its worker, which leaves the dead manager alone
}

TEST(Z4Thread, ItsProcedureMayDropTheLastReference) {
    // Static because the methods of a local struct cannot use the automatic variables around it.
    static std::latch abandoned(1), ended(1);
    struct Loader : mirel2d::Ref, Z4Thread {
        int ThreadProc(void*) override {
            // Speaks up only when the thread has done all that follows the procedure.
            thread_local const struct Farewell {
                ~Farewell() { ended.count_down(); }
            } farewell;
            // Keeps the object alive until CreateThread() has returned to the test.
            abandoned.wait();
            release();
            return 0;
        }
    };
    const int living = mirel2d::Ref::livingCount();
    ASSERT_TRUE((new Loader())->CreateThread());
    abandoned.count_down();
    ended.wait();
    EXPECT_EQ(mirel2d::Ref::livingCount(), living);
}

} // namespace
