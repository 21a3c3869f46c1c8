/*
 * Passes job pointers between threads, first in, first out. Each operation holds the one lock from
 * start to end, so a job is handed to a single taker.
 */
#include "ThreadWorkInterfaceQueue.h"

#include "ThreadWorkInterface.h"

#include <algorithm>
#include <mutex>

bool ThreadWorkInterfaceQueue::EnQueue(ThreadWorkInterface* job) {
    const std::lock_guard guard(m_lock);
    if (m_jobs.size() >= kCapacity)
        return false;
    m_jobs.push_back(job);
    return true;
}

ThreadWorkInterface* ThreadWorkInterfaceQueue::DeQueue() {
    const std::lock_guard guard(m_lock);
    if (m_jobs.empty())
        return nullptr;
    ThreadWorkInterface* job = m_jobs.front();
    m_jobs.pop_front();
    return job;
}

ThreadWorkInterface* ThreadWorkInterfaceQueue::GetThreadWork(int threadIndex) {
    const std::lock_guard guard(m_lock);
    // Jobs meant for another worker are passed over and keep their places: with jobs for worker 1,
    // any and 0 in line, worker 0 gets the second.
    const auto found = std::ranges::find_if(m_jobs, [threadIndex](ThreadWorkInterface* job) {
        const int wanted = job->GetWorkThread();
        return wanted == ThreadWorkInterface::kAnyWorker || wanted == threadIndex;
    });
    if (found == m_jobs.end())
        return nullptr;
    ThreadWorkInterface* job = *found;
    m_jobs.erase(found);
    return job;
}

int ThreadWorkInterfaceQueue::GetCount() const {
    // The count may be out of date as soon as the lock is released.
    const std::lock_guard guard(m_lock);
    return static_cast<int>(m_jobs.size());
}
