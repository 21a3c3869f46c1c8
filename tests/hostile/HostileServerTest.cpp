// Every screen is told the messages that are meant for it and a share of all others. The whole product, and one
// screen or message of it with each step named (HOSTILE_FROM goes on from a screen):
//
//     HOSTILE_DEPTH=1 build/test/bin/test_hostile --gtest_filter='*HostileServer*'
//     HOSTILE_DEPTH=1 HOSTILE_SCREEN=12 HOSTILE_ID=1116 HOSTILE_SEED=7 HOSTILE_TRACE=1 ... --gtest_filter='*/0'

#include "tests/hostile/HostileServer.h"

#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Missing.h"
#include "mirel2d/scene/Scene.h"
#include "room/RoomBase.h"
#include "text/CCZ4FontEx.h"

#include <gtest/gtest.h>

#include <iostream>

namespace {

constexpr int kShares = 4;

HostileServer::Effort effortFor(const Place& screen) {
    const int depth = setting("HOSTILE_DEPTH", 0);
    if (depth > 0)
        return {.ownDistortions = 50 * depth, .otherDistortions = (screen.popup ? 1 : 6) * depth, .oneOtherIn = 1};
    return {.ownDistortions = screen.popup ? 5 : 1,
            .otherDistortions = 3,
            .oneOtherIn = screen.popup ? 8 : 3,
            .oneBlowIn = 10};
}

class AHostileServer : public testing::TestWithParam<int> {
protected:
    void SetUp() override {
        setenv("PATH", "/nowhere", 1); // the links that are tapped find no browser
    }
    void TearDown() override {
        std::cout << server.delivered() << " messages of " << server.idsSent().size() << " ids\n";
    }

    Journey game{{.travels = false}};
    const Tour tour{game};
    const mirel2d::MayBeMissing textsOfUnknownCodes;
    HostileServer server{game, tour};
    const int firstSeed = 1000 * setting("HOSTILE_SEED", 0);
};

TEST_F(AHostileServer, LeavesNothingBehindThatBreaksLater) {
    for (int round = 0; round < setting("HOSTILE_ROUNDS", 2 + 30 * setting("HOSTILE_DEPTH", 0)); ++round) {
        std::cout << "round " << round << std::endl;
        server.retellTour(firstSeed + round);
    }
}

TEST_P(AHostileServer, BreaksNoScreen) {
    const int onlyScreen = setting("HOSTILE_SCREEN", -1);
    for (int index = 0; index < std::ssize(allPlaces()); ++index) {
        if (onlyScreen >= 0 ? index != onlyScreen
                            : index % kShares != GetParam() || index < setting("HOSTILE_FROM", 0))
            continue;
        const Place& screen = allPlaces()[index];
        std::cout << "screen " << index << ": " << screen.name() << std::endl;
        server.sweep(screen, effortFor(screen), firstSeed + index);
    }
}

INSTANTIATE_TEST_SUITE_P(Shares, AHostileServer, testing::Range(0, kShares));

/// Whether a label shows the partner's name or words; none of its letters may be in the colour that they bring
/// along.
bool showsPartnersWords(mirel2d::Node& node) {
    bool found = false;
    if (auto* label = dynamic_cast<CCZ4FontEx*>(&node);
        label && label->getText().find("9,8,7") != std::string::npos) {
        label->getTextBounding(); // which lays the text out
        for (const stLetterInfo& letter : label->getStyleFont().getLetters()) {
            const stLetterStyle* style = label->getStyleFont().getStyles().get(letter.style);
            EXPECT_FALSE(style && style->textColor == Tour::kPartnersColour) << label->getText();
        }
        found = true;
    }
    for (mirel2d::Node* child : node.getChildren())
        found |= showsPartnersWords(*child);
    return found;
}

TEST(AnotherPlayersMarkUp, IsTextOnEveryScreen) {
    Journey game{{.travels = false}};
    Tour tour{game};
    tour.colourPartner();
    const mirel2d::MayBeMissing textsOfUnknownCodes;
    HostileServer server{game, tour};
    std::set<std::string> screens;
    for (const Place& screen : allPlaces()) {
        SCOPED_TRACE(screen.name());
        server.visit(screen, [&] {
            if (showsPartnersWords(*mirel2d::Director::getInstance()->getRunningScene()))
                screens.insert(screen.name());
        });
    }
    std::cout << screens.size() << " screens: " << testing::PrintToString(screens) << '\n';
    EXPECT_GT(screens.size(), 25u);
}

TEST(ASilentServer, AWayToTheShopThatItNeverAnswersDoesNotDivertTheNextGame) {
    Journey game;
    ROOMINFO room{};
    room.roomNum = 500;
    GameSystem()->CreateRoom(ROOMDATA_GENERAL, room);
    GameSystem()->RequestOutRoomMoveShop();
    GetSceneMgr()->ChangeScene(SCENE_AI_PLAY);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_AI_PLAY);
}

} // namespace
