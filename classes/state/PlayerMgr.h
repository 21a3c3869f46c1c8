#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"
#include "platform_common/records/BettingRecords.h"
#include "platform_common/records/ChallengeRecords.h"
#include "platform_common/records/GoldRankRecord.h"
#include "platform_common/records/ShopRecords.h"
#include "platform_common/records/UserRecords.h"
#include "state/CUserRecentGameResultInfo.h"
#include "state/ContinueGameData.h"
#include "state/PlayerSettings.h"

#include <cstdint>
#include <map>
#include <string>
#include <string_view>
#include <vector>

struct ZURIVBOARD_DATA;

/// The choices of the player's last challenge, as positions in the lists of the game settings.
struct LastPlaySettings {
    std::uint8_t timeLimitIndex;
    std::uint8_t byoyomiCountIndex;
    std::uint8_t byoyomiSecondsIndex;
    std::uint8_t boardLineIndex;
    std::uint8_t playTimeIndex;

    bool operator==(const LastPlaySettings&) const = default;
};

/// How far the way into a channel has come.
enum WhereFlag {
    kWhereNowhere = 1,
    kWhereGameServer = 2,
    kWhereEnteringChannel = 4,
    kWhereInChannel = 8,
    kWherePlaying = 64
};

/// The error of a player who cannot afford a game, for MessageInterfaceManager::ShowMakeBDRuleError.
inline constexpr int kTooLittleToPlay = 1;

/// The best of the player's months in the gold ranking.
struct GoldRankSummary {
    int userSeasonKey = 0;
    std::int64_t bestMoneyOff = 0;
    int bestSeasonKey = 0;
    int bestRank = 0;
};

/// The part of PlayerMgr that a logout takes back to these values.
struct PlayerSession {
    PlayerSettings settings;
    bool receivesNotes = true;

    GoldRankSummary goldRankSummary;
    std::map<int, GoldRankRecord> goldRanks; ///< by season key
    std::map<int, bool> goldRankRewards;     ///< by season key: whether a reward can be collected
    std::map<std::uint16_t, bool> stockBets; ///< by room: whether the player has a stake there
    int freeRefillsLeft = 0;

    bool connectionDenied = false; ///< the server is under maintenance
    bool tutorialDone = true;
    bool hasAbandonedGame = false; ///< an online one; it goes before the stored AI game

    /// The AI game that the server has stored, as SGF, and when it did; empty and 0 without one.
    std::string aiGameSgf;
    std::int64_t aiGameTime = 0;
    bool aiSceneEntered = false;

protected:
    USERINFO_C m_userInfo{};
    int m_whereFlag = kWhereNowhere;
    bool m_pushAllowed = false;
    bool m_nightPushAllowed = false;
    LastPlaySettings m_lastPlay{3, 1, 1, 2, 2};
    LastPlaySettings m_lastSpeedPlay{0, 1, 1, 2, 0};
};

/// Everything that the client knows about the signed-in player. Plain facts are public members, which the
/// connection, the message handlers and the screens read and write.
class PlayerMgr : public mirel2d::Ref, public cRefSingleton<PlayerMgr>, public PlayerSession {
public:
    /// Forgets the session. The stored settings come back with the next LoadSetting.
    void ResetData() { static_cast<PlayerSession&>(*this) = {}; }
    /// Also the items and the mails.
    void ClearData();

    // The own record

    void SetUserInfo(const USERINFO_C& user);
    /// All zero while nobody is signed in. Handlers change money and premium in place.
    USERINFO_C& GetUserInfo() { return m_userInfo; }
    /// In UTF-8, with its site prefix. It outlasts a logout.
    const std::string& GetUserID() const { return m_userId; }
    bool IsOwnId(std::u16string_view id) const { return id == m_userInfo.id.utf16(); }
    /// The user code (CN), by which the servers know the player, in UTF-8.
    std::string GetUserCN() const { return m_userInfo.userCode.utf8(); }
    const CUserRecentGameResultInfo& GetRecentGameResults() const { return m_recentResults; }
    /// Sets the game money, and the money grade with it.
    void SetMoney(std::int64_t money);
    /// A premium of the publisher's sites, or a mobile one that has not run out.
    bool HasRunningPremium() const;
    std::int64_t diamonds = 0;

    // Settings

    void LoadSetting() { settings.load(); }
    void SaveSetting() const { settings.save(); }
    /// Tells the server which invitations the player refuses.
    void SendClientConfig() const;

    bool IsPushAllowed() const { return m_pushAllowed; }
    bool IsNightPushAllowed() const { return m_nightPushAllowed; }
    /// With `apply` the player sees a dated confirmation and the login SDK is told.
    void SetPushAllow(bool allow, bool apply);
    void SetNightPushAllow(bool allow, bool apply);
    void SetAllPushAllow(bool push, bool night);

    // The way in and out

    bool CheckWhereFlag(int mask) const { return (m_whereFlag & mask) != 0; }
    void AddWhereFlag(int mask) { m_whereFlag |= mask; }
    void SetWhereFlag(int flags) { m_whereFlag = flags; }

    /// Whether the next lost connection is told: not a sign-in's first, nor when the player has left or knows why.
    bool offersReconnect = false;
    bool logoutRequested = false; ///< the pending logout leads to the sign-in, and does not quit
    bool firstLobbyEntry = true;
    bool channelJustEntered = true; ///< the lobby has yet to ask for its rooms and users
    bool channelLinkReward = false; ///< one was given and the lobby has not said so yet
    tagSYSTEMTIME lastLobbyEntry{};
    ContinueGameData continueGame;

    // Offering a game (PlayerMgrRules.cpp)

    /// Whether the player sits at the board of the active room.
    bool CheckPlayGame() const;
    /// Whether the player can afford a game in this channel.
    bool CheckMyPlayMoney() const;
    /// The money that is held back for one game.
    std::int64_t GetMyPlayCost() const;
    /// The stake grade and its default step for a game against that user. False, with the outputs as they were,
    /// when one of the two cannot afford the game.
    bool GetBetMoneyTableInfoByTargetUser(std::uint8_t& grade, std::uint8_t& step, int gameKind, bool secondFamily,
                                          int targetPremiumCode, int targetPremiumFlag,
                                          std::int64_t targetMoney) const;
    /// The rule of a challenge to that user, or with null to someone like the player. 0, or `kTooLittleToPlay` when
    /// no stake is possible.
    int MakeBDRule(BD_RULE& rule, const SMALLUSERINFO* target);
    /// The rule to register for automatic matching. In a speed channel the game kind stays the caller's.
    void MakeNewAutoMatchBDRule(BD_RULE& rule);
    /// The offered rule with a stake that the matched user can afford; false when there is none.
    bool MakeAutoMatchBDRule(BD_RULE& rule, const BD_RULE& offered, const SMALLUSERINFO& target) const;
    USERINFO_C_INVITE MakeInviteMyInfo(MatchBoard board) const {
        return USERINFO_C_INVITE::from(m_userInfo, board);
    }
    /// Speed channels have their own.
    LastPlaySettings* GetPlaySetLastData();

    // Items and mail

    /// At least one of them.
    bool HasMobileItem(int itemCode) const;
    /// One that is free, or owned now.
    bool mayUse(const ZURIVBOARD_DATA& board) const;
    /// Null if the setting names none that exists.
    const ZURIVBOARD_DATA* chosenBoard() const;
    /// The chosen one if the player may use it, else the first. Null only without any boards.
    const ZURIVBOARD_DATA* boardInUse() const { return boardInUse(settings.boardtype); }
    /// The same for a choice that is not applied yet.
    const ZURIVBOARD_DATA* boardInUse(int choice) const;
    /// Whatever its count; null when it is not listed.
    MOBILE_ITEM_DATA* GetMobileItemDataByItemCode(int itemCode);
    /// Null when there is none with that number.
    MAIL_DATA* FindMailDataByUnique(std::int64_t unique);
    /// Whether there is a mail that has not expired.
    bool HasMailList() const;
    /// Asks for the mails unless there are some.
    void CheckSendMailList() const;

    std::vector<MOBILE_ITEM_DATA> mobileItems;
    std::vector<MAIL_DATA> mails;

    // Bets

    /// Notes a game with open bets, once; the empty id is none.
    void SetBettingIsRemain(std::string_view bettingId);
    void DelBettingIsRemain(std::string_view bettingId) { std::erase(openBets, bettingId); }

    std::vector<std::string> openBets; ///< betting ids
    std::string roomIdentify;          ///< the betting id of the room entered last

private:
    void ApplyPushAllow(bool allowed) const;
    void FillLastPlaySettings(BD_RULE& rule);

    std::string m_userId;
    CUserRecentGameResultInfo m_recentResults;
};

inline PlayerMgr* GetPlayerMgr() {
    return PlayerMgr::sharedClass();
}
