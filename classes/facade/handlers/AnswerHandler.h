#pragma once

#include "facade/Answer.h"
#include "mirel2d/base/Ref.h"

#include <utility>

/// Makes `Handler` a small object that knows what a question was about and acts on its answer. The popup that is
/// given one of its answers keeps it alive.
template <class Handler, class Base = mirel2d::Ref>
class AnswerHandler : public Base {
public:
    using Base::Base;

    /// Autoreleased; it takes the arguments of the handler's constructor.
    template <class... Args>
    static Handler* CreateHandler(Args&&... args) {
        return mirel2d::makeAutoreleased<Handler>(std::forward<Args>(args)...);
    }

    BoxAnswer yes() { return {static_cast<Handler*>(this), &Handler::Handler_Yes}; }
    BoxAnswer no() { return {static_cast<Handler*>(this), &Handler::Handler_No}; }
};
