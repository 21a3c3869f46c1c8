#include "cUtil.h"
#include "mirel2d/actions/Sequence.h"
#include "z4render/sprite/CCZ4SpriteActions.h"

#include <algorithm>

void cUtil::UpdateGauge(const mirel2d::Node* layer, mirel2d::CCZ4Sprite* gauge, float ratio, bool animate) {
    constexpr float kWindSeconds = 0.2f;
    if (!layer || !gauge)
        return;
    gauge->stopAnimation();
    gauge->stopAllActions();

    const float span = gauge->getScriptRect(gauge->getDrawingNo(), "<bound>").size.width;
    const float scaled = std::min(ratio, 1.0f) * (span > 0 ? layer->getContentSize().width / span : 1);
    const float target = scaled > 0 ? std::min(scaled, 1.0f) : 0; // a ratio of 0 / 0 is an empty gauge too
    if (animate)
        gauge->runAction(mirel2d::Sequence::create({CCZ4ActPlayRatioTo::create(0, gauge->aniGetProgressRatio()),
                                                    CCZ4ActPlayRatioTo::create(kWindSeconds, target)}));
    else
        gauge->aniSetProgressRatio(target);
}
