#pragma once

#include <functional>

/// A callback that calls a member function. It does not retain the object, and is empty when either is null.
template <class Object, class Base, class... Args>
std::function<void(Args...)> ccz4BindTarget(Object* object, void (Base::*method)(Args...)) {
    if (!object || !method)
        return {};
    return std::bind_front(method, object);
}
