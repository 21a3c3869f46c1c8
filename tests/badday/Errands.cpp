/*
 * Plays a person with one goal, and knows what that goal must have cost or changed in the end,
 * even if a process died on the way. A run goes from reset through prepare and setOut to pursue,
 * which is called look after look and judges the next step from the screen and the client's state,
 * so that a restarted client can carry on. What has to be remembered beyond that is kept in the
 * errand's own members, which lie in shared memory and are therefore plain values. At the end
 * check compares what is there with exactly what is due.
 */
#include "tests/badday/Errands.h"

#include "facade/GameSystemMgr.h"
#include "flow/ConnectManager.h"
#include "flow/cSceneManager.h"
#include "flow/patch/PatchFolder.h"
#include "lobby/ResultPopup.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "platform_common/UserMyosuPlayInfo.h"
#include "platform_common/money/ClientPaidService.h"
#include "platform_common/money/Prices.h"
#include "records/shop/ShopItem.h"
#include "records/study/StudyRows.h"
#include "room/RoomBase.h"
#include "room/board/BoardLayerBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "rules/RuleBoardId.h"
#include "server/core/Server.h"
#include "server/engine/QuickEngine.h"
#include "server/files/Files.h"
#include "server/shop/Benefits.h"
#include "state/MyosuManager.h"
#include "state/PlayerMgr.h"
#include "tests/badday/BadDay.h"
#include "tests/badday/PatientPlayer.h"
#include "tests/support/BoardOnStage.h"
#include "tests/support/ZipArchive.h"

#include <gmock/gmock.h>

#include <filesystem>

namespace {

// The way from the intro back to the lobby is the whole errand: pursue and isDone stay as they are
// in Errand, and nothing that the player owns may change.
class SigningIn : public Errand {
public:
    void setOut(PatientPlayer&) override { GetSceneMgr()->ZeviGameMoveIntro(); }
    void check(const Aftermath& it) const override { EXPECT_EQ(it.after, it.before); }
};

/// Places one stone, and then ends the game as soon as the screen allows.
class Playing : public Errand {
public:
    void reset() override { m_seen = {}; }
    // True from the first sight of a running game, not from its end. pursue still plays that game
    // on, but asks for no other.
    bool isDone() const override { return m_seen.game; }

    bool pursue(PatientPlayer& player) override {
        const RoomBase* room = GameSystem()->FindActiveRoom();
        // The result is noted before the check for a running game, because that check returns
        // early once the game is over.
        for (const ResultPopup* popup : Stage::findAll<ResultPopup>()) {
            m_seen.result = {popup->GetInfo().winnerColour, popup->GetInfo().resultKind,
                             GetRuleMgr()->GetTotalMove(room->GetRoomNum())};
        }
        if (!room || !room->CheckOnGame())
            return !m_seen.game && askForGame(player);
        m_seen.game = true;
        // Set again at each look at a running game. Since m_seen outlives a killed client, a game
        // that comes back after its result was shown is noticed, and keptGame reports it.
        m_seen.gameAfterResult = m_seen.result.has_value();
        if (!player.standsIn(SCENE_GAME) && !player.standsIn(SCENE_AI_PLAY))
            return false;
        // Makes one stone of the player's own, whatever the colour. As Black the player sees 0
        // moves and places, then sees 2 and finishes; as White the player sees 1 and places, then
        // sees 3 and finishes.
        if (room->CheckMyTurn())
            GetRuleMgr()->GetTotalMove(room->GetRoomNum()) < 2 ? placeStone(player) : finish(player);
        return true;
    }

protected:
    struct Result {
        int winner, reason, moves;
    };
    // The gold is signed: the winnings if the player won, the stake as a negative number if not.
    struct Kept : Result {
        int64_t gold; ///< Won or lost.
    };

    // Called at each look without a running game, until one has been seen. True also means that
    // there is nothing to do but wait here.
    virtual bool askForGame(PatientPlayer& player) = 0;
    virtual void finish(PatientPlayer& player) = 0;

    /// The game that the run has added to the player's records. There is at most one, and it is the one whose
    /// result was shown.
    std::optional<Kept> keptGame(const Aftermath& it) const {
        // The two comparisons are equal when the player is Black and Black won, or when the player
        // is White and White won. For a white player and a black winner they are 0 and 1, so the
        // stake is taken off.
        const auto games = it.database.rows<int, int, int, int64_t>(
            "SELECT winner, reason, moves, iif((black = ?1) = (winner = ?2), winnings, -stake) FROM games "
            "WHERE ?1 IN (black, white) AND number > ?3",
            it.accountKey, STONE_BLACK, it.lastOldGame);
        EXPECT_LE(games.size(), 1u);
        EXPECT_FALSE(it.database.value("SELECT 1 FROM missed_results WHERE account = ?", it.accountKey))
            << "the player has not been told how the game ended";
        EXPECT_FALSE(m_seen.gameAfterResult) << "a game that was over has gone on";
        // No kept game is a failure here only if a result was shown. Whether it may be missing at
        // all is for the caller to decide.
        if (games.empty()) {
            EXPECT_FALSE(m_seen.result) << "a result was shown, but no game is kept";
            return {};
        }
        const auto [winner, reason, moves, gold] = games.front();
        // A client that was killed in time has shown no result. Then there is nothing to compare,
        // and the check of missed_results above has to do.
        if (const auto& shown = m_seen.result) {
            EXPECT_EQ(std::tie(shown->winner, shown->reason, shown->moves), std::tie(winner, reason, moves));
        }
        return Kept{{winner, reason, moves}, gold};
    }

private:
    // Takes two looks: the first finds no chacksu and taps the crossing, the next one presses the
    // button.
    static void placeStone(PatientPlayer& player) {
        if (!player.press({"<btn>chacksu"}))
            player.stage.tap(crossing({15, 3}));
    }

    struct {
        bool game = false;
        bool gameAfterResult = false;
        std::optional<Result> result = {};
    } m_seen;
};

class PlayingOnline : public Playing {
protected:
    bool askForGame(PatientPlayer& player) override {
        // The list names the later step first: matching_menu leads to 19_btn. Standing in
        // SCENE_GAME without a game counts as a step, so that the player waits there for one.
        return player.press({"<btn>19_btn", "<btn>matching_menu"}) || player.standsIn(SCENE_GAME);
    }
    void finish(PatientPlayer& player) override { player.press({"<btn>pass"}); }
    virtual int64_t expenses() const { return 0; }

    void check(const Aftermath& it) const override {
        Belongings due = it.before;
        // A kept game costs its fee and the expenses exactly once, besides what was won or lost.
        // Without one, due stays as it was before, so neither the fee nor the expenses may be
        // missing.
        if (const auto game = keptGame(it)) {
            EXPECT_EQ(game->reason, RESULT_SCORE) << "it was not played to its end";
            due.gold += game->gold - server::benefitsOf(0).playCost - expenses();
            ++due.countedGames;
        } else {
            EXPECT_TRUE(it.serverWasKilled) << "only then may a running game leave no trace";
        }
        EXPECT_EQ(it.after, due);
    }
};

class Estimating : public PlayingOnline {
    void reset() override {
        PlayingOnline::reset();
        m_hasSeenEstimate = false;
    }
    bool pursue(PatientPlayer& player) override {
        // Updated before the game is pursued, because finish chooses its button by it in the same
        // look. Once true it stays true, also after the popup has closed or the client has died.
        m_hasSeenEstimate |=
            CalcPowerPopup::s_instance && GameSystem()->GetEstimates().find(GameSystem()->GetActiveRoomNum());
        return PlayingOnline::pursue(player);
    }
    void finish(PatientPlayer& player) override { player.press({m_hasSeenEstimate ? "<btn>pass" : "<btn>friend"}); }
    // Taken off once for a kept game, so an estimate that was charged twice shows up as missing
    // gold.
    int64_t expenses() const override { return ClientPaidService::GetServicePrice(kServiceCalcPower); }

    bool m_hasSeenEstimate = false;
};

class PlayingTheAI : public Playing {
protected:
    void reset() override {
        Playing::reset();
        m_hasSeenHint = false;
    }
    bool askForGame(PatientPlayer& player) override {
        return player.press({"<btn>auto", "<btn>matching_menu"}) || player.standsIn(SCENE_AI_PLAY);
    }
    void finish(PatientPlayer& player) override {
        // The board is looked at before a button is pressed, so that a hint that is already shown
        // is not asked for again.
        m_hasSeenHint |= shownBoard().GetStrokePoint() != kNoBoardPoint;
        player.press({m_hasSeenHint ? "<btn>gaga" : "<btn>sin"});
    }

    void check(const Aftermath& it) const override { expectEnd(it, STONE_WHITE, RESULT_SCORE); }
    void expectEnd(const Aftermath& it, int winner, int reason) const {
        // Unlike a game online, this one has to be kept even if the server was killed.
        const auto game = keptGame(it);
        ASSERT_TRUE(game) << "the game is lost";
        EXPECT_EQ(std::pair(game->winner, game->reason), std::pair(winner, reason));
        EXPECT_EQ(it.database.value("SELECT count(*) FROM ai_games"), 0) << "it would be offered again";
        // Only a hint may be gone, and only if one was seen: the bool counts as 0 or 1. Gold and
        // the number of counted games stay the same.
        Belongings due = it.before;
        due.hints -= m_hasSeenHint;
        EXPECT_EQ(it.after, due);
    }

    bool m_hasSeenHint = false;
};

class BeatingTheAI : public PlayingTheAI {
    void prepare(server::Server& server) override {
        constexpr int kMostQuestions = 3;
        auto& engine = dynamic_cast<server::QuickEngine&>(server.engine());
        // The engine resigns at its first question. The script is filled again after each start of
        // the server, since prepare runs then too.
        engine.script.assign(kMostQuestions, {server::Choice::Kind::Resign});
    }
    // Mishaps wait until the game has been seen running, so they fall on the engine's resignation
    // and what follows it.
    bool isAtRisk() const override { return isDone(); }
    void check(const Aftermath& it) const override { expectEnd(it, STONE_BLACK, RESULT_RESIGNATION); }
};

/// The device changes its network in the middle of the game, and the mishap comes on the way back in, or later.
template <class Game>
class ComingBackTo : public Game {
    void reset() override {
        Game::reset();
        m_hasLeft = false;
    }
    bool isAtRisk() const override { return m_hasLeft; }
    void finish(PatientPlayer& player) override {
        // The first call drops the connection instead of finishing, and later calls finish the
        // game. The flag is set before the connection goes, and it is shared, so a client that
        // dies on the way back does not leave a second time.
        std::exchange(m_hasLeft, true) ? Game::finish(player) : ConnectMgr()->OnDisconnectFromClient();
    }

    bool m_hasLeft = false;
};

/// Another one than the last time, for which the player has paid already.
class TryingAProblem : public Errand {
protected:
    static constexpr int kEasyGroup = 1, kMediumGroup = 101;

    void reset() override {
        m_isDone = false;
        // m_group starts as kMediumGroup, so the runs take 1, 101, 1 and so on.
        m_group = m_group == kEasyGroup ? kMediumGroup : kEasyGroup;
    }
    bool isDone() const override { return m_isDone; }
    void prepare(server::Server& server) override { setUses(server, UserMyosuPlayInfo::kFreeUsesPerDay); }
    void setUses(server::Server& server, int uses) const {
        // Forgets what was paid for other groups, so that a problem costs again when its turn
        // comes round. The payment for the current one, such as "1.0" for group 1 at stage 0,
        // stays: prepare also runs after a restart in mid-run, and the player must not pay twice.
        server.store().run("DELETE FROM paid_answers WHERE subject <> ?", std::to_string(m_group) + ".0");
        // Puts the player at stage 0 with the given number of uses and the last of them now. With
        // kFreeUsesPerDay the free ones are used up and the try costs gold; with 0 the try is
        // free.
        server.store().run("REPLACE INTO problem_progress (account, problem_group, stage, uses, last_use) "
                           "SELECT key, ?, 0, ?, ? FROM accounts WHERE player_id = ?",
                           m_group, uses, UTCTime::of(server::epochSeconds()).value, BadDay::kPlayerId);
    }

    bool pursue(PatientPlayer& player) override {
        // Remembered for good, because the way out of the scene would otherwise lead straight back
        // in.
        if (player.standsIn(SCENE_MYOSU_PLAY))
            m_isDone |= hasWhatIsWanted();
        if (PatientPlayer::isIn(SCENE_MYOSU_PLAY))
            return player.press({"<btn>yes", m_isDone ? "<btn>exit" : "<btn>next"});
        if (m_isDone)
            return false;
        if (!player.standsIn(SCENE_MYOSU_LOBBY))
            return player.press({"<btn>yes", "<btn>study"});
        // From here on the steps run backwards through the lobby: a problem is looked for only
        // when the group is not on the screen, and the tab is pressed when neither is.
        for (MyosuClassItem* group : Stage::findAll<MyosuClassItem>()) {
            if (group->getTag() == m_group)
                return player.stage.tap(Stage::find("<btn>btn_go", group)), true;
        }
        for (MyosuClassSubItem* problem : Stage::findAll<MyosuClassSubItem>()) {
            if (problem->getTag() == MyosuMgr()->playInfo().GetCurrentStage(m_group)) // which the list scrolls to
                return player.stage.tap(Stage::find("<btn>see", problem)), true;
        }
        return player.press({"<btn>tab2"});
    }
    virtual bool hasWhatIsWanted() const { return true; }

    virtual int64_t price() const { return kProblemTryPrice; }
    void check(const Aftermath& it) const override {
        Belongings due = it.before;
        due.gold -= price();
        EXPECT_EQ(it.after, due);
    }

    int m_group = kMediumGroup;
    bool m_isDone = false;
};

class AskingForTheNextMove : public TryingAProblem {
    // No use is counted yet, so only the hint costs gold and price leaves the try itself out.
    void prepare(server::Server& server) override { setUses(server, 0); }
    // The board has moved past its first node, which means that the next move has been shown.
    bool hasWhatIsWanted() const override { return GetRuleMgr()->GetCurrNode(RULEBOARD_MYOSU) > 0; }
    int64_t price() const override { return kProblemHintPrice; }
};

class BuyingHints : public Errand {
    static constexpr int kOffer = 3101, kPrice = 30, kHints = 10;

    void setOut(PatientPlayer&) override { m_diamondsAtStart = GetPlayerMgr()->diamonds; }
    // Judged by the diamonds and not by what was tapped, so a purchase that went through just
    // before the client died is not made again. m_diamondsAtStart is shared and survives that
    // death.
    bool hasPaid() const { return GetPlayerMgr()->diamonds < m_diamondsAtStart; }
    // The hints come by mail, so paying is only half of it: the mailbox has to be empty too.
    bool isDone() const override { return hasPaid() && GetPlayerMgr()->mails.empty(); }

    bool pursue(PatientPlayer& player) override {
        if (hasPaid())
            return !isDone() && player.press({"<btn>get", "<btn>receive"});
        if (!player.standsIn(SCENE_SHOP))
            return player.press({"<btn>4", "<btn>store"});
        for (ShopItem* row : Stage::findAll<ShopItem>()) {
            if (row->getTag() == kOffer)
                player.stage.tap(Stage::find("<btn>btn", row));
        }
        return true;
    }

    // Thirty diamonds less, ten hints more and as many mails as before. A purchase made twice
    // would show as sixty and twenty.
    void check(const Aftermath& it) const override {
        Belongings due = it.before;
        due.diamonds -= kPrice;
        due.hints += kHints;
        EXPECT_EQ(it.after, due);
    }

    int64_t m_diamondsAtStart = 0;
};

/// Two switches go over in every run, and the player turns one again that has not held.
class ChangingSettings : public Errand {
    // The switches are always opposite: the first run wants push on and zoom off, the second the
    // reverse. Each run thus has to change both.
    void reset() override { m_wantsPush = !m_wantsPush; }
    bool wantsZoom() const { return !m_wantsPush; }
    bool isPushSet() const { return GetPlayerMgr()->IsPushAllowed() == m_wantsPush; }
    bool isDone() const override { return isPushSet() && GetPlayerMgr()->settings.pressmode == wantsZoom(); }

    bool pursue(PatientPlayer& player) override {
        // Push is settled before zoom is touched. Each look compares the client's state with the
        // wish, so a switch that fell back is simply turned again.
        if (!isPushSet())
            return player.press({"<btn>all_onoff", "<btn>sub_title_grey3", "<btn>setting"});
        return !isDone() && player.press({"<btn>apply", "<btn>zoom_onoff", "<btn>sub_title_grey1", "<btn>setting"});
    }

    void check(const Aftermath& it) const override {
        using testing::HasSubstr;
        const auto line = [](const std::string& name, bool on) { return name + (on ? " = true\n" : " = false\n"); };
        EXPECT_THAT(readFile(it.playersFolder + "preferences.ini"),
                    AllOf(HasSubstr(line("pressmode", wantsZoom())), HasSubstr(BadDay::kOldPreference)));
        // The line break before push keeps a longer name that ends in it from matching. The
        // player's id has to be there too, so a file that was written anew without its other
        // contents fails.
        EXPECT_THAT(readFile(it.playersFolder + "account.ini"),
                    AllOf(HasSubstr(line("\npush", m_wantsPush)), HasSubstr(BadDay::kPlayerId)));
    }

    bool m_wantsPush = false;
};

class TakingAPatch : public SigningIn {
    /// More than one write's worth, and of its version alone.
    static std::string contentOf(int version) { return std::string(9'000, 'x') + std::to_string(version); }

    // Two versions per run, because prepare also serves the one before m_version. From a packaged
    // version P the first run offers P+1 and P+2, the next one P+3 and P+4, so both are always new
    // to the client.
    void reset() override { m_version += 2; }

    void prepare(server::Server& server) override {
        auto& files = server.service<server::Files>();
        // Serves a zip file in which each entry has the content of its version, and returns the
        // JSON that names it in the list.
        const auto archive = [&](int version, const std::string& name, const std::vector<std::string>& entries) {
            std::vector<std::pair<std::string, std::string>> contents;
            for (const std::string& entry : entries)
                contents.emplace_back(entry, contentOf(version));
            const std::string file = name + std::to_string(version) + ".zip";
            files.serve(server::Files::kVersionFolder + file, zipOf(contents));
            return R"({"size":1000,"FileName":")" + file + R"("})";
        };
        const auto entry = [](int version, const std::string& archives) {
            return R"({"Version":)" + std::to_string(version) + R"(,"File":[)" + archives + "]}";
        };
        const int older = m_version - 1;
        // deep/both is in the older version and in the newer one, so the outcome shows whether
        // they were applied in the right order.
        files.serve(
            std::string(server::Files::kVersionFolder) + "PatchInfo.json",
            R"({"UpdateBaseURL_AND":"##CURPATH##/","UpdateFileList":[)" +
                entry(older, archive(older, "a", {"one", "deep/both"}) + "," + archive(older, "b", {"two"})) + "," +
                entry(m_version, archive(m_version, "c", {"deep/both"})) + "]}");
    }

    void check(const Aftermath& it) const override {
        const std::string root = it.playersFolder + "patch/Real-localhost/current/files/";
        std::map<std::string, std::string> files;
        for (const auto& file : std::filesystem::recursive_directory_iterator(root)) {
            if (!file.is_directory())
                files[file.path().lexically_relative(root)] = readFile(file.path());
        }
        // The whole folder is compared, so a file left over from an interrupted patch fails the
        // test just as a missing or half-written one does.
        const std::map<std::string, std::string> due{{"one", contentOf(m_version - 1)},
                                                     {"two", contentOf(m_version - 1)},
                                                     {"deep/both", contentOf(m_version)},
                                                     {"VersionInfo.ini", std::to_string(m_version)}};
        EXPECT_EQ(files, due);
    }

    int m_version = PatchFolder::kPackagedVersion;
};

} // namespace

// The errand is built in shared memory before the children are forked, so its virtual functions
// lie at the same addresses in all of them. The deleter knows the full type and unmaps the memory
// without running a destructor, which is why Errand can do without a virtual one.
std::shared_ptr<Errand> signingIn() {
    return sharedWithChildren<SigningIn>();
}

std::shared_ptr<Errand> playingOnline() {
    return sharedWithChildren<PlayingOnline>();
}

std::shared_ptr<Errand> playingTheAI() {
    return sharedWithChildren<PlayingTheAI>();
}

std::shared_ptr<Errand> beatingTheAI() {
    return sharedWithChildren<BeatingTheAI>();
}

std::shared_ptr<Errand> comingBackOnline() {
    return sharedWithChildren<ComingBackTo<PlayingOnline>>();
}

std::shared_ptr<Errand> comingBackToTheAI() {
    return sharedWithChildren<ComingBackTo<PlayingTheAI>>();
}

std::shared_ptr<Errand> estimating() {
    return sharedWithChildren<Estimating>();
}

std::shared_ptr<Errand> tryingAProblem() {
    return sharedWithChildren<TryingAProblem>();
}

std::shared_ptr<Errand> askingForTheNextMove() {
    return sharedWithChildren<AskingForTheNextMove>();
}

std::shared_ptr<Errand> buyingHints() {
    return sharedWithChildren<BuyingHints>();
}

std::shared_ptr<Errand> changingSettings() {
    return sharedWithChildren<ChangingSettings>();
}

std::shared_ptr<Errand> takingAPatch() {
    return sharedWithChildren<TakingAPatch>();
}
