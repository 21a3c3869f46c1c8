#pragma once

#include "mirel2d/base/Ref.h"

#include <concepts>
#include <functional>
#include <memory>
#include <mutex>
#include <unordered_map>
#include <vector>

namespace mirel2d {

/// Repeating timers, known by target and member function, and called in the order of scheduling.
///
/// A target is held only while it is being called, so it must unschedule itself before it dies
/// (nodes do). A callback may schedule, unschedule and release anything, itself included.
class Scheduler {
public:
    /// Calls `member` every `interval` seconds (0: every frame) with the seconds since its last
    /// call, first after one whole interval. Scheduling it again keeps the one timer and its
    /// progress, with the new interval.
    template <std::derived_from<Ref> T>
    void schedule(Ref* target, void (T::*member)(float), float interval = 0, bool paused = false) {
        add(target, static_cast<Tick>(member), interval, paused);
    }

    /// Does nothing when the member is not scheduled.
    template <std::derived_from<Ref> T>
    void unschedule(Ref* target, void (T::*member)(float)) {
        remove(target, static_cast<Tick>(member));
    }

    template <std::derived_from<Ref> T>
    bool isScheduled(const Ref* target, void (T::*member)(float)) const {
        return find(target, static_cast<Tick>(member)) != nullptr;
    }

    /// Paused timers count too.
    std::size_t getTimerCount() const { return m_timersByTarget.size(); }

    void unscheduleAllForTarget(const Ref* target);
    /// Time stands still for the timers that the target has now.
    void pauseTarget(const Ref* target) { setPaused(target, true); }
    void resumeTarget(const Ref* target) { setPaused(target, false); }

    /// From any thread: runs `function` during the engine's next frame, in posting order.
    void runOnMainThread(std::function<void()> function);

    /// For the director: runs what was posted before this call.
    void runPosted();
    /// For the director: lets `seconds` pass. No timer fires more than once.
    void update(float seconds);
    /// Drops all timers and posted functions.
    void reset();

private:
    using Tick = void (Ref::*)(float);

    struct Timer {
        Ref* target = nullptr; ///< null once unscheduled
        Tick tick = nullptr;
        double interval = 0;
        double untilDue = 0;
        double sinceLastCall = 0;
        bool paused = false;
    };

    void add(Ref* target, Tick tick, float interval, bool paused);
    void remove(const Ref* target, Tick tick);
    Timer* find(const Ref* target, Tick tick) const;
    void setPaused(const Ref* target, bool paused);
    static void advance(Timer& timer, float seconds);
    std::vector<std::function<void()>> takePosted();

    std::vector<std::unique_ptr<Timer>> m_timers;
    std::unordered_multimap<const Ref*, Timer*> m_timersByTarget;

    std::mutex m_postedMutex;
    std::vector<std::function<void()>> m_posted;
};

} // namespace mirel2d
