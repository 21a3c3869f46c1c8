/*
 * Checks sprites in three groups: choosing art from a file, firing events while playing, and the
 * pixels drawn. SpritePlay hooks its targets to a multi-scene and collects what they report in one
 * list, so the tests compare both content and order. The look tests take pictures of the stage and
 * compare them with the bounds that the sprite reports. Some hooks are static members of Sprite
 * and outlive a test, so the tests that set them also clear them.
 */
#include "mirel2d/render/Texture.h"
#include "tests/sprite/SpriteStage.h"
#include "z4/anim/XTrackData.h"
#include "z4/anim/paint/Z4ArtAtlas.h"

using namespace mirel2d;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

using SpriteChoice = SpriteStage;
using SpriteLook = SpriteStage;

/// The multi-scene "events", playing, and what it has fired.
struct SpritePlay : SpriteStage {
    // The targets are set before playing starts, so that the first event is heard too.
    SpritePlay() {
        sprite->soundTarget(this, &SpritePlay::onSound);
        sprite->scriptTarget(this, &SpritePlay::onScript);
        sprite->playEndTarget([this](Node*) { heard.push_back("end"); });
        sprite->playAnimation();
    }
    // The event arrives as a bare pointer; its real type follows from the target that was set, so
    // the two must match.
    void onSound(Node*, void* event) { heard.push_back(static_cast<XQUERYMSCENE_SOUND*>(event)->fileName); }
    void onScript(Node*, void* event) { heard.push_back(static_cast<XQUERYMSCENE_SCRIPT*>(event)->script->text); }
    // Not connected by the constructor; a test hooks it to another sprite.
    void onCell(Node*, void* cell) {
        heard.push_back(std::to_string(static_cast<XDRAWINGCELLDESC*>(cell)->layerNo));
    }

    // Made before the constructor's body runs, on the stage that the base class has already built.
    Sprite* sprite = multiScene("events");
    std::vector<std::string> heard;
};

TEST_F(SpriteChoice, MissingItemsGiveNullAndTellTheHandler) {
    struct Handler : Sprite::ErrorCallBack {
        void onError(const char* file, Kind kind, const char* text) override {
            EXPECT_STREQ(file, kArt);
            errors.push_back(std::to_string(kind) + " " + text);
        }
        std::vector<std::string> errors;
    } handler;
    // The handler is shared by the class and points to a local object, so it must be cleared
    // before the test ends.
    Sprite::s_pErrorCallBack = &handler;
    EXPECT_FALSE(Sprite::spriteSheetWithFile(kArt, 9));
    EXPECT_FALSE(Sprite::spriteSceneWithFile(kArt, -1));
    EXPECT_FALSE(Sprite::spriteSceneWithFile(kArt, "Pair"));
    EXPECT_FALSE(Sprite::spriteMultiSceneWithFile(kArt, 99));
    EXPECT_FALSE(Sprite::spriteMultiSceneWithFile(kArt, "pair"));
    EXPECT_FALSE(Sprite::spriteSceneWithFile("spr/sprite_sheets.z4spr", "pair"));
    EXPECT_FALSE(Sprite::spriteSceneWithFile("spr/none.z4spr", 0));
    EXPECT_FALSE(Sprite::spriteWithFile(nullptr));
    Sprite::s_pErrorCallBack = nullptr;
    // Each entry is the kind of choice and what was asked for. A name must match in case, and
    // "pair" is a scene but no multi-scene. The last three calls, for another file, a missing one
    // and a null name, give null without a report.
    EXPECT_THAT(handler.errors, ElementsAre("0 9", "1 -1", "2 Pair", "3 99", "4 pair"));

    Sprite* sprite = scene("pair");
    EXPECT_EQ(sprite->getName(), "spr/sprite_test.z4sprsceneName : pair");
    // A sprite that has its file refuses a second init, and a failed choice leaves the shown scene
    // in place.
    EXPECT_FALSE(sprite->initWithFile(kArt));
    EXPECT_FALSE(sprite->setMultiScene(99, true));
    EXPECT_EQ(sprite->getDrawingType(), Sprite::DrawingType::Scene);
}

TEST_F(SpriteChoice, AnswersForItsFileAndNeutrallyWithoutOne) {
    Sprite* sprite = multiScene("events");
    EXPECT_EQ(sprite->getLayerNo("pair", "green"), 1);
    EXPECT_EQ(sprite->aniGetLayerNo("green"), -1) << "it shows a multi-scene";
    EXPECT_EQ(scene("pair")->aniGetLayerNo("green"), 1);
    EXPECT_EQ(sprite->getSceneLength("slide"), 1);
    EXPECT_STREQ(sprite->getLayerName(0, 0), "red");
    EXPECT_STREQ(sprite->getTrackName("rows", 2), "high");
    // "events" is multi-scene 0 and "middle" is its track 2.
    EXPECT_EQ(sprite->aniGetTrack("middle"), sprite->getTrack(0, 2));
    EXPECT_FLOAT_EQ(sprite->getScriptDelay("events", "middle"), 0.15f);
    EXPECT_EQ(sprite->getScriptRect(0, "first"), Rect(1, 2, 30, 40));
    EXPECT_THAT(sprite->getAllSoundFileList(), ElementsAre("tick.wav", "tick.wav"));
    EXPECT_FALSE(sprite->aniGetLayer(0) || sprite->aniGetOverrideLayerInfo(0) ||
                 sprite->aniGetOverrideTrackInfo(5));
    EXPECT_FALSE(scene("pair")->aniGetTrack(0));

    // One sprite has no file at all, the other a file without the scenes asked for; both must
    // answer alike.
    for (Sprite* empty : {makeAutoreleased<Sprite>(), Sprite::spriteWithFile("spr/sprite_sheets.z4spr")}) {
        // Filled beforehand to show that the call empties the rectangle even when it returns
        // false.
        Rect bounds(1, 1, 1, 1);
        EXPECT_FALSE(empty->aniGetBoundingRect(&bounds, true));
        EXPECT_EQ(bounds, Rect());
        EXPECT_FALSE(empty->getLayer(0, 0) || empty->getTrack("rows", "low") || empty->getScriptInfo(0, "first") ||
                     empty->getOverrideTrackInfo(0, 0) || empty->setScene(0, true));
        EXPECT_EQ(empty->getMultiSceneLength("events"), 0);
        EXPECT_THAT(empty->getAllSoundFileList(), IsEmpty());
    }
}

TEST_F(SpriteChoice, ItsArtCanBePaintedAhead) {
    // Art that earlier tests left in the shared atlas would otherwise spoil the count of new
    // textures.
    Z4ArtAtlas::instance().reset();
    const int textures = Texture::livingCount();
    Sprite::spriteWithFile(kArt)->LoadAllAtlases();
    EXPECT_EQ(Texture::livingCount(), textures + 1);
}

TEST_F(SpritePlay, FiresEachEventOnceAndHoldsTheEnd) {
    stage.runFor(1);
    EXPECT_THAT(heard, ElementsAre("first", "tick.wav", "middle", "tick.wav", "last", "end"));
    EXPECT_TRUE(sprite->aniIsPaused());
    EXPECT_EQ(sprite->aniGetProgressRatio(), 1);

    heard.clear();
    sprite->setPauseOnEnd(false);
    sprite->playAnimation();
    // One update across the whole length fires the sounds before the scripts, whereas small steps
    // fire them mixed, in order of time.
    sprite->update(sprite->aniGetLength());
    EXPECT_THAT(heard, ElementsAre("tick.wav", "tick.wav", "first", "middle", "last", "end"));
    EXPECT_FALSE(sprite->aniIsPaused() || sprite->aniIsPlaying());
}

TEST_F(SpritePlay, RepeatsEndOnceAndLoopsNever) {
    sprite->setRepeatCount(2);
    stage.runFor(1);
    EXPECT_EQ(std::ranges::count(heard, "middle"), 2);
    EXPECT_EQ(std::ranges::count(heard, "end"), 1);

    heard.clear();
    sprite->setAniPlayLoop(true);
    sprite->setAniSpeed(2);
    sprite->playAnimation();
    stage.runFor(1);
    // At double speed 1 second covers 2 seconds of animation. "middle" comes at 0.15 and the
    // length is about 0.25, so its eighth time is at 0.15 + 7 * 0.25 = 1.9. The repeat count of 2
    // is still set, but the loop overrides it.
    EXPECT_EQ(std::ranges::count(heard, "middle"), 8);
    EXPECT_EQ(std::ranges::count(heard, "end"), 0);
}

TEST_F(SpritePlay, JumpsPausesAndFiltersFireNothing) {
    // The jump lands before "middle" but past "first" and the first sound, which are then not made
    // up for.
    sprite->aniSetProgressRatio(0.5f);
    sprite->pauseAnimation();
    stage.runFor(1);
    EXPECT_THAT(heard, IsEmpty());
    sprite->resumeAnimation();
    stage.runFor(1);
    EXPECT_THAT(heard, ElementsAre("middle", "tick.wav", "last", "end"));

    heard.clear();
    // Tracks 2 and 3 are "middle" and a sound. The sound is switched off and "last" is out of
    // scope, yet the end is still reported.
    sprite->setMultiSceneDrawingTrackScope(2, 3);
    sprite->setPlaySound(false);
    Sprite::s_funcScriptCommonFunction = [&](XQUERYMSCENE_SCRIPT*, bool) { heard.push_back("common"); };
    sprite->playAnimation();
    stage.runFor(1);
    // The function is static and captures this test, so it must not stay behind. It was called
    // after the sprite's own target.
    Sprite::s_funcScriptCommonFunction = {};
    EXPECT_THAT(heard, ElementsAre("middle", "common", "end"));
}

TEST_F(SpritePlay, ASheetStopsItAndRemovalLeavesItReadyToPlay) {
    ASSERT_TRUE(sprite->setSheet(1));
    sprite->playAnimation();
    // A sheet has nothing to advance, so playing it starts no scheduler.
    EXPECT_FALSE(sprite->getRunningScheduler());

    sprite->setMultiScene(0, true);
    // Keeps the sprite alive between leaving its parent and being added again.
    const RefPtr<Sprite> held(sprite);
    sprite->removeFromParent();
    stage.add(sprite)->playAnimation();
    stage.runFor(1);
    EXPECT_THAT(heard, testing::Contains("end"));
}

TEST_F(SpritePlay, TargetsMayRestartOrDestroyIt) {
    int ends = 0;
    sprite->playEndTarget([&](Node*) {
        // Restarts from inside the end target twice, which makes three ends.
        if (++ends < 3)
            sprite->playAnimation();
    });
    stage.runFor(2);
    EXPECT_EQ(ends, 3);

    // The parent lets go of the sprite in the middle of the sprite's own update, so the pointer
    // must not be used after that update.
    sprite->soundTarget([](Node* node, void*) { node->removeFromParent(); });
    sprite->playAnimation();
    sprite->update(1);
    Sprite* rows = multiScene("rows");
    heard.clear();
    rows->drawingCellTarget<SpritePlay>(this, &SpritePlay::onCell);
    stage.step();
    // One call comes for each cell drawn: two tracks with a single layer, then one with layers 0
    // and 1.
    EXPECT_THAT(heard, ElementsAre("0", "0", "0", "1"));
    rows->drawingCellTarget([](Node* node, void*) { node->removeFromParent(); });
    stage.step();
    EXPECT_THAT(Stage::findAll<Sprite>(), IsEmpty());
}

TEST_F(SpriteLook, ArtIsDrawnWhereItsBoundsSay) {
    Sprite* sprite = scene("slide", {100, 100});
    sprite->setNativeScale({2, 3});
    sprite->setNativeOffset({5, 7});
    sprite->aniSetProgressRatio(0.5f);
    Rect bounds;
    ASSERT_TRUE(sprite->aniGetBoundingRect(&bounds, true));
    // Halfway, the 20 by 20 square is at x 50, so x is 50 * 2 + 5 = 105 and y is 0 * 3 + 7 = 7,
    // with a size of 40 by 60. On the stage the position of 100, 100 is added.
    EXPECT_EQ(bounds, Rect(105, 7, 40, 60));
    EXPECT_EQ(stage.picture().boundsOf(kBlue), Rect(205, 107, 40, 60));
    EXPECT_EQ(sprite->aniGetLayerBound(0, 1, false), Rect(100, 0, 20, 20));
    // An unknown layer gives an empty rectangle at the native offset.
    EXPECT_EQ(sprite->aniGetLayerBound("none", 0, true), Rect(5, 7, 0, 0));

    // Takes the native offset away and keeps the scale: 205 becomes 200 and 107 becomes 100.
    sprite->aniMakeContentToPivot();
    EXPECT_EQ(stage.picture().boundsOf(kBlue), Rect(200, 100, 40, 60));
    sprite->aniMakeContentToCenter();
    EXPECT_EQ(stage.picture().boundsOf(kBlue), Rect(80, 70, 40, 60));
    EXPECT_EQ(Stage::boundsOf(sprite), Rect(80, 70, 40, 60));
    // Centres the art as it is at time 0. Halfway it has moved 50 * 2 = 100 to the right, so it is
    // drawn at 80 + 100 = 180.
    sprite->makeContentToCenter(0);
    EXPECT_EQ(stage.picture().boundsOf(kBlue), Rect(180, 70, 40, 60));
    sprite->makeContentToPivot(0);
    EXPECT_EQ(stage.picture().boundsOf(kBlue), Rect(200, 100, 40, 60));
    // The sprite's own box is that of time 0 as well, so it stays at 100 while the art is drawn at
    // 200.
    EXPECT_EQ(Stage::boundsOf(sprite), Rect(100, 100, 40, 60));

    // Before the start there is nothing to draw and there are no bounds.
    sprite->setCurrentTime(-1);
    EXPECT_FALSE(sprite->aniGetBoundingRect(&bounds, false));
    EXPECT_EQ(stage.picture().shareOf(kBlue), 0);

    Sprite* sheet = place(Sprite::spriteSheetWithFile(kArt, 1), {300, 300});
    EXPECT_EQ(stage.picture().boundsOf(kRed), Rect(290, 280, 40, 60));
    sheet->aniMakeContentToPivot();
    // For this sheet the change shifts the art by its full height of 60, from 280 to 220.
    EXPECT_EQ(stage.picture().boundsOf(kRed), Rect(290, 220, 40, 60));
}

TEST_F(SpriteLook, OverridesScopeAndTintStayWithTheirSprite) {
    Sprite* changed = multiScene("rows", {20, 400});
    changed->aniGetOverrideTrackInfo("low")->SetHidden(true);
    changed->aniGetOverrideTrackInfo(1)->SetColor(kBlue);
    changed->getOverrideLayerInfo(0, 0)->SetHidden(true);
    Sprite* scoped = multiScene("rows", {130, 400});
    scoped->setMultiSceneDrawingTrackScope(1, -1);
    scoped->setTintColor(kGreen);
    // The target receives the record before it is drawn and may change it; here each track is made
    // to draw scene 0, which is red at the sampled points.
    multiScene("rows", {240, 400})->drawingSceneTarget([](Node*, void* record) {
        static_cast<XDRAWINGSCENEDESC*>(record)->sceneNo = 0;
    });
    // Left unchanged, to show that the other sprites' overrides do not reach it through the shared
    // file.
    multiScene("rows", {350, 400});
    Sprite* faded = scene("white", {20, 300});
    faded->setTintColor(kGreen);
    faded->setColor({255, 0, 255});
    faded->setOpacity(128);

    const Picture picture = stage.picture().save("sprite_overrides");
    // Samples the three rows of one copy, 20 to the right of its position, from "low" upwards.
    const auto column = [&](float x) {
        return std::vector{picture.at({x, 410}), picture.at({x, 440}), picture.at({x, 470})};
    };
    EXPECT_THAT(column(40), ElementsAre(kBlack, kBlue, kBlack));
    EXPECT_THAT(column(150), ElementsAre(kBlack, kGreen, kBlack));
    EXPECT_THAT(column(260), ElementsAre(kRed, kRed, kRed));
    EXPECT_THAT(column(370), ElementsAre(kWhite, kWhite, kRed));
    // The colour set later replaces the tint, as green times magenta would give black. The opacity
    // of 128 then halves it over the black stage.
    EXPECT_TRUE(isNear(picture.at({40, 310}), {128, 0, 128, 255}));
}

TEST_F(SpriteLook, HundredsShareOneDrawCall) {
    for (int i = 0; i < 361; ++i) {
        Sprite* stone = Sprite::spriteSheetWithFile(kArt, 2);
        // A grid of 19 by 19, 24 apart: stone 20 is in column 1 of row 1, at 48, 224.
        stone->setPosition(24 + i % 19 * 24, 200 + i / 19 * 24);
        stone->setColor(i % 3 ? Color3B{} : Color3B{90, 90, 90});
        stage.scene()->addChild(stone);
    }
    stage.picture().save("sprite_stones");
    // The differing colours must not split the batch.
    EXPECT_EQ(stage.drawCalls(), 1);
}

} // namespace
