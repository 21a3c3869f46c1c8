/*
 * Saves and loads images through real files in a temporary folder, and checks that broken input is
 * refused with a single log line for each attempt.
 */
#include "mirel2d/render/Image.h"

#include "tests/support/LogCapture.h"
#include "tests/support/Picture.h"
#include "tests/support/TempDir.h"

#include <gtest/gtest.h>

using namespace mirel2d;

namespace {

Image gradient() {
    Image image(30, 20);
    for (uint8_t y = 0; y < 20; ++y) {
        // Neighbouring pixels differ in several channels and the sides are unequal, so swapped
        // axes would show. The product wraps at 256, as 29 x 19 = 551 becomes 39, and alpha runs
        // from 255 down to 226.
        for (uint8_t x = 0; x < 30; ++x)
            image.setPixel(x, y, {uint8_t(x * 8), uint8_t(y * 12), uint8_t(x * y), uint8_t(255 - x)});
    }
    return image;
}

TEST(Image, ComesBackFromItsFileUnchanged) {
    const TempDir folder;
    const Image image = gradient();
    ASSERT_TRUE(image.save(folder.path() + "a.png"));
    const auto loaded = Image::load(folder.path() + "a.png");
    ASSERT_TRUE(loaded);
    EXPECT_EQ(loaded->width(), 30);
    EXPECT_TRUE(std::ranges::equal(loaded->bytes(), image.bytes()));
}

TEST(Image, BrokenFilesAreRefusedWithOneLine) {
    const TempDir folder;
    ASSERT_TRUE(gradient().save(folder.path() + "good.png"));
    // Saving accepts a side that loading refuses, which is how this file can be made at all.
    ASSERT_TRUE(Image(Image::kMaxSide + 1, 1).save(folder.path() + "wide.png"));
    const std::string good = folder.read("good.png");
    std::string garbled = good;
    garbled[good.size() / 2] ^= 0x55;
    folder.write("empty.png", "");
    folder.write("text.png", "not a picture at all");
    // 20 bytes hold the PNG signature and the start of the header chunk, which breaks off after
    // the width.
    folder.write("header.png", good.substr(0, 20));
    folder.write("cut.png", good.substr(0, good.size() / 2));
    folder.write("garbled.png", garbled);

    for (const char* name :
         {"missing.png", "empty.png", "text.png", "header.png", "cut.png", "garbled.png", "wide.png"}) {
        const LogCapture log;
        const std::string bytes = folder.read(name);
        EXPECT_FALSE(Image::load(folder.path() + name)) << name;
        EXPECT_FALSE(Image::decode({reinterpret_cast<const uint8_t*>(bytes.data()), bytes.size()}, name)) << name;
        // One line comes from load and one from decode, both naming the file. The capture is new
        // in each round, so counts don't add up.
        EXPECT_EQ(log.count(name), 2) << name;
    }

    const LogCapture log;
    EXPECT_FALSE(gradient().save(folder.path() + "no/such/folder.png"));
    EXPECT_EQ(log.count("folder.png"), 1);
}

} // namespace
