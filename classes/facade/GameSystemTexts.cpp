/*
 * Puts results, ranks and the state of the active room into words, and works out a few numbers
 * that go with them. A result is the winner's text followed by the manner of winning, and a rank
 * is chosen by testing its level upwards through the bands. The second title line joins the
 * handicap or komi with the betting section, the result or the stake, and live matches put their
 * clock in front. The titles take the room from FindActiveRoom and the moves, komi and handicap
 * from the rule manager, where the room number serves as the board id.
 */
#include "STRINGUTIL.h"
#include "facade/GameSystemMgr.h"
#include "facade/ResultText.h"
#include "platform_common/money/BettingFormulas.h"
#include "platform_common/money/ZurivPremium.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "rules/Rank.h"
#include "state/PlayerMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"

#include <algorithm>

namespace {

constexpr int kNineRankLevel = 60; ///< From here on the nine-line ranking has names of its own.
constexpr int kLastAmateurLevel = 63;
// Professional levels are the base plus 1 to 9, and the rank text shows that difference.
constexpr int kLastProLevel = kProfessionalBase + 9;

// The score is in tenths of a point. The kinds in the switch have words that need no score, and
// any other kind is taken as a win on points.
Z4String howItWasWon(int resultKind, int scoreTenths) {
    switch (resultKind) {
    case RESULT_RESIGNATION:
        return tableText("IDS_ZURIV_COMMON_STR_18");
    case RESULT_TIME:
        return tableText("IDS_ZURIV_COMMON_STR_19");
    case RESULT_FORFEIT:
        return tableText("IDS_ZURIV_COMMON_STR_20");
    case RESULT_ENDING_N:
        return tableText("IDS_ZURIV_COMMON_STR_21");
    }
    if (scoreTenths == 0) // a record need not say by how much
        return tableText("IDS_ZURIV_COMMON_STR_21");
    // Half a point has its own words, since the general text would start with 0 points. That text
    // gets the whole points and the half apart: 65 gives 6 and the half, 70 gives 7 and nothing.
    if (scoreTenths == 5)
        return tableText("IDS_ZURIV_COMMON_STR_22");
    // Without komi a game is won by whole points.
    return tableText("IDS_ZURIV_COMMON_STR_23", scoreTenths / 10, scoreTenths % 10 ? tableText("IDS_HALF") : "");
}

Z4String liveDanText(int dan) {
    return tableText("IDS_ZURIV_LEVEL_LIVE", numberedText("IDS_RANK_", dan), "");
}

/// The handicap or the komi.
Z4String stonesOfTitle(int boardId) {
    // The handicap goes first, and the komi is asked for only when there is none. A komi of 0 or
    // less has a text without a number.
    const int handicap = GetRuleMgr()->GetHandy(boardId);
    if (handicap != 0)
        return tableText("IDSM_LIVEMATCHTITLE_ADD3", handicap);
    const float komi = GetRuleMgr()->GetDum(boardId);
    return komi > 0 ? tableText("IDSM_LIVEMATCHTITLE_ADD1", komi) : tableText("IDSM_LIVEMATCHTITLE_ADD2");
}

/// The betting section, or the result once there is one.
Z4String sectionOfTitle(const ROOMINFO& room) {
    KWBDRuleExMgr& rules = *GetRuleMgr();
    if (room.state == RoomState::Ended)
        return resultText(resultOnBoard(room.roomNum));
    const int moves = rules.GetTotalMove(room.roomNum);
    // Nine-line games are divided into sections by a count of their own, so the board size has to
    // be known before the moves can be turned into a section.
    const int section = rules.GetBoardSize(room.roomNum) == kNineLines ? GetSectionByTotalMoveNineLine(moves)
                                                                       : GetSectionByTotalMove(moves);
    // The betting option is the last section that takes bets. With an option of 2, section 2 still
    // shows its number and section 3 shows that betting is over.
    return section > room.bettingOption ? tableText("IDSM_TITLE_NOBETTINGSECTION")
                                        : tableText("IDSM_TITLE_BETTINGSECTION", section);
}

/// Empty when the match has a byo-yomi that there are no words for.
Z4String liveMatchTitle(const RoomBase& room) {
    constexpr int kLastTimeIndex = 15, kLastSecondsIndex = 4, kLastCountIndex = 5;
    const RoomBase::LiveMatchOption& option = room.GetLiveMatchOption();
    // A time index beyond the last one falls back to 0, whereas seconds or a count out of range
    // give up the whole title. Options of 16, 3 and 2 are shown with time 0, but 3, 5 and 2 give
    // an empty string.
    const int time = option[0] > kLastTimeIndex ? 0 : option[0], seconds = option[1], count = option[2];
    if (seconds > kLastSecondsIndex || count > kLastCountIndex)
        return {};
    return formatText("%s(%s%s)/%s/%s", numberedText("IDSM_ZURIV_TIME_", time),
                      numberedText("IDSM_ZURIV_SECONDTIME_", seconds), numberedText("IDSM_ZURIV_COUNT_", count),
                      stonesOfTitle(room.GetRoomNum()), sectionOfTitle(room.GetRoomInfo()));
}

Z4String stakeOfTitle(int stake) {
    return stake ? tableText("IDSM_TITLE_WASER", NumToStringEx(stake, false, false))
                 : tableText("IDSM_TITLE_NOWASER");
}

} // namespace

void GameSystemMgr::GetZurivResult(int winnerColour, int resultKind, int scoreTenths, Z4String& text) {
    // These three kinds have no winner to name, so they are settled before the colour is looked
    // at. Of the colours only STONE_WHITE is tested, and any other value takes the second text.
    if (resultKind == RESULT_ENDING_I)
        text = tableText("IDS_ZURIV_STOCKBET_6");
    else if (resultKind == RESULT_DRAW)
        text = tableText("IDS_ZURIV_GAMEEND_12");
    else if (resultKind == RESULT_UNDECIDED)
        text = tableText("IDS_ZURIV_COMMON_STR_10");
    else
        text = tableText(winnerColour == STONE_WHITE ? "IDS_ZURIV_COMMON_STR_2" : "IDS_ZURIV_COMMON_STR_1") +
               howItWasWon(resultKind, scoreTenths);
}

// A level outside 0 to kLastProLevel returns false and leaves the text as it was. The plain form
// comes before all bands and shows the level itself as a number. The nine-line ranking and the
// live wording change only some of the amateur bands.
bool GameSystemMgr::GetZurivRankString(int level, Z4String& text, bool nineRank, bool nineRankFlag, bool live,
                                       bool plain) {
    if (level < 0 || level > kLastProLevel)
        return false;
    // Levels above kNineDanRank are read as that rank, so they share its dan. Professionals do not
    // use this value, as their number is counted from kProfessionalBase.
    const int dan = danOfRank(std::min(level, kNineDanRank));
    if (plain)
        text = tableText("IDSM_NORMAL_RANK_FORMAT", NumToString(level));
    else if (level == 0)
        text = tableText("IDS_ZURIV_RANKLEVEL_1");
    else if (level < kFirstDanRank)
        text = tableText("IDS_ZURIV_RANKLEVEL_2", kyuOfRank(level), "");
    else if (level < kNineDanRank)
        text = live ? liveDanText(dan) : tableText("IDS_ZURIV_RANKLEVEL_3", dan, "");
    else if (level <= kLastAmateurLevel && nineRank)
        GetZurivRankStringByNineRank(level, text, nineRankFlag);
    else if (level <= kLastAmateurLevel)
        text = live ? liveDanText(dan) : tableText("IDS_ZURIV_CONFIGRANK_27");
    else if (level > kProfessionalBase)
        text = tableText("IDS_ZURIV_RANKLEVEL_4", level - kProfessionalBase);
    return true;
}

// A level out of range gives an empty string, because the call then leaves the fresh text alone.
Z4String GameSystemMgr::RankText(int level) {
    Z4String text;
    GetZurivRankString(level, text);
    return text;
}

// Up to level 59 the words are the same as outside the nine-line ranking. From 60 to 63 the flag
// chooses between two names.
bool GameSystemMgr::GetZurivRankStringByNineRank(int level, Z4String& text, bool flag) {
    if (level < kNineDanRank || level > kLastAmateurLevel)
        return false;
    text = tableText(level < kNineRankLevel ? "IDS_ZURIV_CONFIGRANK_27"
                     : flag                 ? "IDS_ZURIV_ADD_35"
                                            : "IDS_ZURIV_ADD_30");
    return true;
}

bool GameSystemMgr::GetTitleInfo1(Z4String& text) const {
    // Without an active room the text is emptied, yet the method still returns true, as
    // GetTitleInfo2 does.
    text = FindActiveRoom() ? tableText("IDSM_TITLE1_1", GetRuleMgr()->GetTotalMove(m_activeRoomNum)) : "";
    return true;
}

bool GameSystemMgr::GetTitleInfo2(Z4String& text) const {
    const RoomBase* room = FindActiveRoom();
    if (!room) {
        text.clear();
        return true;
    }
    const ROOMINFO& info = room->GetRoomInfo();
    // Only a spectator of a betting room is shown the section or the result. Someone playing in it
    // sees the stake, as in a room without betting.
    const bool watchesBets = info.bettingRoom && !room->CheckGamer();
    if (info.isLiveMatch)
        text = liveMatchTitle(*room);
    else
        text.Format("%s/%s", stonesOfTitle(info.roomNum),
                    watchesBets ? sectionOfTitle(info) : stakeOfTitle(info.stake));
    // Both forms of the title are built with bare slashes and get their spaces here. An empty live
    // title stays empty.
    STRINGUTIL::replace(text, "/", " / ");
    return true;
}

int64_t GameSystemMgr::GetFreeRefillMoney() const {
    const USERINFO_C& player = GetPlayerMgr()->GetUserInfo();
    return ZurivPremium::benefitsOf(player).freeRefillMoney;
}

// Compares grades rather than levels, and the order of the two players makes no difference.
int GameSystemMgr::GetHandicap(int levelA, int levelB) {
    return std::abs(gradeOf(levelA) - gradeOf(levelB));
}

int GameSystemMgr::GetCalcPowerValue(int value) {
    constexpr int kUndecided = 30;
    // Both limits belong to the undecided range: -30 and 30 become 0, while 31 stays 31 and is not
    // reduced by the margin.
    return value >= -kUndecided && value <= kUndecided ? 0 : value;
}
