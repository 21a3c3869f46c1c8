// A patch may bring any art. Each screen is used while its art lacks one control, one multi-scene, or all that was
// in a file. ./test takes a share; all of it, in three processes (HOSTILE_SCREEN and HOSTILE_TRACE as for the
// messages):
//
//     for share in 0 1 2; do HOSTILE_DEPTH=1 build/test/bin/test_hostile --gtest_filter="*SpoiltArt*/$share" & done

#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "lobby/LobbyScene.h"
#include "mirel2d/audio/AudioEngine.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Missing.h"
#include "mirel2d/scene/Scene.h"
#include "records/gibo/GiboMgr.h"
#include "records/shop/ShopScene.h"
#include "room/board/BoardLayer.h"
#include "server/bets/LiveMatch.h"
#include "state/MyosuManager.h"
#include "tests/hostile/HostileServer.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4/anim/Z4Sprite.h"
#include "z4/anim/Z4XSprAni.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/res/Z4ResManager.h"

#include <gtest/gtest.h>
#include <sys/mman.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <iostream>

namespace {

constexpr int kShares = 3;
constexpr unsigned kLongestSeconds = 120;

/// Does jobs that may break the program, each in a child of this process, and gives those that did. A child goes on
/// with the next job for as long as it can.
std::vector<int> brokenOf(int count, const std::function<void(int)>& job) {
    void* shared = mmap(nullptr, sizeof(int), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0);
    int& current = *static_cast<int*>(shared);
    std::vector<int> broken;
    for (current = 0; current < count; ++current) {
        std::cout.flush();
        const pid_t child = fork();
        if (child == 0) {
            [&]() noexcept { // what is thrown ends the child
                for (; current < count && !hasQuit(); ++current) {
                    alarm(kLongestSeconds);
                    job(current);
                }
                --current; // the last one that was done
            }();
            _exit(0);
        }
        if (int status = 0; waitpid(child, &status, 0) != child || status != 0)
            broken.push_back(current);
    }
    munmap(shared, sizeof(int));
    return broken;
}

/// Some are built only once.
void buildScenesAnew() {
    cSceneManager::purgeSharedClass();
    GetSceneMgr()->Init();
    GetSceneMgr()->RestoreScene();
}

/// A name that goes missing, or an art file that is empty.
struct Loss {
    std::string description;
    std::string* name = nullptr;
    std::string file = {};
};

class SpoiltArt : public testing::TestWithParam<int> {
protected:
    using Screens = std::set<std::pair<std::string, std::string>>; ///< files and multi-scenes

    void SetUp() override { setenv("PATH", "/nowhere", 1); }

    /// What the place itself is made of, without the scene below a popup.
    static void collectScreens(const mirel2d::Node& node, bool counts, Screens& screens) {
        counts = counts || dynamic_cast<const CCZ4Popup*>(&node);
        if (const auto* layer = dynamic_cast<const CCZ4UILayer*>(&node); layer && counts)
            screens.emplace(layer->getFileName(), layer->getMultiSceneName());
        for (const mirel2d::Node* child : node.getChildren())
            collectScreens(*child, counts, screens);
    }

    std::vector<Loss> lossesOf(const Screens& screens) {
        std::vector<Loss> losses;
        for (const auto& [file, screen] : screens) {
            Z4XSprAni& art = *m_files.emplace_back(Z4Sprite::Sprite(file.c_str()))->GetXSprAni();
            XMSceneData& multiScene = *art.GetMScenePt(art.GetMScene(screen.c_str()));
            const std::string place = screen + " in " + file;
            losses.push_back({place, &multiScene.name});
            for (XTrackData& track : multiScene.tracks) {
                if (track.name.starts_with('<'))
                    losses.push_back({track.name + " of " + place, &track.name});
            }
        }
        // Last, since a file that is read again has names of its own.
        std::set<std::string> files{"spr/stone.z4spr", "spr/boards.z4spr"};
        for (const auto& [file, screen] : screens)
            files.insert(file);
        for (const std::string& file : files)
            losses.push_back({.description = file, .file = file});
        return losses;
    }

    void useWithout(const Loss& loss, const Place& screen, int seed) {
        trace("without " + loss.description);
        const std::string name = loss.name ? std::exchange(*loss.name, "") : "";
        const TempDir patch;
        if (!loss.file.empty()) {
            patch.write(loss.file, "{}");
            Z4FileUtils::SetDownloadedCachePath(patch.path());
            Z4ResManager::Singleton()->Forget(loss.file);
        }
        if (!screen.popup)
            buildScenesAnew();
        m_server.useAnyhow(screen, seed);
        if (loss.name)
            *loss.name = name;
        Z4ResManager::Singleton()->Forget(loss.file);
    }

    /// A child has no threads that could paint.
    const int m_withoutThreads = setenv("LP_NUM_THREADS", "0", 1);
    Journey m_game{{.travels = false}};
    const Tour m_tour{m_game};
    const mirel2d::MayBeMissing m_names;
    HostileServer m_server{m_game, m_tour};
    std::vector<Z4Ptr<Z4Sprite>> m_files;
};

TEST_P(SpoiltArt, BreaksNoScreen) {
    const int onlyScreen = setting("HOSTILE_SCREEN", -1);
    const bool isWhole = onlyScreen >= 0 || setting("HOSTILE_DEPTH", 0);
    const int oneScreenIn = isWhole ? 1 : 4, oneLossIn = isWhole ? 1 : 20;
    int count = 0;
    for (int index = 0; index < std::ssize(allPlaces()); ++index) {
        if (onlyScreen >= 0 ? index != onlyScreen
                            : index % kShares != GetParam() || index / kShares % oneScreenIn != 0)
            continue;
        const Place& screen = allPlaces()[index];
        m_server.open(screen);
        Screens screens;
        collectScreens(*mirel2d::Director::getInstance()->getRunningScene(), !screen.popup, screens);
        // A thread that the screen has started would be missing in the children, and might have locked the sound.
        GetSceneMgr()->ChangeScene(SCENE_LOBBY);
        mirel2d::AudioEngine::end();
        std::vector<Loss> losses = lossesOf(screens);
        std::erase_if(losses, [&](const Loss&) { return ++count % oneLossIn != 0; });
        std::cout << "screen " << index << ": " << screen.name() << ", " << losses.size() << " times" << std::endl;
        const auto use = [&](int loss) { useWithout(losses[loss], screen, loss); };
        for (const int broken : brokenOf(std::ssize(losses), use))
            ADD_FAILURE() << screen.name() << " breaks without " << losses[broken].description;
    }
}

INSTANTIATE_TEST_SUITE_P(Shares, SpoiltArt, testing::Range(0, kShares));

/// Takes a control from all screens of a file, for as long as the file lives.
Z4Ptr<Z4Sprite> artWithout(const char* control, const char* path) {
    Z4Ptr<Z4Sprite> file(Z4Sprite::Sprite(path));
    Z4XSprAni& art = *file->GetXSprAni();
    for (int number = 0; number < art.GetMSceneCount(); ++number) {
        for (XTrackData& track : art.GetMScenePt(number)->tracks) {
            if (track.name == control)
                track.name.clear();
        }
    }
    return file;
}

TEST(AScreenWithoutItsMainPart, LeadsBackToTheLobbyAndSaysWhy) {
    Journey game;
    const mirel2d::MayBeMissing names;
    const Z4Ptr<Z4Sprite> art[] = {
        artWithout(BoardLayer::kFrame, "spr/zuriv_matching.z4spr"), artWithout("<scroll>scroll", "spr/gibo.z4spr"),
        artWithout("<scroll>scroll", "spr/store.z4spr"), artWithout("<scroll>1", "spr/study.z4spr")};
    buildScenesAnew();
    GetSceneMgr()->ChangeScene(SCENE_LOBBY);
    const auto watch = [&] { GameSystem()->RoomIn(game.server.service<server::LiveMatch>().room()->number); };
    const std::pair<SCENE, std::function<void()>> ways[] = {
        {SCENE_SHOP, [] { ShopScene::Open(SHOPITEM_ITEM); }},
        {SCENE_GIBO, [] { GetSceneMgr()->ChangeScene(SCENE_GIBO); }},
        {SCENE_MYOSU_LOBBY, [] { GetSceneMgr()->ChangeScene(SCENE_MYOSU_LOBBY); }},
        {SCENE_AI_PLAY, [] { GetSceneMgr()->ChangeScene(SCENE_AI_PLAY); }},
        {SCENE_MYOSU_PLAY, [] { MyosuMgr()->PlayMyosu(MyosuManager::kStageProblem, 1, 1); }},
        {SCENE_MYOSU_STUDY, [] { MyosuMgr()->PlayStudy(1, 1); }},
        {SCENE_GIBO_VIEW, [] { GiboMgr::Replay("(;SZ[19];B[dd])", 0); }},
        {SCENE_GAME, watch},
        {SCENE_GAME, watch},
    };
    for (const auto& [scene, go] : ways) {
        go();
        ASSERT_TRUE(game.travelUntil([scene = scene] { return GetSceneMgr()->getCurSceneEnum() == scene; }))
            << scene;
        ASSERT_TRUE(game.reach(SCENE_LOBBY)) << scene;
        game.rest();
        EXPECT_TRUE(game.shows("screen_incomplete")) << scene;
        game.shot("lobby_screen_incomplete");
        game.choose("<btn>confirm");
        EXPECT_FALSE(BaseZ4Popup::topmost()) << scene;
    }

    const Z4Ptr<Z4Sprite> lobbyArt = artWithout("<btn>matching_menu", LobbyScene::kArtFile);
    buildScenesAnew();
    GetSceneMgr()->ChangeScene(SCENE_LOBBY);
    game.rest();
    EXPECT_TRUE(game.shows("screen_incomplete"));
    game.shot("lobby_incomplete");
}

} // namespace
