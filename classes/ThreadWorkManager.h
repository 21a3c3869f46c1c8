#pragma once

#include "ThreadWorkInterface.h"
#include "ThreadWorkInterfaceQueue.h"
#include "mirel2d/base/Ref.h"

#include <memory>
#include <vector>

class ClientThread;

/// The job queue: two workers run the jobs, and the engine's thread takes back one finished job in each frame.
/// The program's own is reached with ThreadWorkMgr().
class ThreadWorkManager : public mirel2d::Ref, public ThreadWorkSource {
public:
    ThreadWorkManager();
    /// Deletes the jobs that are left without running them. A job that ignores its cancellation is not waited for.
    ~ThreadWorkManager() override;

    /// True: the job, made with new, is the manager's now. False, when it refuses its initialisation or a hundred
    /// jobs are waiting: it stays the caller's.
    bool AddWork(ThreadWorkInterface* job);
    /// Whether a job is still waiting for a worker, or running.
    bool IsWorking() const { return m_unreturnedJobs > m_results.GetCount(); }

    ThreadWorkInterface* GetWork(int threadIndex) override;
    bool AddResult(ThreadWorkInterface* job) override;

    void OnSchedule(float seconds);

private:
    void stopWorkers();

    ThreadWorkInterfaceQueue m_requests;
    ThreadWorkInterfaceQueue m_results;
    int m_unreturnedJobs = 0; ///< added, and not taken back yet
    std::vector<std::unique_ptr<ClientThread>> m_workers;
};
