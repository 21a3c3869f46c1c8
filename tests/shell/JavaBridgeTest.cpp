/*
 * Tests both directions of the bridge between the game and its Java side, with C++ functions in
 * the place of Java methods. javaSide() holds what the game calls and javaNatives() what is called
 * back; a test gives a method a body with define() and then watches what arrives. Some answers are
 * queued and come only with the next step of the stage. The remaining tests cover the drawing and
 * memory figures, keyed event listeners and the scrambler with its key from the settings.
 */
#include "RendererStatistics.h"
#include "SingletonPack.h"
#include "cGlobal.h"
#include "cUrlLink.h"
#include "cUtil.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "java/JavaNatives.h"
#include "java/JavaSide.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"
#include "mirel2d/view/GLView.h"
#include "tests/support/LogCapture.h"
#include "tests/support/OnScreen.h"
#include "tests/support/Stage.h"
#include "text/CCZ4FontEx.h"
#include "z4/system/Z4Device.h"
#include "z4render/label/CCZ4Font.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <gmock/gmock.h>

#include <filesystem>

using mirel2d::Director;

namespace {

TEST(JavaBridge, ATouchedLinkReachesTheBrowserOnlyAsAWebAddress) {
    Stage stage;
    const TempDir programs(programFolder());
    // The script appends its argument count and first argument to a log named after the path it
    // was started by, which is the link in tools.
    const std::string opener = programs.write("xdg-open", "#!/bin/sh\necho \"$#:$1\" >> \"$0.log\"\n");
    std::filesystem::permissions(opener, std::filesystem::perms::owner_all);
    const TempDir tools; // the way to the programs may have a ':' in it
    std::filesystem::create_symlink(opener, tools.path() + "xdg-open");
    setenv("PATH", tools.path().c_str(), 1);

    const LogCapture log;
    const auto touch = [](const char* link) {
        CCZ4FontEx::stHyperLinkInfo info{};
        info.link = link;
        CCZ4FontEx::m_pTooltipFunc(nullptr, nullptr, info);
    };
    for (const char* refused : {"file:///etc/passwd", "javascript:go()", "--help", " http://a", "http://a b",
                                "https://", "http:///etc", "httpx://a"})
        touch(refused);
    touch("");
    EXPECT_EQ(log.count("only http and https"), 8);

    touch("HTTPS://go.example/?a=$(id);b");
    ASSERT_TRUE(stage.waitUntil([&] { return !tools.read("xdg-open.log").empty(); }));
    // The "1:" shows that the whole address came as one argument, and the rest that no shell
    // expanded $(id) or split at the semicolon.
    EXPECT_EQ(tools.read("xdg-open.log"), "1:HTTPS://go.example/?a=$(id);b\n");

    tools.write("xdg-open", "#!/bin/sh\nexit 3\n"); // as when it finds no browser
    touch("https://go.example/rules");
    EXPECT_TRUE(stage.waitUntil([] { return screenSays("https://go.example/rules"); }));
}

TEST(JavaBridge, FreeStorageIsToldLaterAndOtherScenesIgnoreIt) {
    Stage stage;
    const std::string notThereYet = stage.home().path() + "a/b/";
    JGetStorageFreeSpaceByMega(notThereYet);
    stage.step();

    int megabytes = 0;
    javaNatives().Zuriv.nativeGetStorageFreeSpaceByMega.define([&](int told) { megabytes = told; });
    JGetStorageFreeSpaceByMega(notThereYet);
    // The answer must not come during the call; the next step delivers it, even for a folder that
    // does not exist yet.
    EXPECT_EQ(megabytes, 0);
    stage.step();
    EXPECT_GT(megabytes, 0);
}

TEST(JavaBridge, TheDeviceAndTheGameHearEachOther) {
    Stage stage;
    stage.view().setSoftKeyboardHeight(300);
    javaSide().Zuriv.CalcKeyboardhight();
    stage.step();
    EXPECT_EQ(cGlobal::sharedClass()->getKeyboardHeight(), 300);

    javaNatives().Zuriv.nativeGCMRegistrationId("abc", 3);
    EXPECT_EQ(KWMgr()->getPushRegistrationId(), "abc");
    // The second argument is the length that counts, so 0 clears the id although the text is still
    // "abc".
    javaNatives().Zuriv.nativeGCMRegistrationId("abc", 0);
    EXPECT_EQ(KWMgr()->getPushRegistrationId(), "");

    z4SetClipboardString("바둑");
    EXPECT_EQ(stage.view().getClipboardText(), "바둑");

    EXPECT_GT(JgetDeviceMemory(), 0);
    EXPECT_FALSE(cUtil::GetIsInstalledSocial(1)); // a method that a desktop lacks
    cUtil::Terminate();
    EXPECT_TRUE(Director::getInstance()->isEndRequested());
}

TEST(JavaBridge, WhatOnlyAPhoneHasGetsItsArgumentsInTheirOrder) {
    const Stage stage({.launchGame = false});
    std::vector<std::string> heard;
    const auto hear = [&](const char* format, const auto&... arguments) {
        heard.push_back(formatText(format, arguments...));
    };
    auto& activity = javaSide().Zuriv;
    activity.PlayVibrate.define([&] { hear("vibrate"); });
    activity.sendNotification.define([&](auto... all) { hear("notify %d %d %s %s", all...); });
    activity.cancelNotification.define([&](int id) { hear("cancel %d", id); });
    activity.cancelNotifications.define([&] { hear("cancel all"); });
    activity.SendPostMessageToSocial.define([&](auto... all) { hear("post %d %s %s", all...); });
    // The image arrives with its size, and the last two numbers in reverse: 3 and 4 are passed, 4
    // and 3 are heard.
    activity.myDb_UpdateDb_Excute.define([&](auto& key, auto& image, int size, int second, int first) {
        hear("keep %s %d %d %d %d", key, image.back(), size, second, first);
    });
    javaSide().Web.UrlLink.define([&](auto& url) {
        hear("open %s", url);
        return true;
    });

    JPlayVibrate();
    JSendNotification(7, 1LL << 40, "Your turn", "Mirae waits");
    cUtil::CancelNotification(7);
    cUtil::CancelNotifications();
    JSendPostMessageToSocial(1, "a", "b");
    cUtil::myDb_UpdateDb_Excute("face", std::vector<std::uint8_t>{8, 9}, 3, 4);
    cUrlLink::OpenLink("https://go.example");
    EXPECT_THAT(heard,
                testing::ElementsAre("vibrate", "notify 7 1099511627776 Your turn Mirae waits", "cancel 7",
                                     "cancel all", "post 1 a b", "keep face 9 2 4 3", "open https://go.example"));
}

TEST(JavaBridge, CachedImagesAreGoodForThreeDays) {
    constexpr int kStoredAt = 1'700'000'000;
    auto& activity = javaSide().Zuriv;
    // A key that was not stored has the time 0; the other two methods answer for every key, so
    // only the time can make "other" fail.
    activity.getTimetoDB.define([](const std::string& key) { return key == "face" ? kStoredAt : 0; });
    activity.getImgtypetoDB.define([](const std::string&) { return 2; });
    activity.getImagetoDB.define([](const std::string&) { return JavaSide::Bytes{7, 8}; });

    std::vector<std::uint8_t> image;
    int type = 0;
    // Three days are 259,200 seconds: at exactly that age the image is still good, a second later
    // it is not.
    mirel2d::Clock::set(kStoredAt + 259'201);
    EXPECT_FALSE(cUtil::myDb_SelectDb_Excute("face", image, type));
    mirel2d::Clock::set(kStoredAt + 259'200);
    EXPECT_FALSE(cUtil::myDb_SelectDb_Excute("other", image, type));
    EXPECT_TRUE(cUtil::myDb_SelectDb_Excute("face", image, type));
    EXPECT_THAT(image, testing::ElementsAre(7, 8));
    EXPECT_EQ(type, 2);
}

TEST(Statistics, CountOnlyWhileTheGameRuns) {
    const auto& natives = javaNatives().Renderer;
    {
        Stage stage;
        EXPECT_GE(natives.mirelSceneNodeCount(), 2);
        EXPECT_GT(natives.mirelDrawCalls(), 0);

        auto* label = stage.show(mirel2d::CCZ4Font::fontWithFile("font/NanumGothic.ttf", 20));
        label->setText("ab");
        stage.add(mirel2d::CCZ4Sprite::spriteSheetWithFile("spr/sprite_test.z4spr", 1));
        // Two letters of 4 corners each make 8 vertices, and the sprite adds 4.
        EXPECT_EQ(natives.ftglDrawVerts(), 8);
        EXPECT_EQ(natives.z4DrawVerts(), 4);
        EXPECT_EQ(natives.mirelDrawVerts(), 12) << "those of both, once";
    }
    EXPECT_EQ(natives.mirelDrawCalls(), 0);

    const TempDir folder;
    // Used is the total less free and cached: 2,000,000 - 500,000 - 476,000 = 1,024,000 kB, or
    // 1000 MB. The names match in either case of letters, and SwapCached must not be taken for
    // Cached.
    const std::string memory = folder.write(
        "meminfo", "MemTotal: 2000000 kB\nmemfree: 500000 kB\nSwapCached: 9000 kB\nCached: 476000 kB\n");
    EXPECT_EQ(usedMemoryMB(memory.c_str()), 1000);
    EXPECT_EQ(usedMemoryMB("/no/such/file"), -1);
}

TEST(KeyedListeners, AKeyIsTakenUntilItsOneTimeListenerHasRun) {
    Stage stage({.launchGame = false});
    std::string heard;
    EXPECT_TRUE(cUtil::AddDirectorCustomEventListener("ping", "once", true, [&] { heard += '1'; }));
    EXPECT_TRUE(cUtil::AddDirectorCustomEventListener("ping", "always", false, [&] { heard += 'a'; }));
    // The listener "once" has not run yet, so its key is still taken and this second callback is
    // dropped.
    EXPECT_FALSE(cUtil::AddDirectorCustomEventListener("ping", "once", true, [&] { heard += '2'; }));
    for (int post = 0; post < 2; ++post) {
        stage.step();
        Director::getInstance()->getEventDispatcher()->dispatchCustomEvent("ping");
    }
    EXPECT_EQ(heard, "1aa");
    // Having run, "once" has freed its key, while "always" holds on to its own.
    EXPECT_TRUE(cUtil::AddDirectorCustomEventListener("ping", "once", true, {}));
    EXPECT_FALSE(cUtil::AddDirectorCustomEventListener("ping", "always", true, {}));
}

TEST(Scrambler, UsesTheKeyOfTheSettings) {
    const TempHome home;
    // 4096 characters are the most that are scrambled; with one more the text comes back as it
    // was.
    const std::string longest(4096, 'z');
    EXPECT_EQ(cUtil::decryptWithBase64(cUtil::encryptWithBase64(longest)), longest);
    EXPECT_EQ(cUtil::encryptWithBase64(longest + "z"), longest + "z");
    // Text without the leading >_< counts as unscrambled and is returned as it is; with the mark
    // but no valid Base64 behind it the result is empty.
    EXPECT_EQ(cUtil::decryptWithBase64("http://plain"), "http://plain");
    EXPECT_EQ(cUtil::decryptWithBase64(">_<***"), "");

    // Rewriting the settings in mid-test changes the key for the very next call, so no earlier key
    // may be kept. The line without a '=' is passed over.
    home.write("settings.ini", "a broken line\nscramble_key = abc\n");
    // Each byte is XORed with the key, which starts over after its third letter: 'A' with 'a'
    // gives 0x20, as do the other pairs.
    EXPECT_EQ(cUtil::encryptWithBase64("ABCA"), ">_<ICAgIA==");
    EXPECT_EQ(cUtil::decryptWithBase64(">_<ICBjIA=="), "AB"); // the third byte comes out as 0

    home.write("settings.ini", "scramble_key =\n");
    const LogCapture log;
    EXPECT_EQ(cUtil::decryptWithBase64(">_<ICAgIA=="), ">_<ICAgIA==");
    EXPECT_EQ(log.count("scramble_key"), 1);
}

} // namespace
