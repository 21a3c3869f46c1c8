// Whatever breaks, and whenever: the player can go on by visible buttons, and nothing is lost or doubled.
//
// BADDAY_EVERY_POINT=1 tries all points of every row, which takes a quarter of an hour of CPU time.

#include "tests/badday/BadDay.h"

#include "tests/badday/Errands.h"

#include <gtest/gtest.h>

namespace {

// One row of the table, which becomes one test. The errand is given as a function, so that it is
// made when its test runs and not when the table is built.
struct Trial {
    const char* name;
    std::shared_ptr<Errand> (*errand)();
    Mishap mishap;
    /// What an ordinary run tries, for a point costs a second and a kill more. Without one it leaves the row out.
    std::optional<Sample> sample = {};
};

// GoogleTest finds this overload by the type's namespace, and the suite below takes the test's
// name from it. Names must therefore be unique and made of letters, digits and underscores.
void PrintTo(const Trial& trial, std::ostream* out) {
    *out << trial.name;
}

using enum Mishap;

// The number is the stride and the text adds frames to it: `{2, "ENDGAME"}` strikes at every
// second new point and also at any new one after a frame whose name contains ENDGAME. A stride of
// 99 leaves the choice almost wholly to the text. For the writing mishaps the stride alone counts.
const Trial kTrials[] = {
    {"SignIn_Cut", signingIn, Cut, Sample{4}},
    {"SignIn_CutUnnoticed", signingIn, CutUnnoticedByServer, Sample{12}},
    {"SignIn_ServerKilled", signingIn, ServerKilled},

    {"Game_Cut", playingOnline, Cut, Sample{2, "ENDGAME"}},
    {"Game_CutUnnoticed", playingOnline, CutUnnoticedByServer},
    {"Game_ServerKilled", playingOnline, ServerKilled, Sample{7}},
    {"Game_ServerKilledWriting", playingOnline, ServerKilledWriting, Sample{12}},
    {"Game_ClientKilled", playingOnline, ClientKilled, Sample{13}},
    {"BackToGame_Cut", comingBackOnline, Cut},

    {"AI_Cut", playingTheAI, Cut, Sample{4, "RES_SV_AI_STROKE|HOUSE_RESULT"}},
    {"AI_ServerKilled", playingTheAI, ServerKilled},
    {"AI_ServerKilledWriting", playingTheAI, ServerKilledWriting},
    {"AI_ClientKilled", playingTheAI, ClientKilled},
    {"AIResigns_Cut", beatingTheAI, Cut, Sample{99, "RES_SV_AI_ANALYZE"}},
    {"BackToAI_Cut", comingBackToTheAI, Cut},
    {"BackToAI_CutUnnoticed", comingBackToTheAI, CutUnnoticedByServer,
     Sample{99, "LOAD_AI_GAME_INFO|REQ_SV_AI_HOUSE_COUNT"}},

    {"Estimate_Cut", estimating, Cut},
    {"Estimate_CutUnnoticed", estimating, CutUnnoticedByServer, Sample{99, "CALC_POWER"}},
    {"Estimate_ClientKilled", estimating, ClientKilled},
    {"Try_Cut", tryingAProblem, Cut, Sample{99, "USE_SERVICE"}},
    {"Try_CutUnnoticed", tryingAProblem, CutUnnoticedByServer},
    {"Try_ServerKilled", tryingAProblem, ServerKilled},
    {"Try_ServerKilledWriting", tryingAProblem, ServerKilledWriting},
    {"Try_ClientKilled", tryingAProblem, ClientKilled},
    {"NextMove_Cut", askingForTheNextMove, Cut, Sample{99, "USE_HINT"}},
    {"NextMove_ServerKilled", askingForTheNextMove, ServerKilled},
    {"NextMove_ServerKilledWriting", askingForTheNextMove, ServerKilledWriting},
    {"NextMove_ClientKilled", askingForTheNextMove, ClientKilled},

    {"Purchase_Cut", buyingHints, Cut, Sample{1}},
    {"Purchase_ServerKilled", buyingHints, ServerKilled},
    {"Purchase_ServerKilledWriting", buyingHints, ServerKilledWriting, Sample{4}},
    {"Purchase_ClientKilled", buyingHints, ClientKilled},

    {"Settings_ClientKilledWriting", changingSettings, ClientKilledWriting, Sample{3}},
    {"Patch_ClientKilledWriting", takingAPatch, ClientKilledWriting, Sample{25}},
};

std::vector<Trial> chosenTrials() {
    std::vector<Trial> chosen;
    // A copy, because the sample may be replaced while the table is constant.
    for (Trial trial : kTrials) {
        // Being set is enough, whatever the value. The default sample has a stride of 1, so no
        // point is passed over.
        if (getenv("BADDAY_EVERY_POINT"))
            trial.sample = Sample();
        if (trial.sample)
            chosen.push_back(trial);
    }
    return chosen;
}

class ABadDay : public testing::TestWithParam<Trial> {};

TEST_P(ABadDay, LosesNothing) {
    const Trial& trial = GetParam();
    // The sample can be dereferenced because `chosenTrials` drops the rows without one.
    const int strikes = BadDay(trial.errand()).sweep(trial.mishap, *trial.sample);
    // A sweep that never struck would otherwise pass without having tried anything, as when the
    // stride is longer than the run.
    EXPECT_GT(strikes, 0);
    std::printf("%s: %d points\n", trial.name, strikes);
}

// The rows are chosen while the tests are being registered, so the environment variable must be
// set before the program starts.
INSTANTIATE_TEST_SUITE_P(, ABadDay, testing::ValuesIn(chosenTrials()), testing::PrintToStringParamName());

} // namespace
