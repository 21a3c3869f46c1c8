#pragma once

#include "platform_common/MatchBoard.h"
#include "platform_common/records/ChallengeRecords.h"
#include "state/RoomDataMgr.h"

#include <cstdint>
#include <deque>
#include <string>

/// One run of the automatic challenge, which asks waiting users one after another until one accepts. The lobby
/// drives it and sends the requests.
class AutoChallengeState {
public:
    AutoChallengeState() { Clear(); }

    /// Ends the run and takes a new serial, so that late refusals no longer match.
    void Clear();
    /// Queues the users who may be challenged, by nickname: on nine lines all, else those of the player's grade.
    /// The run is active when there is one.
    void Init(const BD_RULE& rule, const RoomDataMgr::UsersByNick& users, MatchBoard board);

    /// The run is active without users until it is initialised anew, with their whole list.
    void AwaitUsers() { m_active = m_awaitsUsers = true; }
    bool AwaitsUsers() const { return m_awaitsUsers; }

    bool IsActive() const { return m_active; }
    const BD_RULE& GetRule() const { return m_rule; }
    MatchBoard GetBoard() const { return m_board; }
    std::int64_t GetSerial() const { return m_serial; }
    /// The user who is being asked.
    const std::string& GetCurrentNickName() const { return m_current; }

    /// Goes on to the next user; false when there is none.
    bool GetNextNickName(std::string& nickname);
    void UpdateRequestTime(float seconds) { m_requestTime += m_active ? seconds : 0; }
    bool CheckRequestTimeOut() const { return m_active && m_requestTime > kRequestTimeOut; }

private:
    static constexpr float kRequestTimeOut = 10;

    void FindUser_General(const std::string& nickname, const SMALLUSERINFO& user);

    bool m_active = false;
    bool m_awaitsUsers = false;
    std::deque<std::string> m_candidates;
    float m_requestTime = 0;
    std::string m_current;
    BD_RULE m_rule{};
    std::int64_t m_serial = 0;
    MatchBoard m_board = kMatchNineteen;
};
