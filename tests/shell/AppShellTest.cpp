/*
 * Takes the whole client shell through launch, background and foreground, resizing and shutdown. A
 * Stage launches the game and, when destroyed, shuts it down, so its scope decides when a test
 * sees a running or an ended shell. Scenes registered through makeCurrent() record what they are
 * told, and witness objects record which singletons still exist at the moment they are destroyed.
 * Singletons belong to the whole process, so one left behind by a launch could disturb the tests
 * that follow.
 */
#include "AppShell.h"

#include "AppHost.h"
#include "SingletonPack.h"
#include "ThreadWorkManager.h"
#include "cGlobal.h"
#include "community/BadFilter.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/LoginScene.h"
#include "flow/cSceneManager.h"
#include "flow/cZoneManager.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "mirel2d/storage/FileUtils.h"
#include "mirel2d/view/GLView.h"
#include "net/NetworkManager.h"
#include "records/gibo/GiboMgr.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"
#include "state/RoomDataMgr.h"
#include "state/SoundMgr.h"
#include "tests/support/HeardSounds.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Stage.h"
#include "text/cStringTable.h"
#include "ui/layout/cLayoutRestoreManager.h"

#include <gmock/gmock.h>

#include <cstring>
#include <filesystem>

using mirel2d::Director;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

constexpr auto kSpyScene = static_cast<SCENE>(99);

/// A screen that notes what the shell tells it.
struct SpyScene : cSceneBase {
    // The scene has to hear of the pause while the director still runs; a call after the director
    // has stopped is noted as late.
    void PauseScene() override { heard.push_back(Director::getInstance()->isPaused() ? "pause, late" : "pause"); }
    // The background time is still set here, so a scene can work out how long it was away; once it
    // is cleared the call counts as late.
    void ResumeScene() override { heard.push_back(GetSceneMgr()->getBackgroundTime() ? "resume" : "resume, late"); }
    void OnScreenSizeChanged() override {
        heard.push_back(formatText("height %.0f", Director::getInstance()->getLogicalRect().size.height));
    }

    std::vector<std::string> heard;
};

template <class Scene>
Scene* makeCurrent(Scene* scene) {
    GetSceneMgr()->AddScene(kSpyScene, scene);
    GetSceneMgr()->GetScene(kSpyScene, true);
    return scene;
}

TEST(Launch, EndsInTheIntroWithThePumpRunningAndNoSocketOpen) {
    const LogCapture log;
    Stage stage;
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_INTRO);
    EXPECT_EQ(stage.scene(), GetSceneMgr()->GetScene(SCENE_INTRO));
    EXPECT_EQ(cStringTable::sharedClass()->getText("s1714"), "under a minute");
    EXPECT_TRUE(SingletonPack::existing());
    EXPECT_TRUE(Director::getInstance()->getScheduler()->isScheduled(GetNetworkMgr(),
                                                                     &NetworkManager::UpdatePacketProcess));
    EXPECT_FALSE(GetNetworkMgr()->CheckMasterServerSocket() || GetNetworkMgr()->CheckGameServerSocket());

    const auto* application = mirel2d::Application::getInstance();
    EXPECT_EQ(mirel2d::Application::runStartUpHook(), application); // as for a new surface
    EXPECT_EQ(log.count("W/main"), 3);
}

TEST(Launch, ShowsTheLogoAndCanBeRepeatedInOneProcess) {
    // Each call launches and shuts down a game of its own, so comparing pictures also compares
    // separate launches.
    const auto pictureAfter = [](double seconds) {
        Stage stage;
        stage.runFor(seconds, 0.1);
        return stage.picture();
    };
    const Picture played = pictureAfter(10).save("shell_intro");
    EXPECT_LT(played.shareOf({255, 255, 255, 255}), 0.1);
    // At 0 s the picture still differs from that at 10 s, and at 5 s it no longer does, so the
    // intro has come to rest by then.
    EXPECT_GT(pictureAfter(0).differenceFrom(played), 0);
    EXPECT_EQ(pictureAfter(5).differenceFrom(played), 0);
}

TEST(Launch, ReadsPatchedFilesFirstAndGoesOnWhenTheyAreBroken) {
    const LogCapture log;
    HeardSounds sounds;
    Stage stage({.strict = false, .beforeLaunch = [](const TempDir& home) {
                     const std::string patches =
                         "patch/" + cZoneManager::sharedClass()->getPatchFolder() + "/current/files/";
                     home.write(patches + "data_client/ADD_ALL", "not a string table");
                     home.write(patches + "spr/IntroBack2.z4spr", "{}");
                     home.write("settings.ini", "\xFF\xFE broken");
                 }});
    std::vector<std::string> lines = log.lines();
    // Only lines that name ADD_ALL or start with "+-" are kept; other messages may come and go
    // without failing the test.
    std::erase_if(lines, [](auto& line) { return line.find("ADD_ALL") == line.npos && !line.starts_with("+-"); });
    EXPECT_THAT(lines, ElementsAre(HasSubstr("damaged"), HasSubstr("YrbSDK::initialize()")));
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_INTRO);
    // The size shows that the lookup still finds the patched file, though its content was refused.
    EXPECT_EQ(std::filesystem::file_size(mirel2d::FileUtils::fullPathForFilename("data_client/ADD_ALL")),
              std::strlen("not a string table"));
    stage.runFor(0.5, 0.1);
    EXPECT_THAT(sounds.take(), ElementsAre("IntroQuarvelin")) << "without the logo";
}

TEST(Launch, FailsWithoutAViewAndLeavesNothingBehind) {
    EXPECT_FALSE(AppHost().launch([] { return nullptr; }));
    // The host was a temporary and is gone by now, so this sees what is left after its
    // destruction.
    EXPECT_FALSE(mirel2d::Application::getInstance() || SingletonPack::existing() || cSceneManager::existing());
}

TEST(Launch, OpensAViewOfItsOwnWhenItIsGivenNone) {
    const TempHome home;
    setenv("SDL_AUDIODRIVER", "dummy", 1);
    unsetenv("DISPLAY");
    unsetenv("WAYLAND_DISPLAY");
    AppHost host;
    // The launch fails for want of a view but the host lives on, so the application can be told by
    // hand to finish launching and then opens its own.
    ASSERT_FALSE(host.launch([] { return nullptr; }));
    ASSERT_TRUE(mirel2d::Application::getInstance()->applicationDidFinishLaunching());
    EXPECT_EQ(Director::getInstance()->getGLView()->getFrameSize(), (mirel2d::Size{480, 880}));

    EXPECT_FALSE(host.hasStartedUp());
    GetSceneMgr()->AddScene(SCENE_LOGIN, cSceneBase::node<LoginScene>());
    GetSceneMgr()->ChangeScene(SCENE_LOGIN);
    // Changing to the login scene is not enough: start-up counts as done only some frames later,
    // within the ten stepped below.
    EXPECT_FALSE(host.hasStartedUp()) << "it still asks whether somebody is signed in";
    for (int frame = 0; frame < 10; ++frame)
        Director::getInstance()->step(0.1);
    EXPECT_TRUE(host.hasStartedUp());
}

TEST(Lifecycle, TheCurrentSceneHearsOfBackgroundReturnAndSize) {
    Stage stage;
    const auto* spy = makeCurrent(mirel2d::makeAutoreleased<SpyScene>());
    const Director& director = *Director::getInstance();

    const std::int64_t leftAt = mirel2d::Clock::wallSeconds();
    stage.enterBackground();
    stage.runFor(400, 10);
    // This is the moment of leaving, not the time spent away, so the 400 seconds do not change it.
    EXPECT_EQ(GetSceneMgr()->getBackgroundTime(), leftAt);
    EXPECT_TRUE(director.isPaused() && !director.isAnimating());

    stage.enterForeground();
    EXPECT_EQ(GetSceneMgr()->getBackgroundTime(), 0);
    EXPECT_TRUE(!director.isPaused() && director.isAnimating());

    // The width is scaled to 480, so the height becomes 1200 * 480 / 540, about 1066.7, and is
    // printed as 1067; the world size stays 480 by 880.
    stage.resize(540, 1200);
    EXPECT_THAT(spy->heard, ElementsAre("pause", "resume", "height 1067"));
    EXPECT_EQ(dynamic_cast<AppShell*>(mirel2d::Application::getInstance())->getDirectorWorldSize(),
              (mirel2d::Size{480, 880}));
}

template <class... Singletons>
struct Roll {
    static void create() { (Singletons::sharedClass(), ...); }
    /// '#' for each one that exists, '.' for the others.
    static std::string call() { return {(Singletons::existing() ? '#' : '.')...}; }
};
using InReleaseOrder = Roll<cLayoutRestoreManager, BadFilter, cSceneManager, PlayerMgr, GameSystemMgr, RoomDataMgr,
                            cZoneManager, NetworkManager, cGlobal, cStringTable, ClientChannelMgr, KWBDRuleExMgr,
                            SoundMgr, GiboMgr, SingletonPack, PacketProcessManager>;

std::vector<std::string> s_rollCalls;

/// Calls the roll when its owner lets it go.
template <class Base>
struct Witness : Base {
    ~Witness() override { s_rollCalls.push_back(InReleaseOrder::call()); }
};

// A job that does nothing, so it matters only for the moment at which the queue lets it go.
struct JobForNobody : ThreadWorkInterface {
    int GetWorkThread() override { return 2; }
    bool InitializeLogic() override { return true; }
    void ProcessThreadWorkLogic() override {}
    void ProcessResultLogic() override {}
};

TEST(Shutdown, ReleasesEverySingletonInOrder) {
    {
        Stage stage;
        InReleaseOrder::create();
        cLayoutRestoreManager::sharedClass()->init(std::make_unique<Witness<cLayoutRestoreProcess>>());
        makeCurrent(mirel2d::makeAutoreleased<Witness<cSceneBase>>());
        ThreadWorkMgr()->AddWork(new Witness<JobForNobody>());
    }
    // The layout process goes once its manager is off the roll, the scene when the first three
    // are, and the job when only SingletonPack and PacketProcessManager remain.
    EXPECT_THAT(s_rollCalls, ElementsAre(".###############", "...#############", "..............##"));
    EXPECT_EQ(InReleaseOrder::call(), "................");

    // Singletons made again after the shutdown can be purged one by one and leave nothing.
    cGlobal::sharedClass();
    SingletonPack::sharedClass();
    cGlobal::purgeSharedClassNull();
    SingletonPack::purgeSharedClassNull();
    EXPECT_EQ(InReleaseOrder::call(), "................");
}

} // namespace
