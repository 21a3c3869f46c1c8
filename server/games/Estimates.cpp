#include "server/games/Estimates.h"

#include "platform_common/AIMessageCodes.h"
#include "platform_common/money/ClientPaidService.h"
#include "rules/RuleBoardId.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/Receipts.h"
#include "server/accounts/SignIn.h"
#include "server/engine/Gtp.h"
#include "server/games/Games.h"

namespace server {
namespace {

template <class Answer>
Answer estimateAnswer(const Account& player, const REQ_SV_CALC_POWER& request) {
    Answer answer;
    answer.set_room_num(request.room_num());
    answer.set_id(wireText(player.id));
    answer.set_mobile_sub_num(request.mobile_sub_num());
    return answer;
}

} // namespace

Estimates::Estimates(Server& server)
    : m_engine(server.engine()), m_accounts(server.service<Accounts>()), m_receipts(server.service<Receipts>()),
      m_rooms(server.service<Rooms>()) {
    server.on(this, &Estimates::estimate, From::Members);
    server.service<SignIn>().signedOut.subscribe([this](Account& player) { m_waiting.erase(&player); });
    m_rooms.left.subscribe([this](const Room&, const Account& player) { drop(player); });
    server.service<Games>().started.subscribe([this](const Game& game) {
        for (const auto& [slot, user] : game.room().users)
            drop(*user);
    });
}

/// Nobody sees it any more.
void Estimates::drop(const Account& player) {
    if (const auto waiting = m_waiting.extract(&player); waiting && waiting.mapped().question)
        player.send(waiting.mapped().refusal);
}

/// The own game first, also before the player has come back to it.
const Room* Estimates::roomOf(const Account& player) const {
    const Room* own = m_rooms.gameRoomOf(player);
    return own ? own : m_rooms.roomOf(player);
}

std::optional<int64_t> Estimates::priceFor(const Account& player, int boardId, const Position& position) const {
    const Room* room = roomOf(player);
    if (!room || !room->isPlaying())
        return 0;
    // Whatever board the request names: a player could set the position up on any.
    if (room->seatOf(player) >= 0 && room->terms.forbidsEstimates)
        return std::nullopt;
    if (boardId > RULEBOARD_NOABOGI)
        return 0;
    // Until a client hears of the start, it shows an empty board or the last game, and asks nobody for a price.
    if (position.moves.empty() || room->game->moveCount() == 0)
        return 0;
    return ClientPaidService::CheckServicePrice(m_accounts.profile(player), kServiceCalcPower);
}

void Estimates::estimate(Account& player, const REQ_SV_CALC_POWER& request) {
    Waiting& waiting = m_waiting[&player];
    const std::string asked = request.SerializeAsString();
    if (waiting.question) {
        // A client tells the answers apart by their order, so each request has one.
        player.send(waiting.refusal);
        if (waiting.request == asked) // again: it keeps its place in the queue
            return;
        waiting.question.reset();
    }
    const auto position = Position::fromTurnData(sizedField(request.data(), request.data_size()),
                                                 request.line_cnt(), static_cast<float>(request.dum()) / 10);
    const auto price = position ? priceFor(player, request.mobile_sub_num(), *position) : std::nullopt;
    auto failure = estimateAnswer<RES_SV_CALC_POWER_ERROR>(player, request);
    if (!price)
        return player.send(failure);
    const std::string subject = *price > 0 ? roomOf(player)->gameIdentity() + gtp::textOf(*position) : "";
    if (*price > 0 && !m_accounts.canPay(player, {.gold = *price}) &&
        !m_receipts.isOwed(player, PaidAnswer::Estimate, subject)) {
        failure.set_result_type(kEstimateUnaffordable);
        return player.send(failure);
    }

    auto answer = estimateAnswer<RES_SV_CALC_POWER_RESULT>(player, request);
    waiting.request = asked;
    waiting.refusal = failure;
    waiting.question = m_engine.estimate(*position, [=, this, &player](std::optional<Score> score) mutable {
        m_waiting.erase(&player);
        const auto pay = [&] { return m_accounts.take(player, {.gold = *price}); };
        const bool costs = *price > 0 && priceFor(player, request.mobile_sub_num(), *position) != 0; // still
        if (!score || (costs && !m_receipts.settle(player, PaidAnswer::Estimate, subject, pay)))
            return player.send(failure);
        answer.set_result(recordBytes(score->record()));
        player.send(answer);
    });
}

} // namespace server
