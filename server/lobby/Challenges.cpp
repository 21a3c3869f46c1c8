#include "server/lobby/Challenges.h"

#include "platform_common/RoomCodes.h"
#include "platform_common/Waits.h"
#include "server/games/Games.h"

namespace server {
namespace {

Frame challengeRefusal(const Room& room, const Account& player, int reason) {
    BDCLNT refuser{};
    refuser.roomNum = room.number;
    refuser.userNum = player.userNum;
    refuser.id.set(Utf8View(player.id));
    refuser.nickname.set(Utf8View(player.nickname));
    refuser.ownerId.set(Utf8View(room.seats[0]->id));
    REQ_SV_ZURIV_CHALLENGE_DENY refusal;
    refusal.set_bd_clnt(recordBytes(refuser));
    refusal.set_rkind(reason);
    return refusal;
}

Frame rematchAnswer(const Room& room, const Account& player, bool agrees) {
    MSG_SV_ZURIV_REMATCHOK answer;
    answer.set_room_num(room.number);
    answer.set_is_allow(agrees);
    answer.set_challenger_nick(wireText(room.opponentOf(player)->nickname));
    answer.set_target_nick(wireText(player.nickname));
    return answer;
}

} // namespace

Challenges::Challenges(Server& server)
    : m_timers(server.timers()), m_rooms(server.service<Rooms>()), m_games(server.service<Games>()) {
    server.on<REQ_SV_ZURIV_CHALLENGE>([this](Account& player, const auto& request) {
        if (const auto record = readRecord<BDPLAY>(request.bd_play()))
            challenge(player, *record);
    });
    server.on<REQ_SV_ZURIV_CHALLENGE_ALLOW>([this](Account& player, const auto& answer) {
        if (const auto record = readRecord<BDPLAY>(answer.bd_play()))
            answerChallenge(player, *record);
    });
    server.on<REQ_SV_ZURIV_CHALLENGE_DENY>(
        [this](Account& player, const auto& refusal) { refuseChallenge(player, refusal.rkind()); });
    server.on<REQ_SV_ZURIV_REMATCH>([this](Account& player, const auto&) { askForRematch(player); });
    server.on<REQ_SV_ZURIV_REMATCHOK>(
        [this](Account& player, const auto& answer) { answerRematch(player, answer.is_allow()); });
    m_games.started.subscribe([this](Game& game) { m_proposals.erase(&game.room()); });
    m_rooms.closing.subscribe([this](Room& room) { m_proposals.erase(&room); });
}

Room* Challenges::waitingRoomOf(const Account& player) {
    Room* room = m_rooms.roomOf(player);
    return room && room->seatOf(player) >= 0 && !room->isPlaying() ? room : nullptr;
}

const Challenges::Proposal* Challenges::proposalTo(const Account& player) {
    const auto found = m_proposals.find(waitingRoomOf(player));
    return found != m_proposals.end() && found->second.from != &player ? &found->second : nullptr;
}

/// A record speaks from its sender's side, also when it accepts the other's.
std::optional<Challenges::Proposal> Challenges::proposalOf(const Room& room, Account& player,
                                                           const BDPLAY& challenge) {
    const auto terms = Terms::of(challenge);
    if (!terms)
        return std::nullopt;
    const int choice = terms->kind == GameKind::Friendly ? challenge.rule.colourChoice : 0;
    Account* black = choice == kSenderBlack ? &player : choice == kSenderWhite ? room.opponentOf(player) : nullptr;
    return Proposal{&player, *terms, black, false};
}

void Challenges::challenge(Account& player, BDPLAY challenge) {
    Room* room = waitingRoomOf(player);
    if (!room)
        return;
    Account& other = *room->opponentOf(player);
    const auto proposal = proposalOf(*room, player, challenge);
    if (!proposal)
        return player.send(challengeRefusal(*room, other, kDenialDeclined));
    if (!m_games.canStart(*room, proposal->terms))
        return;
    m_proposals.insert_or_assign(room, *proposal);

    challenge.roomNum = room->number;
    challenge.challengerUserNum = player.userNum;
    challenge.challengerId.set(Utf8View(player.id));
    challenge.challengerNickname.set(Utf8View(player.nickname));
    challenge.targetId.set(Utf8View(other.id));
    REQ_SV_ZURIV_CHALLENGE message;
    message.set_bd_play(recordBytes(challenge));
    other.send(message);
    proposed(*room, other);
}

void Challenges::askForRematch(Account& player) {
    Room* room = waitingRoomOf(player);
    if (!room || !room->game || !m_games.canStart(*room, room->terms))
        return;
    Account& other = *room->opponentOf(player);
    if (const auto open = m_proposals.find(room); open != m_proposals.end() && open->second.isRematch)
        return accept(player); // both have asked; or one has twice, which this leaves as it is

    Account& black = room->game->player(room->terms.isEven() ? STONE_WHITE : STONE_BLACK);
    const auto giveUp = [this, room, &other] {
        if (waitingRoomOf(other) == room)
            answerRematch(other, false);
    };
    m_proposals[room] = {&player, room->terms, &black, true,
                         m_timers.after(kRematchSeconds + kAnswerTravelSeconds, giveUp)};
    MSG_SV_ZURIV_REMATCH question;
    question.set_room_num(room->number);
    question.set_challenger_id(wireText(player.id));
    question.set_challenger_nick(wireText(player.nickname));
    question.set_target_id(wireText(other.id));
    other.send(question);
    proposed(*room, other);
}

void Challenges::accept(Account& player) {
    const Proposal* open = proposalTo(player);
    if (!open)
        return;
    Room& room = *waitingRoomOf(player);
    const Proposal proposal = *open;
    m_proposals.erase(&room);
    if (!m_games.canStart(room, proposal.terms))
        return;
    if (proposal.isRematch)
        room.send(rematchAnswer(room, player, true));
    room.terms = proposal.terms;
    m_games.start(room, proposal.black ? *proposal.black : m_games.usualBlack(room));
}

void Challenges::answerChallenge(Account& player, const BDPLAY& answer) {
    const Proposal* open = proposalTo(player);
    const auto accepted = open ? proposalOf(*waitingRoomOf(player), player, answer) : std::nullopt;
    if (accepted && !open->isRematch && open->agreesWith(*accepted))
        accept(player);
}

void Challenges::answerRematch(Account& player, bool agrees) {
    const Proposal* open = proposalTo(player);
    if (!open || !open->isRematch)
        return;
    if (agrees)
        return accept(player);
    const Room& room = *waitingRoomOf(player);
    m_proposals.erase(&room);
    room.send(rematchAnswer(room, player, false));
}

// The owner may also refuse without any proposal, by closing the form for one.
void Challenges::refuseChallenge(Account& player, int reason) {
    const Room* room = waitingRoomOf(player);
    if (!room)
        return;
    if (const Proposal* open = proposalTo(player); open && !open->isRematch)
        m_proposals.erase(room);
    room->opponentOf(player)->send(challengeRefusal(*room, player, reason));
}

} // namespace server
