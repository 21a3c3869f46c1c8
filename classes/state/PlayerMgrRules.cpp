// What the player can afford, and the rules of the games that the player offers.

#include "facade/GameSystemMgr.h"
#include "platform_common/money/CBetRangeTable.h"
#include "platform_common/money/ZurivPremium.h"
#include "room/RoomBase.h"
#include "rules/Rank.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"

#include <algorithm>

namespace {

/// The money that is left for a stake. A betting game holds nothing back.
std::int64_t stakeMoney(std::int64_t money, const PremiumInfo& benefits, int gameKind) {
    // With money 1000 and a play cost of 300, 700 is left, or the full 1000 in a betting game. A
    // result below 0 means that the game cannot be paid for, and an overflow is reported the same
    // way, as -1.
    std::int64_t left;
    return __builtin_sub_overflow(money, gameKind == kBettingGame ? 0 : benefits.playCost, &left) ? -1 : left;
}

} // namespace

bool PlayerMgr::CheckPlayGame() const {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    return room && room->CheckGamer();
}

std::int64_t PlayerMgr::GetMyPlayCost() const {
    return ZurivPremium::benefitsOf(m_userInfo).playCost;
}

bool PlayerMgr::CheckMyPlayMoney() const {
    const PremiumInfo& own = ZurivPremium::benefitsOf(m_userInfo);
    // The play cost is taken off as for a graded game, whatever is played in the end.
    const std::int64_t left = stakeMoney(m_userInfo.money, own, kGradedGame);
    // Here the money left must also cover step 0 of the bet grade that it falls into.
    if (GetClientChannelMgr()->IsMinPlayMoneyServer())
        return left >= GetMoneyFromBetRangeTable(GetBetRangeTableIndex(left, own.stakeLimit, false, true), 0);
    // Without a play cost, a player ranked above kNineDanRank passes even with negative money.
    return left >= 0 || (own.playCost <= 0 && m_userInfo.rank > kNineDanRank);
}

bool PlayerMgr::GetBetMoneyTableInfoByTargetUser(std::uint8_t& grade, std::uint8_t& step, int gameKind,
                                                 bool secondFamily, int targetPremiumCode, int targetPremiumFlag,
                                                 std::int64_t targetMoney) const {
    const PremiumInfo& own = ZurivPremium::benefitsOf(m_userInfo);
    const PremiumInfo& target = *ZurivPremium::GetPremiumInfoPtr(targetPremiumCode, targetPremiumFlag);
    // The poorer side decides: 1000 with a cost of 100 against 500 with a cost of 50 leaves 900
    // and 450, so the grade is looked up for 450. The lower of the two stake limits caps it in the
    // same way.
    const std::int64_t available =
        std::min(stakeMoney(m_userInfo.money, own, gameKind), stakeMoney(targetMoney, target, gameKind));
    if (available < 0)
        return false;
    const std::int64_t limit = std::min({own.stakeLimit, target.stakeLimit});
    grade = GetBetRangeTableIndex(available, limit, false, secondFamily);
    step = GetDefaultIdxFromBetRangeTable(grade);
    return true; // every grade here starts with the step of no stake
}

LastPlaySettings* PlayerMgr::GetPlaySetLastData() {
    return GetClientChannelMgr()->IsSpeedServer() ? &m_lastSpeedPlay : &m_lastPlay;
}

// Leaves the game kind and the stake to the callers. Both must set the stake afterwards, and
// MakeNewAutoMatchBDRule relies on the kind being untouched in a speed channel.
void PlayerMgr::FillLastPlaySettings(BD_RULE& rule) {
    const LastPlaySettings& last = *GetPlaySetLastData();
    rule.colourChoice = rule.handicapIndex = rule.forbidsHints = rule.unread10 = rule.forbidsEstimates = 0;
    rule.hasKomi = true;
    rule.timeLimitIndex = last.timeLimitIndex;
    rule.byoyomiCountIndex = last.byoyomiCountIndex;
    rule.byoyomiSecondsIndex = last.byoyomiSecondsIndex;
    rule.boardLineIndex = last.boardLineIndex;
}

int PlayerMgr::MakeBDRule(BD_RULE& rule, const SMALLUSERINFO* target) {
    // Generic because the opponent is either a SMALLUSERINFO or the player's own USERINFO_C.
    // Against oneself the grades are equal, so a null target gives a graded game. The kind is set
    // first, as the stake lookup needs it. When that lookup fails, the rule already holds the new
    // kind and time settings, but its stake fields are as the caller left them.
    const auto ruleAgainst = [&](const auto& opponent) {
        rule.gameKind = gradeOf(m_userInfo.rank) == gradeOf(opponent.rank) ? kGradedGame : kFriendlyGame;
        return GetBetMoneyTableInfoByTargetUser(rule.betRangeIndex, rule.stakeIndex, rule.gameKind, false,
                                                opponent.premiumCode, opponent.premiumType, opponent.money);
    };
    FillLastPlaySettings(rule);
    return (target ? ruleAgainst(*target) : ruleAgainst(m_userInfo)) ? 0 : kTooLittleToPlay;
}

void PlayerMgr::MakeNewAutoMatchBDRule(BD_RULE& rule) {
    const ClientChannelMgr* channel = GetClientChannelMgr();
    const bool playsForMoney = m_userInfo.rankFlag != 0;
    FillLastPlaySettings(rule);
    if (channel->IsDizozServer())
        rule.gameKind = kDizozGame;
    else if (!channel->IsSpeedServer())
        rule.gameKind = playsForMoney && m_userInfo.rank >= kNineDanRank ? kBettingGame : kGradedGame;

    const PremiumInfo& own = ZurivPremium::benefitsOf(m_userInfo);
    const bool needsStake = rule.gameKind == kBettingGame;
    // A player whose rankFlag is 0 is looked up with no money and no limit, whatever the account
    // holds.
    const int grade = playsForMoney
                          ? GetBetRangeTableIndex(stakeMoney(m_userInfo.money, own, rule.gameKind), own.stakeLimit,
                                                  needsStake, channel->IsMinPlayMoneyServer())
                          : GetBetRangeTableIndex(0, 0, needsStake, false);
    rule.betRangeIndex = grade;
    // A Dizoz channel takes the last step of the grade, so 5 steps give index 4. The max keeps the
    // index at 0 for a grade without steps.
    rule.stakeIndex = channel->IsDizozServer() ? std::max(GetArraySizeFromBetRangeTable(grade) - 1, 0)
                                               : GetDefaultIdxFromBetRangeTable(grade);
}

bool PlayerMgr::MakeAutoMatchBDRule(BD_RULE& rule, const BD_RULE& offered, const SMALLUSERINFO& target) const {
    const std::int64_t stake = GetMoneyFromBetRangeTable(offered.betRangeIndex, offered.stakeIndex);
    const std::int64_t available = stakeMoney(target.money, ZurivPremium::benefitsOf(target), offered.gameKind);
    if (available < 0)
        return false;
    // The other terms of the offer are kept, and the stake alone may be replaced below. The rule
    // is therefore already overwritten if the last lookup returns false, while the return above
    // leaves it untouched.
    rule = offered;
    // An offered stake of 500 stands if the target has 800 left and a limit of 500. With 400 left,
    // or a limit of 300, a new stake is worked out from what both sides can afford.
    if (available >= stake && ZurivPremium::benefitsOf(target).stakeLimit >= stake)
        return true;
    return GetBetMoneyTableInfoByTargetUser(rule.betRangeIndex, rule.stakeIndex, rule.gameKind, false,
                                            target.premiumCode, target.premiumType, target.money);
}
