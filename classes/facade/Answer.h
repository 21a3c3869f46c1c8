#pragma once

#include "mirel2d/base/Ref.h"

#include <concepts>
#include <functional>

namespace mirel2d {
class Node;
}

/// What a popup calls when it is answered: any callable, or `{target, &Target::Member}`. The target is retained for
/// as long as the answer exists, and its member may leave the arguments out. Empty when either is null.
template <class... Args>
class Answer : public std::function<void(Args...)> {
    using Function = std::function<void(Args...)>;

public:
    using Function::Function;

    template <std::derived_from<mirel2d::Ref> Target, class Member>
    Answer(Target* target, Member member) {
        if (!target || !member)
            return;
        Function::operator=([held = mirel2d::RefPtr<Target>(target), member]([[maybe_unused]] Args... args) {
            if constexpr (std::invocable<Member, Target*, Args...>)
                std::invoke(member, held.get(), args...);
            else
                std::invoke(member, held.get());
        });
    }
};

/// For a button of a message box; it is given the box.
using BoxAnswer = Answer<mirel2d::Node*>;
/// For the waiting spinner, when its time has run out.
using TimeoutAnswer = Answer<>;
