/*
 * Sells a player the engine's move for the position in front of them, in an online room or in a
 * game against the AI. A request passes the checks for the room's terms, the turn, the means to
 * pay and the limit per online game before the engine is asked. The charge waits until the
 * engine's choice is back and the position is still the same. Receipts tie a payment to a
 * position, so that asking again about a position already paid for skips the payment checks and
 * the limit.
 */
#include "server/ai/Hints.h"

#include "platform_common/data/DataRecords.h"
#include "platform_common/money/Prices.h"
#include "rules/RuleBoardId.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/Receipts.h"
#include "server/accounts/SignIn.h"
#include "server/ai/AIGames.h"
#include "server/engine/Gtp.h"
#include "server/games/Games.h"
#include "server/shop/Items.h"

namespace server {
namespace {

void refuseHint(const Account& player, HintRefusal reason) {
    RES_SV_FAIL_AI_STROKE refusal;
    refusal.set_error_type(reason);
    player.send(refusal);
}

} // namespace

Hints::Hints(Server& server)
    : m_engine(server.engine()), m_accounts(server.service<Accounts>()), m_items(server.service<Items>()),
      m_receipts(server.service<Receipts>()), m_rooms(server.service<Rooms>()),
      m_aiGames(server.service<AIGames>()) {
    server.on(this, &Hints::ask);
    // Erasing drops the pending question, and does nothing if there is none.
    server.on<REQ_SV_AI_HOUSE_COUNT>([this](const Account& player, const auto&) { m_thinking.erase(&player); });
    server.service<SignIn>().signedOut.subscribe([this](Account& player) { m_thinking.erase(&player); });
    server.service<Games>().started.subscribe([this](const Game& game) {
        for (const int colour : {STONE_BLACK, STONE_WHITE}) {
            m_usedOnline.erase(&game.player(colour));
            m_receipts.forget(game.player(colour), PaidAnswer::Hint);
        }
    });
    // There is no count to reset here, as games against the AI never add to m_usedOnline.
    m_aiGames.starting.subscribe([this](const Account& player) { m_receipts.forget(player, PaidAnswer::Hint); });
}

// Called when the question is put and again when the choice arrives, so that comparing the two
// results shows whether the player has moved on.
std::optional<Position> Hints::positionOf(const Account& player, int roomNum) const {
    if (roomNum == RULEBOARD_AIPLAY) {
        const AIGame* game = m_aiGames.gameOf(player);
        return game && game->isPlayersTurn() ? std::optional(game->position()) : std::nullopt;
    }
    const Room* room = m_rooms.find(roomNum);
    if (!room || !room->game || !room->game->isTurnOf(room->game->colourOf(player)))
        return {};
    return Position::of(room->game->board());
}

bool Hints::canPay(const Account& player, bool useMoney) const {
    return useMoney ? m_accounts.canPay(player, {.diamonds = kHintPriceInDiamonds})
                    : m_items.holds(player, kHintItemCode);
}

// The receipt is keyed by the position's text, which must be made the same way as in isOwed, or a
// paid position would not be recognised.
bool Hints::charge(Account& player, bool useMoney, const Position& position) {
    return m_receipts.settle(player, PaidAnswer::Hint, gtp::textOf(position), [&] {
        return useMoney ? m_accounts.take(player, {.diamonds = kHintPriceInDiamonds})
                        : m_items.use(player, kHintItemCode);
    });
}

bool Hints::isOwed(const Account& player, const Position& position) const {
    return m_receipts.isOwed(player, PaidAnswer::Hint, gtp::textOf(position));
}

void Hints::ask(Account& player, const REQ_SV_AI_STROKE& request) {
    if (const Room* room = m_rooms.find(request.room_num()); room && room->terms.forbidsHints)
        return refuseHint(player, kHintForbidden);
    const auto position = positionOf(player, request.room_num());
    if (!position)
        return refuseHint(player, kHintFailed);
    const bool isFree = isOwed(player, *position);
    if (!isFree && !canPay(player, request.use_money()))
        return refuseHint(player, kHintUnaffordable);
    if (!isFree && request.room_num() != RULEBOARD_AIPLAY && m_usedOnline[&player] >= kHintsPerGame)
        return refuseHint(player, kHintUsedUp);
    // A new question takes the place of the player's earlier one. The callback outlives this call,
    // so it keeps its own copies of the request and the position.
    m_thinking[&player] = m_engine.move(
        *position, Strength::Master,
        [=, this, &player](std::optional<Choice> choice) {
            if (positionOf(player, request.room_num()) != position)
                return; // The player has gone on without it.
            if (choice)
                answer(player, request, *position, *choice);
            else
                refuseHint(player, kHintFailed);
        },
        Urgency::Player);
}

void Hints::answer(Account& player, const REQ_SV_AI_STROKE& request, const Position& asked, const Choice& choice) {
    if (choice.kind == Choice::Kind::Resign)
        return refuseHint(player, kHintHopeless);
    const bool isRepeated = isOwed(player, asked);
    const bool isStone = choice.kind == Choice::Kind::Stone;
    // Time has passed since canPay, so the payment can still fail here. A choice that is no stone
    // is sent without a charge.
    if (isStone && !charge(player, request.use_money(), asked))
        return refuseHint(player, kHintUnaffordable);

    RES_SV_AI_STROKE hint;
    // A repeated hint was counted the first time, so one is added back. If one was used before,
    // the first answer says kHintsPerGame - 1; the repeat finds two used and says the same.
    hint.set_remain_count(kHintsPerGame - m_usedOnline[&player] + isRepeated); // this one included
    m_usedOnline[&player] += isStone && !isRepeated && request.room_num() != RULEBOARD_AIPLAY;
    auto& candidate = *hint.add_pos_list();
    candidate.set_x(choice.point.x);
    // The client counts rows from the opposite edge: on 19 lines, row 3 becomes 15.
    candidate.set_y(asked.lines - 1 - choice.point.y);
    candidate.set_pos_type(static_cast<int>(choice.kind));
    candidate.set_pro(kEvenChancePercent);
    player.send(hint);
}

} // namespace server
