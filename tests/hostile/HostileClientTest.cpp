// A client in each of its roles sends the practice server every message, spoilt in every way, while two others
// play a game. HOSTILE_DEPTH=1 sends many more; HOSTILE_SEED, HOSTILE_ID and HOSTILE_TRACE are as for the screens.

#include "platform_common/MessageCatalog.h"
#include "server/accounts/Accounts.h"
#include "server/ai/AIGames.h"
#include "server/bets/LiveMatch.h"
#include "tests/hostile/Tour.h"
#include "tests/support/LogCapture.h"
#include "tests/support/WireGamer.h"

#include <gmock/gmock.h>

#include <iostream>

namespace server {
namespace {

/// Short, so that the honest players' clocks outlast the sweep.
constexpr double kTurnSeconds = 0.004;

enum class Role {
    AtMaster,
    SignedOut,
    Guest,
    Newcomer,
    Member,
    Challenged,
    Playing,
    Counting,
    AfterGame,
    Watching,
    Betting,
    AgainstAI
};

/// The villain, an accomplice who does what the villain's role needs, and two honest players.
class HostileClient {
public:
    explicit HostileClient(const Frames& genuine)
        : m_mischief(genuine, setting("HOSTILE_SEED", 0)), m_genuine(genuine) {
        const Account& victim = m_black.account();
        m_mischief.tellingNumbers = {m_game.room().number, victim.userNum, 9, 19, 2025, 202505, 1001, 3201, 4001};
        for (const std::string& text : {victim.id, victim.code, victim.nickname, std::string("Bot Acorn")})
            m_mischief.tellingTexts.push_back(wireText(text));
    }

    void sweep(Role role) {
        m_role = role;
        takeRole();
        const int depth = setting("HOSTILE_DEPTH", 0), onlyId = setting("HOSTILE_ID", 0);
        for (const int id : allMessageIds()) {
            const bool isRequest = std::ranges::count(m_genuine, id, &Frame::id) ||
                                   MessageCatalog::typeOf(id).find("REQ_") != std::string::npos;
            if (onlyId ? id != onlyId : !isRequest && !depth && m_mischief.below(10) != 0)
                continue;
            m_aimedAt = circumstances();
            for (const auto& blow : m_mischief.blowsOf(id, m_aimedAt, isRequest ? 3 + 60 * depth : 0)) {
                if (depth || m_mischief.below(4) == 0)
                    strike(blow);
            }
            ASSERT_EQ(m_log.count("practice server:"), 0)
                << nameOfMessage(id) << " has made a service throw: " << testing::PrintToString(m_log.lines());
            m_log.clear();
        }
        m_server.runFor(90, 3); // for the timers that the villains have set
        expectOthersUnharmed();
    }

    int delivered() const { return m_delivered; }

private:
    void strike(const Mischief::Blow& blow) {
        if (!isInRole())
            takeRole();
        trace(blow);
        const Circumstances now = circumstances();
        for (const Frame& frame : blow) // room and stage may be new ones by now
            m_villain.send(now == m_aimedAt ? frame : Mischief::addressed(frame, now));
        m_delivered += static_cast<int>(blow.size());
        m_server.runFor(kTurnSeconds, kTurnSeconds);
        if (m_delivered % 64 == 0) {
            for (WirePlayer* player : {&m_accomplice, &m_black, &m_white})
                player->clear();
        }
    }

    void expectOthersUnharmed() {
        EXPECT_EQ(m_log.count("practice server:"), 0) << testing::PrintToString(m_log.lines());
        for (WireGamer* honest : {&m_black, &m_white}) {
            ASSERT_FALSE(honest->isCutOff());
            EXPECT_EQ(honest->account().money(), Accounts::kStartingMoney);
        }
        EXPECT_EQ(m_black.account().nickname, "Haneul");
        ASSERT_EQ(&m_black.game(), &m_game);
        ASSERT_EQ(m_game.moveCount(), 0);
        m_black.play(3, 3);
        m_white.expect<REQ_SV_ZURIV_MOVE>();
        for (const Account* account : m_server.service<Accounts>().all())
            EXPECT_TRUE(account->money().gold >= 0 && account->money().diamonds >= 0) << account->nickname;
    }

    Room* room() { return m_account ? m_server.service<Rooms>().roomOf(*m_account) : nullptr; }

    Circumstances circumstances() {
        return {.roomNum = room() ? room()->number : m_game.room().number,
                .numbers = {{"aikey", m_stage.ai_key()}},
                .texts = {{"targetid", wireText(m_accomplice.account().id)},
                          {"targetuserid", wireText(m_accomplice.account().id)}},
                .forced = {{"stageid", m_stage.stage_id()}}};
    }

    bool isInRole() {
        const bool isAdmitted = m_villain.take<MSG_SV_SERVERINFO>().has_value();
        m_villain.clear();
        if (m_villain.isCutOff() || isAdmitted)
            return false;
        if (!m_account)
            return true;
        const Game* game = room() ? room()->game.get() : nullptr;
        return m_account->isOnline() && m_account->session && room() == m_room &&
               m_account->isSetUp() == m_wasSetUp && m_account->channel == m_accomplice.account().channel &&
               (game ? std::optional(game->phase()) : std::nullopt) == m_phase &&
               (m_role != Role::Playing || game->isTurnOf(game->colourOf(*m_account))) &&
               (m_role != Role::AgainstAI || isAIGameOn());
    }

    bool isAIGameOn() {
        const AIGame* game = m_server.service<AIGames>().gameOf(*m_account);
        return game && game->isPlayersTurn();
    }

    /// Each time as another person, so that nothing is left of the last.
    void takeRole() {
        if (Room* own = m_server.service<Rooms>().gameRoomOf(m_accomplice.account()))
            own->game->finish({STONE_BLACK, RESULT_RESIGNATION});
        if (m_server.service<Rooms>().roomOf(m_accomplice.account()))
            m_accomplice.leaveRoom();
        m_accomplice.clear();
        m_villain.connect(m_role == Role::AtMaster ? Session::Port::Master : Session::Port::Game);
        m_account = nullptr;
        if (m_role == Role::AtMaster || m_role == Role::SignedOut)
            return;

        const std::string name = "Villain" + std::to_string(++m_villains);
        if (m_role != Role::Guest && m_role != Role::Newcomer)
            m_server.member(name, name);
        m_role == Role::Guest ? m_villain.signInAsGuest() : m_villain.signIn(name);
        m_account = &m_villain.account();
        goToPlace();
        m_villain.clear();
        m_room = room();
        m_phase = m_room && m_room->game ? std::optional(m_room->game->phase()) : std::nullopt;
        m_wasSetUp = m_account->isSetUp();
    }

    void goToPlace() {
        if (m_role == Role::Challenged) {
            m_accomplice.invite(*m_account);
            m_villain.acceptInvitation();
            m_accomplice.challenge(WireGamer::friendlyGame(STONE_WHITE));
        } else if (m_role == Role::Playing || m_role == Role::Counting || m_role == Role::AfterGame) {
            WireGamer::startGame(m_villain, m_accomplice, WireGamer::friendlyGame(STONE_BLACK, 9));
            m_accomplice.act(REQ_SV_ZURIV_DRAW());
            if (m_role == Role::Counting)
                playToTheCount();
            if (m_role == Role::AfterGame) {
                m_accomplice.resign();
                m_accomplice.act(REQ_SV_ZURIV_REMATCH());
            }
        } else if (m_role == Role::Watching) {
            m_villain.enterRoom(m_game.room().number);
        } else if (m_role == Role::Betting) {
            m_villain.enterRoom(m_server.service<LiveMatch>().room()->number);
        } else if (m_role == Role::AgainstAI) {
            m_villain.send(*std::ranges::find(m_genuine, MsgId::REQ_SV_AI_CREATESTAGE, &Frame::id));
            m_stage = m_villain.expect<RES_SV_AI_CREATESTAGE>();
        }
    }

    void playToTheCount() {
        for (int x = 0; x < 5; ++x) {
            m_villain.play(x, 2);
            m_accomplice.play(x, 6);
        }
        m_villain.askToCount();
        m_accomplice.answerCount(true);
        m_villain.expect<MSG_SV_COUNT_HOUSE_RESULT>();
    }

    TestServer m_server;
    LogCapture m_log;
    WireGamer m_black{m_server, "Haneul"}, m_white{m_server, "Bada"};
    Game& m_game = WireGamer::startGame(m_black, m_white, WireGamer::friendlyGame(STONE_BLACK));
    WireGamer m_accomplice{m_server, Tour::kPartner}, m_villain{m_server};
    Mischief m_mischief;
    Frames m_genuine;
    int m_villains = 0, m_delivered = 0;

    Role m_role = Role::SignedOut;
    Account* m_account = nullptr; ///< the villain's
    Circumstances m_aimedAt;
    bool m_wasSetUp = false;
    const Room* m_room = nullptr;
    std::optional<Game::Phase> m_phase;
    RES_SV_AI_CREATESTAGE m_stage;
};

Frames genuineRequests() {
    Journey game({.travels = false});
    return Tour(game).asked;
}

class AHostileClient : public testing::TestWithParam<std::vector<Role>> {};

TEST_P(AHostileClient, HarmsNobodyElse) {
    const Frames genuine = genuineRequests();
    for (const Role role : GetParam()) {
        SCOPED_TRACE(static_cast<int>(role));
        HostileClient client(genuine);
        client.sweep(role);
        std::cout << "role " << static_cast<int>(role) << ": " << client.delivered() << " messages" << std::endl;
    }
}

using enum Role;
INSTANTIATE_TEST_SUITE_P(Roles, AHostileClient,
                         testing::Values(std::vector{AtMaster, SignedOut, Guest, Newcomer, Member, AgainstAI},
                                         std::vector{Challenged, Playing, Counting, AfterGame, Watching, Betting}));

} // namespace
} // namespace server
