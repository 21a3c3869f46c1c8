#pragma once

#include <sys/mman.h>
#include <sys/types.h>

#include <functional>
#include <memory>
#include <new>

/// A process that works only when it is given a turn, so that several of them do the same in every run. The parent
/// must have no threads.
class Child {
public:
    /// `life` runs in the child, up to its first `endTurn` before this returns. What it throws is printed.
    explicit Child(const std::function<void()>& life);
    /// Kills it: no destructor runs there, and no buffer is written.
    ~Child();
    Child(const Child&) = delete;

    /// False once the child has been killed. Throws when it has ended in any other way.
    bool takeTurn();

    /// In the child: sleeps until the next turn.
    static void endTurn();

private:
    bool awaitEndOfTurn();

    pid_t m_id = -1;
    int m_line = -1;
};

/// A value that the parent and all later children have in common, and that outlives them. It must own no memory.
template <class T>
std::shared_ptr<T> sharedWithChildren() {
    void* memory = mmap(nullptr, sizeof(T), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    if (memory == MAP_FAILED)
        throw std::bad_alloc();
    return {new (memory) T(), [](T* value) { munmap(value, sizeof(T)); }};
}
