/*
 * Moves jobs from the caller to the workers and back through two queues. AddWork fills m_requests,
 * the workers fetch from it with GetWork and leave finished jobs with AddResult, and OnSchedule
 * takes those out again. At the end the workers are stopped before the queues are emptied.
 */
#include "ThreadWorkManager.h"

#include "ClientThread.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Scheduler.h"

#include <algorithm>

namespace {

constexpr int kWorkerCount = 2;
/// How long a cancelled job may take to return before the shutdown goes on without it.
constexpr int kPatienceMilliseconds = 250;

/// Keeps a worker that is stuck in a job for the rest of the process. Deleting it would wait for the job.
void abandon(std::unique_ptr<ClientThread> worker) {
    // The list is made with new and is not deleted, so the end of the process does not destroy the
    // workers either.
    static auto& stuck = *new std::vector<std::unique_ptr<ClientThread>>();
    stuck.push_back(std::move(worker));
    mirel2d::log("a job is still running at shutdown and is left behind");
}

} // namespace

ThreadWorkManager::ThreadWorkManager() {
    for (int index = 0; index < kWorkerCount; ++index) {
        m_workers.push_back(std::make_unique<ClientThread>(index));
        m_workers.back()->CreateThread(static_cast<ThreadWorkSource*>(this));
    }
    mirel2d::scheduler().schedule(this, &ThreadWorkManager::OnSchedule);
}

ThreadWorkManager::~ThreadWorkManager() {
    mirel2d::scheduler().unschedule(this, &ThreadWorkManager::OnSchedule);
    stopWorkers();
    for (ThreadWorkInterfaceQueue* queue : {&m_results, &m_requests}) {
        while (ThreadWorkInterface* job = queue->DeQueue())
            delete job;
    }
}

void ThreadWorkManager::stopWorkers() {
    // All workers are told first, so that they wind down together and share one wait.
    for (const auto& worker : m_workers)
        worker->Terminate();
    const auto isRunning = [](const auto& worker) { return worker->IsRunning(); };
    for (int waited = 0; waited < kPatienceMilliseconds && std::ranges::any_of(m_workers, isRunning); ++waited)
        z4Sleep(1);
    for (auto& worker : m_workers) {
        if (worker->IsRunning())
            abandon(std::move(worker));
    }
    m_workers.clear();
}

bool ThreadWorkManager::AddWork(ThreadWorkInterface* job) {
    // InitializeLogic() has already run when a full queue refuses the job.
    if (!job || !job->InitializeLogic() || !m_requests.EnQueue(job))
        return false;
    // The workers do not touch this count, which changes only here and in OnSchedule.
    ++m_unreturnedJobs;
    // Every worker is woken, since the job may be bound to one of them.
    for (const auto& worker : m_workers)
        worker->Wake();
    return true;
}

ThreadWorkInterface* ThreadWorkManager::GetWork(int threadIndex) {
    return m_requests.GetThreadWork(threadIndex);
}

bool ThreadWorkManager::AddResult(ThreadWorkInterface* job) {
    return m_results.EnQueue(job);
}

void ThreadWorkManager::OnSchedule(float /*seconds*/) {
    if (const std::unique_ptr<ThreadWorkInterface> job{m_results.DeQueue()}) {
        // Counted down first, so that IsWorking() leaves this job out when its result logic asks.
        --m_unreturnedJobs;
        job->ProcessResultLogic();
    }
}
