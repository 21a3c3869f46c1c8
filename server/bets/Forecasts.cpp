/*
 * Asks the engine about the position when a move is played or a watcher enters, and turns the
 * answers into a win chance for each move estimated. The callback in estimate hands the score to
 * note, which smooths the lead, stores the chance and, in a live match, sends the rate and perhaps
 * a comment. A newcomer to a live match gets what was stored so far from catchUp. All this state
 * sits in one map entry per room, dropped when a game starts there or the room closes.
 */
#include "server/bets/Forecasts.h"

#include <cmath>

namespace server {
namespace {

constexpr double kEvenPercent = 50;
constexpr double kWeightOfNewEstimate = 0.25;
constexpr int kSwingPoints = 5;
constexpr int kCloseGamePoints = 2;
constexpr int kMovesBetweenSwings = 4;
constexpr int kMostQuietMoves = 15;

/// A lead counts for the more, the less of the game is left.
double blackPercentOf(double blackLead, int move) {
    constexpr double kUsualLength = 250, kOpeningDoubt = 30, kEndingDoubt = 4;
    // The doubt falls from 30 at move 0 through 17 at move 125 to 4 from move 250 on. A lead of 10
    // points is thus worth about 58 % at the start and 92 % at the end.
    const double doubt = std::lerp(kOpeningDoubt, kEndingDoubt, std::min(move / kUsualLength, 1.0));
    return std::clamp(100 / (1 + std::exp(-blackLead / doubt)), 1.0, 99.0);
}

std::string commentOn(int blackLead, int swing) {
    // Zero would count as White, but the thresholds below let only a swing of 5 or more, or a lead
    // above 2, get here.
    const auto side = [](int points) { return std::string(points > 0 ? "Black" : "White"); };
    std::string text;
    if (std::abs(swing) >= kSwingPoints)
        text = side(swing) + " has gained about " + std::to_string(std::abs(swing)) + " points. ";
    if (std::abs(blackLead) <= kCloseGamePoints)
        return text + "The game is close.";
    return text + side(blackLead) + " leads by about " + std::to_string(std::abs(blackLead)) + ".";
}

} // namespace

Forecasts::Forecasts(Server& server) : m_engine(server.engine()) {
    Games& games = server.service<Games>();
    games.started.subscribe([this](Game& game) { m_forecasts.erase(&game.room()); });
    games.moved.subscribe([this](Game& game) { estimate(game.room()); });

    Rooms& rooms = server.service<Rooms>();
    rooms.entered.subscribe([this](Room& room, Account& watcher) {
        if (room.billing.isLiveMatch)
            catchUp(room, watcher);
        estimate(room);
    });
    rooms.closing.subscribe([this](Room& room) { m_forecasts.erase(&room); });
}

double Forecasts::winPercent(const Room& room, int colour) const {
    const auto forecast = m_forecasts.find(&room);
    // An entry can exist without any chance in it, because estimate creates it before the first
    // answer arrives.
    if (forecast == m_forecasts.end() || forecast->second.blackPercents.empty())
        return kEvenPercent;
    // The map is ordered by move, so its last element belongs to the latest move estimated.
    const double blackPercent = forecast->second.blackPercents.rbegin()->second;
    return colour == STONE_BLACK ? blackPercent : 100 - blackPercent;
}

// An engine that is slower than the players skips moves.
void Forecasts::estimate(Room& room) {
    if (!room.billing.takesBets() || !room.isPlaying() || !room.isFollowed())
        return;
    // The callback can keep this reference while other rooms come and go, since a std::map does
    // not move its elements.
    Forecast& forecast = m_forecasts[&room];
    const int move = room.game->moveCount();
    // One question at a time is asked for a room, and a move that already has its chance is not
    // asked about again, as when another watcher enters between moves.
    if (forecast.question || forecast.blackPercents.contains(move))
        return;
    // The move is captured with the question, so a late answer is filed under the position it was
    // asked for, even if the game has gone on.
    forecast.question = m_engine.estimate(
        Position::of(room.game->board()),
        [this, &room, &forecast, move](auto score) {
            // Cleared even when no score came, or the room would never ask again.
            forecast.question = {};
            if (score)
                note(room, move, score->blackLeadTenths());
        },
        Urgency::Game);
}

void Forecasts::note(Room& room, int move, int blackLeadTenths) {
    Forecast& forecast = m_forecasts[&room];
    // The engine's view of a fight changes with every move, far more than the game does.
    forecast.blackLead = std::lerp(forecast.blackLead, blackLeadTenths / 10.0, kWeightOfNewEstimate);
    // The chance comes from the smoothed lead: with 4 points so far and a new estimate of 12, the
    // lead becomes 6. The first estimate is blended with 0 in the same way.
    forecast.blackPercents[move] = blackPercentOf(forecast.blackLead, move);
    if (!room.billing.isLiveMatch)
        return;
    MSG_SV_WINNING_RATE rate;
    rate.set_room_num(room.number);
    rate.set_move_num(move);
    rate.set_winning_rate(forecast.blackPercents[move]);
    room.send(rate);

    const int lead = static_cast<int>(forecast.blackLead);
    // Measured from the lead at the last comment, not at the last move, so a slow drift adds up
    // until it counts as a swing.
    const int swing = lead - forecast.commentedLead;
    const int quietMoves = move - forecast.commentedMove;
    if (forecast.commentary.empty())
        comment(room, move, "This is a replay of a professional game. Comments and win rates are the computer's.");
    else if (quietMoves >= (std::abs(swing) >= kSwingPoints ? kMovesBetweenSwings : kMostQuietMoves))
        comment(room, move, commentOn(lead, swing));
    else
        return;
    // Reached only when a line was sent; the return above leaves both marks as they were.
    forecast.commentedMove = move;
    forecast.commentedLead = lead;
}

void Forecasts::comment(Room& room, int move, const std::string& text) {
    LIVEMATCH_GUIDEINFO line{};
    line.moveNum = static_cast<uint16_t>(move);
    line.text.set(Utf8View(text));
    m_forecasts[&room].commentary.push_back(line);
    room.send(
        Frame(MsgId::RES_LIVEMATCH_NC_ONEREFERENCEGUIDE, recordBytes(int32_t{room.number}) + recordBytes(line)));
}

void Forecasts::catchUp(const Room& room, const Account& watcher) {
    // Creates an empty entry if the room has none, so the first watcher is sent empty lists.
    const Forecast& forecast = m_forecasts[&room];
    // Between the room and the commentary stands the count of a list that is always empty here.
    const std::vector<int32_t> head{room.number, 0, static_cast<int32_t>(forecast.commentary.size())};
    watcher.send(Frame(MsgId::RES_LIVEMATCH_NC_ALLREFERENCE, recordBytes(head) + recordBytes(forecast.commentary)));

    MSG_SV_ALL_WINNING_RATE rates;
    rates.set_room_num(room.number);
    for (const auto& [move, percent] : forecast.blackPercents) {
        auto* rate = rates.add_rate_list();
        rate->set_move_num(move);
        rate->set_rate(percent);
    }
    watcher.send(rates);
}

} // namespace server
