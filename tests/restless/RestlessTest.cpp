// A long run, or one that failed, action by action:
//
//     RESTLESS_SEED=7 RESTLESS_ACTIONS=5000 RESTLESS_TRACE=1 build/test/bin/test_restless --gtest_filter='*/0'

#include "mirel2d/base/Missing.h"
#include "tests/restless/RestlessPlayer.h"
#include "tests/support/Relay.h"
#include "tests/support/Setting.h"
#include "z4/anim/Z4Sprite.h"
#include "z4/anim/Z4XSprAni.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <iostream>
#include <random>

namespace {

constexpr int kUsualActions = 500;
constexpr int kActionsBetweenWaysHome = 250;
constexpr int kActionsBetweenPauses = 25;

/// The seed also says who plays: of eight, one is a newcomer, one a guest, one poor and two rich.
JourneyOptions optionsOf(std::uint32_t seed) {
    JourneyOptions options{.server = {.houseInvites = true, .seed = seed}};
    const auto owning = [](server::Money money) {
        return [money](TestServer& server) { server.setMoney(server.account("Mirae"), money); };
    };
    switch (seed % 8) {
    case 1:
    case 5:
        options.prepare = owning({.gold = 2'000'000'000, .diamonds = 90'000});
        break;
    case 2:
        options.player = Journey::Player::Newcomer;
        break;
    case 3:
        options.player = Journey::Player::Guest;
        break;
    case 4:
        options.prepare = owning({});
        break;
    }
    return options;
}

/// Half of all players, whoever they are, have a slow line. In seconds each way.
double delayOf(std::uint32_t seed) {
    constexpr double kDelays[] = {0, 1, 0, 0.3, 0, 2, 0, 0.6};
    return kDelays[(seed + seed / 8) % std::size(kDelays)];
}

class Restless : public testing::TestWithParam<int> {};

TEST_P(Restless, BreaksNothingAndFindsTheLobbyAgain) {
    const int seed = setting("RESTLESS_SEED", GetParam());
    const int actions = setting("RESTLESS_ACTIONS", kUsualActions);
    setenv("PATH", "/nowhere", 1); // the links that it taps find no browser

    Relay line;
    Journey game(line.between(optionsOf(seed)));
    line.slowDown(delayOf(seed));
    RestlessPlayer player(game, seed, setting("RESTLESS_TRACE", 0));
    player.wantsToPlay = delayOf(seed) > 0;
    for (int action = 1; action <= actions; ++action) {
        player.act();
        if ((action % kActionsBetweenWaysHome == 0 || action == actions) && !player.findLobby()) {
            game.picture().save("restless_" + std::to_string(seed) + "_stuck");
            ADD_FAILURE() << "after action " << action << " no way leads from " << screenName() << " to the lobby";
            break;
        }
        const std::string difference = action % kActionsBetweenPauses == 0 ? player.differenceToServer() : "";
        if (!difference.empty()) {
            ADD_FAILURE() << "after action " << action << " " << difference;
            break;
        }
    }
    player.report(std::cout);
    EXPECT_GE(player.popupsReached(), 5u) << "its taps seem to hit nothing";
}

/// Takes one in twenty names from all art that is loaded from now on, as a careless patch may.
void spoilArt(std::uint32_t seed) {
    Z4Sprite::setLoadListener([chance = std::mt19937(seed)](Z4Sprite* file) mutable {
        Z4XSprAni* art = file->GetXSprAni();
        for (int number = 0; art && number < art->GetMSceneCount(); ++number) {
            for (XTrackData& track : art->GetMScenePt(number)->tracks) {
                if (chance() % 20 == 0)
                    track.name.clear();
            }
        }
    });
}

TEST_P(Restless, FindsTheLobbyAgainWhateverAPatchHasTakenAway) {
    const int seed = setting("RESTLESS_SEED", GetParam());
    setenv("PATH", "/nowhere", 1);
    const mirel2d::MayBeMissing names;
    spoilArt(seed);
    Journey game(optionsOf(seed));
    RestlessPlayer player(game, seed, setting("RESTLESS_TRACE", 0));
    for (int action = 1; action <= setting("RESTLESS_ACTIONS", kUsualActions / 5); ++action) {
        player.act();
        if (action % 50 == 0 && !player.findLobby()) {
            game.picture().save("spoilt_" + std::to_string(seed) + "_stuck");
            FAIL() << "after action " << action << " no way leads from " << screenName() << " to the lobby";
        }
    }
    Z4Sprite::setLoadListener({});
}

INSTANTIATE_TEST_SUITE_P(Seeds, Restless, testing::Range(0, 4));

} // namespace
