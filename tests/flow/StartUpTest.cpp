// The patch scene, against a web site that says what a test likes.

#include "TextFormat.h"
#include "flow/PatchScene.h"
#include "flow/cSceneManager.h"
#include "flow/cZoneManager.h"
#include "flow/patch/FileLock.h"
#include "java/JavaNatives.h"
#include "java/JavaSide.h"
#include "mirel2d/base/Paths.h"
#include "tests/flow/EarlierPatch.h"
#include "tests/flow/ScriptedRoad.h"
#include "tests/support/LogCapture.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/system/Z4Device.h"
#include "z4/system/Z4Thread.h"

#include <sys/stat.h>

#include <fstream>
#include <limits>

namespace {

using StartUp = ScriptedRoad;

// The address of the list's own folder takes the place of ##CURPATH##, so the archive is fetched
// from /q9orvun/V50/v3.zip. The size is only what the question tells, 600000 bytes as "0.6 MB",
// and need not match the archive that a test serves.
constexpr const char* kOnePatch =
    R"({"UpdateBaseURL_AND":"##CURPATH##/","UpdateFileList":[{"Version":3,"File":[{"FileName":"v3.zip","size":600000}]}]})";

// The path is asked for at every call because it changes with the zone that the game is in.
PatchFolder patches() {
    return PatchFolder(Z4FileUtils::GetCDNDataPath());
}

// The tests take an empty result to mean that no patch has brought the file.
std::string patched(const std::string& file) {
    return readFile(Z4FileUtils::GetCDNDataPath() + file);
}

TEST_F(StartUp, ADocumentThatCannotBeReadIsSaidAndTriedAgain) {
    // Each row has a document, its broken form and its mended one: a wrong status, an empty body,
    // a state without servers and something that is no JSON. The mended form stays on the site, so
    // the next row starts from a site that works.
    const std::tuple<const char*, WebSite::Page, std::string> cases[] = {
        {"Real.GameConfig.json", {"{ }", 404}, "{}"},
        {"Real.GameConfig.json", {""}, "{}"},
        {"Real.ServerState.json", {"{}"}, serverState()},
        {"PatchInfo.json", {"<html>"}, "{ }"}};
    for (const auto& [name, broken, mended] : cases) {
        serveDocument(name, broken);
        start();
        ASSERT_TRUE(comesToShow("patcherror0001")) << name;
        // The document must be mended before the tap, since confirming reads it again.
        serveDocument(name, {mended});
        press("<btn>confirm");
        ASSERT_TRUE(game.reach(SCENE_INTRO));
    }
    EXPECT_TRUE(game.reach(SCENE_LOBBY));
}

TEST_F(StartUp, APatchIsAskedForDownloadedResumedAndThenWins) {
    std::string texts = Z4FileUtils::GetFileData("data_client/ADD_ALL").value();
    // Both replacements are as long as what they replace, 16 and 12 characters, so the rest of
    // each file stays where it was.
    texts.replace(texts.find("Watch as a guest"), 16, "Come as a friend");
    std::string art = Z4FileUtils::GetFileData("spr/login2/login.z4spr").value();
    art.replace(art.find("LOGIN_GOOGLE"), 12, "A new button");
    const std::string archive = zipOf({{"data_client/ADD_ALL", texts}, {"spr/login2.z4spr", art}});
    serveDocument("PatchInfo.json", {kOnePatch});

    // Unpacking waits for whoever writes this pipe, which turns out to be no archive.
    const std::filesystem::path download = patches().downloadOf(site.address("/q9orvun/V50/v3.zip"));
    MkPath(download);
    // Opening a pipe to read blocks until someone opens it to write. That holds the game in its
    // unpacking stage for as long as the test needs to see the text.
    mkfifo(download.c_str(), S_IRUSR | S_IWUSR);
    serveDocument("v3.zip", {""});
    start();
    ASSERT_TRUE(comesToShow("0.6 MB"));
    game.shot("flow_patch_question");
    press("<btn>confirm");
    EXPECT_TRUE(game.waitUntil([&] { return game.shows("Unpacking...."); }));
    {
        // Opened for reading and writing, a pipe does not block on Linux, and the waiting reader
        // is released. The name is removed before the writer closes, so the next try finds no pipe
        // in its place. Closing then gives the reader an end without data, hence the error.
        const std::fstream writer(download);
        std::filesystem::remove(download);
    }
    ASSERT_TRUE(comesToShow("patcherror0002"));
    press("<btn>confirm");

    serveDocument("Real.ServerState.json", {serverState(R"(,"PATCHTHREAD":1)")});
    // Half rounded down plus one byte is just over half: of 600001 bytes 300001 arrive, about
    // 50.00008 percent, shown as 50.00. The connection then stays open without sending more, so
    // only the lost network can end the wait.
    serveDocument("v3.zip", {.body = archive, .cutAfter = archive.size() / 2 + 1, .stalls = true});
    ASSERT_TRUE(comesToShow("0.6 MB"));
    press("<btn>confirm");
    ASSERT_TRUE(game.waitUntil([&] { return game.shows("(50.00%) (1/1)"); }, 15));
    game.runFor(1, 0.1);
    game.shot("flow_patch_download");
    z4SetNetworkStatus(kZ4NoNetwork);
    game.runFor(0.2, 0.1);
    ASSERT_TRUE(game.shows("IDSM_RECONNECT_MSG"));
    // The network has to be back before the tap, or the new try would meet the same state.
    z4SetNetworkStatus(kZ4NetworkAvailable);
    press("<btn>reconnection");

    serveDocument("v3.zip", {archive});
    ASSERT_TRUE(comesToShow("0.6 MB"));
    game.runFor(0.3, 0.1);
    game.pressBack(); // is no way around it
    ASSERT_TRUE(game.reach(SCENE_LOGIN));
    // A range in the last request proves that the download went on from the half already there and
    // did not begin again.
    EXPECT_THAT(site.requests().back(), testing::HasSubstr("v3.zip bytes="));
    EXPECT_TRUE(game.shows("Come as a friend"));
    EXPECT_TRUE(game.shows("A new button"));
}

TEST_F(StartUp, WhileAnotherGamePatchesItSaysThatItWaits) {
    // The lock is held until the test ends, so the patch never gets its turn and the quit has to
    // work from within the wait.
    FileLock otherGame(patches().lockFile());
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
    // Were the patched art used at the next launch, this logo would last an hour and the popup
    // below would have no button to confirm with.
    logo.replace(logo.find("1450"), 4, "3600000"); // an hour
    const std::string boxWithoutButtons = R"({"multiScenes":{"basic_popup":{"size":[432,200],"tracks":[]}}})";
    takePatch(patches(), 2, {{"spr/IntroBack2.z4spr", logo}, {"spr/basic_popup.z4spr", boxWithoutButtons}});
    serveDocument("PatchInfo.json", {kOnePatch});
    serveDocument("v3.zip", {zipOf({{"x", "1"}})});
    // There is no start() after this, as the logo has to end by itself. The limit of 15 seconds
    // would be missed with the patched one.
    game.relaunch();
    ASSERT_TRUE(comesToShow("0.6 MB", 15));
    press("<btn>confirm");
    EXPECT_TRUE(game.reach(SCENE_LOGIN));
    EXPECT_EQ(patched("x"), "1");
}

TEST_F(StartUp, PatchesWithWhichTheGameDiedBeforeTheSignInAreFetchedAnew) {
    const std::string trial = patches().trialFile();
    // This is the same version that kOnePatch offers later. The question can therefore come up
    // only because the game distrusts what it has.
    takePatch(patches(), 3, {{"bad", "1"}});
    game.relaunch();
    // The trial file is filled while a patch has yet to prove itself, and it is emptied once the
    // sign-in has stood for a moment.
    EXPECT_NE(readFile(trial), "");
    game.relaunch(); // the player has closed it on its logo
    EXPECT_EQ(patched("bad"), "1");
    start();
    ASSERT_TRUE(game.reach(SCENE_LOGIN));
    game.runFor(0.5, 0.1);
    EXPECT_EQ(readFile(trial), "");

    // A filled trial file at launch is what a game leaves that died before the sign-in.
    std::ofstream(trial) << "left by a game that is no more";
    serveDocument("PatchInfo.json", {kOnePatch});
    serveDocument("v3.zip", {zipOf({{"good", "1"}})});
    game.relaunch();
    start();
    ASSERT_TRUE(comesToShow("0.6 MB"));
    // It is optional so that reset() can release the lock in the middle of the test.
    std::optional<FileLock> anotherGame(patches().lockFile());
    ASSERT_TRUE(anotherGame->holdAlone());
    press("<btn>confirm");
    ASSERT_TRUE(game.waitUntil([&] { return game.shows("IDSM_PATCH_ELSEWHERE"); }));
    // The file is written while the lock is still held, so the waiting game finds it as soon as
    // its turn comes. It must still take the new patch and drop the old one.
    std::ofstream(trial) << "left by the other game, before there was a patch";
    anotherGame.reset();
    ASSERT_TRUE(game.reach(SCENE_LOGIN));
    EXPECT_EQ(patched("good"), "1");
    EXPECT_EQ(patched("bad"), "");
}

TEST_F(StartUp, AServerThatStallsHoldsUpNeitherFramesNorTheQuit) {
    // One byte arrives and then nothing, without an end of the connection. The popup must open and
    // take its tap all the same.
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
    // The full five seconds have to pass without the login scene, which shows that the notice is
    // no mere delay.
    EXPECT_FALSE(game.reach(SCENE_LOGIN, 5));
    game.pressBack();
    EXPECT_TRUE(game.runUntil(hasQuit));
}

TEST_F(StartUp, OnlyAnOptionalUpdateCanBeDeclined) {
    // The version that runs here lies above 4000 and below 5001, so 5001 asks for an update and
    // 4000 does not.
    serveDocument("Real.GameConfig.json", {R"({"CompulsoryPatchVersion_AOS":5001})"});
    start();
    ASSERT_TRUE(comesToShow("IDSM_FORCE_UPDATE"));
    // Declining the compulsory update only reads the configuration again. The new one is served
    // before the tap, so this round gets past the patch scene and the optional question follows in
    // the intro.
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
    // Returning false reports that the page could not be opened, whereupon the game has to show
    // the address itself.
    javaSide().Web.UrlLink.define([&](const std::string& url) {
        opened.push_back(url);
        return false; // there is no browser
    });
    // With 5001 the compulsory question wins although the optional one would apply too. With 4000
    // only the optional one is left.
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
        EXPECT_TRUE(game.shows("https://example.org/new"));
    }
    EXPECT_THAT(opened, testing::ElementsAre("https://example.org/new", "https://example.org/new"));
}

TEST_F(StartUp, AListWithoutOurServerEndsInTheOfferToReconnect) {
    serveDocument("Real.ServerState.json", {R"({"ServerList":[{"ServerCode":"other","MasterIP":"127.0.0.1"}]})"});
    start();
    ASSERT_TRUE(comesToShow("IDSM_CONNECTING_SERVER"));
    // The game keeps looking for its server for a while before it offers to reconnect, hence the
    // limit of its own.
    ASSERT_TRUE(comesToShow("IDSM_RECONNECT_MSG", 11));
    serveDocument("Real.ServerState.json", {serverState()});
    press("<btn>reconnection");
    EXPECT_TRUE(game.reach(SCENE_LOBBY));
}

TEST_F(StartUp, ShortStorageIsSaidAndNothingIsFetched) {
    // One byte less than 200 MB, that is 209715199 bytes.
    mirel2d::Paths::setFreeBytes((200 << 20) - 1);
    start();
    EXPECT_TRUE(comesToShow("200 MB"));
    EXPECT_FALSE(game.reach(SCENE_LOGIN, 5));
    // The single request shows that the start stopped before it asked for the other documents.
    EXPECT_EQ(site.requests().size(), 1u);

    const std::filesystem::path folder = patches().lockFile().parent_path();
    // Two leftovers of 512 KB each, one a download and one in a folder beside it. Together they
    // outweigh the missing byte, so the start may go on once they are counted as free.
    for (const auto& brokenOff : {patches().downloadOf("any address"), folder / "b/files/x"}) {
        MkPath(brokenOff);
        std::ofstream(brokenOff) << std::string(1 << 19, 'x');
    }
    game.relaunch();
    start();
    EXPECT_TRUE(game.reach(SCENE_LOGIN)) << "what will be removed is no reason to let it wait";
    EXPECT_TRUE(std::filesystem::is_empty(folder / "downloads")) << "the server has no such patch any more";
}

TEST_F(StartUp, APatchThatWouldLeaveTooLittleStorageIsFetchedOnceAndTakenWhenThereIsMore) {
    // Exactly 200 MB passes the check at the start, but leaves nothing to spare for the unpacked
    // files.
    mirel2d::Paths::setFreeBytes(200 << 20);
    std::vector<std::pair<std::string, std::string>> files;
    for (int file = 0; file < 100; ++file)
        files.emplace_back(std::to_string(file), "1"); // each of which takes up more than it says
    serveDocument("PatchInfo.json", {kOnePatch});
    serveDocument("v3.zip", {zipOf(files)});
    // Each launch asks anew and fails for want of room, without leaving any of the files in place.
    for (int launch = 0; launch < 3; ++launch) {
        game.relaunch();
        start();
        ASSERT_TRUE(comesToShow("0.6 MB"));
        press("<btn>confirm");
        ASSERT_TRUE(comesToShow("Free 2 MB"));
        EXPECT_EQ(patched("7"), "");
    }
    game.shot("flow_patch_no_room");
    // The 2 MB that the message asked for, on top of the 200.
    mirel2d::Paths::setFreeBytes(202 << 20);
    start();
    ASSERT_TRUE(comesToShow("0.6 MB"));
    press("<btn>confirm");
    ASSERT_TRUE(game.reach(SCENE_LOGIN));
    EXPECT_EQ(patched("7"), "1");
    // One plain request for four attempts: the archive was kept from the first. A resumed download
    // would be listed with its range and not be counted here.
    EXPECT_EQ(std::ranges::count(site.requests(), "GET /q9orvun/V50/v3.zip"), 1);
}

TEST_F(StartUp, ASecondAnswerAboutTheStorageBeginsAnew) {
    start();
    ASSERT_TRUE(comesToShow("ui01730"));
    // The answer comes a second time while the start is already running, and the start must still
    // reach the login.
    javaNatives().Zuriv.nativeGetStorageFreeSpaceByMega(500);
    EXPECT_TRUE(game.reach(SCENE_LOGIN));
}

TEST_F(StartUp, TheConfigurationMaySendThisVersionToTheTestZoneWhichHasItsOwnPatches) {
    // With the highest possible version, this patch would outrank the offered one if the zones
    // shared a folder.
    takePatch(patches(), std::numeric_limits<int>::max(), {{"x", "of the players' zone"}});
    // The range 4000 to 5001 covers the running version. The name of the zone takes the place of
    // ##ZONE##, which leads to the documents under /QA/.
    serveDocument("Real.GameConfig.json",
                  {R"({"qa_environment":{"AOS":[4000,5001],"code":")" + site.address("/##ZONE##") + "\"}}"});
    site.serve("/QA/QA.GameConfig.json", {"{}"});
    site.serve("/QA/QA.ServerState.json", {serverState()});
    site.serve("/QA/PatchInfo.json", {kOnePatch});
    site.serve("/QA/v3.zip", {zipOf({{"y", "1"}})});
    start();
    EXPECT_TRUE(comesToShow("QA_v50.1.0"));
    ASSERT_TRUE(comesToShow("0.6 MB"));
    press("<btn>confirm");
    EXPECT_TRUE(game.reach(SCENE_LOBBY));
    // The sum is "1" only if x is missing and y is there, so the test zone does not see the
    // players' patch.
    EXPECT_EQ(patched("x") + patched("y"), "1");
    // The relaunched game is back in the players' zone, whose patch has to be untouched.
    game.relaunch();
    EXPECT_EQ(patched("x"), "of the players' zone");
}

TEST(PatchFolders, EachHostHasItsOwnAndThisMachineHasOne) {
    // The folder depends on the host alone: port and path are dropped, letters become small, and
    // the ways to name this machine come out as localhost. Another numeric address stays as it is.
    const auto folderOf = [](const char* address) {
        setenv("ZURIV_BASE_URL", address, 1);
        return cZoneManager::sharedClass()->getPatchFolder();
    };
    for (const char* address :
         {"http://127.0.0.1:20880", "http://127.0.0.7", "https://LocalHost/x", "http://[::1]:8"})
        EXPECT_EQ(folderOf(address), "Real-localhost") << address;
    EXPECT_EQ(folderOf("https://Go.Example.org"), "Real-go.example.org");
    EXPECT_EQ(folderOf("http://go.example.org:81/a"), "Real-go.example.org");
    EXPECT_EQ(folderOf("http://10.0.0.1"), "Real-10.0.0.1");
    // The environment belongs to the whole process and would carry over into later tests.
    unsetenv("ZURIV_BASE_URL");
}

TEST(PatchSize, ItIsToldInAFittingUnit) {
    // Units are of 1024. Just under half a megabyte is still told in KByte, 0.57 MB is rounded to
    // 0.6, and 2.86 MB is cut down to 2.
    for (const auto& [bytes, text] :
         {std::pair{1023, "1023 Byte"}, {524'287, "511 KByte"}, {600'000, "0.6 MB"}, {3'000'000, "2 MB"}})
        EXPECT_EQ(PatchScene::sizeText(bytes), text);
}

} // namespace
