#pragma once

#include "z4/system/Z4Thread.h"

#include <deque>

class ThreadWorkInterface;

/// A line of jobs that several threads share. It does not own them.
class ThreadWorkInterfaceQueue {
public:
    static constexpr int kCapacity = 100;

    /// False when the queue is full.
    bool EnQueue(ThreadWorkInterface* job);
    /// Takes out the first job; null when there is none.
    ThreadWorkInterface* DeQueue();
    /// Takes out the first job that this worker may run; null when there is none.
    ThreadWorkInterface* GetThreadWork(int threadIndex);
    int GetCount() const;

private:
    mutable Z4CriticalSection m_lock;
    std::deque<ThreadWorkInterface*> m_jobs;
};
