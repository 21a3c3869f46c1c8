// Game information: the players, the terms of the game and its result.

#include "rules/CKWBdRule.h"

#include "LeadingNumber.h"
#include "TextFormat.h"
#include "mirel2d/base/Clock.h"
#include "rules/KiboDatetime.h"
#include "rules/Rank.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <cstdio>

namespace {

// Stands between id and nick in a recorded player name. recordTerms writes it and GetIDName splits
// at it, so both must use the same text.
constexpr std::string_view kNickSeparator = "#N:";
// These names are written as the record's title, and GetDaegukKind compares the title with them.
// If one is changed, records that hold the old text are read as regular games.
constexpr std::string_view kFriendlyName = "친선대국";
constexpr std::string_view kBettingName = "베팅대국";
constexpr std::string_view kRegularName = "정규대국";
constexpr int kMinHandicap = 2;
constexpr std::size_t kMaxTimeTextBytes = 19;

std::string_view nameOfKind(int kind) {
    // A kind that is neither friendly nor betting gets the regular name.
    return kind == DAEGUK_FRIENDLY ? kFriendlyName : kind == DAEGUK_BETTING ? kBettingName : kRegularName;
}

/// The header's names may be cut shorter than the record's need be.
void setNames(tagSGFINIT_INFO& info, Utf8View blackId, Utf8View whiteId, Utf8View blackNick, Utf8View whiteNick) {
    info.blackId.set(blackId);
    info.whiteId.set(whiteId);
    info.blackNick.set(blackNick);
    info.whiteNick.set(whiteNick);
}

void setTimes(tagSGFINIT_INFO& info, int mainTime, int overtimeFirst, int overtimeSecond) {
    info.mainTime = mainTime;
    // The field is one byte wide, so the value has to lie between 0 and 255.
    info.overtimeFirst = static_cast<std::uint8_t>(overtimeFirst);
    info.overtimeSecond = overtimeSecond;
}

/// Leaves the field alone when there is no text.
template <std::size_t Units>
void fill(char16_t (&field)[Units], Utf8View text, int capacity = Units) {
    if (text.isGiven())
        Z4StringConvert::Utf8ToUtf16(field, capacity, text);
}

} // namespace

void CKWBdRule::StartGame(Utf8View blackId, Utf8View whiteId, Utf8View blackNick, Utf8View whiteNick, int kind,
                          int lines, int handicap, float komi, int extra1, int extra2, int blackRank, int whiteRank,
                          int mainTime, int overtimeFirst, int overtimeSecond) {
    // Both ids are required. The test comes before the first change, so a call without one leaves
    // the running game as it was.
    if (!blackId.isGiven() || !whiteId.isGiven())
        return;
    notePlayers(blackId, whiteId, blackNick, whiteNick, blackRank, whiteRank);
    noteTerms(kind, handicap, komi, extra1, extra2);
    // Must follow noteTerms, which sets the start time that is formatted here.
    m_bdHeader.date.set(Utf8View(FormatKiboDatetime(m_startTime)));
    m_bdHeader.lines = static_cast<std::int8_t>(lines);

    // The header supplies the title, the ranks and a checked handicap. The names are then set
    // again from the arguments, in full length.
    tagSGFINIT_INFO info = infoFromHeader();
    setNames(info, blackId, whiteId, blackNick, whiteNick);
    setTimes(info, mainTime, overtimeFirst, overtimeSecond);
    Init(info.lines, info.komi, info.handicap);
    SgfInit(&info);
}

void CKWBdRule::ModifyGameInfo(Utf8View blackId, Utf8View whiteId, Utf8View blackNick, Utf8View whiteNick, int kind,
                               int handicap, float komi, int extra1, int extra2, int blackRank, int whiteRank,
                               int mainTime, int overtimeFirst, int overtimeSecond) {
    if (!blackId.isGiven() || !whiteId.isGiven())
        return;
    notePlayers(blackId, whiteId, blackNick, whiteNick, blackRank, whiteRank);
    noteTerms(kind, handicap, komi, extra1, extra2);
    // The komi is set directly, because a call to Init would start the position afresh and lose
    // the moves played.
    m_komi = toHalfPoints(komi);

    tagSGFINIT_INFO info = infoFromHeader();
    setNames(info, blackId, whiteId, blackNick, whiteNick);
    setTimes(info, mainTime, overtimeFirst, overtimeSecond);
    // Replaces the checked value from infoFromHeader, so the record gets the number as given.
    info.handicap = handicap;
    info.date = m_startTime;
    // Only these two helpers run, not SgfInit, which would clear the record along with its moves.
    recordTerms(info);
    recordRanks(info);
}

// The values stored here serve twice: infoFromHeader reads them back to fill the record, and
// GetBDData uses the same header as its starting point.
void CKWBdRule::notePlayers(Utf8View blackId, Utf8View whiteId, Utf8View blackNick, Utf8View whiteNick,
                            int blackRank, int whiteRank) {
    m_bdHeader.blackId.set(blackId);
    m_bdHeader.whiteId.set(whiteId);
    m_bdHeader.blackNick.set(blackNick);
    m_bdHeader.whiteNick.set(whiteNick);
    m_bdHeader.blackRank = static_cast<std::int8_t>(blackRank);
    m_bdHeader.whiteRank = static_cast<std::int8_t>(whiteRank);
}

void CKWBdRule::noteTerms(int kind, int handicap, float komi, int extra1, int extra2) {
    m_bdHeader.kind = static_cast<std::uint8_t>(kind);
    m_bdHeader.handicap = static_cast<std::uint8_t>(handicap);
    m_bdHeader.setKomi(komi);
    m_bdHeader.extra1 = extra1;
    m_bdHeader.extra2 = extra2;
    // Both callers rely on this time straight afterwards, StartGame for the header's date and
    // ModifyGameInfo for the record's.
    m_startTime = mirel2d::Clock::wallSeconds();
}

tagSGFINIT_INFO CKWBdRule::infoFromHeader() const {
    const BDHeader& header = m_bdHeader;
    tagSGFINIT_INFO info;
    info.gameName.set(nameOfKind(header.kind));
    setNames(info, header.blackId.utf8(), header.whiteId.utf8(), header.blackNick.utf8(), header.whiteNick.utf8());
    info.blackRank = header.blackRank;
    info.whiteRank = header.whiteRank;
    info.lines = header.lines;
    // A handicap of 1, or one above kMaxHandicap, counts as none.
    info.handicap = header.handicap >= kMinHandicap && header.handicap <= kMaxHandicap ? header.handicap : 0;
    info.komi = header.komi();
    return info;
}

void CKWBdRule::SgfInit(const tagSGFINIT_INFO* info) {
    if (!info)
        return;
    // Cleared before anything is added, and the node number goes back to 0 with it, since the old
    // number would point into a record that is gone.
    m_sgf.Clear();
    m_curNode = 0;
    ClearMark();

    m_sgf.setSize(info->lines);
    recordTerms(*info);
    // The limit serves only the search for handicap points; the size recorded above is the one
    // that was given.
    const int lines = std::min(info->lines, kMaxBoardLines);
    for (const auto [x, y] : Board::HandyPoints(lines, info->handicap))
        m_sgf.addStone(STONE_BLACK, {x, y});
    // Where the handicap pattern leaves out the centre, the record states that this point is
    // empty.
    if (Board::HandySkipsCentre(lines, info->handicap))
        m_sgf.addStone(STONE_EMPTY, {Board::kCentre.x, Board::kCentre.y});
    recordRanks(*info);
}

void CKWBdRule::recordTerms(const tagSGFINIT_INFO& info) {
    m_sgf.setTitle(info.gameName.utf8());
    // The id abc and the nick def give "abc#N:def". The separator is written even when the nick is
    // empty, so GetIDName still finds the end of the id.
    m_sgf.setPlayerName(STONE_BLACK, info.blackId.utf8().append(kNickSeparator) + info.blackNick.utf8());
    m_sgf.setPlayerName(STONE_WHITE, info.whiteId.utf8().append(kNickSeparator) + info.whiteNick.utf8());
    // Written from the start, so that SetResult later finds this element and only replaces its
    // text.
    m_sgf.setResult(GetStrFromResult({}));
    m_sgf.setTimeFormat(std::to_string(info.mainTime));
    // The values 30 and 3 give "30:3", the form that GetTimeInfo takes apart again.
    m_sgf.setOverTime(formatText("%d:%d", info.overtimeFirst, info.overtimeSecond));
    // A date of 0 is unknown and is not written.
    if (info.date > 0)
        m_sgf.setDate(FormatKiboDate(info.date));
    m_sgf.setKomi(info.komi);
    m_sgf.setHandicap(info.handicap);
}

void CKWBdRule::recordRanks(const tagSGFINIT_INFO& info) {
    char text[8];
    // A rank that has no text is skipped, and whatever rank the record holds for that player
    // stays.
    if (ItoStrRank(info.blackRank, text, sizeof text))
        m_sgf.setPlayerRank(STONE_BLACK, text);
    if (ItoStrRank(info.whiteRank, text, sizeof text))
        m_sgf.setPlayerRank(STONE_WHITE, text);
}

void CKWBdRule::GetGameInfo(tagGAME_INFO& out) const {
    out.komi = GetDum();
    out.handicap = m_board.GetHandy();
    // Without a recorded result, the three fields keep what the caller put there.
    if (m_sgf.FindResult())
        GetResult(out.resultWinner, out.resultReason, out.resultScore);

    constexpr int blackNameCapacity = 19; // one unit less than white's
    const PlayerName black = GetIDName(m_sgf.FindPlayer(STONE_BLACK));
    fill(out.blackId, black.id, blackNameCapacity);
    fill(out.blackNick, black.nick, blackNameCapacity);
    const PlayerName white = GetIDName(m_sgf.FindPlayer(STONE_WHITE));
    fill(out.whiteId, white.id);
    fill(out.whiteNick, white.nick);

    if (const char* rank = m_sgf.FindRank(STONE_BLACK)) {
        out.blackRank = StrtoIRank(rank);
        fill(out.blackRankText, rank);
    }
    if (const char* rank = m_sgf.FindRank(STONE_WHITE)) {
        out.whiteRank = StrtoIRank(rank);
        fill(out.whiteRankText, rank);
    }
    fill(out.date, m_sgf.FindText(SGF_DATE));
    fill(out.gameName, m_sgf.FindText(SGF_TITLE));
    // Cleared here because GetTimeInfo leaves its argument alone when either time is missing.
    out.time = {};
    GetTimeInfo(out.time);
}

// Returns how many overtime numbers were read, from 0 to 2; the main time is not counted. With 0,
// the main time may still have been filled in.
int CKWBdRule::GetTimeInfo(tagTIME_INFO& out) const {
    const Utf8View mainTime = m_sgf.FindTimeLimit();
    const Utf8View overtime = m_sgf.FindOverTime();
    if (!mainTime.isGiven() || !overtime.isGiven())
        return 0;
    out = {.mainTime = leadingInt(mainTime.substr(0, kMaxTimeTextBytes))};
    // Copied into a string because sscanf needs a terminating zero, which a view does not promise.
    const std::string numbers(overtime.substr(0, kMaxTimeTextBytes));
    // Nine digits at most keep each number within an int. "30:3" gives 2 and "30" gives 1. When
    // there is nothing to read, sscanf returns the negative EOF, which is raised to 0.
    return std::max(std::sscanf(numbers.c_str(), "%9d:%9d", &out.overtimeFirst, &out.overtimeSecond), 0);
}

void CKWBdRule::SetResult(unsigned winner, unsigned reason, unsigned score) {
    if (reason == RESULT_UNDECIDED)
        return;
    m_pointDeadStoneMode = false;
    const std::string text = GetStrFromResult({winner, reason, score});
    if (tagSGF_ELEM* result = m_sgf.FindType(SGF_RESULT))
        result->text = text;
    else
        m_sgf.setResult(text);
}

void CKWBdRule::GetResult(unsigned& winner, unsigned& reason, unsigned& score) const {
    GetResultFromStr(m_sgf.FindResult(), winner, reason, score);
}

DaegukKind CKWBdRule::GetDaegukKind() const {
    // The record has no number for the kind, so the title decides. Any title other than the
    // friendly and betting names means a regular game.
    const std::string_view name = Utf8View(m_sgf.FindText(SGF_TITLE));
    return name == kFriendlyName ? DAEGUK_FRIENDLY : name == kBettingName ? DAEGUK_BETTING : DAEGUK_REGULAR;
}

CKWBdRule::PlayerName CKWBdRule::GetIDName(Utf8View text) {
    const std::size_t separator = text.find(kNickSeparator);
    // Text without the separator, or with nothing in front of it, serves whole as both id and
    // nick. So "abc" gives abc twice, while "abc#N:def" is split into abc and def below.
    if (separator == 0 || separator == text.npos)
        return {text, text};
    return {text.substr(0, separator), text.substr(separator + kNickSeparator.size())};
}

// Stones come out ordered by x and then by y, and empty points add nothing. What the string
// already holds stays in front.
void CKWBdRule::GetCalcDataString(std::string& out) const {
    for (int x = 0; x < GetBoardSize(); ++x)
        for (int y = 0; y < GetBoardSize(); ++y)
            if (const int stone = m_board.GetStone(x, y); isPlayer(stone))
                out += {static_cast<char>(stone), static_cast<char>(x + 1), static_cast<char>(y + 1)};
}
