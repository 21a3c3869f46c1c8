/*
 * Draws sheets and scenes from animation files written in the tests, and checks the pixels that
 * come out. A test loads a file through ArtFiles and hands the easel a function. The stage then
 * draws a frame, in which the easel calls that function with its own transform in an XDrawState.
 * Positions in a picture count from the lower left corner, with y going up. The clippers, the lazy
 * and quarter-sized texture modes and the device level are static, so a test that changes one sets
 * it back before it ends.
 */
#include "mirel2d/render/Texture.h"
#include "tests/anim/ArtFiles.h"
#include "tests/support/Colours.h"
#include "tests/support/Stage.h"
#include "z4/anim/paint/Z4ArtAtlas.h"
#include "z4/res/Z4ResManager.h"
#include "z4render/node/CCZ4Node.h"

#include <gtest/gtest.h>

using namespace mirel2d;

namespace {

/// Runs a function where a node would draw.
class Easel : public CCZ4Node {
public:
    // While this is empty the node draws nothing.
    std::function<void(XDrawState&)> paint;

    // The state is made anew for each frame, so overrides and callbacks that a painter sets in it
    // do not reach the next one.
    void onDraw(const Mat4& transform, std::uint32_t) override {
        XDrawState state;
        state.transform = transform;
        if (paint)
            paint(state);
    }
};

class Drawing : public testing::Test {
protected:
    // The function stays in the easel until the next call replaces it, so what it captures by
    // reference must outlive every frame drawn until then.
    Picture drawn(std::function<void(XDrawState&)> paint) {
        easel->paint = std::move(paint);
        return stage.picture();
    }

    // The matrix and the number are captured by value, but the file is looked up through this when
    // the frame is drawn, so it must be loaded by then.
    Picture sheet(int sheetNo, const Mat3& matrix = {}) {
        return drawn([=, this](XDrawState& state) { file->RenderSheet(matrix, sheetNo, state); });
    }

    // The order of these members matters. The easel's initialiser needs the stage, and as members
    // go in reverse order, the file is let go before its folder and the stage.
    Stage stage{{.launchGame = false}};
    ArtFiles files;
    Z4Ptr<Z4Sprite> file;
    Easel* easel = stage.show(ccz4CreateNode<Easel>());
};

// The loop makes two sheets: 0 is 100 by 50 and 1 is 400 by 600. Sheet 1 is drawn as it is and
// serves as the model for sheet 0 when that is stretched.
TEST_F(Drawing, AStretchedBoxLooksLikeOneDrawnAtThatSize) {
    file =
        files.load(R"({"sheets": [{"for": "size", "in": [[100, 50], [400, 600]], "is": {"rect": [0, 0, "$w", "$h"],
      "radius": 20, "fill": "#00f", "stroke": "#f00", "strokeWidth": 3, "shadow": {"color": "#0f0", "blur": 6}}}]})");
    const Picture plain = sheet(1, Mat3::MakeTranslate({40, 40}));
    // The box covers 40 to 440 and 40 to 640. The stroke takes 3 on each side, which leaves blue
    // from 43 to 437 and from 43 to 637.
    EXPECT_EQ(plain.boundsOf(kBlue), Rect(43, 43, 394, 594));
    // The corner's arc has its centre at (60, 60) and a radius of 20. This point is about 25 away
    // from it, so red here would mean that the corner is not round.
    EXPECT_FALSE(isNear(plain.at({42, 42}), kRed, 100));
    // 100 * 4 is 400 and 50 * 12 is 600. Corners, stroke and shadow must keep their thickness
    // although the two scales differ.
    EXPECT_LT(sheet(0, Mat3::MakeTransform({40, 40}, 0, {4, 12})).differenceFrom(plain), 0.0005);
}

TEST_F(Drawing, ASqueezedGradientIsStillEven) {
    file = files.load(R"({"sheets": [{"rect": [0, 0, 400, 800], "radius": 60, "fill": ["#f00", "#000"]}]})");
    const Picture picture = sheet(0);
    // The first colour is at the top, so red grows with y: at 200 it is 255 * 200 / 800, about 64.
    // The samples at 20 and 780 lie within the height of the 60 high corners, 70 and 730 just past
    // them, and the other two in the long middle.
    for (const float y : {20, 70, 200, 400, 730, 780})
        EXPECT_NEAR(picture.at({200, y}).r, 255 * y / 800, 3) << y;
}

TEST_F(Drawing, ArtIsSharpAgainAfterANewSizeAZoomOrALostSurface) {
    file = files.load(R"({"sheets": [{"rect": [20, 20, 100, 100], "ellipse": true, "fill": "#f00"}]})");
    // Edge pixels for each pixel of the circle's width: about 3 when it is painted for the scale it is shown at.
    const auto softness = [&] {
        // Each call draws a new frame, so the measure follows the easel's scale and the stage's
        // size at that moment.
        const Picture picture = sheet(0);
        const double pixels = picture.image().width() * picture.image().height();
        // A disc of width d has about 0.785 * d * d red pixels, whose root is 0.89 * d. Dividing
        // by it makes the measure independent of the circle's size, so that only the blur counts.
        return (1 - picture.shareOf(kRed) - picture.shareOf(kBlack)) * pixels /
               std::sqrt(picture.shareOf(kRed) * pixels);
    };
    const double painted = softness();
    // Art painted for scale 1 and merely enlarged would have an edge about four times as wide, far
    // above the limit of 1.5 times.
    easel->setScale(4);
    EXPECT_LT(softness(), painted * 1.5);
    easel->setScale(1);
    // This is 2.5 times 480 by 880 both ways, so the circle grows with the same proportions.
    stage.resize(1200, 2200);
    EXPECT_LT(softness(), painted * 1.5);
    const Picture before = sheet(0);
    stage.loseSurface();
    // What is painted again after the loss must match to the last pixel, not just look alike.
    EXPECT_EQ(sheet(0).differenceFrom(before), 0);
}

// Six pieces, each of another height, are needed within one frame. Piece i begins at i * 80 and
// covers the earlier ones to its right, so a strip 80 wide is left of each.
TEST_F(Drawing, MoreArtThanTheAtlasHoldsIsStillDrawnRight) {
    file = files.load(R"({"scenes": {"s": {"art": {"for": "i", "in": 6, "is":
      {"rect": ["=i * 80", -200, 1100, "=1100 + i"], "path": "M0 0h9v9H0z", "view": [9, 9], "fill": "#0${i}f"}}}}})");
    const Picture picture =
        drawn([&](XDrawState& state) { file->GetXSprAni()->DrawScene({}, 0, 0, false, state); });
    // The sample is the middle of strip i: 40, 120 and so on to 440. Piece 3 has the fill #03f,
    // which is a green of 3 * 0x11 = 51. A piece that lost its pixels to a later one would show
    // the wrong green.
    for (int i = 0; i < 6; ++i)
        EXPECT_EQ(picture.at({i * 80.f + 40, 400}), (Color4B{0, static_cast<uint8_t>(i * 0x11), 255, 255}));
}

// Six sheets are shown one after another, as screens would be. They get lower each time, from 900
// down to 400.
TEST_F(Drawing, TheArtOfScreensThatHaveGoneDoesNotPileUp) {
    file = files.load(R"({"sheets": [{"for": "i", "in": 6, "is":
      {"rect": [0, 0, 1100, "=900 - i * 100"], "path": "M0 0h9v9H0z", "view": [9, 9], "fill": "#0${i}f"}}]})");
    sheet(0);
    // Counted after the first sheet is drawn, so that the texture it needs is part of the number.
    const int textures = Texture::livingCount();
    for (int i = 1; i < 6; ++i) {
        stage.runFor(1);
        const Picture picture = sheet(i);
        // This point lies inside the lowest sheet too, which is 400 high.
        EXPECT_EQ(picture.at({240, 200}), (Color4B{0, static_cast<uint8_t>(i * 0x11), 255, 255}));
        EXPECT_EQ(Texture::livingCount(), textures);
    }
}

TEST_F(Drawing, ArtPaintedAheadIsGivenBackWhenItIsMuchAndComesAgain) {
    // Not a mere question: the call gives the art back if it is going to, and the change of
    // generation tells that it did.
    const auto isGivenBack = [] {
        const unsigned before = Z4ArtAtlas::instance().generation();
        Z4ResManager::Singleton()->ReleaseSpriteTextureInImageRetainMode("");
        return Z4ArtAtlas::instance().generation() != before;
    };
    constexpr const char* kTwoTextures = R"({"sheets": [{"for": "i", "in": 2, "is":
      {"rect": [0, 0, 1100, "=1100 + i"], "path": "M0 0h9v9H0z", "view": [9, 9], "fill": "#f00"}}]})";
    file = files.load(kTwoTextures);
    EXPECT_FALSE(isGivenBack()) << "nothing is painted yet";

    // A file that is still held would be shared by the next load instead of being read again, and
    // so would not be painted ahead.
    file.reset();
    // With lazy creation off, loading paints both sheets at once. The mode is set back straight
    // after the load.
    Z4Sprite::SetLazyCreateTextureMode(false);
    file = files.load(kTwoTextures);
    Z4Sprite::SetLazyCreateTextureMode(true);
    EXPECT_TRUE(isGivenBack());
    // The art was given back just before, so this sheet has to be painted again. Sheet 0 is not,
    // which leaves a single texture for the next check.
    EXPECT_EQ(sheet(1).at({240, 440}), kRed);
    EXPECT_FALSE(isGivenBack()) << "one texture is kept";
}

TEST_F(Drawing, PngSheetsKeepTheirPixelsAndCorners) {
    // The red block is at the upper left, as rows of an image count downwards.
    Image image(12, 12);
    for (int y = 0; y < 12; ++y) {
        for (int x = 0; x < 12; ++x)
            image.setPixel(x, y, x < 3 && y < 3 ? kRed : kBlue);
    }
    ASSERT_TRUE(image.save(files.path() + "p.png"));
    file = files.load(R"({"sheets": [{"png": "p.png"}, {"png": "p.png", "corner": 4, "rect": [0, 0, 200, 100]}]})");
    // A sheet without a rect takes the size of its image.
    EXPECT_EQ(file->GetSheet(0)->GetRect(), Rect(0, 0, 12, 12));
    EXPECT_EQ(sheet(0).boundsOfAllBut(kBlack), Rect(0, 0, 12, 12));
    const Rect corner = sheet(1).boundsOf(kRed, 100);
    // The corner of 4 holds the whole red block, so the block keeps its 3 by 3 pixels while the
    // rest stretches. Its lower edge is at 100 - 3 = 97.
    EXPECT_EQ(corner, Rect(0, 97, 3, 3));

    // The file is already loaded and has been drawn at full size, so the switch must also reach
    // existing art. Sizes stay the same and only detail is lost.
    Z4Sprite::SetQuarterSizedTextureMode(true);
    EXPECT_EQ(sheet(0).boundsOfAllBut(kBlack), Rect(0, 0, 12, 12));
    const Picture coarse = sheet(1);
    EXPECT_EQ(coarse.boundsOfAllBut(kBlack), Rect(0, 0, 200, 100));
    // This is the middle of the red block, while (6, 94) is outside it. The tolerances allow for
    // the colours running into each other.
    EXPECT_TRUE(isNear(coarse.at({1.5f, 98.5f}), kRed, 80));
    EXPECT_TRUE(isNear(coarse.at({6, 94}), kBlue, 20));
    EXPECT_LT(coarse.boundsOf(kRed).size.width, 3) << "no longer pixel for pixel";
    Z4Sprite::SetQuarterSizedTextureMode(false);
}

// Six white squares stand side by side, square i with the show level i. There is no size and so no
// bound track, which makes the track numbers equal i.
TEST_F(Drawing, OneRequestsChangesDoNotStick) {
    file = files.load(R"({
      "scenes": {"white": {"rect": [0, 0, 10, 10], "art": {"fill": "#fff"}}, "blue": {"rect": [0, 0, 10, 10], "art": {"fill": "#00f"}}},
      "multiScenes": {"m": {"tracks": {"for": "i", "in": 6, "is": {"scene": "white", "at": ["=i * 10", 0], "showLevel": "$i"}}}}})");
    Z4XSprAni& set = *file->GetXSprAni();
    XOverrideLists tracks = set.AllocOverrideTrackInfo();
    tracks[0][1].SetHidden(true);
    tracks[0][2].SetColor(kGreen);
    Z4Sprite::setShowDeviceLevel(4);
    const Picture changed = drawn([&](XDrawState& state) {
        // Leaves out track 0 and goes on to the last track.
        state.scope = {1, -1};
        state.trackOverrides = &tracks;
        // The comparison gives 1 for track 3 and 0 for the others, which are the numbers of the
        // scenes blue and white.
        state.onScene = [](XDRAWINGSCENEDESC* drawing) { drawing->sceneNo = drawing->trackNo == 3; };
        set.DrawMultiScene({}, 0, 0, false, state);
    });
    // From the left: out of scope, hidden, coloured, scene swapped, untouched, and above the
    // device level, as 5 is more than 4.
    const Color4B expected[] = {kBlack, kBlack, kGreen, kBlue, kZ4White, kBlack};
    for (int i = 0; i < 6; ++i)
        EXPECT_EQ(changed.at({i * 10.f + 5, 5}), expected[i]) << i;

    Z4Sprite::setShowDeviceLevel(Z4Sprite::getMaxShowDeviceLevel());
    // The same set is drawn with a fresh state, so white from 0 to 60 shows that nothing was
    // written into the set itself.
    const Picture plain = drawn([&](XDrawState& state) { set.DrawMultiScene({}, 0, 0, false, state); });
    EXPECT_EQ(plain.boundsOf(kZ4White), Rect(0, 0, 60, 10));
}

TEST_F(Drawing, TracksAndLayersCanBeReplacedOrLeftOut) {
    file = files.load(R"({
      "scenes": {"s": {"art": {"for": "i", "in": 3, "is": {"rect": ["=i * 10", 0, 10, 10], "fill": "#f008"}}}},
      "multiScenes": {"m": {"tracks": {"for": "i", "in": 3, "is": {"scene": "s", "at": [0, "=i * 10"]}}}}})");
    Z4XSprAni& set = *file->GetXSprAni();
    XOverrideLists tracks = set.AllocOverrideTrackInfo();
    XOverrideLists layers = set.AllocOverrideLayerInfo();
    // The first index is the multi-scene or scene, the second the track or layer. Track 0 is drawn
    // as track 1, and layer 0 as layer 1.
    tracks[0][0] = layers[0][0] = {.flags = XOVERRIDEINFO::kUseReplacement, .replacement = 1};
    // There is no track 99, so nothing is drawn in place of track 2.
    tracks[0][2] = {.flags = XOVERRIDEINFO::kUseReplacement, .replacement = 99};
    const Picture picture = drawn([&](XDrawState& state) {
        state.trackOverrides = &tracks;
        state.layerOverrides = &layers;
        state.onCell = [](XDRAWINGCELLDESC* cell) { return cell->layerNo != 2; };
        set.DrawMultiScene({}, 0, 0, false, state);
    });
    EXPECT_EQ(picture.boundsOfAllBut(kBlack), Rect(10, 10, 10, 10));
    // Two tracks times two layers fall on the same square. Each coat has an alpha of 0x88 / 255 =
    // 0.533 and lets 0.467 through. Four let 0.047 through, which leaves 0.953 * 255 = 243.
    EXPECT_NEAR(picture.at({15, 15}).r, 243, 3) << "four half-clear coats";
}

TEST_F(Drawing, ClipsNestAndCutAlongAnyEdge) {
    file = files.load(R"({"sheets": [{"rect": [0, 0, 400, 400], "radius": 10, "fill": "#f00"}]})");
    const Picture picture = drawn([&](XDrawState& state) {
        // A diamond around (200, 200). The corners come as two opposite edges, not in order around
        // the shape.
        Z4Sprite::PushClipper({200, 100}, {300, 200}, {100, 200}, {200, 300});
        // The left half of the sheet, up to x = 200. It cuts the diamond in two.
        Z4Sprite::PushClipper({200, 0}, {0, 0}, {200, 400}, {0, 400});
        file->RenderSheet({}, 0, state);
        Z4Sprite::PopClipper();
        Z4Sprite::PopClipper();
    });
    // The whole diamond has an area of 200 * 200 / 2 = 20000, and half of it is left. The
    // tolerance covers pixels along the slanted edges.
    EXPECT_NEAR(picture.shareOf(kRed) * 480 * 880, 100 * 100, 150);
    EXPECT_EQ(picture.at({190, 200}), kRed);
    // With both clippers popped, the sheet is whole again.
    EXPECT_EQ(sheet(0).boundsOf(kRed), Rect(0, 0, 400, 400));
}

} // namespace
