/*
 * Declares the question put before an invitation is sent, which keeps its own copy of the target
 * from opening to answer.
 */
#pragma once

#include "facade/GameSystemMgr.h"
#include "platform_common/records/UserRecords.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Asks whether to invite a waiting user, and sends the invitation.
class WithPlaySendPopup : public BaseZ4Popup {
public:
    static inline WithPlaySendPopup* s_instance = nullptr;

    static WithPlaySendPopup* CreatePopup(const SMALLUSERINFO& target);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(const SMALLUSERINFO& target);
    void OnClickYes();

    InstanceMark<WithPlaySendPopup> m_mark{this};
    MatchingInterrupter m_busy{this};
    // Filled by InitUI, and read again when the player says yes.
    SMALLUSERINFO m_target{};
};
