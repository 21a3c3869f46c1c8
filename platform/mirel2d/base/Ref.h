#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <utility>

namespace mirel2d {

/// The base of everything whose life is counted. A new object has one reference; the last `release` deletes it.
/// Any thread may retain and release; `autorelease` belongs to the engine's thread.
class Ref {
public:
    Ref();
    /// A copy is a new object, with one reference and a number of its own.
    Ref(const Ref&) : Ref() {}
    Ref& operator=(const Ref&) { return *this; }
    virtual ~Ref();

    void retain() { m_referenceCount.fetch_add(1, std::memory_order_relaxed); }
    void release();
    /// Gives up one reference at the end of the current frame.
    void autorelease();
    /// Negative while the destructor runs.
    int getReferenceCount() const { return m_referenceCount.load(std::memory_order_relaxed); }

    /// The object's number: they are given out in the order of creation.
    int32_t getInstanceId() const { return m_instanceId; }

    /// Called every frame with the elapsed seconds, for objects that asked the scheduler for it.
    virtual void update(float /*dt*/) {}

    /// How many counted objects exist.
    static int livingCount();

private:
    std::atomic<int> m_referenceCount{1};
    int32_t m_instanceId;
};

/// Releases what was autoreleased, and whatever that autoreleases in turn. The director does it after each frame.
void drainAutoreleasePool();

/// Holds one reference for as long as it points at an object.
template <class T>
class RefPtr {
public:
    RefPtr() = default;
    RefPtr(T* object) : m_object(object) {
        if (m_object)
            m_object->retain();
    }
    RefPtr(const RefPtr& other) : RefPtr(other.m_object) {}
    RefPtr(RefPtr&& other) noexcept : m_object(std::exchange(other.m_object, nullptr)) {}
    ~RefPtr() {
        if (m_object)
            m_object->release();
    }

    /// The old object is released last, so its destructor already sees the new value here.
    RefPtr& operator=(RefPtr other) noexcept {
        std::swap(m_object, other.m_object);
        return *this;
    }

    /// Takes over the caller's reference, such as that of a new object.
    static RefPtr adopt(T* object) {
        RefPtr held;
        held.m_object = object;
        return held;
    }

    void reset() { *this = RefPtr(); }
    T* get() const { return m_object; }
    T* operator->() const { return m_object; }
    T& operator*() const { return *m_object; }
    operator T*() const { return m_object; }

private:
    T* m_object = nullptr;
};

/// A new object, held by the result alone.
template <class T, class... Args>
RefPtr<T> makeRef(Args&&... args) {
    return RefPtr<T>::adopt(new T(std::forward<Args>(args)...));
}

/// A new object that dies at the end of the frame unless somebody retains it.
template <class T, class... Args>
T* makeAutoreleased(Args&&... args) {
    T* object = new T(std::forward<Args>(args)...);
    object->autorelease();
    return object;
}

/// Two-step creation: `init` is a member function of T, or any callable that takes a T&, with a bool result.
/// Gives the autoreleased object, or null, the half-made object destroyed.
template <class T, class Init, class... Args>
T* makeInitialized(Init init, Args&&... args) {
    T* object = new T();
    bool ready;
    if constexpr (requires { (object->*init)(std::forward<Args>(args)...); })
        ready = (object->*init)(std::forward<Args>(args)...);
    else
        ready = init(*object, std::forward<Args>(args)...);
    if (!ready) {
        object->release();
        return nullptr;
    }
    object->autorelease();
    return object;
}

} // namespace mirel2d
