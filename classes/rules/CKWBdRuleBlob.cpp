// The game as the board-data blob and as turn data; see BDData.h.

#include "mirel2d/base/Clock.h"
#include "platform_common/RecordReader.h"
#include "rules/CKWBdRule.h"
#include "rules/KiboDatetime.h"
#include "rules/Rank.h"

#include <algorithm>
#include <cmath>

namespace {

// The blob stores a side as the colour less one, and the reading code adds the one back.
std::uint8_t sideOf(int colour) {
    return static_cast<std::uint8_t>(colour - 1);
}

BDMove entryOf(const gpnt& move) {
    // The count has a single byte, so 300 captures would be stored as 255. writeMoves writes as
    // many points as this byte says, which keeps the two sections in agreement.
    const auto captured = static_cast<std::uint8_t>(std::min(move.capturedCount, UINT8_MAX));
    return {sideOf(move.colour), BDPoint::at(move.x, move.y), captured};
}

/// Gathers whole entries up to a size. Once one does not fit, it takes no more.
class EntryWriter {
public:
    explicit EntryWriter(std::size_t maxSize) : m_maxSize(maxSize) {}

    template <PackedRecord Entry>
    bool write(const Entry& entry) {
        if (m_bytes.size() + sizeof entry > m_maxSize) {
            // Lowering the limit to the present size closes the writer for good. Otherwise a
            // smaller entry could slip in after a gap: with one byte left, a move would be refused
            // but a one-byte strength behind it accepted, and the reader would take it for
            // something else.
            m_maxSize = m_bytes.size();
            return false;
        }
        m_bytes += recordBytes(entry);
        return true;
    }

    const std::string& bytes() const { return m_bytes; }

private:
    std::size_t m_maxSize;
    std::string m_bytes;
};

/// Writes the moves, then the points that they captured; returns how many moves.
int writeMoves(EntryWriter& out, std::span<const gpnt> moves, std::span<const bpoint> captured) {
    int written = 0;
    // A refused write adds 0, so the header's move count covers only the moves that are really in
    // the body.
    for (const gpnt& move : moves)
        written += out.write(entryOf(move));
    for (const gpnt& move : moves) {
        // The captured points lie in one list, move by move, and must number at least as many as
        // the moves claim. The writing follows the capped count and the stepping the full one: for
        // 300 captures, 255 points go out and 300 are passed over.
        for (const bpoint& stone : captured.first(entryOf(move).captured))
            out.write(BDPoint::at(stone.x, stone.y));
        captured = captured.subspan(move.capturedCount);
    }
    return written;
}

/// Takes a section off the front of the body. When the data ends inside it, nothing is left for the later ones.
template <PackedRecord Entry>
std::vector<Entry> takeSection(std::string_view& body, std::int64_t count) {
    std::vector<Entry> entries = readRecords<Entry>(body, count);
    // If ten entries are announced but only seven are there, the seven are returned and the body
    // is emptied, so that a torn rest is not read as the next section.
    body.remove_prefix(std::ssize(entries) < count ? body.size() : entries.size() * sizeof(Entry));
    return entries;
}

bool isPlayable(const BDHeader& header) {
    // An infinite or NaN komi is refused because it has no value in half points.
    return header.lines >= kMinBoardLines && header.lines <= kMaxBoardLines && std::isfinite(header.komi());
}

tagSGFINIT_INFO gameOf(const BDHeader& header) {
    return {.black = {header.blackId.utf8(), header.blackNick.utf8(), header.blackRank},
            .white = {header.whiteId.utf8(), header.whiteNick.utf8(), header.whiteRank},
            .kind = header.kind,
            .lines = header.lines,
            .handicap = header.handicap,
            .komi = header.komi()};
}

RecordResult resultOf(const BDHeader& header) {
    if (header.state == BDState::Playing || header.state == BDState::Counting)
        return {};
    // Besides a draw, each state that is neither unfinished nor a win ends up as RESULT_ENDING_I,
    // unknown codes included.
    if (header.state != BDState::WhiteWon && header.state != BDState::BlackWon)
        return {.reason = header.state == BDState::Draw ? RESULT_DRAW : RESULT_ENDING_I};

    const unsigned winner = header.state == BDState::BlackWon ? STONE_BLACK : STONE_WHITE;
    if (header.win == BDWin::Time)
        return {winner, RESULT_TIME};
    if (header.win == BDWin::EndingN)
        return {winner, RESULT_ENDING_N};
    // A win by score needs the dead-stone flag. Without it the win is read as a resignation,
    // whatever the win code says.
    if (header.win == BDWin::Resignation || !header.hasDeadStones)
        return {winner, RESULT_RESIGNATION};
    // The score is taken from the winner's side. A negative one becomes 0, since the cast to
    // unsigned would turn -1 into a huge number.
    const int score = winner == STONE_BLACK ? header.blackScore : header.whiteScore;
    return {winner, RESULT_SCORE, static_cast<unsigned>(std::max(score, 0))};
}

std::int8_t rankByteOf(const char* rank) {
    // Clamped before it is narrowed, so 200 becomes 127 instead of wrapping to -56.
    return static_cast<std::int8_t>(std::clamp(StrtoIRank(rank), INT8_MIN, INT8_MAX));
}

} // namespace

std::string CKWBdRule::GetBDData() const {
    BDHeader header = m_bdHeader; // what the record does not say stays as it was read
    describeGame(header);
    describeResult(header);

    // The header's size comes off the limit, so that the finished blob still passes the size check
    // in SetBDData. The body is built first because the header's counts depend on what fitted.
    EntryWriter body(kMaxBDDataSize - sizeof header);
    header.moveCount = writeMoves(body, m_history, GetCapturedStones());
    // Taken at this point, the size covers the moves and captured points but not the sections
    // added below.
    header.bodySize = static_cast<std::int32_t>(body.bytes().size());

    // The header may still carry the counts of the last blob, and the sums below would go on from
    // them.
    header.deadCount = header.mapCount = 0;
    if (header.hasDeadStones == 1)
        for (const bpoint& stone : m_deadStones)
            header.deadCount += body.write(BDDeadStone{1, sideOf(stone.value), BDPoint::at(stone.x, stone.y)});
    for (const bpoint& point : m_safetyList)
        header.mapCount += body.write(static_cast<std::int8_t>(point.value));
    return recordBytes(header) + body.bytes();
}

void CKWBdRule::describeGame(BDHeader& header) const {
    header.magic = BDHeader::kMagic;
    header.headerSize = sizeof header;

    // Without a date the blob would be taken for a bare header.
    const Utf8View recordedDate = m_sgf.FindText(SGF_DATE);
    // A known start time wins, then the date in the record, and the clock serves when there is
    // neither.
    if (m_startTime == 0 && !recordedDate.empty())
        header.date.set(recordedDate);
    else
        header.date.set(
            Utf8View(FormatKiboDatetime(m_startTime != 0 ? m_startTime : mirel2d::Clock::wallSeconds())));

    if (const char* player = m_sgf.FindPlayer(STONE_BLACK)) {
        header.blackId.set(Utf8View(GetIDName(player).id));
        header.blackNick.set(Utf8View(GetIDName(player).nick));
    }
    if (const char* player = m_sgf.FindPlayer(STONE_WHITE)) {
        header.whiteId.set(Utf8View(GetIDName(player).id));
        header.whiteNick.set(Utf8View(GetIDName(player).nick));
    }
    if (const char* rank = m_sgf.FindRank(STONE_BLACK))
        header.blackRank = rankByteOf(rank);
    if (const char* rank = m_sgf.FindRank(STONE_WHITE))
        header.whiteRank = rankByteOf(rank);

    header.kind = GetDaegukKind(m_sgf);
    header.lines = static_cast<std::int8_t>(GetBoardSize());
    header.setKomi(GetDum());
    header.handicap = static_cast<std::uint8_t>(m_board.GetHandy());
}

void CKWBdRule::describeResult(BDHeader& header) const {
    RecordResult result;
    GetResult(result.winner, result.reason, result.score);
    const bool blackWon = result.winner == STONE_BLACK;

    // Stands for the reasons that have a winner; undecided games, draws and other endings replace
    // it below.
    header.state = blackWon ? BDState::BlackWon : BDState::WhiteWon;
    switch (result.reason) {
    case RESULT_UNDECIDED:
        header.state = m_pointDeadStoneMode ? BDState::Counting : BDState::Playing;
        // Once marking has begun the dead stones must travel too, and GetBDData writes them only
        // when this flag is 1.
        if (m_pointDeadStoneMode)
            header.hasDeadStones = 1;
        break;
    case RESULT_DRAW:
        header.state = BDState::Draw;
        break;
    case RESULT_ENDING_I:
        header.state = BDState::OtherEnding;
        break;
    case RESULT_SCORE:
        header.win = BDWin::Score;
        // Without this flag, resultOf would read the win back as a resignation.
        header.hasDeadStones = 1;
        header.blackScore = blackWon ? result.score : 0;
        header.whiteScore = blackWon ? 0 : result.score;
        break;
    case RESULT_RESIGNATION:
        header.win = BDWin::Resignation;
        break;
    case RESULT_TIME:
        header.win = BDWin::Time;
        break;
    case RESULT_ENDING_N:
        header.win = BDWin::EndingN;
        break;
    case RESULT_FORFEIT: // the blob has no code for it
        break;
    }
}

bool CKWBdRule::SetBDData(std::string_view blob) {
    const std::optional<BDHeader> header = readRecord<BDHeader>(blob);
    // All checks come before the first change to a member, which is how a refused blob leaves the
    // game alone. Lines and komi matter only with a date, because a blob without one starts no
    // game.
    if (!header || blob.size() > kMaxBDDataSize || header->magic != BDHeader::kMagic ||
        (!header->date.empty() && !isPlayable(*header)))
        return false;
    // A bare header is kept for the next GetBDData, while the position and the record stay.
    if (header->date.empty()) {
        m_bdHeader = *header;
        return true;
    }
    StartGame(gameOf(*header));
    m_bdHeader = *header;
    const std::int64_t date = ParseKiboDatetime(header->date.utf16());
    // StartGame has set the start time to now, so a date that cannot be parsed must put it back to
    // unknown.
    m_startTime = date == kNoKiboDatetime ? 0 : date;
    blob.remove_prefix(sizeof(BDHeader));
    // The order matters. Each reader continues where the one before stopped, the stones must be on
    // the board before they are counted, and SetResult comes last because it can end the marking
    // mode that readBlobCounting sets.
    readBlobMoves(blob);
    readBlobCounting(blob);
    const RecordResult result = resultOf(*header);
    SetResult(result.winner, result.reason, result.score);
    return true;
}

void CKWBdRule::readBlobMoves(std::string_view& body) {
    std::int64_t captured = 0;
    for (const BDMove& move : takeSection<BDMove>(body, m_bdHeader.moveCount)) {
        // A pass entry does not name a player, so it is played for whoever is to move.
        if (move.side == sideOf(STONE_PASS))
            Pass(STONE_TO_MOVE, kNoTime, true);
        else
            Put(move.point.x(), move.point.y(), move.side + 1, kNoTime, true);
        // Added even for a move that the rules refuse, as its points are in the body all the same.
        // Moves that took 2 and 3 stones leave five points to step over.
        captured += move.captured;
    }
    takeSection<BDPoint>(body, captured); // the rules have found these themselves
}

void CKWBdRule::readBlobCounting(std::string_view body) {
    m_deadStones.clear();
    if (m_bdHeader.hasDeadStones == 1)
        for (const BDDeadStone& stone : takeSection<BDDeadStone>(body, m_bdHeader.deadCount))
            if (m_board.Contains(stone.point.x(), stone.point.y()))
                m_deadStones.xinsert({stone.point.x(), stone.point.y(), stone.side + 1});

    m_safetyList.clear();
    ByteGrid strengths{};
    const int lines = GetBoardSize();
    // The map cannot outgrow the board: on 9 lines, at most 81 strengths are read.
    const int points = std::min(int{m_bdHeader.mapCount}, lines * lines);
    for (const std::int8_t strength : takeSection<std::int8_t>(body, points)) {
        // The list's size is the index of this strength, and the points run x by x. On 19 lines,
        // index 40 is the point (2, 2).
        const bpoint point{m_safetyList.size() / lines, m_safetyList.size() % lines, strength};
        strengths[point.x][point.y] = strength;
        m_safetyList.push_back(point);
    }

    m_pointDeadStoneMode = m_bdHeader.state == BDState::Counting;
    // Only a game in the counting state is counted at once; for the others the lists are just
    // kept.
    if (m_pointDeadStoneMode)
        SetSafety(strengths);
}

std::string CKWBdRule::GetTurnData() const {
    EntryWriter out(kMaxTurnDataSize);
    out.write(static_cast<std::uint8_t>(m_board.GetHandy()));
    // Here a pass is known by its point, which leaves the side free to name the player who passed.
    // In the blob the side itself marks the pass. Moves beyond the size limit are left off the
    // end.
    for (const gpnt& move : m_history)
        out.write(move.isPass() ? BDMove{sideOf(move.turn), kTurnDataPass, 0} : entryOf(move));
    return out.bytes();
}

// A stone of colour 2 at x 3 and y 15 adds the bytes 2, 4 and 16.
void CKWBdRule::GetCalcDataString(std::string& out) const {
    for (int x = 0; x < GetBoardSize(); ++x)
        for (int y = 0; y < GetBoardSize(); ++y)
            if (const int stone = m_board.GetStone(x, y); isPlayer(stone))
                out += {static_cast<char>(stone), static_cast<char>(x + 1), static_cast<char>(y + 1)};
}
