/*
 * Tests the test stage itself: that missing art, controls and texts fail a test, that screenFlaws
 * finds the layout flaws built into the screens of flawed.z4spr, and that FramePrint tells a
 * changed frame from a still one. The failures are provoked on purpose and caught by gtest's own
 * macros, so a check that stays silent is what fails here.
 */
#include "TextFormat.h"
#include "facade/GameSystemMgr.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Missing.h"
#include "mirel2d/render/FramePrint.h"
#include "mirel2d/scene/Scene.h"
#include "tests/support/ScreenFlaws.h"
#include "tests/support/Stage.h"
#include "text/cStringTable.h"
#include "ui/TextEntry.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "z4render/CCZ4AudioHelper.h"

#include <gmock/gmock.h>
#include <gtest/gtest-spi.h>

using testing::ElementsAre;
using testing::HasSubstr;

namespace {

CCZ4UILayerEx* flawed(const char* name) {
    return CCZ4UILayerEx::simpleUI("spr/flawed.z4spr", name);
}

} // namespace

TEST(StrictStage, FailsATestForWhateverIsMissing) {
    Stage stage;
    // The macro wants exactly one non-fatal failure with this text in it. A missing thing must
    // thus be reported once, and the screen around it has to load without a complaint of its own.
    EXPECT_NONFATAL_FAILURE(CCZ4UILayerEx::simpleUI("spr/none.z4spr", "any"), "art file: spr/none.z4spr");
    EXPECT_NONFATAL_FAILURE(flawed("none"), "none in spr/flawed.z4spr");
    EXPECT_NONFATAL_FAILURE(flawed("sound")->getControl("<btn>none"), "control: <btn>none of sound");
    EXPECT_NONFATAL_FAILURE(TextEntry::over(flawed("sound"), "<btn>ok", {}), "label: <btn>ok of sound");
    EXPECT_NONFATAL_FAILURE(cStringTable::sharedClass()->getText("IDS_NONE"), "IDS_NONE");
    EXPECT_NONFATAL_FAILURE(flawed("untranslated"), "IDS_NO_SUCH");
    EXPECT_NONFATAL_FAILURE(CCZ4AudioHelper::sharedHelper()->playEffect("Sound/none.wav", false, 1, 1), "none.wav");
    // The number 5 does not fit %s, and the report names the format.
    EXPECT_NONFATAL_FAILURE(formatText("%s gold", 5), "%s gold");

    // Comes last because it holds for the rest of the scope: while it lives, a missing control is
    // no failure.
    const mirel2d::MayBeMissing optional;
    flawed("sound")->getControl("<btn>optional");
}

TEST(StrictStage, FindsWhatIsCutOffCrowdedOrHardToHit) {
    Stage stage;
    const std::pair<const char*, const char*> cases[] = {
        {"overfull", "runs out of its box"}, {"cutOff", "is cut off"},         {"crowded", "lies over"},
        {"tiny", "too small to hit"},        {"outside", "is off the screen"}, {"buried", "lies under"}};
    for (const auto& [screen, flaw] : cases) {
        stage.show(flawed(screen));
        // Exactly one finding per screen, so each drawn flaw must not set off a second check as
        // well.
        EXPECT_THAT(screenFlaws(), ElementsAre(HasSubstr(flaw))) << screen;
    }
    stage.show(flawed("sound"));
    stage.shot("strict_sound");
}

TEST(StillPicture, OnlyAFrameThatWouldLookDifferentIsDrawn) {
    Stage stage;
    CCZ4UILayerEx* screen = stage.show(flawed("sound"));
    mirel2d::FramePrint shown;
    // Asking also remembers the frame, so a second call without a change in between gives false.
    // The loop relies on this.
    const auto isDrawn = [&] { return shown.differs([] { mirel2d::Director::getInstance()->drawScene(); }); };
    // The first four change what is seen. The last two leave the scene alone, but the picture is
    // lost or forgotten and has to be drawn again.
    const std::function<void()> changes[] = {
        [&] { GameSystemMgr::SetFontString(screen, "<_text>ok", "Komi 7.5"); },
        [&] { screen->getControl("<scene>all_on")->setVisible(false); },
        [&] { stage.press("<btn>ok"), stage.runFor(1); },
        [&] { stage.resize(600, 880); },
        [&] { stage.loseSurface(); },
        [&] { shown.forget(); },
    };
    // Nothing has been shown yet, so the first frame differs from what is known.
    EXPECT_TRUE(isDrawn());
    for (const auto& change : changes) {
        // Time alone must not cause a drawing: three steps pass before each change. The pointer
        // difference in the message is the index of the change that failed.
        stage.step(3);
        EXPECT_FALSE(isDrawn()) << &change - changes;
        change();
        EXPECT_TRUE(isDrawn()) << &change - changes;
    }
}
