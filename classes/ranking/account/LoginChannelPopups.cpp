/*
 * Asks the player how to go on when a login channel is being connected. The popups share one
 * builder, which picks the scene, fills a black and a red text and hides the buttons that do not
 * apply. The two that concern a channel keep the index of the chosen option from creation until a
 * button is pressed, and pass it on when the player agrees. Refusing also closes the connect
 * notice, so that it does not outlive the question.
 */
#include "ranking/account/LoginChannelPopups.h"

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/ConnectionHandlers.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "ranking/notices/CommonPopup.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

namespace {

template <class Popup>
Popup* makeChannelPopup(const char* multiScene, const char* plainTextId, const char* warningTextId,
                        std::initializer_list<const char*> hiddenButtons,
                        int touchPriority = BaseZ4Popup::kSignInTouchPriority) {
    const PopupArt art{.file = "spr/basic_popup.z4spr",
                       .multiScene = multiScene,
                       .open = ePopupActionType::None,
                       .touchPriority = touchPriority,
                       .asks = true};
    // The setup captures the arguments by reference, so it may run only while this call lasts.
    return makePopup<Popup>(art, [&](Popup& popup) {
        GameSystemMgr::SetFontString(&popup, "<text>text_black", tableText(plainTextId));
        GameSystemMgr::SetFontString(&popup, "<text>text_red", tableText(warningTextId));
        for (const char* button : hiddenButtons)
            GameSystemMgr::ShowZ4MenuItem(&popup, button, false);
    });
}

// Both go together: closing the popup alone would leave the notice of a running connection on the
// screen.
void giveUpSignIn(BaseZ4Popup& popup) {
    MsgInterfaceMgr()->CloseConnectNoticePopup();
    popup.closePopup();
}

} // namespace

ChannelOptionUsedChannelIDPopup* ChannelOptionUsedChannelIDPopup::createPopup(int optionIndex) {
    // The "alarm" scene holds a centre button as well as a pair; this question needs the pair,
    // while the game centre's popup hides the pair and keeps the centre one.
    auto* popup = makeChannelPopup<ChannelOptionUsedChannelIDPopup>(
        "alarm", "IDSM_USED_CHANNEL_ID1", "IDSM_USED_CHANNEL_ID2", {"<btn>confirm_center"});
    // The index is stored after the builder returns, as the shared setup knows nothing of it;
    // creation may fail and give null.
    if (popup)
        popup->m_optionIndex = optionIndex;
    return popup;
}

void ChannelOptionUsedChannelIDPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {
                    {"<btn>confirm", [&] { OnClickLoadChannelConnect(); }},
                    {"<btn>cancel", [&] { giveUpSignIn(*this); }},
                });
}

void ChannelOptionUsedChannelIDPopup::OnClickLoadChannelConnect() {
    // The handler gets the index now, because this popup is closed before the player answers the
    // second question.
    auto* handler = ChannelOptionUsedChannelIDCheckPopupHandler::CreateHandler(m_optionIndex);
    CommonPopup* box = GameSystem()->ShowMessageBoxC(GetSceneMgr()->getCurScene(), "IDSM_CHANNEL_OPTION_CHECK",
                                                     kTagChannelOption, eCommonPopupKind::Basic,
                                                     eCommonPopupBtn::YesNo, handler->yes(), handler->no());
    // The box goes one below the priority this popup was made with, so the two do not share a
    // level while both are open.
    if (box)
        box->changeTouchPriority(kSignInTouchPriority - 1);
    closePopup();
}

ChannelOptionNewChannelIDPopup* ChannelOptionNewChannelIDPopup::createPopup(int optionIndex) {
    auto* popup = makeChannelPopup<ChannelOptionNewChannelIDPopup>("alarm2", "IDSM_NEW_CHANNEL_ID1",
                                                                   "IDSM_NEW_CHANNEL_ID2", {});
    if (popup)
        popup->m_optionIndex = optionIndex;
    return popup;
}

void ChannelOptionNewChannelIDPopup::onCommand(mirel2d::Ref*, const char* command) {
    // Only the no closes anything here; the yes passes the stored index on and leaves the popup
    // open.
    pressButton(this, command,
                {{"<btn>yes", [&] { KWMgr()->SelectChannelConnectOption(m_optionIndex); }},
                 {"<btn>no", [&] { giveUpSignIn(*this); }}});
}

GameCenterLoginInfoPopup* GameCenterLoginInfoPopup::createPopup() {
    return makeChannelPopup<GameCenterLoginInfoPopup>("alarm", "IDSM_GAMECENTER_LOGIN_INFO_1",
                                                      "IDSM_GAMECENTER_LOGIN_INFO_2",
                                                      {"<btn>confirm", "<btn>cancel"}, kTouchPriority);
}

void GameCenterLoginInfoPopup::onCommand(mirel2d::Ref*, const char* command) {
    // Looked up at each press: in the login scene closing also gives up the sign-in, while
    // elsewhere there is none to give up and only the popup closes.
    const bool signingIn = GetSceneMgr()->getCurSceneEnum() == SCENE_LOGIN;
    pressButton(this, command, {{"<btn>confirm_center", [&] { signingIn ? giveUpSignIn(*this) : closePopup(); }}});
}
