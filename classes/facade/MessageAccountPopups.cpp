/*
 * Opens the popups for setting up an account, withdrawing from it and choosing a channel id. Each
 * is created and handed to ShowPopup under a tag, and the steps of a withdrawal share one tag, as
 * do the two channel choices. Guests are stopped before the set-up and the first withdrawal popup,
 * while the later steps are shown without that check.
 */
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "ranking/account/LoginChannelPopups.h"
#include "ranking/account/UserInfoSettingPopup.h"
#include "ranking/account/WithDrawalPopups.h"
#include "text/TableText.h"

void MessageInterfaceManager::ShowUserInfoSettingPopup() {
    if (!GameSystem()->IsGuestMode())
        GameSystem()->ShowPopup(UserInfoSettingPopup::createPopup(), kTagUserInfoSetting);
}

void MessageInterfaceManager::ShowWithDrawalPopup() {
    if (GameSystem()->ProcessGuestCheck())
        return;
    // A PC login gets only a guide, for 5 seconds. For other logins the popup is opened from the
    // callback given to LeaveScreen, not directly.
    if (KWMgr()->getLoginType() == kLoginPC)
        ShowNoticeLargePoup(tableText("IDSM_WITHDRAWAL_PC_GUIDE"), 5);
    else
        GetSceneMgr()->LeaveScreen([] { GameSystem()->ShowPopup(WithDrawalPopup::createPopup(), kTagWithDrawal); });
}

void MessageInterfaceManager::ShowWithDrawalNoticePopup() {
    GameSystem()->ShowPopup(WithDrawalNoticePopup::createPopup(), kTagWithDrawal);
}

void MessageInterfaceManager::ShowWithDrawalCancelPopup(int64_t time) {
    GameSystem()->ShowPopup(WithDrawalCancelPopup::createPopup(time), kTagWithDrawal);
}

void MessageInterfaceManager::ShowWithDrwaalCompletePopup() {
    GameSystem()->ShowPopup(WithDrawalCompletePopup::createPopup(), kTagWithDrawal);
}

void MessageInterfaceManager::ShowQuarvelinSChannelOptionUsedChannelIDPopup(int optionIndex, int) {
    GameSystem()->ShowPopup(ChannelOptionUsedChannelIDPopup::createPopup(optionIndex), kTagChannelOption);
}

void MessageInterfaceManager::ShowQuarvelinSChannelOptionNewChannelIDPopup(int optionIndex, int) {
    GameSystem()->ShowPopup(ChannelOptionNewChannelIDPopup::createPopup(optionIndex), kTagChannelOption);
}
