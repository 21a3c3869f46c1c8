/*
 * Lets house players react to people by subscribing to the news of matching, challenges and
 * sign-ins. Most reactions run later, from a timer kept under the person concerned, while a
 * request for an opponent is answered at once. An accepted invitation needs terms, which a house
 * player proposes if the first seat is theirs; otherwise they accept what the person proposes.
 */
#include "server/house/HouseManners.h"

#include "platform_common/PlaySettingInfo.h"
#include "rules/Rank.h"
#include "server/accounts/SignIn.h"
#include "server/house/HousePlayers.h"
#include "server/lobby/Challenges.h"
#include "server/lobby/Lobby.h"

namespace server {
namespace {

constexpr double kHouseAnswerSeconds = 1;
constexpr double kIdleLobbySeconds = 120;

} // namespace

HouseManners::HouseManners(Server& server)
    : m_server(server), m_house(server.service<HousePlayers>()), m_lobby(server.service<Lobby>()),
      m_matching(server.service<Matching>()), m_challenges(server.service<Challenges>()) {
    m_matching.invited.subscribe([this](const Matching::Invitation& invitation) { answer(invitation); });
    m_matching.termsWanted.subscribe([this](Room& room) { propose(room); });
    // The result goes back through the reference, and is null when nobody is free.
    m_matching.opponentWanted.subscribe(
        [this](const Account& person, Account*& opponent) { opponent = freePlayerFor(person); });
    // Here `player` is the one who has to accept, so the timer is kept under the opponent, who
    // made the proposal.
    m_challenges.proposed.subscribe([this](Room& room, Account& player) {
        if (player.isHouse())
            soon(*room.opponentOf(player), kHouseAnswerSeconds, [this, &player] { m_challenges.accept(player); });
    });

    SignIn& signIn = server.service<SignIn>();
    signIn.signedOut.subscribe([this](Account& person) { m_intentions.erase(&person); });
    signIn.signedIn.subscribe([this](Account& person) {
        if (m_server.options().houseInvites && !person.isGuest())
            soon(person, kIdleLobbySeconds, [this, &person] { invite(person); });
    });
}

// Each person has one entry, so a newer intention takes the place of the older. Someone who
// invites a house player a minute after signing in gets the answer a second later, and that entry
// replaces the one for the idle invitation.
void HouseManners::soon(const Account& person, double seconds, Timers::Action action) {
    m_intentions[&person] = m_server.timers().after(seconds, std::move(action));
}

void HouseManners::invite(Account& person) {
    if (Account* player = freePlayerFor(person))
        m_matching.invite({player, &person});
}

void HouseManners::answer(const Matching::Invitation& invitation) {
    Account& player = *invitation.to;
    Account& person = *invitation.from;
    if (!player.isHouse())
        return;
    // The board is copied, as the action runs after this call and the invitation is only a
    // reference.
    soon(person, kHouseAnswerSeconds, [this, &player, &person, board = invitation.board] {
        if (&player == m_house.clubOf(player.rank).reluctant)
            m_matching.decline(player, person, kRefusalDeclined);
        else
            m_matching.accept(player, person, board);
    });
}

void HouseManners::propose(Room& room) {
    Account& player = *room.seats[0];
    if (!player.isHouse())
        return;
    using namespace PlaySettingInfo;
    // Asking for the full board lets the grades decide on the kind, komi and stones.
    const Terms terms = Terms::ofMatch(player, *room.seats[1], kMatchNineteen);
    BDPLAY challenge{};
    challenge.playTimeIndex = static_cast<uint8_t>(DefaultPlayTimeInfoIndx(kGeneralServer));
    const PlayTimeInfo& time = *GetPlayTimeInfoByIndex(kGeneralServer, challenge.playTimeIndex);
    BD_RULE& rule = challenge.rule;
    // `Terms::of` takes the time from the preset's index alone; these three repeat the same preset
    // within the rule.
    rule.timeLimitIndex = static_cast<uint8_t>(time.limitTimeIndex);
    rule.byoyomiCountIndex = static_cast<uint8_t>(time.secondCountIndex);
    rule.byoyomiSecondsIndex = static_cast<uint8_t>(time.secondIndex);
    rule.gameKind = static_cast<uint8_t>(terms.kind);
    rule.boardLineIndex = static_cast<uint8_t>(terms.linesIndex());
    rule.hasKomi = terms.isEven();
    // This reverses `giveHandicap`: a game without komi or stones has handicap 0 but must be sent
    // as 1, since 0 would mean an even game. Three stones are sent as 3.
    rule.handicapIndex = static_cast<uint8_t>(terms.isEven() ? 0 : std::max(terms.handicap, 1));
    m_challenges.challenge(player, challenge);
}

// Goes through the willing players of every club. Among equally near ones the first stays, as only
// a smaller distance replaces it.
Account* HouseManners::freePlayerFor(const Account& person) const {
    Account* nearest = nullptr;
    const auto distance = [&](const Account* player) {
        return std::abs(gradeOf(player->rank) - gradeOf(person.rank));
    };
    for (const HousePlayers::Club& club : m_house.clubs()) {
        for (Account* player : club.willing) {
            if ((!nearest || distance(player) < distance(nearest)) && !m_lobby.isBusy(*player) &&
                !m_matching.avoid(person, *player))
                nearest = player;
        }
    }
    return nearest;
}

} // namespace server
