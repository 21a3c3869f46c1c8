#pragma once

#include "mirel2d/actions/Action.h"
#include "mirel2d/base/Ref.h"

#include <optional>

namespace mirel2d {

/// "In" curves start slowly, "out" curves end slowly.
enum class Curve {
    SineIn,
    SineOut,
    ExponentialIn,
    ExponentialOut,
    QuarticOut,
    RateOut,    ///< Progress to the power of 1 / parameter (default 2); 1 is linear.
    ElasticIn,  ///< Swings before it leaves; the parameter is the period (default 0.3).
    ElasticOut, ///< Overshoots and swings into place; the parameter is the period (default 0.3).
};

/// The eased value of `progress`: exactly 0 at 0 and 1 at 1.
float ease(Curve curve, float progress, std::optional<float> parameter = {});

/// Runs an action at the changing pace of a curve.
class Ease : public ActionInterval {
public:
    /// Null without an action.
    static Ease* create(Curve curve, FiniteTimeAction* action, std::optional<float> parameter = {});

    Ease(Curve curve, FiniteTimeAction* action, std::optional<float> parameter);
    void startWithTarget(Node* target) override;
    void update(float progress) override;
    void stop() override;

private:
    Curve m_curve;
    RefPtr<FiniteTimeAction> m_action;
    std::optional<float> m_parameter;
};

} // namespace mirel2d
