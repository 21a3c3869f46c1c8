#pragma once

#include "z4/system/Z4Thread.h"

#include <condition_variable>
#include <mutex>

class ThreadWorkInterface;
class ThreadWorkSource;

/// A worker of the job queue. It is started with CreateThread and a ThreadWorkSource as the argument.
class ClientThread : public Z4Thread {
public:
    explicit ClientThread(int index) : m_index(index) {}
    ~ClientThread() override;

    /// Asks the worker to end and cancels the job in its hands, which it will delete itself. From the moment this
    /// returns, the worker leaves its source alone.
    void Terminate();
    /// Tells the worker, which sleeps while it finds no job, that its source has a new one.
    void Wake();

protected:
    int ThreadProc(void* source) override;

private:
    const int m_index;
    std::mutex m_lock; ///< held while the source is used, never while a job runs
    std::condition_variable m_news;
    bool m_stop = false;
    ThreadWorkInterface* m_job = nullptr;
};
