#pragma once

// Fades of a node with all below it, and calls that follow an action's time.

#include "mirel2d/actions/Action.h"
#include "mirel2d/scene/Node.h"

#include <concepts>
#include <cstdint>
#include <functional>

class CCZ4FadeOutEx;

/// From nothing to full opacity, whatever the nodes had. With `multiply` each frame scales what a node has by then.
class CCZ4FadeInEx : public mirel2d::ActionInterval {
public:
    static CCZ4FadeInEx* create(float duration, bool multiply);
    CCZ4FadeInEx(float duration, bool multiply) : ActionInterval(duration), m_multiply(multiply) {}

    void update(float progress) override;
    /// It never multiplies.
    CCZ4FadeOutEx* reverse() const;

private:
    bool m_multiply;
};

class CCZ4FadeOutEx : public mirel2d::ActionInterval {
public:
    static CCZ4FadeOutEx* create(float duration, bool multiply);
    CCZ4FadeOutEx(float duration, bool multiply) : ActionInterval(duration), m_multiply(multiply) {}

    void update(float progress) override;
    CCZ4FadeInEx* reverse() const { return CCZ4FadeInEx::create(m_duration, m_multiply); }

private:
    bool m_multiply;
};

/// A member function of the node that an action runs on.
template <class Argument>
class NodeSelector {
public:
    template <std::derived_from<mirel2d::Node> T>
    NodeSelector(void (T::*member)(Argument))
        : m_call([member](mirel2d::Node* node, Argument argument) {
              if (auto* target = dynamic_cast<T*>(node); target && member)
                  (target->*member)(argument);
          }) {}

    void operator()(mirel2d::Node* node, Argument argument) const { m_call(node, argument); }

private:
    std::function<void(mirel2d::Node*, Argument)> m_call;
};

/// Calls its node in every frame with the progress, the last time with 1.
class CCIntervalCallFunc : public mirel2d::ActionInterval {
public:
    static CCIntervalCallFunc* create(float duration, NodeSelector<float> selector);
    CCIntervalCallFunc(float duration, NodeSelector<float> selector)
        : ActionInterval(duration), m_selector(std::move(selector)) {}

    void update(float progress) override { m_selector(m_target, progress); }
    CCIntervalCallFunc* reverse() const { return create(m_duration, m_selector); }

private:
    NodeSelector<float> m_selector;
};

/// Calls its node once, when the time is over.
class DelayCallFuncInt64 : public mirel2d::ActionInterval {
public:
    static DelayCallFuncInt64* create(float duration, NodeSelector<std::int64_t> selector, std::int64_t argument);
    DelayCallFuncInt64(float duration, NodeSelector<std::int64_t> selector, std::int64_t argument)
        : ActionInterval(duration), m_selector(std::move(selector)), m_argument(argument) {}

    void update(float progress) override;

private:
    NodeSelector<std::int64_t> m_selector;
    std::int64_t m_argument;
};
