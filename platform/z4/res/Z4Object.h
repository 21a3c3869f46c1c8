#pragma once

#include <atomic>
#include <memory>

/// Base of the render library's shared objects. A new object has one reference, its creator's.
class Z4Object {
public:
    Z4Object() = default;
    Z4Object(const Z4Object&) = delete;
    Z4Object& operator=(const Z4Object&) = delete;
    virtual ~Z4Object() = default;

    /// Takes one more reference.
    void Share() { ++m_references; }

    /// Drops one reference; the last one deletes the object.
    void Release() {
        if (--m_references == 0)
            delete this;
    }

private:
    std::atomic<int> m_references{1};
};

struct Z4Releaser {
    void operator()(Z4Object* object) const { object->Release(); }
};

/// Owns one reference: `Z4Ptr<Z4Font> font(Z4Font::Font(...));`
template <class T>
using Z4Ptr = std::unique_ptr<T, Z4Releaser>;

/// A further reference to the same object, if there is one.
template <class T>
Z4Ptr<T> z4Share(const Z4Ptr<T>& held) {
    if (held)
        held->Share();
    return Z4Ptr<T>(held.get());
}
