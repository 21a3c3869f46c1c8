#pragma once

#include <atomic>
#include <cstdint>
#include <memory>
#include <mutex>
#include <thread>

/// A thread that runs the object's ThreadProc. Deleting the object waits for it. A derived class whose procedure
/// uses its own members calls Join in its destructor, because they are gone by the time this class's destructor
/// runs. The procedure may also delete the object itself, as its last deed.
class Z4Thread {
public:
    virtual ~Z4Thread();

    /// Starts ThreadProc(argument); false while an earlier start is still running.
    bool CreateThread(void* argument = nullptr);
    bool IsRunning() const { return *m_running; }
    /// Waits until the procedure has returned; called by the procedure itself, it does not wait.
    void Join();

protected:
    virtual int ThreadProc(void* argument) = 0;

private:
    std::thread m_thread;
    /// Shared with the thread, which may outlive the object.
    const std::shared_ptr<std::atomic<bool>> m_running = std::make_shared<std::atomic<bool>>(false);
};

/// A lock that the thread holding it may take again. Hold it with std::lock_guard.
using Z4CriticalSection = std::recursive_mutex;

/// Lets the calling thread rest. This is real time, whatever the game's clock is set to.
void z4Sleep(std::uint32_t milliseconds);
