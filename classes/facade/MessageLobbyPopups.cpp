/*
 * Opens and closes the popups of the lobby. An opener has the popup class build the popup and
 * hands it to GameSystemMgr::ShowPopup together with a kind from PopupTag.h, which becomes its
 * tag. Closing goes one of two ways: by that tag through RemovePopup, or through the s_instance of
 * the popup class. The question about the invite setting takes another path: AskYesNo gets a text
 * and the answer of a handler.
 */
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/CommunityHandlers.h"
#include "lobby/ChannelPopup.h"
#include "lobby/GiboSelectPopup.h"
#include "lobby/matching/PlayPopupEx.h"
#include "lobby/matching/WithPlayRecvPopup.h"
#include "lobby/matching/WithPlaySendPopup.h"
#include "ranking/notices/NoticePopup.h"
#include "ranking/shortcuts/NewsSelectPopup.h"
#include "ranking/shortcuts/StoreSelectPopup.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

void MessageInterfaceManager::ShowChallengePopup(bool challenging, bool roomFlag, const ROOMUSERINFO_C& opponent,
                                                 const BDPLAY& challenge, int roomNum) {
    GameSystem()->ShowPopup(PlayPopupEx::CreatePopup(challenging, roomFlag, opponent, challenge, roomNum),
                            kTagChallenge);
}

void MessageInterfaceManager::ShowOppUserNegotiatePopup() {
    GameSystem()->ShowPopup(
        NoticePopup::createPopup(tableText("IDSM_NEGOTIATE_NOTIFY"), NoticePopup::kSmall, 10, true),
        kTagOppUserNegotiate);
}

void MessageInterfaceManager::CloseOppUserNegotiatePopup() {
    GameSystem()->RemovePopup(kTagOppUserNegotiate);
}

void MessageInterfaceManager::ShowRequestPlayPopup(Utf16View userName) {
    // The name goes into the text as shownName gives it, not as the raw UTF-16 that came in.
    const Z4String text = tableText("IDSM_REQUEST_PLAY", shownName(userName));
    GameSystem()->ShowPopup(NoticePopup::createPopup(text, NoticePopup::kSmall, 3, true), kTagRequestPlay);
}

void MessageInterfaceManager::CloseRequestPlayPopup() {
    GameSystem()->RemovePopup(kTagRequestPlay);
}

void MessageInterfaceManager::ShowWithPlaySendPopup(const SMALLUSERINFO& user) {
    GameSystem()->ShowPopup(WithPlaySendPopup::CreatePopup(user), kTagWithPlaySend);
}

void MessageInterfaceManager::CloseWithPlaySendPopup() {
    // A null s_instance makes this a no-op, so a caller need not know whether the popup is open.
    if (WithPlaySendPopup::s_instance)
        WithPlaySendPopup::s_instance->closePopup();
}

void MessageInterfaceManager::ShowWithPlayRecvPopup(const USERINFO_C_INVITE& inviter, int64_t autoMatchingSeq,
                                                    MatchBoard board) {
    // kTagWithPlayRecv and kTagChannelOption are the same number, 10005, so a lookup by this tag
    // cannot tell the two apart.
    GameSystem()->ShowPopup(WithPlayRecvPopup::CreatePopup(inviter, autoMatchingSeq, board), kTagWithPlayRecv);
}

void MessageInterfaceManager::ShowCheckInviteSettingPopup() {
    // The box keeps the autoreleased handler alive. Only its yes is handed over; it switches the
    // invite settings on, saves them and sends them.
    GameSystem()->AskYesNo(tableText("IDSM_ASK_INVITESETTING"), kTagLowMessageBox,
                           InviteSettingHandler::CreateHandler()->yes());
}

void MessageInterfaceManager::ShowChannelPopup() {
    GameSystem()->ShowPopup(ChannelPopup::createPopup(), kTagChannel);
}

void MessageInterfaceManager::CloseChannelPopup() {
    if (ChannelPopup::s_instance)
        ChannelPopup::s_instance->closePopup();
}

void MessageInterfaceManager::ShowGiboSelectPopup() {
    GameSystem()->ShowPopup(GiboSelectPopup::createPopup(), kTagGiboSelect);
}

void MessageInterfaceManager::ShowStoreSelectPopup() {
    GameSystem()->ShowPopup(StoreSelectPopup::createPopup(), kTagStoreSelect);
}

void MessageInterfaceManager::ShowNewsPopup() {
    GameSystem()->ShowPopup(NewsSelectPopup::createPopup(0), kTagNewsSelect);
}

void MessageInterfaceManager::ShowCommunityPopup() {
    // News and community share one popup class and one tag; the argument, 0 or 1, is all that
    // differs.
    GameSystem()->ShowPopup(NewsSelectPopup::createPopup(1), kTagNewsSelect);
}
