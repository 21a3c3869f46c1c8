// The commentary of a live match, and the count of unread chat lines.

#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "lobby/commentary/CommentaryPopup.h"
#include "mirel2d/base/Missing.h"
#include "net/RawMessages.h"
#include "room/online/GameScene.h"
#include "state/PlayerMgr.h"
#include "ui/layer/CCZ4UILayerEx.h"

#include <algorithm>

namespace {

constexpr int kMostUnreadLines = 99;

} // namespace

void GameScene::PP_RES_LIVEMATCH_NC_ALLREFERENCE(const CRES_LIVEMATCH_NC_ALLREFERENCE& message) {
    // An answer may arrive after the user has moved on to another room; its commentary must not
    // mix with this one's.
    if (message.roomNum() != GameSystem()->GetActiveRoomNum())
        return;
    for (const LIVEMATCH_GUIDEINFO& guide : message.commentary())
        AddCommentary(guide);
}

void GameScene::PP_RES_LIVEMATCH_NC_ONEREFERENCEGUIDE(const CRES_LIVEMATCH_NC_ONEREFERENCEGUIDE& message) {
    if (message.roomNum() == GameSystem()->GetActiveRoomNum())
        AddCommentary(message.commentary());
}

void GameScene::AddCommentary(const LIVEMATCH_GUIDEINFO& guide) {
    // A multimap puts an equal key behind those already there, which keeps several comments on one
    // move in order of arrival. The sign for new commentary is left off while the popup is open.
    m_guides.emplace(int{guide.moveNum}, guide);
    if (!IsDisplayCommentaryPopup())
        DisplayNewCommentary(true);
}

bool GameScene::IsDisplayCommentaryPopup() const {
    // The room chat has the same tag.
    return dynamic_cast<CommentaryPopup*>(GameSystemMgr::FindPopupOn(this, kTagChat)) != nullptr;
}

void GameScene::DisplayNewCommentary(bool show) {
    const mirel2d::MayBeMissing optional; // only the watchers' layout has commentary
    if (getBG())
        GameSystemMgr::ShowZ4Sprite(getBG(), "<_scene>new_exposition", show);
}

void GameScene::openCommentary() {
    DisplayNewCommentary(false);
    MsgInterfaceMgr()->ShowCommentaryPopup();
}

void GameScene::IncreaseUnreadChatNotice() {
    // With the setting off, lines are not counted at all, so turning it on later does not bring up
    // earlier ones. The count stays at 99 once it gets there.
    if (GetPlayerMgr()->settings.speechbubble)
        showUnreadChat(std::min(m_unreadChatCount + 1, kMostUnreadLines));
}

void GameScene::showUnreadChat(int count) {
    // Stored before the background is checked, so that a count set without a layout is not lost;
    // InitUI shows it once there is one.
    m_unreadChatCount = count;
    if (!getBG())
        return;
    GameSystemMgr::SetFontString(getBG(), "<_text>num", std::to_string(count));
    GameSystemMgr::ShowZ4Sprite(getBG(), "<scene>num", count > 0);
}

void GameScene::openChat() {
    // Opening the chat counts as reading it, so the counter goes back to 0 and its sign
    // disappears.
    MsgInterfaceMgr()->ShowRoomChattingPopup();
    showUnreadChat(0);
}
