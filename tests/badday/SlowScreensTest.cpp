// A line on which each message takes a second: what comes late finds its place, or none.

#include "tests/ai/AIJourney.h"
#include "tests/support/Relay.h"

#include <gtest/gtest.h>

namespace {

/// Within the two seconds that the news of a saved game needs.
void hurryToStart(AIJourney& game) {
    game.restartClient();
    game.openSettings();
    ASSERT_TRUE(game.shows("IDSM_AI_SETTING_RANK"));
    game.tap("<btn>confirm");
}

TEST(ASlowLine, KeepsTheSavedGameOfWhoStartsAnotherBeforeItsNews) {
    Relay line;
    AIJourney game(line.between());
    game.openSettings();
    game.start();
    game.play({3, 3});
    const ByteGrid stones = shownStones();
    const auto goesOn = [&] { return game.room().CheckMyTurn() && shownStones() == stones; };
    line.slowDown(1);

    hurryToStart(game);
    EXPECT_TRUE(game.runUntil(goesOn)) << "a fresh one goes on unasked";
    for (const bool wanted : {true, false}) {
        game.runFor(400, 20);
        hurryToStart(game);
        ASSERT_TRUE(game.runUntil([&] { return game.shows("IDSM_AI_CONTINUE"); }));
        game.runFor(1, 0.1);
        game.tap(wanted ? "<btn>yes" : "<btn>no");
        game.runFor(1, 0.1);
        if (wanted) {
            EXPECT_TRUE(game.runUntil(goesOn));
        } else {
            game.tap("<btn>confirm");
            EXPECT_TRUE(game.runUntil([&] { return game.room().CheckMyTurn(); })) << "the next new one begins";
            EXPECT_TRUE(game.position().moves.empty());
        }
    }
}

} // namespace
