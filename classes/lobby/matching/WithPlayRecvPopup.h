#pragma once

#include "facade/GameSystemMgr.h"
#include "platform_common/MatchBoard.h"
#include "platform_common/RoomCodes.h"
#include "platform_common/records/UserRecords.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

#include <cstdint>
#include <optional>

/// An invitation that has arrived. It comes down over the head of the lobby, leaves the rest usable, and is
/// answered once: by the player, or after eleven seconds by itself.
class WithPlayRecvPopup : public BaseZ4Popup {
public:
    static inline WithPlayRecvPopup* s_instance = nullptr;

    /// `sequence` is that of the inviter's automatic challenge, or 0.
    static WithPlayRecvPopup* CreatePopup(const USERINFO_C_INVITE& inviter, std::int64_t sequence,
                                          MatchBoard board);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void CreateWin();
    void InitUI();
    void OnClickYes();
    void OnClickCheck();
    void OnSecondTimer(float dt);
    void refuse(InviteRefusal refusal);
    void SettingInviteDeny();
    void onClosePopup() override;

    InstanceMark<WithPlayRecvPopup> m_mark{this};
    MatchingInterrupter m_busy{this};
    /// What its closing tells the inviter, also when the player has only gone elsewhere.
    std::optional<InviteRefusal> m_refusal = kRefusalBusy;
    MatchBoard m_board = kMatchNineteen;
    int m_tickCount = 0;
    USERINFO_C_INVITE m_invite{};
    std::int64_t m_autoMatchingSeq = 0;
};
