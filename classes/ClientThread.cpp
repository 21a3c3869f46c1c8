/*
 * Runs the jobs of a ThreadWorkSource one after another on its own thread. Terminate and Wake are
 * called from other threads and reach the loop in ThreadProc through one lock and one condition
 * variable.
 */
#include "ClientThread.h"

#include "ThreadWorkInterface.h"

#include <chrono>
#include <utility>

namespace {

constexpr std::chrono::milliseconds kOfferAgainAfter{1};

} // namespace

ClientThread::~ClientThread() {
    // Has to precede Join, which would otherwise wait for a worker that may be asleep.
    Terminate();
    Join();
}

void ClientThread::Terminate() {
    const std::lock_guard guard(m_lock);
    m_stop = true;
    if (m_job)
        m_job->Cancel();
    m_news.notify_one();
}

void ClientThread::Wake() {
    const std::lock_guard guard(m_lock);
    m_news.notify_one();
}

int ClientThread::ThreadProc(void* argument) {
    auto* source = static_cast<ThreadWorkSource*>(argument);
    std::unique_lock lock(m_lock);
    while (source && !m_stop) {
        // A finished job that found no room is still here, and is offered again.
        const bool offersAgain = m_job != nullptr;
        if (!offersAgain)
            m_job = source->GetWork(m_index);
        if (m_job && !offersAgain) {
            // The lock is free while the job runs, so that Terminate can reach m_job and cancel
            // it.
            lock.unlock();
            m_job->ProcessThreadWorkLogic();
            lock.lock();
        }
        // Terminate may have come during the job; its result is then not offered, and the job is
        // deleted below.
        if (m_stop)
            break;
        // The lock has been held since GetWork, so a Wake for a job added meanwhile cannot slip in
        // before the wait and be lost.
        if (!m_job)
            m_news.wait(lock);
        else if (source->AddResult(m_job))
            m_job = nullptr;
        else
            m_news.wait_for(lock, kOfferAgainAfter);
    }
    delete std::exchange(m_job, nullptr);
    return 0;
}
