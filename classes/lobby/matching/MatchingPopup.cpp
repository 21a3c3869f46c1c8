/*
 * Runs the play menu, where each board size offers a direct match through the server and an
 * automatic challenge through the lobby. Both pass checkBoardOpen and call OnClickStopAuto before
 * they start, so one search replaces another. m_directMatchRegistered marks a direct search; the
 * lobby's own state tells whether an automatic one runs. The search sign follows both, and its
 * visibility decides what the close button does.
 */
#include "lobby/matching/MatchingPopup.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/ForMembers.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/ShopHandlers.h"
#include "flow/cSceneManager.h"
#include "lobby/LobbyScene.h"
#include "lobby/matching/InviteSettings.h"
#include "platform_common/money/Prices.h"
#include "state/ClientChannelMgr.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

constexpr const char* kSearchSign = "<scene>finding";
constexpr const char* kHelpBalloon = "<scene>balloon2";

constexpr int kFirstNineLineHour = 10;
constexpr int kLastNineLineHour = 21;
constexpr int kNineLineGroup = 2;
constexpr int kNineLineChannel = 1;
constexpr float kClosedNoticeSeconds = 3;

/// False, with a notice that says why, when there are no games on that board here and now.
bool checkBoardOpen(MatchBoard board) {
    // These two checks apply to both boards, and the hours and the channel only to nine lines.
    if (GameSystem()->ProcessGuestCheck() || GameSystem()->ProcessMaintance())
        return false;
    if (board != kMatchNine)
        return true;
    // The channel counts only while checkNineServer is set, and then group and channel must both
    // match: group 2 with channel 3 is refused.
    const bool wrongChannel = GameSystem()->GetGameConfig().checkNineServer &&
                              (GetClientChannelMgr()->GetCurrentGroup() != kNineLineGroup ||
                               GetClientChannelMgr()->GetCurrentChannel() != kNineLineChannel);
    // Only one reason is shown, and closed hours take precedence over a wrong channel. Null means
    // that the board is open.
    const char* reason = MatchingPopup::CheckNineMatchTime() ? "IDSM_NINEMATCH_TIME_NOTICE"
                         : wrongChannel                      ? "IDSM_NINEMATCH_MIDDLESERVER"
                                                             : nullptr;
    if (reason)
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText(reason), kClosedNoticeSeconds);
    return !reason;
}

} // namespace

MatchingPopup* MatchingPopup::createPopup() {
    return makePopup<MatchingPopup>(
        {.file = "spr/waiting_list.z4spr", .multiScene = "pop_matching", .open = ePopupActionType::None},
        &MatchingPopup::InitUI);
}

bool MatchingPopup::CheckNineMatchTime() {
    const int hour = GetClientTime()->GetLocalTime().GetSystemTime().hour;
    // True means closed. Both limits are open hours, so games run from 10:00 to 21:59: hour 21
    // gives false, hours 9 and 22 give true.
    return hour < kFirstNineLineHour || hour > kLastNineLineHour;
}

void MatchingPopup::InitUI() {
    m_listening.notification(LobbyScene::kSearchStarted, &MatchingPopup::ShowMatchingState);
    m_listening.notification(LobbyScene::kSearchEnded, &MatchingPopup::HideMatchingState);
    GameSystemMgr::ShowZ4Sprite(this, kHelpBalloon, false);
    // The animation is started once here and loops; from then on ShowMatchingUI only shows or
    // hides the sign.
    if (auto* sign = getControlAs<CCZ4Sprite>(kSearchSign)) {
        sign->setAniPlayLoop(true);
        sign->playAnimation();
    }
    const std::int64_t cost = GetPlayerMgr()->GetMyPlayCost();
    // A player whose games cost nothing gets a fixed text in place of an amount of 0.
    const Z4String fee = cost ? tableText("play_fee", MoneyToString(cost)) : tableText("IDSM_PLAY_MONEY_PATH");
    for (const char* label : {"<text>19_3_3", "<text>9_3_3"})
        GameSystemMgr::SetFontString(this, label,
                                     tableText("play_stake", MoneyToStringWithG(kDirectMatchStake), fee));
    ShowMatchingUI(false);
}

void MatchingPopup::ShowMatchingUI(bool searching) {
    GameSystemMgr::ShowZ4Sprite(this, kSearchSign, searching);
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>refuse", !searching);
}

void MatchingPopup::RecvRefuseInvite(const std::string& nickname, MatchBoard board) {
    (board == kMatchNineteen ? m_inviteRefusers : m_nineRankRefusers).push_back(nickname);
}

void MatchingPopup::onCommand(Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>19_btn", [&] { requestDirectGame(kMatchNineteen); }},
                 {"<btn>9_btn", [&] { requestDirectGame(kMatchNine); }},
                 {"<btn>19", [&] { toggleAutoChallenge(kMatchNineteen); }},
                 {"<btn>9", [&] { toggleAutoChallenge(kMatchNine); }},
                 {"<btn>auto", whileOpen([] { GetSceneMgr()->ChangeScene(SCENE_AI_PLAY); })},
                 {"<_btn>close_match", [&] { OnClickStopAuto(); }},
                 {"<btn>info|<_btn>empty2", [&] { OnClickInfo(); }},
                 {"<btn>close|<btn>refuse", [&] { OnClickClose(); }}});
}

void MatchingPopup::OnClickInfo() {
    if (Node* balloon = getControl(kHelpBalloon))
        balloon->setVisible(!balloon->isVisible());
}

void MatchingPopup::OnClickClose() {
    const Node* sign = getControl(kSearchSign);
    // Has to be read before OnClickStopAuto, which hides the sign. During a search the first press
    // therefore only ends the search, and a second one closes the popup.
    const bool wasSearching = sign && sign->isVisible();
    OnClickStopAuto();
    if (!wasSearching)
        closePopup();
}

void MatchingPopup::OnClickStopAuto() {
    // The flag is cleared before the lobby is told to stop. If kSearchEnded arrives during that
    // call, HideMatchingState then finds no direct match and hides the sign.
    const bool direct = std::exchange(m_directMatchRegistered, false);
    if (LobbyScene* lobby = LobbyScene::current(); lobby && (direct || lobby->GetAutoChallengeState().IsActive()))
        lobby->StopAutoChallenge();
    ShowMatchingUI(false);
}

void MatchingPopup::toggleAutoChallenge(MatchBoard board) {
    if (!checkBoardOpen(board))
        return;
    allowInvitations(board);
    LobbyScene* lobby = LobbyScene::current();
    if (!lobby)
        return;
    // The server holds one registration for a player, so there is one search at a time.
    const bool wasRunning = lobby->GetAutoChallengeState().IsActive();
    // wasRunning is taken beforehand because this call ends the search. The board is not compared,
    // so pressing either automatic button during an automatic challenge just stops it. If only a
    // direct match was registered, that is withdrawn and the new challenge goes on to start.
    OnClickStopAuto();
    if (wasRunning)
        return;

    BD_RULE rule{};
    // MakeBDRule runs only if the player has enough play money. Any error other than 0 is shown
    // and no challenge starts, though an earlier direct match has already been withdrawn by then.
    if (const int error =
            GetPlayerMgr()->CheckMyPlayMoney() ? GetPlayerMgr()->MakeBDRule(rule, nullptr) : kTooLittleToPlay)
        return MsgInterfaceMgr()->ShowMakeBDRuleError(error);
    lobby->StartAutoChallenge(rule, board);
}

void MatchingPopup::requestDirectGame(MatchBoard board) {
    if (!checkBoardOpen(board))
        return;
    // The money must cover the stake and the play cost together, and the exact sum is enough. If
    // the stake were 100 and the cost 10, 110 would pass and 109 would not.
    if (GetPlayerMgr()->GetUserInfo().money < kDirectMatchStake + GetPlayerMgr()->GetMyPlayCost()) {
        GameSystem()->ShowMessageBoxC(getParent(), "IDSM_MYOSU_LACK_MONEY", kTagLowMessageBox,
                                      eCommonPopupKind::Basic, eCommonPopupBtn::YesNo,
                                      MoveShopPopupHandler::CreateHandler(SHOPITEM_BOARD)->yes());
        return;
    }
    // A second press for the same board sends no second registration. A press for the other board
    // goes on, ends the first search and registers anew.
    if (m_directMatchRegistered && m_directMatchType == board)
        return;
    OnClickStopAuto();
    allowInvitations(board);
    // Both fields are set after OnClickStopAuto, which would otherwise clear the new
    // registration's flag and withdraw it.
    m_directMatchType = board;
    m_directMatchRegistered = true;
    if (LobbyScene* lobby = LobbyScene::current())
        lobby->NoteDirectGame(board);
    GetPacketProcessMan()->SP_MSG_AUTO_MATCH_REGIST_REQ_DIRECT(board, 0);
    // The sign appears as soon as the request is sent, without waiting for an answer.
    ShowMatchingUI(true);
}
