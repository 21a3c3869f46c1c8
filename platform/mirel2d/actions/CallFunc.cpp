/*
 * Both factories end in a function that takes a node, so update has a single kind of call to make.
 */
#include "mirel2d/actions/CallFunc.h"

#include <utility>

namespace mirel2d {

CallFunc* CallFunc::create(std::function<void()> function) {
    // An empty function must be caught here: the lambda around it is never empty, so it passes the
    // check in update.
    return create([function = std::move(function)](Node*) {
        if (function)
            function();
    });
}

CallFunc* CallFunc::create(std::function<void(Node*)> function) {
    return makeAutoreleased<CallFunc>(std::move(function));
}

CallFunc::CallFunc(std::function<void(Node*)> function) : m_function(std::move(function)) {}

void CallFunc::update(float) {
    if (m_function)
        m_function(m_target);
}

} // namespace mirel2d
