/*
 * Runs repeating timers and functions posted from other threads. `m_timers` owns the timers in
 * calling order, while `m_timersByTarget` finds the scheduled ones. Unscheduling drops the index
 * entry at once but only clears the timer's target; `update` frees the timer after its loop, so a
 * callback can unschedule the very timer that is calling it. Only the posted functions are guarded
 * by a lock, so all else belongs to one thread.
 */
#include "mirel2d/base/Scheduler.h"

#include <utility>

namespace mirel2d {
namespace {

/// Fifty frames of 0.02 s must make a second, although their floats add up to a little less.
constexpr double kRoundingSlack = 1e-5;

} // namespace

void Scheduler::add(Ref* target, Tick tick, float interval, bool paused) {
    if (!target || !tick)
        return;
    Timer* timer = find(target, tick);
    if (!timer) {
        timer = m_timers.emplace_back(std::make_unique<Timer>(Timer{.target = target, .tick = tick})).get();
        m_timersByTarget.emplace(target, timer);
    }
    // Time already waited counts: 2 s into an interval of 5, a change to 3 leaves 1 s. The same
    // interval again changes nothing.
    if (timer->interval != interval) {
        timer->interval = interval;
        timer->untilDue = interval - timer->sinceLastCall;
    }
    timer->paused = paused;
}

void Scheduler::remove(const Ref* target, Tick tick) {
    for (auto [entry, end] = m_timersByTarget.equal_range(target); entry != end; ++entry) {
        if (entry->second->tick == tick) {
            entry->second->target = nullptr;
            // Erasing invalidates `entry`, so the loop must end here. `add` keeps one timer per
            // target and member, so there is no second to look for.
            m_timersByTarget.erase(entry);
            return;
        }
    }
}

Scheduler::Timer* Scheduler::find(const Ref* target, Tick tick) const {
    for (auto [entry, end] = m_timersByTarget.equal_range(target); entry != end; ++entry) {
        if (entry->second->tick == tick)
            return entry->second;
    }
    return nullptr;
}

void Scheduler::unscheduleAllForTarget(const Ref* target) {
    for (auto [entry, end] = m_timersByTarget.equal_range(target); entry != end; ++entry)
        entry->second->target = nullptr;
    m_timersByTarget.erase(target);
}

void Scheduler::setPaused(const Ref* target, bool paused) {
    for (auto [entry, end] = m_timersByTarget.equal_range(target); entry != end; ++entry)
        entry->second->paused = paused;
}

void Scheduler::update(float seconds) {
    // By index and up to the present count: callbacks append timers, which start with the next frame.
    for (size_t i = 0, count = m_timers.size(); i < count; ++i)
        advance(*m_timers[i], seconds);
    std::erase_if(m_timers, [](const auto& timer) { return !timer->target; });
}

void Scheduler::advance(Timer& timer, float seconds) {
    // A callback earlier in the same frame may have unscheduled this timer.
    if (!timer.target || timer.paused)
        return;
    timer.sinceLastCall += seconds;
    timer.untilDue -= seconds;
    if (timer.untilDue > kRoundingSlack)
        return;

    // A late call shortens the next wait, so the beat does not drift; whole beats that were missed are lost.
    const double late = -timer.untilDue;
    // With an interval of 1, a call 0.15 s late is followed by a wait of 0.85; one 2.5 s late
    // starts a full wait of 1. For interval 0 this is false, and the timer is due again next
    // frame.
    const bool keepsBeat = late > kRoundingSlack && late < timer.interval;
    timer.untilDue = keepsBeat ? timer.interval - late : timer.interval;

    // Keeps the target alive if its callback releases it. The elapsed time is set to 0 before the
    // call, so rescheduling from within starts from there.
    const RefPtr<Ref> target(timer.target);
    (target.get()->*timer.tick)(static_cast<float>(std::exchange(timer.sinceLastCall, 0)));
}

void Scheduler::runOnMainThread(std::function<void()> function) {
    const std::lock_guard lock(m_postedMutex);
    // Calling an empty function would throw in `runPosted`.
    if (function)
        m_posted.push_back(std::move(function));
}

std::vector<std::function<void()>> Scheduler::takePosted() {
    const std::lock_guard lock(m_postedMutex);
    return std::exchange(m_posted, {});
}

void Scheduler::runPosted() {
    // The functions run without the lock, so they may post more; those wait for the next
    // `runPosted`.
    for (const auto& function : takePosted())
        function();
}

void Scheduler::reset() {
    // Unlike unscheduling, this frees the timers at once, so it must not be called from a timer's
    // callback while `update` walks the list.
    takePosted();
    m_timersByTarget.clear();
    m_timers.clear();
}

} // namespace mirel2d
