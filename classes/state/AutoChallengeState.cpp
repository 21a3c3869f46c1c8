/*
 * Builds the queue of nicknames for one run and hands them out from the front. Init clears the old
 * run, filters the users and sets the active flag by whether anyone is left. Taking a name
 * restarts the request clock, but emptying the queue does not end the run.
 */
#include "state/AutoChallengeState.h"

#include "platform_common/GFUtil_SV.h"
#include "rules/Rank.h"
#include "state/PlayerMgr.h"

void AutoChallengeState::Clear() {
    m_candidates.clear();
    m_requestTime = 0;
    m_active = m_awaitsUsers = false;
    m_current.clear();
    // Counts on instead of starting over, so an earlier run's serial cannot equal the present one.
    ++m_serial;
}

void AutoChallengeState::Init(const BD_RULE& rule, const RoomDataMgr::UsersByNick& users, MatchBoard board) {
    Clear();
    m_rule = rule;
    m_board = board;
    const std::u16string ownId = GetPlayerMgr()->GetUserInfo().id.utf16();
    for (const auto& [nickname, user] : users) {
        if (!user || user->id.utf16() == ownId || (user->stateBits & SMALLUSERINFO::kStateBusy))
            continue;
        // A refusal of invitations counts on nineteen lines only.
        if (board == kMatchNineteen && user->refusesInvitations)
            continue;
        if (GFUtil_SV::GetSiteNoFromID(user->nickname.utf16()) != GFUtil_SV::kNewUserSite)
            FindUser_General(nickname, *user);
    }
    m_active = !m_candidates.empty();
}

void AutoChallengeState::FindUser_General(const std::string& nickname, const SMALLUSERINFO& user) {
    const int own = GetPlayerMgr()->GetUserInfo().rank;
    // Two players above kNineDanRank match even when their exact grades differ.
    const bool sameGrade =
        exactGradeOf(own) == exactGradeOf(user.rank) || (own > kNineDanRank && user.rank > kNineDanRank);
    if (m_board == kMatchNine || sameGrade)
        m_candidates.push_back(nickname);
}

bool AutoChallengeState::GetNextNickName(std::string& nickname) {
    if (m_candidates.empty())
        return false;
    nickname = m_current = m_candidates.front();
    m_candidates.pop_front();
    m_requestTime = 0;
    return true;
}
