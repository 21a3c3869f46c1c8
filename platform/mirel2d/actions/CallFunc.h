#pragma once

#include "mirel2d/actions/Action.h"

#include <functional>

namespace mirel2d {

/// Calls a function: in its turn in a sequence, or with the next step when it is run alone.
class CallFunc : public ActionInstant {
public:
    static CallFunc* create(std::function<void()> function);
    /// The function is given the node that the action runs on.
    static CallFunc* create(std::function<void(Node*)> function);

    explicit CallFunc(std::function<void(Node*)> function);
    void update(float progress) override;

private:
    std::function<void(Node*)> m_function;
};

} // namespace mirel2d
