#include "server/bets/LiveMatch.h"

#include "platform_common/GameTerms.h"
#include "rules/CKWBdRule.h"
#include "rules/Rank.h"
#include "server/records/ProGame.h"
#include "server/records/ProRecords.h"
#include "server/shop/Benefits.h"

namespace server {
namespace {

constexpr int kMostRecordsTried = 50;
/// Long enough for all sections of the betting.
constexpr int kLeastReplayedMoves = 155;
/// Played at once, so that the first watcher does not find an empty board.
constexpr int kOpeningMoves = 6;
constexpr double kSecondsBetweenMatches = 30;
/// The records are those of Japanese titles.
constexpr int kJapan = 2;

/// An even game with a winner, in which the sides take turns and nobody passes: all that a live match can show.
bool suitsReplay(const CKWBdRule& record, const RecordResult& result) {
    const std::vector<gpnt>& moves = record.GetHistory();
    for (size_t i = 0; i < moves.size(); ++i) {
        if (moves[i].colour != (i % 2 == 0 ? STONE_BLACK : STONE_WHITE))
            return false;
    }
    const int komiTenths = static_cast<int>(record.GetDum() * 10);
    const auto komis = ZurivHandyInfo::GetHandyInfoVec();
    return record.GetBoardSize() == kMaxBoardLines && record.GetBoard().GetHandy() == 0 &&
           std::ssize(moves) >= kLeastReplayedMoves && std::ssize(moves) == record.GetTotalMove() &&
           std::ranges::count(komis, komiTenths, &HandyInfo::style) > 0 && isPlayer(result.winner) &&
           (result.reason == RESULT_RESIGNATION || (result.reason == RESULT_SCORE && result.score > 0));
}

Account professional(const PROGIBOLIST::Player& player) {
    Account account;
    account.kind = Account::Kind::House;
    account.id = account.nickname = player.name.utf8();
    account.rank = StrtoIRank(player.rank.utf8());
    account.nation = kJapan;
    return account;
}

/// A replay has no clocks. These settings, no main time and three periods of 30 seconds, are the ones that a client
/// shows beside the players of every live match.
Frame clockSettings(const Room& room) {
    MSG_SV_LIVEMATCH_DEFAULT_INFO settings;
    settings.set_room_num(room.number);
    settings.set_option_info(recordBytes(std::array<uint8_t, 28>{0, 1, 1}));
    return completeFrame(settings);
}

} // namespace

LiveMatch::LiveMatch(Server& server)
    : m_server(server), m_records(server.service<ProRecords>()), m_rooms(server.service<Rooms>()),
      m_games(server.service<Games>()) {
    m_games.ended.subscribe([this](Game& game) {
        if (&game.room() != m_room)
            return;
        // The next match has a room of its own, which the lobby announces.
        std::exchange(m_room, nullptr)->isPermanent = false;
        m_records.withhold(std::nullopt);
        m_next = m_server.timers().after(kSecondsBetweenMatches, [this] { openNext(); });
    });
    m_rooms.entered.subscribe([](Room& room, Account& watcher) {
        if (room.billing.isLiveMatch)
            watcher.send(clockSettings(room));
    });
    openNext();
}

void LiveMatch::openNext() {
    const int count = static_cast<int>(m_records.files().size());
    if (count > 0) // for when none can be read now
        m_next = m_server.timers().after(kSecondsBetweenMatches, [this] { openNext(); });
    for (int tried = 0; tried < kMostRecordsTried && count > 0; ++tried) {
        const int number = m_server.random(0, count - 1);
        if (open(m_records.files()[number]))
            return m_records.withhold(number);
    }
}

bool LiveMatch::open(const std::filesystem::path& file) {
    const std::optional<PROGIBOLIST> about = describeProGame(file);
    CKWBdRule record;
    if (!about || about->black.rank.empty() || about->white.rank.empty() || !record.SetSgf(readProGame(file)))
        return false;
    record.Play(CKWBdRule::kToEnd);
    m_result = {};
    record.GetResult(m_result.winner, m_result.reason, m_result.score);
    if (!suitsReplay(record, m_result))
        return false;
    m_moves = Position::of(record).moves;

    Account& black = m_professionals.emplace_back(professional(about->black));
    m_room = &m_rooms.open(black, m_professionals.emplace_back(professional(about->white)));
    m_room->isPermanent = true;
    m_room->terms.komiIndex = ZurivHandyInfo::GetCompensationIndexByStyle(static_cast<int>(record.GetDum() * 10));
    m_room->billing = {.matchKind = kReplayMatch,
                       .isLiveMatch = true,
                       .title = "Replay: " + about->date.utf8().substr(0, 4) + " " + about->contest.utf8()};
    m_games.start(*m_room, black).holdClocks(true);
    for (int move = 0; move < kOpeningMoves; ++move)
        advance();
    m_next = m_server.timers().every(kMoveSeconds, [this] {
        if (m_room->isFollowed())
            advance();
    });
    return true;
}

void LiveMatch::advance() {
    if (!m_room)
        return;
    Game& game = *m_room->game;
    const size_t played = game.moveCount();
    if (played >= m_moves.size() || !game.play(m_moves[played].colour, m_moves[played].point))
        game.finish(m_result);
}

} // namespace server
