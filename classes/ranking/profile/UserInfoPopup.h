#pragma once

#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/records/CommunityRecords.h"
#include "state/CUserRecentGameResultInfo.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

enum class UserInfoItemTapType : std::int32_t { Board = 1, Stone, Betting, Game };
enum class UserInfoRuleType : std::int32_t { NineteenLines = 1, NineLines };

/// A player's profile: grade, money and records. The own one also shows the goods and offers the refill; another
/// player's offers to befriend or to block.
class UserInfoPopup : public BaseZ4Popup, public Counted<UserInfoPopup> {
public:
    /// It keeps a copy of the record; null without one.
    static UserInfoPopup* createPopup(const USERINFO_C* user, bool own);

    void SetUserInfo(const USERINFO_C& user) { m_userInfo = user; }
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(const USERINFO_C& user, bool own);
    void RefreshUI(mirel2d::Ref*);
    void ClearUI();
    void SetUserInfoUI();
    void SetMoneyUI();
    void SetRecordUI();
    void UpdateRuleTab(UserInfoRuleType tab);
    void UpdateItemTap(UserInfoItemTapType tab);
    void AddBuddy(eCommunityBuddyType type);

    USERINFO_C m_userInfo{};
    CUserRecentGameResultInfo m_recentGames;
    bool m_bMyInfo = true;
    UserInfoRuleType m_ruleTab = UserInfoRuleType::NineteenLines;
    UserInfoItemTapType m_itemTab = UserInfoItemTapType::Board;
    MatchingInterrupter m_interrupter{this};
    Registrations m_listening{this};
};
