/*
 * Turns the progress of an action into the opacity of a whole node tree, or into a call on the
 * node. The two fades share one helper and differ only in the direction of the share they pass.
 */
#include "ui/TimedActions.h"

#include "z4render/node/CCZ4RecurseActions.h"

#include <algorithm>

using namespace mirel2d;

namespace {

void fadeTreeTo(Node* node, float share, bool multiply) {
    // The clamp keeps a progress outside 0 to 1 from overflowing the byte. The fraction is
    // dropped: 0.5 gives 127.
    ccz4RecursiveSetOpacity(node, static_cast<std::uint8_t>(std::clamp(share, 0.f, 1.f) * 255), multiply, true);
}

} // namespace

CCZ4FadeInEx* CCZ4FadeInEx::create(float duration, bool multiply) {
    return makeAutoreleased<CCZ4FadeInEx>(duration, multiply);
}

void CCZ4FadeInEx::update(float progress) {
    fadeTreeTo(m_target, progress, m_multiply);
}

CCZ4FadeOutEx* CCZ4FadeInEx::reverse() const {
    return CCZ4FadeOutEx::create(m_duration, false);
}

CCZ4FadeOutEx* CCZ4FadeOutEx::create(float duration, bool multiply) {
    return makeAutoreleased<CCZ4FadeOutEx>(duration, multiply);
}

void CCZ4FadeOutEx::update(float progress) {
    // At a progress of 0.25 the share is 0.75, an opacity of 191.
    fadeTreeTo(m_target, 1 - progress, m_multiply);
}

CCIntervalCallFunc* CCIntervalCallFunc::create(float duration, NodeSelector<float> selector) {
    return makeAutoreleased<CCIntervalCallFunc>(duration, std::move(selector));
}

DelayCallFuncInt64* DelayCallFuncInt64::create(float duration, NodeSelector<std::int64_t> selector,
                                               std::int64_t argument) {
    return makeAutoreleased<DelayCallFuncInt64>(duration, std::move(selector), argument);
}

void DelayCallFuncInt64::update(float) {
    // The progress is ignored; updates before the end pass without a call.
    if (isDone())
        m_selector(m_target, m_argument);
}
