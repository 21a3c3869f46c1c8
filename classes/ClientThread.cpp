#include "ClientThread.h"

#include <utility>

#include "ThreadWorkInterface.h"

namespace {

constexpr int kPollMilliseconds = 1;

} // namespace

ClientThread::~ClientThread() {
    Terminate();
    Join();
}

void ClientThread::Terminate() {
    const std::lock_guard guard(m_lock);
    m_stop = true;
    if (m_job)
        m_job->Cancel();
}

int ClientThread::ThreadProc(void* argument) {
    auto* source = static_cast<ThreadWorkSource*>(argument);
    std::unique_lock lock(m_lock);
    while (source && !m_stop) {
        // A finished job that found no room is still here, and is offered again.
        if (!m_job && (m_job = source->GetWork(m_index))) {
            lock.unlock();
            m_job->ProcessThreadWorkLogic();
            lock.lock();
        }
        if (m_job && !m_stop && source->AddResult(m_job))
            m_job = nullptr;
        lock.unlock();
        z4Sleep(kPollMilliseconds);
        lock.lock();
    }
    delete std::exchange(m_job, nullptr);
    return 0;
}
