#include "server/lobby/Matching.h"

#include "platform_common/Waits.h"
#include "platform_common/money/Prices.h"
#include "rules/Rank.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/Channels.h"
#include "server/accounts/SignIn.h"
#include "server/community/Buddies.h"
#include "server/games/Games.h"
#include "server/lobby/Lobby.h"

namespace server {
namespace {

/// How long a direct match waits for a person: hardly at all where there is none.
constexpr double kWaitAloneSeconds = 0.8;
constexpr double kWaitInCompanySeconds = 3;

template <class Message>
void sendRefusalAs(const Matching::Invitation& invitation, int reason) {
    Message refusal;
    refusal.set_target_user_num(invitation.from->userNum);
    refusal.set_target_id(wireText(invitation.from->id));
    refusal.set_my_nickname(wireText(invitation.to ? invitation.to->nickname : ""));
    refusal.set_rkind(reason);
    refusal.set_msg(wireText(""));
    refusal.set_auto_matching_seq(invitation.sequence);
    invitation.from->send(refusal);
}

void sendRefusal(const Matching::Invitation& invitation, int reason) {
    if (invitation.isOffer) // its sender knows nothing of it
        return;
    if (invitation.board == kMatchNine)
        sendRefusalAs<REQ_SV_NINE_LINE_RANKING_REFUSE>(invitation, reason);
    else
        sendRefusalAs<REQ_SV_BDWITHGAME_REFUSE>(invitation, reason);
}

} // namespace

Matching::Matching(Server& server)
    : m_server(server), m_accounts(server.service<Accounts>()), m_buddies(server.service<Buddies>()),
      m_rooms(server.service<Rooms>()), m_games(server.service<Games>()), m_lobby(server.service<Lobby>()) {
    const auto ask = [this](Account& player, std::string_view id, MatchBoard board, int64_t sequence) {
        invite({&player, m_accounts.byId(utf8Text(id)), board, sequence});
    };
    server.on<REQ_SV_BDWITHGAME>(
        [ask](Account& player, auto& it) { ask(player, it.target_id(), kMatchNineteen, it.auto_matching_seq()); },
        From::Members);
    server.on<REQ_SV_NINE_LINE_RANKING_MATCH>(
        [ask](Account& player, auto& it) { ask(player, it.target_user_id(), kMatchNine, it.is_auto_matching()); },
        From::Members);
    answerInvitations();
    server.on(this, &Matching::search, From::Members);
    server.on(this, &Matching::stopSearching, From::Members);
    server.service<SignIn>().signedOut.subscribe([this](Account& player) { withdraw(player); });
    server.service<Channels>().moved.subscribe([this](Account& player) { withdraw(player); });
    m_rooms.entered.subscribe([this](Room&, Account& player) { withdraw(player); });
}

void Matching::answerInvitations() {
    const auto yes = [this](Account& player, std::string_view inviterId, MatchBoard board) {
        if (Account* inviter = m_accounts.byId(utf8Text(inviterId)))
            accept(player, *inviter, board);
    };
    const auto no = [this](Account& player, const auto& refusal) {
        if (Account* inviter = m_accounts.byId(utf8Text(refusal.target_id())))
            decline(player, *inviter, refusal.rkind());
    };
    m_server.on<REQ_SV_BDWITHGAME_ALLOW>(
        [yes](Account& player, auto& it) { yes(player, it.target_id(), kMatchNineteen); });
    m_server.on<REQ_SV_AUTO_MATCHING_ALLOW>(
        [yes](Account& player, auto& it) { yes(player, it.target_id(), kMatchNineteen); });
    m_server.on<REQ_SV_NINE_LINE_RANKING_MATCH_ALLOW>(
        [yes](Account& player, auto& it) { yes(player, it.target_user_id(), kMatchNine); });
    m_server.on<REQ_SV_BDWITHGAME_REFUSE>(no);
    m_server.on<REQ_SV_NINE_LINE_RANKING_REFUSE>(no);
}

// Invitations

bool Matching::avoid(const Account& one, const Account& other) const {
    return !m_buddies.reaches(one, other) || !m_buddies.reaches(other, one);
}

std::optional<InviteRefusal> Matching::hindranceTo(const Invitation& invitation) const {
    const Account& from = *invitation.from;
    const Account* to = invitation.to;
    if (!to || to == &from || to->isGuest() || !Lobby::meet(from, *to) || !to->isSetUp())
        return kRefusalGone;
    if (m_lobby.isBusy(from) || !from.isSetUp())
        return kRefusalBusy;
    if (m_lobby.isBusy(*to))
        return kRefusalPlaying;
    if (!m_lobby.takesInvitations(*to, invitation.board) || avoid(from, *to))
        return kRefusalNotWanted;
    if (!Terms().isAffordableFor(from))
        return kRefusalInviterTooPoor;
    if (!Terms().isAffordableFor(*to))
        return kRefusalInvitedTooPoor;
    return std::nullopt;
}

void Matching::invite(Invitation invitation) {
    Account& from = *invitation.from;
    Account* to = invitation.to;
    for (Invitation& earlier : m_invitations)
        earlier.isWithdrawn |= earlier.from == &from && earlier.to != to;
    if (const auto hindrance = hindranceTo(invitation))
        return sendRefusal(invitation, *hindrance);
    if (findInvitation(from, *to) != m_invitations.end())
        return sendRefusal(invitation, kRefusalBusy);

    invitation.expiry = m_server.timers().after(kInvitationSeconds + kAnswerTravelSeconds,
                                                [this, to, &from] { decline(*to, from, kRefusalNoAnswer); });
    m_invitations.push_back(invitation);
    deliver(invitation);
    invited(invitation);
}

// The sender's record is the server's own, not the one that came with the request.
void Matching::deliver(const Invitation& invitation) {
    const Account& to = *invitation.to;
    const std::string sender =
        recordBytes(USERINFO_C_INVITE::from(m_accounts.profile(*invitation.from), invitation.board));
    if (invitation.isOffer) {
        BD_RULE rule{};
        rule.gameKind = invitation.board == kMatchNine ? BD_RULE::kNineLineRankingGame : uint8_t{kGradedGame};
        REQ_SV_AUTO_MATCHING offer;
        offer.set_target_user_num(to.userNum);
        offer.set_target_id(wireText(to.id));
        offer.set_my_info(sender);
        offer.set_bd_rule(recordBytes(rule));
        to.send(offer);
    } else if (invitation.board == kMatchNine) {
        REQ_SV_NINE_LINE_RANKING_MATCH message;
        message.set_target_user_num(to.userNum);
        message.set_target_user_id(wireText(to.id));
        message.set_my_userinfo(sender);
        message.set_is_auto_matching(invitation.sequence != 0);
        to.send(message);
    } else {
        REQ_SV_BDWITHGAME message;
        message.set_target_user_num(to.userNum);
        message.set_target_id(wireText(to.id));
        message.set_my_ui(sender);
        message.set_msg(wireText(""));
        message.set_auto_matching_seq(invitation.sequence);
        to.send(message);
    }
}

std::list<Matching::Invitation>::iterator Matching::findInvitation(const Account& from, const Account& to) {
    return std::ranges::find_if(m_invitations,
                                [&](const Invitation& open) { return open.from == &from && open.to == &to; });
}

std::optional<Matching::Invitation> Matching::takeInvitation(const Account& from, const Account& to) {
    const auto found = findInvitation(from, to);
    if (found == m_invitations.end())
        return std::nullopt;
    const Invitation invitation = *found;
    m_invitations.erase(found);
    return invitation.isWithdrawn ? std::nullopt : std::optional(invitation);
}

void Matching::accept(Account& player, Account& inviter, MatchBoard board) {
    const auto invitation = takeInvitation(inviter, player);
    if (m_lobby.isBusy(player)) {
        if (invitation)
            sendRefusal(*invitation, kRefusalBusy);
        return;
    }
    // The acceptance came too late. The only word that the wire has for this is a refusal the other way round.
    if (!invitation || m_lobby.isBusy(inviter) || !Lobby::meet(player, inviter))
        return sendRefusal({&player, &inviter, board}, kRefusalBusy);

    if (invitation->board == kMatchNine || invitation->sequence != 0 || invitation->isOffer)
        openMatch(inviter, player, invitation->board, 0);
    else
        openForTerms(inviter, player);
}

void Matching::decline(Account& player, Account& inviter, int reason) {
    if (const auto invitation = takeInvitation(inviter, player))
        sendRefusal(*invitation, reason);
}

void Matching::withdraw(Account& player) {
    m_searches.erase(player.key);
    std::erase_if(m_invitations, [&](Invitation& open) {
        if (open.to == &player && !open.isWithdrawn)
            sendRefusal(open, Lobby::meet(*open.from, player) ? kRefusalPlaying : kRefusalGone);
        open.isWithdrawn |= open.from == &player;
        return open.to == &player;
    });
}

// Searches

void Matching::search(Account& player, const REQ_SV_AUTO_MATCH_REGIST& request) {
    if (m_lobby.isBusy(player) || !player.isSetUp())
        return;
    const MatchBoard board = matchBoardOf(request.auto_match_type());
    m_searches[player.key] = {board, request.is_direct()};
    if (request.is_direct())
        findOpponent(player, board);
}

void Matching::stopSearching(Account& player, const REQ_SV_AUTO_MATCH_DELETE&) {
    m_searches.erase(player.key);
    for (Invitation& open : m_invitations)
        open.isWithdrawn |= open.from == &player && (open.sequence != 0 || open.isOffer);
}

void Matching::findOpponent(Account& player, MatchBoard board) {
    if (Account* other = otherSearcher(player, board, true))
        return openMatch(*other, player, board, kDirectMatchStake);
    if (Account* other = otherSearcher(player, board, false))
        invite({.from = &player, .to = other, .board = board, .isOffer = true});

    const bool hasCompany = std::ranges::any_of(m_accounts.all(), [&](const Account* other) {
        return other != &player && !other->isHouse() && Lobby::meet(player, *other);
    });
    m_searches[player.key].patience =
        m_server.timers().after(hasCompany ? kWaitInCompanySeconds : kWaitAloneSeconds,
                                [this, &player, board] { takeAnyOpponent(player, board); });
}

void Matching::takeAnyOpponent(Account& player, MatchBoard board) {
    if (m_lobby.isBusy(player))
        return withdraw(player);
    Account* opponent = nullptr;
    opponentWanted(player, opponent);
    if (opponent)
        openMatch(player, *opponent, board, kDirectMatchStake);
}

// Whoever asks for a direct match takes any grade, with a handicap; an automatic search is for the own grade.
Account* Matching::otherSearcher(const Account& player, MatchBoard board, bool isDirect) const {
    for (const auto& [key, search] : m_searches) {
        Account* other = m_accounts.byKey(key);
        if (other && other != &player && search.board == board && search.isDirect == isDirect &&
            (isDirect || board == kMatchNine || gradeOf(other->rank) == gradeOf(player.rank)) &&
            Lobby::meet(player, *other) && !m_lobby.isBusy(*other) && !avoid(player, *other))
            return other;
    }
    return nullptr;
}

// Rooms

Room& Matching::openRoom(Account& owner, Account& opponent) {
    takeInvitation(owner, opponent);
    takeInvitation(opponent, owner);
    withdraw(owner);
    withdraw(opponent);
    return m_rooms.open(owner, opponent);
}

template <class Message>
Message Matching::roomNews(const Room& room) const {
    Message news;
    news.set_ri(recordBytes(room.record()));
    news.set_ui1(recordBytes(m_accounts.profile(*room.seats[0])));
    news.set_ui2(recordBytes(m_accounts.profile(*room.seats[1])));
    return news;
}

void Matching::openForTerms(Account& inviter, Account& opponent) {
    Room& room = openRoom(inviter, opponent);
    auto news = roomNews<MSG_SV_ACTROOM>(room);
    opponent.send(news);
    news.set_jjang(1);
    inviter.send(news);
    termsWanted(room);
}

void Matching::openMatch(Account& owner, Account& opponent, MatchBoard board, int64_t stake) {
    Room& room = openRoom(owner, opponent);
    room.terms = Terms::ofMatch(owner, opponent, board);
    room.terms.stake = stake;
    if (room.terms.handicap > 0 || !room.terms.isAffordableFor(owner) || !room.terms.isAffordableFor(opponent))
        room.terms.stake = 0;
    if (board == kMatchNine)
        room.send(roomNews<MSG_SV_NINE_LINE_ACTROOM>(room));
    else
        room.send(roomNews<MSG_SV_ACTROOM_AUTO_MATCHING>(room));
    if (m_games.canStart(room, room.terms))
        m_games.start(room, m_games.usualBlack(room));
}

} // namespace server
