/*
 * Shows an invitation that glides in from the top of the screen, and sends one answer to it.
 * Accepting sends its packet at once and clears m_refusal; the other buttons and the timer merely
 * store a reason there and close the popup. onClosePopup then sends the reason that is left, which
 * covers closings from elsewhere too, as m_refusal starts out filled.
 */
#include "lobby/matching/WithPlayRecvPopup.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "lobby/matching/InviteSettings.h"
#include "mirel2d/base/Director.h"
#include "platform_common/Waits.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Gliding.h"
#include "ui/Making.h"
#include "ui/ShownName.h"

#include <utility>

using namespace mirel2d;

namespace {

/// How far below the top of the safe area its lower edge comes to rest.
constexpr float kInvitationDrop = 305;
constexpr float kInvitationDropSeconds = 1;

} // namespace

WithPlayRecvPopup* WithPlayRecvPopup::CreatePopup(const USERINFO_C_INVITE& inviter, std::int64_t sequence,
                                                  MatchBoard board) {
    const PopupArt art{.file = "spr/basic_popup.z4spr",
                       .multiScene = "invite_new",
                       .dimmed = false,
                       .open = ePopupActionType::None,
                       .modal = false};
    return makePopup<WithPlayRecvPopup>(art, [&](WithPlayRecvPopup& popup) {
        // The fields come first, because InitUI reads the inviter and the board.
        popup.m_invite = inviter;
        popup.m_autoMatchingSeq = sequence;
        popup.m_board = board;
        popup.CreateWin();
        popup.InitUI();
    });
}

void WithPlayRecvPopup::CreateWin() {
    const float screenTop = Director::getInstance()->getLogicalRect().maxY();
    const float rest = Director::getInstance()->getSafeAreaRect().maxY() - kInvitationDrop;
    setPosition(0, screenTop);
    adjustUINodeToPivot(true);
    // The glide is relative, hence the subtraction: with the screen's top at 1000 and the safe
    // area's at 960, rest is 655 and the popup moves by -345. The buttons are disabled for the
    // same duration.
    getUINode()->runAction(glideBy(rest - screenTop, kInvitationDropSeconds));
    AutoButtonTouchDisableTrue(kInvitationDropSeconds);
}

void WithPlayRecvPopup::InitUI() {
    const bool isNineteen = m_board == kMatchNineteen;
    const std::string name = shownName(m_invite.nickname);
    const Z4String facts[] = {
        isNineteen ? formatText("%s %s", name, GameSystemMgr::RankText(m_invite.rank)) : name,
        tableText("IDS_ZURIV_BETDLGBET_9", +m_invite.wins, +m_invite.losses),
        NumToStringByComma(m_invite.energy),
        NumToStringByComma(m_invite.money),
    };
    // Lines count from 1: the first fact goes to "<text>info1-1" beside the label "<text>info1",
    // whose text has number 1 as well. The order of `facts` must therefore match the numbered
    // texts.
    for (int line = 1; const Z4String& fact : facts) {
        GameSystemMgr::SetFontString(this, formatText("<text>info%d", line),
                                     numberedText("IDSM_INVITEPOPUP_MSG_", line));
        GameSystemMgr::SetFontString(this, formatText("<text>info%d-1", line), fact);
        ++line;
    }
    GameSystemMgr::ShowZ4Font(this, "<text>19", isNineteen);
    GameSystemMgr::ShowZ4Font(this, "<text>9", !isNineteen);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>check", false);
    schedule(&WithPlayRecvPopup::OnSecondTimer, 1);
}

void WithPlayRecvPopup::onCommand(Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>confirm", [&] { OnClickYes(); }},
                 {"<btn>cancel|<btn>close", [&] { refuse(kRefusalDeclined); }},
                 {"<btn>refuse_inviting", [&] { OnClickCheck(); }}});
}

void WithPlayRecvPopup::OnClickYes() {
    if (m_board == kMatchNineteen)
        GetPacketProcessMan()->SP_REQ_SV_BDWITHGAME_ALLOW(m_invite);
    else
        GetPacketProcessMan()->SP_REQ_NINE_LINE_RANKING_MATCH_ALLOW(m_invite);
    // Has to precede closePopup, or onClosePopup would send a refusal after the acceptance.
    m_refusal.reset();
    closePopup();
}

void WithPlayRecvPopup::OnClickCheck() {
    GameSystemMgr::ShowZ4Sprite(this, "<scene>check", true);
    SettingInviteDeny();
    refuse(kRefusalDeclined);
}

void WithPlayRecvPopup::OnSecondTimer(float) {
    // The timer is not unscheduled on closing, so a late tick must not replace the answer already
    // chosen.
    if (++m_tickCount >= kInvitationSeconds && !isClosing())
        refuse(kRefusalNoAnswer);
}

void WithPlayRecvPopup::refuse(InviteRefusal refusal) {
    m_refusal = refusal;
    closePopup();
}

void WithPlayRecvPopup::SettingInviteDeny() {
    // Reads the old setting while clearing it. If invitations for this board were already off,
    // nothing has changed and no configuration is sent.
    if (!std::exchange(acceptsInvitations(m_board), false))
        return;
    GetPlayerMgr()->SendClientConfig(); // Not stored: it lasts until the next connection.
}

void WithPlayRecvPopup::onClosePopup() {
    // An empty m_refusal means the invitation was accepted.
    if (m_refusal)
        GameSystem()->SendRefuseLogic(m_invite.userNum, m_invite.id.utf16(), *m_refusal, m_autoMatchingSeq,
                                      m_board);
}
