/*
 * Writes the terms of a game into the first node of a record and reads them back. StartRecord and
 * ChangeGameInfo share the same two writers, so a new game and a changed one are noted alike. The
 * readers undo the writers' formats: one separator joins and splits id and nickname, overtime is
 * two numbers with a colon, and the kind of game is told from the title.
 */
#include "rules/GameInfo.h"

#include "LeadingNumber.h"
#include "TextFormat.h"
#include "rules/Board.h"
#include "rules/CSgf.h"
#include "rules/KiboDatetime.h"
#include "rules/Rank.h"
#include "rules/RecordResult.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr std::string_view kNickSeparator = "#N:";
constexpr std::string_view kFriendlyName = "친선대국";
constexpr std::string_view kBettingName = "베팅대국";
constexpr std::string_view kRegularName = "정규대국";
// Room for exactly two numbers of nine digits and the colon between them: 9 + 1 + 9 = 19.
constexpr std::size_t kMaxTimeTextBytes = 19;

std::string_view nameOfKind(int kind) {
    return kind == DAEGUK_FRIENDLY ? kFriendlyName : kind == DAEGUK_BETTING ? kBettingName : kRegularName;
}

// The result is written from an empty value on each call, ChangeGameInfo's included, so a real
// result has to be set afterwards.
void recordTerms(CSgf& record, const tagSGFINIT_INFO& info) {
    record.setTitle(nameOfKind(info.kind));
    record.setPlayerName(STONE_BLACK, info.black.id + std::string(kNickSeparator) + info.black.nick);
    record.setPlayerName(STONE_WHITE, info.white.id + std::string(kNickSeparator) + info.white.nick);
    record.setResult(GetStrFromResult({}));
    record.setTimeFormat(std::to_string(info.time.mainTime));
    // Three periods of 30 seconds become "3:30", the form that GetTimeInfo scans.
    record.setOverTime(formatText("%d:%d", info.time.overtimeFirst, info.time.overtimeSecond));
    if (info.date > 0)
        record.setDate(FormatKiboDate(info.date));
    record.setKomi(info.komi);
    record.setHandicap(info.handicap);
}

void recordRanks(CSgf& record, const tagSGFINIT_INFO& info) {
    char text[8];
    if (ItoStrRank(info.black.rank, text, sizeof text))
        record.setPlayerRank(STONE_BLACK, text);
    if (ItoStrRank(info.white.rank, text, sizeof text))
        record.setPlayerRank(STONE_WHITE, text);
}

/// Leaves the field alone when there is no text.
template <std::size_t Units>
void fill(char16_t (&field)[Units], Utf8View text) {
    if (text.isGiven())
        Z4StringConvert::Utf8ToUtf16(field, Units, text);
}

} // namespace

void StartRecord(CSgf& record, const tagSGFINIT_INFO& info) {
    record.Clear();
    record.setSize(info.lines);
    recordTerms(record, info);
    const int lines = std::min(info.lines, kMaxBoardLines);
    for (const auto [x, y] : Board::HandyPoints(lines, info.handicap))
        record.addStone(STONE_BLACK, {x, y});
    // Comes after the stones, since it takes off a centre stone that the loop has just set.
    if (Board::HandySkipsCentre(lines, info.handicap))
        record.addStone(STONE_EMPTY, {Board::kCentre.x, Board::kCentre.y});
    recordRanks(record, info);
}

void ChangeGameInfo(CSgf& record, const tagSGFINIT_INFO& info) {
    recordTerms(record, info);
    recordRanks(record, info);
}

eStone GetColourOf(const CSgf& record, Utf8View nickname) {
    eStone colour = STONE_EMPTY;
    // The players are named in the first node.
    const tagSGF_ELEM* element = record.GetRoot()->activeChild;
    // Stops at the next node, so the cost does not grow with the moves. If both players match, the
    // greater colour value wins.
    for (; element && !element->isNode(); element = element->activeChild)
        if (element->type == SGF_PLAYER && GetIDName(element->text).nick == nickname)
            colour = std::max(colour, static_cast<eStone>(element->value));
    return colour;
}

void ReadGameInfo(const CSgf& record, tagGAME_INFO& out) {
    if (const char* result = record.FindResult())
        GetResultFromStr(result, out.resultWinner, out.resultReason, out.resultScore);

    const PlayerName black = GetIDName(record.FindPlayer(STONE_BLACK));
    fill(out.blackId, black.id);
    fill(out.blackNick, black.nick);
    const PlayerName white = GetIDName(record.FindPlayer(STONE_WHITE));
    fill(out.whiteId, white.id);
    fill(out.whiteNick, white.nick);

    if (const char* rank = record.FindRank(STONE_BLACK)) {
        out.blackRank = StrtoIRank(rank);
        fill(out.blackRankText, rank);
    }
    if (const char* rank = record.FindRank(STONE_WHITE)) {
        out.whiteRank = StrtoIRank(rank);
        fill(out.whiteRankText, rank);
    }
    fill(out.date, record.FindText(SGF_DATE));
    fill(out.gameName, record.FindText(SGF_TITLE));
    // Cleared first because GetTimeInfo writes nothing when either time is missing; unlike the
    // other fields, old times do not stay.
    out.time = {};
    GetTimeInfo(record, out.time);
}

int GetTimeInfo(const CSgf& record, tagTIME_INFO& out) {
    const Utf8View mainTime = record.FindTimeLimit();
    const Utf8View overtime = record.FindOverTime();
    if (!mainTime.isGiven() || !overtime.isGiven())
        return 0;
    // This also sets both overtime numbers to 0, which is what remains when the scan below finds
    // fewer than two.
    out = {.mainTime = leadingInt(mainTime.substr(0, kMaxTimeTextBytes))};
    const std::string numbers(overtime.substr(0, kMaxTimeTextBytes));
    // Nine digits at most fit an int. "3:30" gives 2, "3" gives 1, and an empty text gives EOF,
    // which max turns into 0.
    return std::max(std::sscanf(numbers.c_str(), "%9d:%9d", &out.overtimeFirst, &out.overtimeSecond), 0);
}

DaegukKind GetDaegukKind(const CSgf& record) {
    const std::string_view name = Utf8View(record.FindText(SGF_TITLE));
    return name == kFriendlyName ? DAEGUK_FRIENDLY : name == kBettingName ? DAEGUK_BETTING : DAEGUK_REGULAR;
}

// The views point into the text, which must outlive them. "abc#N:star" gives "abc" and "star";
// "#N:star" has nothing before the separator, so the whole text serves as both.
PlayerName GetIDName(Utf8View text) {
    const std::size_t separator = text.find(kNickSeparator);
    if (separator == 0 || separator == text.npos)
        return {text, text};
    return {text.substr(0, separator), text.substr(separator + kNickSeparator.size())};
}
