// A bad line at every moment of a game for gold between two people. Whatever happens, the player can go on by
// visible buttons, the screen says what the server says, the end of each game is told, and no gold goes astray.
//
// BADDAY_EVERY_POINT=1 tries each mishap at every moment, which takes an hour and a half of CPU time. Without the
// sanitizers it is a tenth of that: scripts/build bench test_badday

#include "tests/badday/BadLine.h"

#include "facade/GameSystemMgr.h"
#include "room/online/ProtectScoreChecker.h"
#include "server/engine/QuickEngine.h"
#include "state/PlayerMgr.h"
#include "tests/support/GameOnScreen.h"

#include <gtest/gtest.h>

#include <iostream>

namespace {

/// Until a system reports a connection on which nothing arrives.
constexpr double kSilentSeconds = 20;

// A state of the game in which a mishap can strike. The function pointer allows no captures, so a
// row reaches all that it needs through `it`.
struct Moment {
    const char* name;
    void (*reach)(BadLine& it);
    /// What the player presses next, if anything. Then the mishap also comes while the request is on its way, and
    /// while the answer is.
    const char* button = nullptr;
};

// The order of the rows, and which of them have a button, decide what an ordinary run picks: for
// each mishap a row counts once without a button and three times with one, see chosenPoints.
const Moment kMoments[] = {
    {"Search", [](BadLine& it) { it.table.game.choose("<btn>matching_menu"); }, "<btn>19_btn"},
    {"Inviting", [](BadLine& it) { it.findDolsori(); }, "<btn>yes"},
    {"Invited",
     [](BadLine& it) {
         it.table.other.invite(it.table.game.account());
         it.table.awaitOffer("<btn>confirm");
     },
     "<btn>confirm"},
    {"InTheRoom", [](BadLine& it) { it.table.enterRoom(); }},
    {"OfferingTerms", [](BadLine& it) { it.inviteDolsori(); }, "<btn>accept"},
    {"HearingTerms", [](BadLine& it) { it.hearTerms(); }, "<btn>accept"},
    {"Start",
     [](BadLine& it) {
         it.hearTerms();
         it.table.game.tap("<btn>accept");
         it.table.game.runFor(0.5, 0.05);
     }},

    {"Stone",
     [](BadLine& it) {
         // The point is taken from the server's game, which playUntil has brought to a running
         // state. Pressing chacksu is left to the test, so that the stone itself can be the
         // request on its way.
         it.playUntil(true);
         it.table.game.tap(crossing(freePoint(*it.table.judge)));
     },
     "<btn>chacksu"},
    {"TheirTurn", [](BadLine& it) { it.playUntil(false); }},
    {"Pass",
     [](BadLine& it) {
         it.playUntil(true);
         it.table.game.tap("<btn>pass");
         it.table.awaitOffer("<btn>yes");
     },
     "<btn>yes"},
    {"Chat",
     [](BadLine& it) {
         it.playUntil(true);
         it.table.game.choose("<btn>chat");
     }},
    {"Away",
     [](BadLine& it) {
         it.playUntil(true);
         it.relay.cut();
         it.table.game.runFor(1.15, 0.05);
     }},
    {"BackWithoutBoard",
     [](BadLine& it) {
         // The mishap strikes as soon as something has filled roomIdentify again after the cut.
         // The ASSERT leaves only this lambda, so even after a failure the test goes on to the
         // mishap.
         it.playUntil(true);
         it.relay.cut();
         GetPlayerMgr()->roomIdentify.clear();
         ASSERT_TRUE(it.table.game.runUntil([] { return !GetPlayerMgr()->roomIdentify.empty(); }));
     }},
    {"Waiting",
     [](BadLine& it) {
         // Dolsori is to be away for 25 seconds and 11 of them pass here, so about 14 are left
         // when the mishap comes.
         it.playUntil(true);
         it.dolsori.goAwayFor(25);
         it.table.game.runFor(11, 0.1);
     },
     "<btn>exit_center"},

    {"AskingToCount",
     [](BadLine& it) {
         it.playUntil(true);
         ProtectScoreChecker::ShowProtectScorePopup(ProtectScoreCheckType::AskToCount,
                                                    GameSystem()->GetActiveRoomNum());
         it.table.awaitOffer("<btn>yes");
     },
     "<btn>yes"},
    {"AskedToCount", [](BadLine& it) { it.askPlayerToCount(); }, "<btn>yes"},
    {"Counting",
     [](BadLine& it) {
         // The engine is held before the player agrees, so that the count cannot finish ahead of
         // the mishap. The test lets it go after the strike.
         it.askPlayerToCount();
         it.table.game.server.quickEngine().holding = true;
         it.table.game.choose("<btn>yes");
     }},
    {"Territory",
     [](BadLine& it) {
         it.askPlayerToCount();
         it.table.game.tap("<btn>yes");
         it.table.game.runFor(0.5, 0.05);
     }},
    {"Resigning",
     [](BadLine& it) {
         it.playUntil(true);
         it.table.game.tap("<btn>giveup");
         it.table.awaitOffer("<btn>confirm");
     },
     "<btn>confirm"},
    {"TheyResign",
     [](BadLine& it) {
         it.playUntil(true);
         // Held up before Dolsori resigns, so that the news is still under way when the mishap
         // comes. The test releases it afterwards.
         it.relay.toClient.isHeldUp = true;
         it.table.other.resign();
     }},

    {"Result", [](BadLine& it) { it.win(); }, "<btn>again"},
    {"AskedToPlayAgain",
     [](BadLine& it) {
         it.win();
         it.table.other.act(ProtoMSG::REQ_SV_ZURIV_REMATCH());
         it.table.awaitOffer("<btn>yes");
     },
     "<btn>yes"},
    {"Leaving",
     [](BadLine& it) {
         it.win();
         it.table.game.choose("<btn>close");
         it.table.game.tap("<btn>close");
         it.table.awaitOffer("<btn>yes");
     },
     "<btn>yes"},
};

// A strike may take time of its own: several rows let Mirae live on for some seconds before they
// return.
struct Mishap {
    const char* name;
    void (*strike)(BadLine& it);
};

const Mishap kMishaps[] = {
    {"Cut", [](BadLine& it) { it.relay.cut(); }},
    {"CutUnnoticedByServer", [](BadLine& it) { it.relay.cutClientOff(); }},
    {"CutUnnoticedByClient",
     [](BadLine& it) {
         // Only the server's side is cut at first. The client's side follows after kSilentSeconds,
         // and until then Mirae goes on as if nothing had happened.
         it.relay.cutServerOff();
         it.liveFor(kSilentSeconds);
         it.relay.cut();
     }},
    {"Silence",
     [](BadLine& it) {
         it.relay.toServer.isLost = it.relay.toClient.isLost = true;
         it.liveFor(kSilentSeconds);
         it.relay.cut();
     }},
    {"ShortStandstill",
     [](BadLine& it) {
         // Nothing in this row ends the standstill: the test sets both flags back right after the
         // strike.
         it.relay.toServer.isHeldUp = it.relay.toClient.isHeldUp = true;
         it.liveFor(5);
     }},
    {"LongStandstill",
     [](BadLine& it) {
         it.relay.toServer.isHeldUp = it.relay.toClient.isHeldUp = true;
         it.liveFor(20);
     }},
    {"SlowLine",
     [](BadLine& it) {
         it.relay.cut();
         it.relay.slowDown(0.7);
     }},
    {"NoNetwork", [](BadLine& it) { it.loseNetworkFor(14); }},
    {"NoNetworkForLong", [](BadLine& it) { it.loseNetworkFor(70); }},
    {"NoConnection",
     [](BadLine& it) {
         // Refusal is set before the cut, or the client could be connected again before it
         // applied.
         it.relay.refusesConnections = true;
         it.relay.cut();
         it.liveFor(20);
         it.relay.refusesConnections = false;
     }},
    {"DolsoriGoes", [](BadLine& it) { it.dolsori.goAwayFor(8); }},
    {"DolsoriGoesForGood", [](BadLine& it) { it.dolsori.goAwayFor(WillingOpponent::kForEver); }},
    {"BothGo",
     [](BadLine& it) {
         it.dolsori.goAwayFor(6);
         it.relay.cut();
     }},
    {"BothGoForLong",
     [](BadLine& it) {
         it.dolsori.goAwayFor(70);
         it.loseNetworkFor(70);
     }},
    {"OneAfterTheOther",
     [](BadLine& it) {
         // Mirae's line breaks 3 seconds into Dolsori's 12, so about 9 seconds of his absence are
         // left at that point.
         it.dolsori.goAwayFor(12);
         it.liveFor(3);
         it.relay.cut();
     }},
    {"ServerKilled", [](BadLine& it) { it.restartServerAfter(3); }},
    {"ClientKilled", [](BadLine& it) { it.restartClient(); }},
    {"Background", [](BadLine& it) { it.stayInBackground(30); }},
};

// What is held back when the mishap strikes. With Request the server has not heard of the button
// yet; with Answer it has, but its reply has not come through to the client.
enum class OnItsWay { Nothing, Request, Answer };

struct Point {
    Moment moment;
    OnItsWay what;
    Mishap mishap;
};

// Googletest finds this function by its name, and PrintToStringParamName makes the test names from
// it, such as Stone_Request_Cut. Test names may hold only letters, digits and underscores and must
// differ, so the names in both tables have to keep to that too.
void PrintTo(const Point& point, std::ostream* out) {
    // In the order of OnItsWay, whose values serve as the indices.
    constexpr const char* kNames[] = {"", "_Request", "_Answer"};
    *out << point.moment.name << kNames[static_cast<int>(point.what)] << '_' << point.mishap.name;
}

// With 23 moments, 14 of them with a button, a mishap has 14 * 3 + 9 = 51 points, and all 18
// mishaps have 918. A stride of 54 therefore goes to the next mishap and 3 points further on: 0 is
// Cut at Search, 54 is CutUnnoticedByServer at Inviting, 108 is CutUnnoticedByClient at Invited.
// The last index is 864, for ClientKilled, so Background comes up only in a full run. A stride of
// 51 would stay at Search every time. New rows shift all of this.
std::vector<Point> chosenPoints() {
    // An ordinary run has one point for each mishap, or nearly so, and every time at another moment.
    constexpr size_t kStride = 54;
    std::vector<Point> points;
    for (const Mishap& mishap : kMishaps) {
        for (const Moment& moment : kMoments) {
            points.push_back({moment, OnItsWay::Nothing, mishap});
            if (moment.button) {
                points.push_back({moment, OnItsWay::Request, mishap});
                points.push_back({moment, OnItsWay::Answer, mishap});
            }
        }
    }
    // Only whether the variable is set counts, not its value.
    if (getenv("BADDAY_EVERY_POINT"))
        return points;
    std::vector<Point> chosen;
    for (size_t i = 0; i < points.size(); i += kStride)
        chosen.push_back(points[i]);
    return chosen;
}

class ABadLine : public testing::TestWithParam<Point> {};

// Reaches the moment, lets the mishap strike, releases what was held, and leaves the verdict to
// liveOn. The diary is printed only after a failure, including one on the way to the moment.
TEST_P(ABadLine, CostsNoGame) {
    const auto& [moment, onItsWay, mishap] = GetParam();
    BadLine it;
    moment.reach(it);
    // One direction is stopped before the button is pressed, and the 0.2 seconds after it let the
    // message get as far as it can.
    if (onItsWay != OnItsWay::Nothing) {
        (onItsWay == OnItsWay::Request ? it.relay.toServer : it.relay.toClient).isHeldUp = true;
        it.table.game.tap(moment.button);
        it.table.game.runFor(0.2, 0.05);
    }
    mishap.strike(it);
    // This has to come after the strike and before liveOn. Rows of both tables leave the line or
    // the engine held, and Mirae would otherwise have to live on with them in that state.
    it.relay.toServer.isHeldUp = it.relay.toClient.isHeldUp = false;
    it.table.game.server.quickEngine().holding = false;
    it.liveOn();
    if (HasFailure())
        std::cout << it.diary();
}

// chosenPoints runs when googletest registers the tests, so BADDAY_EVERY_POINT has to be set
// before the program starts.
INSTANTIATE_TEST_SUITE_P(, ABadLine, testing::ValuesIn(chosenPoints()), testing::PrintToStringParamName());

} // namespace
