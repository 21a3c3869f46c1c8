/*
 * Checks the renderer by the pixels it leaves: batched quads, raw GL, queued commands, clipping,
 * render textures and sprites. Each test puts swatches or Painter nodes on a Stage, takes a
 * picture and compares colours or the bounds of a colour with values worked out by hand. A Painter
 * gets its function called either during the visit, when commands are still being queued, or
 * later, when its command plays; which of the two a test picks decides what it can catch. World
 * coordinates grow upwards, image rows downwards.
 */
#include "mirel2d/base/Director.h"
#include "mirel2d/render/GLProgram.h"
#include "mirel2d/render/GLProgramCache.h"
#include "mirel2d/render/Primitives.h"
#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Texture.h"
#include "mirel2d/scene/RenderTexture.h"
#include "mirel2d/scene/Scene.h"
#include "mirel2d/scene/Sprite.h"
#include "tests/render/Swatches.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Stage.h"
#include "z4render/drawing/CCZ4ClippingLayer.h"

#include <gtest/gtest.h>

using namespace mirel2d;

namespace {

// Texture coordinates of a quad run from 0 to 1, whatever the size of the texture in pixels.
constexpr Rect kWholeTexture{0, 0, 1, 1};
constexpr Rect kWorld{0, 0, 480, 880};

Image filled(Color4B color) {
    Image image(1, 1);
    image.setPixel(0, 0, color);
    return image;
}

// Visits a node that is in no scene, with the identity as its parent's transform. This queues its
// commands in the renderer and does not yet play them.
void paint(Node* node) {
    node->visit(&Renderer::instance(), Mat4(), 0);
}

class Drawing : public testing::Test {
protected:
    // Runs while the stage still exists, because members are destroyed only after TearDown. A GL
    // error left by any step of a test thus fails that test.
    void TearDown() override { EXPECT_EQ(glGetError(), GLenum(GL_NO_ERROR)); }

    Stage stage{{.launchGame = false}};
    QuadBatch& batch = QuadBatch::instance();
};

TEST_F(Drawing, ArtGlyphsAndPlainColourShareOneCall) {
    // The Painter functions capture these textures by reference, so the textures must outlive each
    // picture taken below.
    Texture art(filled(kRed)), otherArt(filled(kBlue)), glyphs(Texture::Format::Coverage, 1, 1);
    const uint8_t half = 128;
    glyphs.write(0, 0, 1, 1, &half);
    stage.add(Painter::playing([&] {
        for (float x = 0; x < 400; x += 40) {
            batch.addRect(Mat4(), {x, 0, 40, 30}, kWhite);
            batch.addRect(&art, Mat4(), {x, 10, 40, 10}, kWholeTexture, {255, 255, 255, 128});
            batch.addRect(&glyphs, Mat4(), {x, 20, 40, 10}, kWholeTexture, kGreen);
        }
    }));
    const Picture picture = stage.picture();
    EXPECT_EQ(stage.drawCalls(), 1);
    EXPECT_EQ(picture.at({380, 5}), kWhite);
    // Red with alpha 128 over white leaves 255 - 128 = 127 of green and blue. The glyph gets the
    // same result from its coverage of 128 in an opaque green.
    EXPECT_TRUE(isNear(picture.at({380, 15}), {255, 127, 127, 255}));
    EXPECT_TRUE(isNear(picture.at({380, 25}), {127, 255, 127, 255}));

    stage.add(Painter::playing([&] { batch.addRect(&otherArt, Mat4(), {0, 100, 10, 10}, kWholeTexture, kWhite); }));
    EXPECT_EQ(stage.picture().boundsOf(kBlue), Rect(0, 100, 10, 10));
    EXPECT_EQ(stage.drawCalls(), 2);
}

TEST_F(Drawing, MoreVerticesThanOneCallHoldsAreAllDrawn) {
    stage.add(Painter::playing([&] {
        // 20,000 quads with 4 corners make 80,000 vertices, more than 16-bit indices can address.
        // They tile 200 x 100 units without gaps, so one lost quad would bring the red share below
        // 1.
        for (int i = 0; i < 200 * 100; ++i)
            batch.addRect(Mat4(), Rect(i % 200, i / 200, 1, 1), kRed);
    }));
    EXPECT_EQ(stage.picture().region({0, 0, 200, 100}).shareOf(kRed), 1);
}

TEST_F(Drawing, AnAtlasMayBeFilledClearedAndDroppedWhileItsQuadsWait) {
    stage.add(Painter::playing([&] {
        Texture atlas(Texture::Format::Color, 2, 2);
        atlas.setAntiAliased(false);
        const auto drawRow = [&](int row, Color4B color, float x) {
            EXPECT_TRUE(atlas.write(1, row, 1, 1, filled(color).bytes().data()));
            batch.addRect(&atlas, Mat4(), {x, 0, 10, 10}, {0.5f, row * 0.5f, 0.5f, 0.5f}, kWhite);
        };
        drawRow(0, kRed, 0);
        batch.flush();
        // The green quad is still waiting when its pixel is cleared and overwritten with blue, and
        // the blue one when the atlas goes out of scope. Both must be drawn with what the atlas
        // held when they were added.
        drawRow(1, kGreen, 10);
        atlas.clear();
        drawRow(1, kBlue, 20);
        // Starting at column 1, a block 2 wide would end at column 3 of an atlas that has 2, so it
        // is refused.
        EXPECT_FALSE(atlas.write(1, 1, 2, 1, filled(kRed).bytes().data()));
    }));
    const Picture picture = stage.picture();
    EXPECT_EQ(picture.at({5, 5}), kRed);
    EXPECT_EQ(picture.at({15, 5}), kGreen);
    EXPECT_EQ(picture.at({25, 5}), kBlue);
}

TEST_F(Drawing, NothingOldBleedsIntoABlockOfAClearedAtlas) {
    Image red(1, 4);
    for (int row = 0; row < 4; ++row)
        red.setPixel(0, row, kRed);
    Texture atlas(red);
    stage.add(Painter::playing([&] {
        batch.addRect(&atlas, Mat4(), {0, 0, 10, 40}, {0, 0.25f, 1, 0.25f}, kWhite);
    }));
    EXPECT_EQ(stage.picture().boundsOf(kRed), Rect(0, 0, 10, 40));

    atlas.clear();
    atlas.write(0, 1, 1, 1, filled(kBlue).bytes().data());
    const Picture picture = stage.picture();
    // Half a unit from the edge of a 40 unit quad lies 0.0125 of a texel inside its block. Linear
    // filtering then takes 0.5125 of the blue, 255 x 0.5125 = 131, and the rest from the
    // neighbouring row, where leftover red would show.
    for (const float y : {0.5f, 39.5f})
        EXPECT_TRUE(isNear(picture.at({5, y}), {0, 0, 131, 255})) << y;
}

TEST_F(Drawing, RawGLTakesItsTurnBetweenBatchedQuads) {
    stage.add(swatch(kRed, {0, 0, 90, 10}));
    stage.add(Painter::playing([] {
        GLProgram* program = GLProgramCache::instance().getGLProgram(GLProgramCache::kPositionUniformColor);
        program->setUniformsForBuiltins(Mat4::translation(30, 0));
        program->setUniformLocationWith4f(program->getUniformLocation(GLProgramCache::kUniformColor), 0, 1, 0, 1);
        // Replaces what is below instead of blending. The setting must not leak into the next
        // swatch, whose half blue has to blend with this green to {0, 127, 128}.
        gl::blendFunc(GL_ONE, GL_ZERO);
        gl::enableVertexAttribs(gl::kFlagPosition);
        // The pointer goes to GL as it is, so the array has to live until glDrawArrays has read
        // it.
        const float corners[] = {0, 0, 60, 0, 0, 10, 60, 10};
        glVertexAttribPointer(gl::kAttribPosition, 2, GL_FLOAT, GL_FALSE, 0, corners);
        glDrawArrays(GL_TRIANGLE_STRIP, 0, 4);
    }));
    stage.add(swatch({0, 0, 255, 128}, {60, 0, 30, 10}));
    const Picture picture = stage.picture();
    EXPECT_EQ(picture.boundsOf(kRed), Rect(0, 0, 30, 10));
    EXPECT_EQ(picture.boundsOf(kGreen), Rect(30, 0, 30, 10));
    EXPECT_EQ(picture.boundsOf({0, 127, 128, 255}), Rect(60, 0, 30, 10));
}

TEST_F(Drawing, EveryProgramLinksAndABrokenOneIsRefused) {
    using Cache = GLProgramCache;
    for (const char* key : {Cache::kPositionTextureColor, Cache::kPositionTextureTextColor, Cache::kPositionColor,
                            Cache::kPositionTextureUniformColor, Cache::kPositionLengthTextureColor})
        EXPECT_TRUE(Cache::instance().getGLProgram(key)->use()) << key;

    const LogCapture log;
    GLProgram broken("broken", "void main() {", "");
    EXPECT_FALSE(broken.use());
    EXPECT_LT(broken.getUniformLocation("u_color"), 0);
    // Both calls above meet the failed link, but it is logged once.
    EXPECT_EQ(log.count("broken does not link"), 1);
}

TEST_F(Drawing, CommandsPlayByGlobalOrderAndADestroyedOneNotAtAll) {
    Renderer& renderer = Renderer::instance();
    std::string played;
    // The renderer keeps pointers to these commands. A map leaves its other elements in place when
    // one is added or erased, even from inside a command that is playing.
    std::map<char, CustomCommand> commands;
    const auto add = [&](char name, float order) {
        commands[name].init(order);
        commands[name].func = [&played, name] { played += name; };
        renderer.addCommand(&commands[name]);
    };
    add('a', 1);
    add('b', 0);
    add('c', -1);
    add('d', 0);
    add('e', 0);
    // Expected order: c has the lowest number, then b starts. It destroys d, and its nested render
    // plays only the new n before b notes itself. Then e follows, equal in order but added later,
    // and a comes last: "cnbea".
    commands['b'].func = [&] {
        commands.erase('d');
        add('n', 5);
        renderer.render();
        played += 'b';
    };
    renderer.render();
    EXPECT_EQ(played, "cnbea");
}

Node* clipping(const Rect& window, Node* content) {
    Node* layer = CCZ4ClippingLayer::createClippingLayer(window, content);
    layer->setIgnoreAnchorPointForPosition(true);
    return layer;
}

TEST_F(Drawing, RenderTexturesNestInTheMiddleOfAClippedVisit) {
    RefPtr<RenderTexture> outer;
    auto* clip = clipping({300, 300, 100, 100}, swatch(kWhite, kWorld));
    // The textures are made in the middle of a visit, with the clip active. Neither the clip
    // window nor the nesting may affect what is painted into them, and the clip must still hold
    // for the black swatch afterwards.
    clip->addChild(Painter::visiting([&] {
        outer = RenderTexture::create(100, 60);
        outer->beginWithClear(0, 0, 1, 1);
        RenderTexture* inner = RenderTexture::create(20, 20);
        inner->begin();
        paint(swatch(kGreen, {0, 10, 50, 50}));
        inner->end();
        // A render texture is placed by its centre: 20 x 20 at (90, 50) covers 80 to 100 and 40 to
        // 60. Green fills its upper half, hence Rect(80, 50, 20, 10).
        inner->setPosition(90, 50);
        paint(inner);
        paint(swatch(kRed, {0, 0, 10, 5}));
        outer->end();
        Renderer::instance().render();
    }));
    clip->addChild(swatch(kBlack, {0, 0, 350, 880}));
    // Not quite black, so that the bounds of kBlack below cover the clipped swatch alone.
    stage.scene()->addChild(swatch({9, 9, 9, 255}, kWorld));
    stage.add(clip);
    outer->setPosition(50, 30);
    stage.add(outer.get());

    const Picture picture = stage.picture();
    EXPECT_EQ(picture.boundsOf(kBlue), Rect(0, 0, 100, 60));
    EXPECT_EQ(picture.boundsOf(kRed), Rect(0, 0, 10, 5));
    EXPECT_EQ(picture.boundsOf(kGreen), Rect(80, 50, 20, 10));
    EXPECT_EQ(picture.boundsOf(kBlack), Rect(300, 300, 50, 100));
    EXPECT_EQ(picture.boundsOf(kWhite), Rect(350, 300, 50, 100));
    // Row 59 is the lowest of the 60 image rows, where the red corner lies.
    EXPECT_EQ(outer->newImage().pixel(0, 59), kRed);
}

TEST_F(Drawing, ACaptureOfTheScreenLooksLikeTheScreen) {
    // At 2 pixels per unit the frame shows 480 x 1000 units, more than the 880 of the world. The
    // clip window starts at -40 to reach into that extra space.
    stage.resize(960, 2000);
    const Rect shown = Director::getInstance()->getLogicalRect();
    auto* clip = clipping({20, -40, 200, 300}, swatch(kRed, shown));
    stage.add(clip);
    stage.add(Painter::playing([&] { primitives::drawRectOutline(Mat4(), shown, {0, 1, 0, 0.5f}, 0.5f); }));
    const Picture before = stage.picture();
    EXPECT_EQ(before.boundsOf({0, 128, 0, 255}), shown);

    RenderTexture* capture = RenderTexture::create(480, 1000);
    capture->setType(RenderTexture::Type::Screen);
    capture->setPosition(shown.center());
    capture->begin();
    paint(stage.scene());
    capture->end();
    stage.show(capture);
    EXPECT_EQ(stage.picture().differenceFrom(before), 0);

    EXPECT_FALSE(RenderTexture::create(0, 10));
    EXPECT_FALSE(RenderTexture::create(10, RenderTexture::kMaxSide + 1));
}

TEST_F(Drawing, ALostRenderTextureShowsNothingUntilItIsPaintedAgain) {
    auto* canvas = stage.add(RenderTexture::create(40, 40));
    const auto fill = [&] {
        canvas->beginWithClear(1, 0, 0, 1);
        canvas->end();
    };
    fill();
    stage.loseSurface();
    EXPECT_TRUE(canvas->isLost());
    EXPECT_EQ(stage.picture().shareOf(kBlack), 1);
    fill();
    // The canvas is centred on the origin, so only the upper right quarter of its 40 x 40 units is
    // on the screen.
    EXPECT_EQ(stage.picture().boundsOf(kRed), Rect(0, 0, 20, 20));
}

TEST_F(Drawing, ASpriteShowsItsTextureUpright) {
    Image image(20, 20);
    // The upper half is red on the left and green on the right; the lower half is white but fully
    // transparent, so any white that shows means alpha was ignored.
    for (int i = 0; i < 20 * 20; ++i)
        image.setPixel(i % 20, i / 20, i / 20 >= 10 ? Color4B{255, 255, 255, 0} : i % 20 < 10 ? kRed : kGreen);

    Sprite* sprite = Sprite::createWithTexture(std::make_shared<Texture>(image));
    sprite->setPosition(100, 100);
    stage.add(sprite);
    EXPECT_EQ(stage.picture().boundsOf(kRed), Rect(90, 100, 10, 10));
    EXPECT_EQ(stage.picture().boundsOfAllBut(kBlack), Rect(90, 100, 20, 10));

    // The rectangle is counted from the top left of the image, so this is the green quarter. The
    // sprite shrinks to 10 x 10 around the same centre, which moves its corner from 90 to 95.
    sprite->setTextureRect({10, 0, 10, 10});
    sprite->setOpacity(128);
    EXPECT_EQ(stage.picture().boundsOf({0, 128, 0, 255}), Rect(95, 95, 10, 10));
}

} // namespace
