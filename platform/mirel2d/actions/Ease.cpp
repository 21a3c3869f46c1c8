/*
 * Bends the pace of another action. Ease lasts as long as the action it holds, and starts and
 * stops it along with itself; each update maps the progress through the curve and advances the
 * held action to the result, which elastic curves may take below 0 or above 1.
 */
#include "mirel2d/actions/Ease.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace mirel2d {
namespace {

constexpr float kPi = std::numbers::pi_v<float>;
constexpr float kDefaultRate = 2.0f;
constexpr float kDefaultPeriod = 0.3f;

/// Falls from 1 to about a thousandth over the length of the action.
float decay(float progress) {
    return std::exp2(-10 * progress);
}

float dampedSwing(float progress, std::optional<float> period) {
    return decay(progress) * std::cos(2 * kPi * progress / period.value_or(kDefaultPeriod));
}

} // namespace

float ease(Curve curve, float progress, std::optional<float> parameter) {
    // The ends are settled before the formulas, which miss them: decay(1) is 2^-10, about 0.001,
    // and not 0.
    if (progress <= 0 || progress >= 1)
        return std::clamp(progress, 0.0f, 1.0f);

    const float remaining = 1 - progress;
    switch (curve) {
    case Curve::SineIn:
        return 1 - std::cos(progress * kPi / 2);
    case Curve::SineOut:
        return std::sin(progress * kPi / 2);
    case Curve::ExponentialIn:
        return decay(remaining);
    case Curve::ExponentialOut:
        return 1 - decay(progress);
    case Curve::QuarticOut:
        return 1 - std::pow(remaining, 4.0f);
    case Curve::RateOut:
        // With the default rate of 2, progress 0.25 gives 0.5.
        return std::pow(progress, 1 / parameter.value_or(kDefaultRate));
    case Curve::ElasticIn:
        // The elastic "in" curve is the "out" curve run backwards, hence the remaining part in
        // place of the progress.
        return dampedSwing(remaining, parameter);
    case Curve::ElasticOut:
        // With the default period, progress 0.15 is half a swing: the cosine is -1 and the decay
        // about 0.35, so the result is about 1.35.
        return 1 - dampedSwing(progress, parameter);
    }
    return progress;
}

Ease* Ease::create(Curve curve, FiniteTimeAction* action, std::optional<float> parameter) {
    return action ? makeAutoreleased<Ease>(curve, action, parameter) : nullptr;
}

// The action must not be null, since its duration is read here; create checks that first.
Ease::Ease(Curve curve, FiniteTimeAction* action, std::optional<float> parameter)
    : ActionInterval(action->getDuration()), m_curve(curve), m_action(action), m_parameter(parameter) {}

void Ease::startWithTarget(Node* target) {
    ActionInterval::startWithTarget(target);
    m_action->startWithTarget(target);
}

void Ease::update(float progress) {
    m_action->advanceTo(ease(m_curve, progress, m_parameter));
}

void Ease::stop() {
    m_action->stop();
    ActionInterval::stop();
}

} // namespace mirel2d
