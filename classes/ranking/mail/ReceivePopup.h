#pragma once

#include "facade/GameSystemMgr.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

#include <vector>

/// The mail box: the goods that wait for the player. The mails themselves are PlayerMgr's.
class ReceivePopup : public BaseZ4Popup, public Counted<ReceivePopup> {
public:
    /// Autoreleased, and already asking for the list; null when its art is missing.
    static ReceivePopup* createPopup();
    /// Null while none is open.
    static ReceivePopup* onScreen() { return s_instance && s_instance->getParent() ? s_instance : nullptr; }

    /// Asks the server for a mail's goods, or with `kAllMails` for those of all, and waits.
    static void RequestMail(int64_t mailId);
    /// Takes these mails, or with `kAllMails` all, off the player's list.
    static void ReadMail(const std::vector<int64_t>& mailIds);

    /// The player's list has arrived.
    void RecvMailList();
    bool AwaitsMailList() const { return !m_bRecvMailList; }
    /// These mails were received: shows what they held, and takes them off the list.
    void ReadMailVtr(const std::vector<int64_t>& mailIds);

    void onCommand(mirel2d::Ref* sender, const char* command) override;

    static inline ReceivePopup* s_instance = nullptr;

private:
    void InitUI();
    void RefreshUI();
    void CheckWaittingPopupShow(float);

    bool m_bRecvMailList = false;
    InstanceMark<ReceivePopup> m_mark{this};
    MatchingInterrupter m_busy{this};
};
