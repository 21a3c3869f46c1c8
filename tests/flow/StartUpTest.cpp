// The patch scene, against a web site that says what a test likes.

#include "TextFormat.h"
#include "flow/PatchScene.h"
#include "flow/cSceneManager.h"
#include "flow/patch/FileLock.h"
#include "flow/patch/PatchFolder.h"
#include "java/JavaNatives.h"
#include "java/JavaSide.h"
#include "tests/flow/ScriptedRoad.h"
#include "tests/support/LogCapture.h"
#include "tests/support/ZipArchive.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/system/Z4Device.h"
#include "z4/system/Z4Thread.h"

namespace {

using StartUp = ScriptedRoad;

constexpr const char* kOnePatch =
    R"({"UpdateBaseURL_AND":"##CURPATH##/","UpdateFileList":[{"Version":3,"File":[{"FileName":"v3.zip","size":600000}]}]})";

TEST_F(StartUp, ADocumentThatCannotBeReadIsSaidAndTriedAgain) {
    const std::tuple<const char*, WebSite::Page, std::string> cases[] = {
        {"Real.GameConfig.json", {"{ }", 404}, "{}"},
        {"Real.GameConfig.json", {""}, "{}"},
        {"Real.ServerState.json", {"{}"}, serverState()},
        {"PatchInfo.json", {"<html>"}, "{ }"}};
    for (const auto& [name, broken, mended] : cases) {
        serveDocument(name, broken);
        start();
        ASSERT_TRUE(comesToShow("patcherror0001")) << name;
        serveDocument(name, {mended});
        press("<btn>confirm");
        ASSERT_TRUE(game.reach(SCENE_INTRO));
    }
    EXPECT_TRUE(game.reach(SCENE_LOBBY));
}

TEST_F(StartUp, APatchIsAskedForDownloadedResumedAndThenWins) {
    std::string texts = Z4FileUtils::GetFileData("data_client/ADD_ALL").value();
    texts.replace(texts.find("Watch as a guest"), 16, "Come as a friend");
    std::string art = Z4FileUtils::GetFileData("spr/login2/login.z4spr").value();
    art.replace(art.find("LOGIN_GOOGLE"), 12, "A new button");
    const std::string archive = zipOf({{"data_client/ADD_ALL", texts}, {"spr/login2.z4spr", art}});
    serveDocument("PatchInfo.json", {kOnePatch});

    serveDocument("v3.zip", {"no archive"});
    start();
    ASSERT_TRUE(comesToShow("0.6 MB"));
    game.shot("flow_patch_question");
    press("<btn>confirm");
    ASSERT_TRUE(comesToShow("patcherror0002"));
    press("<btn>confirm");

    serveDocument("Real.ServerState.json", {serverState(R"(,"PATCHTHREAD":1)")});
    serveDocument("v3.zip", {.body = archive, .cutAfter = archive.size() / 2 + 1, .stalls = true});
    ASSERT_TRUE(comesToShow("0.6 MB"));
    press("<btn>confirm");
    ASSERT_TRUE(game.waitUntil([&] { return game.shows("(50.00%) (1/1)"); }, 15));
    game.runFor(1, 0.1);
    game.shot("flow_patch_download");
    z4SetNetworkStatus(kZ4NoNetwork);
    game.runFor(0.2, 0.1);
    ASSERT_TRUE(game.shows("IDSM_RECONNECT_MSG"));
    z4SetNetworkStatus(kZ4NetworkAvailable);
    press("<btn>reconnection");

    serveDocument("v3.zip", {archive});
    ASSERT_TRUE(comesToShow("0.6 MB"));
    press("<btn>confirm");
    ASSERT_TRUE(game.reach(SCENE_LOGIN));
    EXPECT_THAT(site.requests().back(), testing::HasSubstr("v3.zip bytes="));
    EXPECT_TRUE(game.shows("Come as a friend"));
    EXPECT_TRUE(game.shows("A new button"));
}

TEST_F(StartUp, WhileAnotherGamePatchesItSaysThatItWaits) {
    FileLock otherGame(PatchFolder(Z4FileUtils::GetCDNDataPath()).lockFile());
    ASSERT_TRUE(otherGame.holdAlone());
    serveDocument("PatchInfo.json", {kOnePatch});
    start();
    ASSERT_TRUE(comesToShow("0.6 MB"));
    press("<btn>confirm");
    ASSERT_TRUE(game.waitUntil([&] { return game.shows("IDSM_PATCH_ELSEWHERE"); }));
    game.shot("flow_patch_waiting");
    game.pressBack();
    press("<btn>yes");
    EXPECT_TRUE(game.runUntil(hasQuit));
}

TEST_F(StartUp, NoPatchKeepsOutTheNextOneWithItsArt) {
    std::string logo = Z4FileUtils::GetFileData("spr/IntroBack2.z4spr").value();
    logo.replace(logo.find("2000"), 4, "3600000"); // an hour
    game.home().write("patch/spr/IntroBack2.z4spr", logo);
    game.home().write("patch/spr/basic_popup.z4spr",
                      R"({"multiScenes":{"basic_popup":{"size":[432,200],"tracks":[]}}})");
    serveDocument("PatchInfo.json", {kOnePatch});
    serveDocument("v3.zip", {zipOf({{"x", "1"}})});
    game.relaunch();
    ASSERT_TRUE(comesToShow("0.6 MB", 15));
    press("<btn>confirm");
    EXPECT_TRUE(game.reach(SCENE_LOGIN));
    EXPECT_EQ(game.home().read("patch/x"), "1");
}

TEST_F(StartUp, PatchesWithWhichTheGameDiedBeforeTheSignInAreFetchedAnew) {
    const TempDir& home = game.home();
    const auto isOnTrial = [&] { return !home.read("patch.work/trial").empty(); };
    home.write("patch/VersionInfo.ini", "3");
    home.write("patch/bad", "1");
    EXPECT_TRUE(isOnTrial());
    game.relaunch(); // the player has closed it on its logo
    EXPECT_EQ(home.read("patch/bad"), "1");
    start();
    ASSERT_TRUE(game.reach(SCENE_LOGIN));
    game.runFor(0.5, 0.1);
    EXPECT_FALSE(isOnTrial());

    home.write("patch.work/trial", "left by a game that is no more");
    serveDocument("PatchInfo.json", {kOnePatch});
    serveDocument("v3.zip", {zipOf({{"good", "1"}})});
    game.relaunch();
    start();
    ASSERT_TRUE(comesToShow("0.6 MB"));
    press("<btn>confirm");
    ASSERT_TRUE(game.reach(SCENE_LOGIN));
    EXPECT_EQ(home.read("patch/good"), "1");
    EXPECT_FALSE(std::filesystem::exists(home.path() + "patch/bad"));
}

TEST_F(StartUp, AServerThatStallsHoldsUpNeitherFramesNorTheQuit) {
    serveDocument("Real.GameConfig.json", {.body = "{ }", .cutAfter = 1, .stalls = true});
    start();
    game.runFor(1, 0.1);
    game.pressBack();
    press("<btn>yes");
    EXPECT_TRUE(game.runUntil(hasQuit));
}

TEST_F(StartUp, MaintenanceStopsTheStartAndItsNoticeEndsTheProgram) {
    serveDocument(
        "Real.ServerState.json",
        {serverState(
            R"(,"ServerCheck_AOS":1,"ServerCheckTime":"02:00 to 06:00","ServerCheckMent":"We are moving to a larger hall.")")});
    start();
    ASSERT_TRUE(comesToShow("larger hall"));
    game.shot("flow_maintenance");
    EXPECT_FALSE(game.reach(SCENE_LOGIN, 5));
    game.pressBack();
    EXPECT_TRUE(game.runUntil(hasQuit));
}

TEST_F(StartUp, OnlyAnOptionalUpdateCanBeDeclined) {
    serveDocument("Real.GameConfig.json", {R"({"CompulsoryPatchVersion_AOS":5001})"});
    start();
    ASSERT_TRUE(comesToShow("IDSM_FORCE_UPDATE"));
    serveDocument("Real.GameConfig.json",
                  {R"({"CompulsoryPatchVersion_AOS":4000,"EncouragePatchVersion_AOS":5001})"});
    press("<btn>no");
    ASSERT_TRUE(game.reach(SCENE_INTRO));
    ASSERT_TRUE(comesToShow("IDSM_SELECT_UPDATE"));
    press("<btn>no");
    EXPECT_TRUE(game.reach(SCENE_LOBBY));
}

TEST_F(StartUp, AnAcceptedUpdateOpensItsPageAndStartsAgain) {
    std::vector<std::string> opened;
    javaSide().Web.UrlLink.define([&](const std::string& url) {
        opened.push_back(url);
        return true;
    });
    for (const auto& [compulsory, question] :
         {std::pair{5001, "IDSM_FORCE_UPDATE"}, {4000, "IDSM_SELECT_UPDATE"}}) {
        serveDocument("Real.GameConfig.json",
                      {formatText(R"({"CompulsoryPatchVersion_AOS":%d,"EncouragePatchVersion_AOS":5001,
                                      "PackageDownloadURL_AOS":"https://example.org/new"})",
                                  compulsory)});
        start();
        ASSERT_TRUE(comesToShow(question));
        press("<btn>yes");
        ASSERT_TRUE(game.reach(SCENE_INTRO));
    }
    EXPECT_THAT(opened, testing::ElementsAre("https://example.org/new", "https://example.org/new"));
}

TEST_F(StartUp, AListWithoutOurServerEndsInTheOfferToReconnect) {
    serveDocument("Real.ServerState.json", {R"({"ServerList":[{"ServerCode":"other","MasterIP":"127.0.0.1"}]})"});
    start();
    ASSERT_TRUE(comesToShow("IDSM_CONNECTING_SERVER"));
    ASSERT_TRUE(comesToShow("IDSM_RECONNECT_MSG", 11));
    serveDocument("Real.ServerState.json", {serverState()});
    press("<btn>reconnection");
    EXPECT_TRUE(game.reach(SCENE_LOBBY));
}

TEST_F(StartUp, ShortStorageIsSaidAndNothingIsFetched) {
    javaSide().Zuriv.JGetStorageFreeSpaceByMega.define(
        [](const std::string&) { javaNatives().Zuriv.nativeGetStorageFreeSpaceByMega(199); });
    start();
    EXPECT_TRUE(comesToShow("200 MB"));
    EXPECT_FALSE(game.reach(SCENE_LOGIN, 5));
    EXPECT_EQ(site.requests().size(), 1u);

    // A part of a download lies in the room that its rest needs.
    game.home().write("patch.work/downloads/part", std::string(1 << 20, 'x'));
    start();
    EXPECT_TRUE(game.reach(SCENE_LOGIN));
}

TEST_F(StartUp, APatchLeavesTheStorageThatTheNextStartAsksFor) {
    javaSide().Zuriv.JGetStorageFreeSpaceByMega.define(
        [](const std::string&) { javaNatives().Zuriv.nativeGetStorageFreeSpaceByMega(201); });
    serveDocument("PatchInfo.json", {kOnePatch});
    serveDocument("v3.zip", {zipOf({{"x", std::string(5 << 19, 'x')}})}); // 2.5 MB
    start();
    ASSERT_TRUE(comesToShow("0.6 MB"));
    press("<btn>confirm");
    EXPECT_TRUE(comesToShow("Free 2 MB"));
    game.shot("flow_patch_no_room");
    EXPECT_FALSE(std::filesystem::exists(game.home().path() + "patch/x"));
    serveDocument("PatchInfo.json", {R"({"UpdateFileList":[]})"});
    start();
    EXPECT_TRUE(game.reach(SCENE_LOGIN));
    EXPECT_TRUE(std::filesystem::is_empty(game.home().path() + "patch.work/downloads"));
}

TEST_F(StartUp, ASecondAnswerAboutTheStorageBeginsAnew) {
    start();
    ASSERT_TRUE(comesToShow("ui01730"));
    javaNatives().Zuriv.nativeGetStorageFreeSpaceByMega(500);
    EXPECT_TRUE(game.reach(SCENE_LOGIN));
}

TEST_F(StartUp, TheConfigurationMaySendThisVersionToTheTestZone) {
    serveDocument("Real.GameConfig.json",
                  {R"({"qa_environment":{"AOS":[4000,5001],"code":")" + site.address("/##ZONE##") + "\"}}"});
    site.serve("/QA/QA.GameConfig.json", {"{}"});
    site.serve("/QA/QA.ServerState.json", {serverState()});
    site.serve("/QA/PatchInfo.json", {"{ }"});
    start();
    EXPECT_TRUE(comesToShow("QA_v50.1.0"));
    EXPECT_TRUE(game.reach(SCENE_LOBBY));
}

TEST(PatchSize, ItIsToldInAFittingUnit) {
    for (const auto& [bytes, text] :
         {std::pair{1023, "1023 Byte"}, {524'287, "511 KByte"}, {600'000, "0.6 MB"}, {3'000'000, "2 MB"}})
        EXPECT_EQ(PatchScene::sizeText(bytes), text);
}

} // namespace
