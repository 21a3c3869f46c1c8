/*
 * Asks for confirmation and then invites the user, checking again at the moment of "yes" because
 * the target was copied when the popup opened.
 */
#include "lobby/matching/WithPlaySendPopup.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "lobby/LobbyScene.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "ui/ShownName.h"

WithPlaySendPopup* WithPlaySendPopup::CreatePopup(const SMALLUSERINFO& target) {
    return makePopup<WithPlaySendPopup>({.file = "spr/basic_popup.z4spr", .multiScene = "invite2", .asks = true},
                                        &WithPlaySendPopup::InitUI, target);
}

void WithPlaySendPopup::InitUI(const SMALLUSERINFO& target) {
    m_target = target;
    GameSystemMgr::SetFontString(this, "<text>info1", tableText("IDS_JK_WITHUSER", shownName(target.nickname)));
    GameSystemMgr::SetFontString(this, "<text>info2", tableText("IDS_JK_WITHMES"));
}

void WithPlaySendPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>yes", [&] { OnClickYes(); }}, {"<btn>no|<btn>close", [&] { closePopup(); }}});
}

void WithPlaySendPopup::OnClickYes() {
    // Closes whatever the checks below decide; m_target is still read afterwards, so the object
    // must outlive this call.
    closePopup();
    if (!LobbyScene::current() || GameSystem()->ProcessMaintance())
        return;
    // The user may have left, or begun a game, while the question was open.
    const std::u16string nickname = m_target.nickname.utf16();
    // Looks the user up afresh by nickname, not from the copy in m_target. A text that is not
    // empty is the reason not to invite, and is shown instead of sending.
    const Z4String obstacle =
        GameSystem()->CheckWithPlayError(GetRoomDataMgr()->GetUserInfoFromUTF16Nick(nickname), kMatchNineteen);
    if (!obstacle.empty()) {
        MsgInterfaceMgr()->ShowNoticeSmallPopup(obstacle, 1);
        return;
    }
    GetPacketProcessMan()->SP_REQ_BDWITHGAME(m_target.userNum, m_target.id.utf16(), 0);
    // Follows the packet, so the request popup appears just for an invitation that was sent.
    MsgInterfaceMgr()->ShowRequestPlayPopup(nickname);
}
