/*
 * Works out what a finished game means for the user and presents it. The constructor fixes the
 * rating before and after, describe turns the outcome into the popup's texts, and apply stores the
 * new rating, plays the sounds and announces a stake. The old rating is read from the same user
 * record that apply overwrites, so the object has to be made before the new rating is stored
 * there.
 */
#include "room/online/PlayerResult.h"

#include "facade/MessageInterfaceManager.h"
#include "platform_common/money/ZurivPremium.h"
#include "rules/RecordResult.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"

#include <algorithm>

namespace {

int feePercent() {
    PlayerMgr& player = *GetPlayerMgr();
    return ZurivPremium::winnersFeePercent(player.HasRunningPremium() ? player.GetUserInfo().premiumCode : 0);
}

bool showsRankingChange(const GamerTime& clock) {
    return clock.rankingState < 3;
}

} // namespace

PlayerResult::PlayerResult(const BDENDGAME& end, const ROOMINFO& room, eStone colour, int lines)
    : m_end(end), m_room(room), m_colour(colour), m_rated(lines == kNineLines),
      m_oldRating(GetPlayerMgr()->GetUserInfo().rating.energy), m_newRating(m_oldRating) {
    // On other boards the new rating stays equal to the old one, and apply writes back the value
    // it found.
    if (m_rated)
        m_newRating = colour == STONE_BLACK ? end.blackRankingPoints : end.whiteRankingPoints;
}

void PlayerResult::describe(RESULT_POPUP_INFO& info) const {
    info.newStyle = true;
    info.rated = m_rated;
    info.scoreText = recordText();
    info.powerText = std::to_string(m_newRating);
    // Both sides have to qualify, or neither sees a change. From 1500 to 1512 the text becomes
    // "1512 (+12)".
    if (showsRankingChange(m_end.blackTime) && showsRankingChange(m_end.whiteTime))
        info.powerText += formatText(" (%+d)", int64_t{m_newRating} - m_oldRating);
    info.bettingText = moneyText();
    info.prizeText = costText();
}

Z4String PlayerResult::recordText() const {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    // Two counters exist for each result, and the larger one is taken.
    const auto games = [&me](int i) { return std::max<int64_t>(me.recordCounts[i], me.gameCounts[i]); };
    int64_t wins = m_rated ? me.rating.wins : games(0);
    int64_t losses = m_rated ? me.rating.losses : games(1);
    // The stored counts are taken to be those before this game, so its result is added here: 10
    // wins and 4 losses read 11 and 4 after a win.
    if (won())
        ++wins;
    else
        ++losses;
    return formatText("%s (%s)", tableText("IDS_ZURIV_BETDLGBET_9", wins, losses),
                      tableText(won() ? "IDS_ZURIV_COMMON_STR_4" : "IDS_ZURIV_COMMON_STR_5", 1));
}

Z4String PlayerResult::moneyText() const {
    // The lower bound keeps std::abs below from overflowing, as INT64_MIN has no positive
    // counterpart. A lost stake of 500 becomes -500, which picks the second format and is shown as
    // 500.
    const int64_t money = won() ? std::max(int64_t{m_end.moneyMoved}, -INT64_MAX) : -int64_t{m_room.stake};
    const char* format = money > 0   ? "IDSM_RESULTPOPUP_FORMAT_1"
                         : money < 0 ? "IDSM_RESULTPOPUP_FORMAT_2"
                                     : "IDSM_RESULTPOPUP_FORMAT_3";
    return tableText(format, MoneyToStringWithG(std::abs(money)));
}

Z4String PlayerResult::costText() const {
    // A betting game has no play cost; a cost of 0 is replaced by a fixed text instead of an
    // amount.
    const int64_t cost = m_room.gameKind == kBettingGame ? 0 : GetPlayerMgr()->GetMyPlayCost();
    return cost ? tableText("IDSM_RESULTPOPUP_FORMAT_2", MoneyToStringWithG(cost))
                : tableText("IDS_PLAY_MONEY_PATH");
}

void PlayerResult::apply() const {
    GetPlayerMgr()->GetUserInfo().rating.energy = m_newRating;
    playSounds(m_end.endKind, won());
    if (m_room.stake != 0 && isPlayer(m_end.winner))
        announceStake();
}

void PlayerResult::playSounds(int resultKind, bool won) {
    // Tested before the winner, so these two endings sound the same for both sides.
    if (resultKind == RESULT_DRAW || resultKind == RESULT_ENDING_I) {
        ZeviPlaySound(kSoundLose);
    } else if (won) {
        ZeviPlaySound(kSoundWin);
        ZeviPlaySound(kSoundCelebrate);
    } else {
        ZeviPlaySound(kSoundLose);
        ZeviPlaySound(resultKind == RESULT_TIME ? kSoundTimeOut : kSoundComfort);
    }
}

void PlayerResult::announceStake() const {
    // Only the winner's text carries the fee percentage; the loser is told the stake.
    const Z4String text = won()
                              ? tableText("IDSM_BETTING_GET_MONEY", roundedGoldText(m_end.moneyMoved), feePercent())
                              : tableText("IDSM_BETTING_LOSS_MONEY", roundedGoldText(m_room.stake));
    MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::PlayBetting, text);
}
