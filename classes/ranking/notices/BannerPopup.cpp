/*
 * Does the shared work of the banners. A derived popup takes its art settings from bannerArt,
 * fills the two lines with showLines and then calls slide, which runs the whole visit and destroys
 * the popup at its end.
 */
#include "ranking/notices/BannerPopup.h"

#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Director.h"
#include "text/CCZ4FontEx.h"
#include "ui/Gliding.h"
#include "ui/Making.h"

using namespace mirel2d;

namespace {

// Counts twice in a visit: 0.5 s in, 3 s of rest and 0.5 s out make up the 4 s of
// kUsualTurnSeconds, so the two must be changed together.
constexpr float kBannerSlideSeconds = 0.5f;

} // namespace

PopupArt BannerPopup::bannerArt(const char* file, const char* multiScene) {
    return {file, multiScene, false, ePopupActionType::None, 0, false, false};
}

void BannerPopup::showLines(Utf8View text) {
    constexpr float kLineSpacing = 1.2f;
    if (CCZ4FontEx* label = getControlAsCCZ4FontEx("<text>1_2")) {
        label->setIgnoreTooltip(true);
        label->setLineSpacing(kLineSpacing);
        label->setAutoSizeType(kAutoSizeHeight);
        label->setText(text);
    }
}

void BannerPopup::slide(float delaySeconds, float depth, float restSeconds) {
    const Rect screen = Director::getInstance()->getLogicalRect();
    const Rect safe = Director::getInstance()->getSafeAreaRect();
    const float top = screen.origin.y + screen.size.height;
    // Covers the strip above the safe area plus the depth: with a strip of 40 and a depth of 61
    // the node moves 101 down, and later the same 101 up.
    const float way = top - (safe.origin.y + safe.size.height) + depth;

    AutoButtonTouchDisableTrue(std::max(delaySeconds, 0.f) + kQuestionLockSeconds);
    adjustUINodeToPivot(true);
    setPosition(0, top);
    getUINode()->runAction(
        Sequence::create({DelayTime::create(std::max(delaySeconds, 0.f)), glideBy(-way, kBannerSlideSeconds),
                          DelayTime::create(restSeconds), glideBy(way, kBannerSlideSeconds),
                          CallFunc::create([this] { destroyUI(); })}));
}
