#pragma once

#include "dispatch/Registrations.h"
#include "ui/Instances.h"
#include "ui/TextEntry.h"
#include "ui/popup/BaseZ4Popup.h"

/// The first set-up: a new player chooses a nickname and a grade. It stays until the server has accepted both.
class UserInfoSettingPopup : public BaseZ4Popup, public Counted<UserInfoSettingPopup> {
public:
    static UserInfoSettingPopup* createPopup();

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void SetUI();
    void RefreshChangeGradeUI(int step);
    /// Offers the check of the typed name, or the registration once the server has called it free.
    void UpdateUI();
    bool IsNickChecked() const;
    /// True when the typed name is refused. The player is told why, and then has the name back.
    bool ProcessNickError();
    void SendCheckName();
    void SendSetInfo();
    void PP_RES_CHECK_NEWNICKNAME(const ProtoMSG::RES_SV_CHECK_NEWNICKNAME& message);
    void PP_RES_SET_NEWNICKNAME(const ProtoMSG::RES_SV_SET_NEWNICKNAME& message);

    TextEntry m_nickname;
    Z4String m_strAskedNick;   ///< The keyboard still types while the answer is awaited.
    Z4String m_strCheckedNick; ///< The last one that was free.
    int m_iGradeIndex = 0;
    Registrations m_listening{this};
};
