/*
 * Runs ThreadProc on a std::thread, with an atomic flag that admits one run at a time.
 */
#include "z4/system/Z4Thread.h"

#include <chrono>

Z4Thread::~Z4Thread() {
    Join();
}

bool Z4Thread::CreateThread(void* argument) {
    if (m_running->exchange(true))
        return false;
    // The last run's thread must be joined first, since assigning to a joinable std::thread ends
    // the program.
    Join();
    m_thread = std::thread([this, argument, running = m_running] {
        ThreadProc(argument);
        *running = false;
    });
    return true;
}

void Z4Thread::Join() {
    // A thread cannot join itself, so it is detached.
    if (m_thread.get_id() == std::this_thread::get_id())
        m_thread.detach();
    else if (m_thread.joinable())
        m_thread.join();
}

void z4Sleep(std::uint32_t milliseconds) {
    std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
}
