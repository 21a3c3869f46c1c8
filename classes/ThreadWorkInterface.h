#pragma once

#include <atomic>

/// A job for the job queue: work that must not hold up the engine's thread, and what is done with its outcome.
class ThreadWorkInterface {
public:
    static constexpr int kAnyWorker = -1;

    virtual ~ThreadWorkInterface() = default;

    /// The worker that may run it: 0, 1 or any.
    virtual int GetWorkThread() { return kAnyWorker; }
    /// On the caller's thread, before the job is queued; false refuses it.
    virtual bool InitializeLogic() = 0;
    /// On a worker. It touches nothing but the job: the rest of the program may shut down meanwhile.
    virtual void ProcessThreadWorkLogic() = 0;
    /// On the engine's thread; the job is deleted right after.
    virtual void ProcessResultLogic() = 0;

    /// The program is shutting down and wants no result. Long work looks at this now and then.
    bool IsCancelled() const { return m_cancelled; }
    void Cancel() { m_cancelled = true; }

private:
    std::atomic<bool> m_cancelled = false;
};

/// Where a worker gets its jobs and leaves them. Both operations are called on the worker.
class ThreadWorkSource {
public:
    virtual ~ThreadWorkSource() = default;

    /// The next job for that worker, or null.
    virtual ThreadWorkInterface* GetWork(int threadIndex) = 0;
    /// False when there is no room: the job is still the worker's.
    virtual bool AddResult(ThreadWorkInterface* job) = 0;
};
