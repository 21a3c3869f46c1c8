/*
 * Turns the codes of refused requests into notices for the player. Codes for entering a room,
 * creating a room and changing a nickname are looked up in constant tables that lead to a text id,
 * which tableText then turns into words. The smaller sets of codes, for rules and rematches, are
 * told apart by plain comparisons. The current scene matters too: some refusals are kept quiet, or
 * answered with another popup, depending on where the player is.
 */
#include "betting/FreeChargePopup.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "platform_common/AccountCodes.h"
#include "platform_common/RoomCodes.h"
#include "ranking/notices/NoticePopup.h"
#include "state/PlayerMgr.h"
#include "text/AsWritten.h"
#include "text/MoneyText.h"
#include "text/TableText.h"

#include <map>

namespace {

using TextsByCode = std::map<int, const char*>;

// Returns the fallback for a code that is not in the table. The fallback may be null, and
// ShowChangeNickNameError relies on that to recognise an unknown code.
const char* textIdOf(int code, const TextsByCode& texts, const char* otherwise) {
    const auto text = texts.find(code);
    return text == texts.end() ? otherwise : text->second;
}

// A std::map keeps the first of two equal keys, so a code listed a second time would be dropped
// without notice. Codes not listed here get IDS_ENT_ROOM_ERR.
const TextsByCode kEnterRoomRefusals{
    {kRoomFaulty, "IDS_RI_ERR"},
    {kRoomGone, "IDS_NOTEXIST_ROOM"},
    {kRoomNotWatchable, "IDS_PLAYING_ROOM"},
    {kRoomFull, "IDS_OVER_MAXUSER"},
    {kRoomEnteredAlready, "IDS_ALREADY_INROOM"},
    {kRoomPasswordWrong, "IDS_WRONG_PASS"},
    {kRoomUserUnknown, "IDS_WRONG_ID"},
    {kRoomNumberUnknown, "IDS_ROOMID_ERROR"},
    {kRoomTooDear, "IDS_NOTEN_TOLVAR"},
    {kRoomsTooMany, "IDS_ZURIV_MAINSTR_60"},
    {kRoomPrivate, "IDS_ZURIV_MAINSTR_61"},
    {kRoomWhilePlaying, "IDS_ZURIV_MAINSTR_54"},
    {kRoomRankWrong, "IDS_ZURIV_MAINSTR_63"},
    {kRoomExpelled, "IDS_ZURIV_MAINSTR_65"},
    {kRoomForPremium, "IDS_ZURIV_ADD_92"},
    {kRoomSameDevice, "IDSM_ROOM_ERR_SAM_MAC_ADDR"},
    {kRoomNotReentered, "IDSM_ROOM_ERR_RECONNECT"},
};

// Codes not listed here get IDS_MAKE_ROOM_ERR.
const TextsByCode kCreateRoomRefusals{
    {kNewRoomNoneLeft, "IDS_OVER_ROOM"},
    {kNewRoomFaulty, "IDS_MAKEROOM_ERR"},
    {kNewRoomWhilePlaying, "IDS_ZURIV_MAINSTR_54"},
    {kNewRoomOneTooMany, "IDS_ZURIV_MAINSTR_55"},
    {kNewRoomWrongChannel, "IDS_ZURIV_MAINSTR_56"},
    {kNewRoomOpponentGone, "IDS_ZURIV_MAINSTR_57"},
    {kNewRoomOpponentPlaying, "IDS_ZURIV_MAINSTR_58"},
    {kNewRoomNotNow, "IDS_ZURIV_MAINSTR_59"},
};

/// The server's come first, then those of GameSystemMgr::LocalCheckNewNickName.
const TextsByCode kNicknameRefusals{
    {kNicknameNotSaved, "IDSM_ZURIV_MAINSTR_21"},
    {kNicknameNotSavedToo, "IDSM_ZURIV_MAINSTR_21"},
    {kNicknameNotSavedEither, "IDSM_ZURIV_MAINSTR_21"},
    {kNicknameUnusable, "IDSM_ZURIV_MAINSTR_22"},
    {kNicknameJustTaken, "IDSM_ZURIV_MAINSTR_20"},
    {GameSystemMgr::kNickBadWord, "IDS_ZURIV_ITEMUSE_1"},
    {GameSystemMgr::kNickNotAllowed, "IDS_ZURIV_ITEMUSE_2"},
    {GameSystemMgr::kNickWrongLength, "IDS_ZURIV_ITEMUSE_3"},
};

} // namespace

void MessageInterfaceManager::ShowRefuseEnterRoomErrorPopup(int code) {
    // Somebody in the game scene can see that a game is on, so this one refusal is dropped there.
    // In another scene the same code shows IDS_ZURIV_MAINSTR_54.
    if (code == kRoomWhilePlaying && GetSceneMgr()->getCurSceneEnum() == SCENE_GAME)
        return;
    NoticePopup* notice =
        ShowNoticeLargePoup(tableText(textIdOf(code, kEnterRoomRefusals, "IDS_ENT_ROOM_ERR")), -1);
    // The button leads back to the lobby. A failed re-entry uses a different way there than the
    // other refusals, so a new code gets MoveLobbyUnlessSeated unless it is added here.
    if (notice)
        notice->SetBtnNotice({GetSceneMgr(), code == kRoomNotReentered ? &cSceneManager::ZeviGameMoveLobby
                                                                       : &cSceneManager::MoveLobbyUnlessSeated});
}

void MessageInterfaceManager::ShowRefuseCreateRoomPopup(int error) {
    // The same exception as for entering, with the condition turned round: only
    // kNewRoomWhilePlaying in the game scene stays silent.
    if (error != kNewRoomWhilePlaying || GetSceneMgr()->getCurSceneEnum() != SCENE_GAME)
        ShowNoticeSmallPopup(tableText(textIdOf(error, kCreateRoomRefusals, "IDS_MAKE_ROOM_ERR")), 1);
}

void MessageInterfaceManager::ShowMakeBDRuleError(int error) {
    if (error != kTooLittleToPlay)
        return;
    // The offer to recharge is made in the lobby only; in other scenes a plain notice has to do.
    if (GetSceneMgr()->getCurSceneEnum() == SCENE_LOBBY)
        ShowFreeChargePopup(FreeChargePopup::kTooPoorToPlay, 0, 0);
    else
        ShowNoticeSmallPopup(tableText("IDS_STRING102"), 1);
}

// The amount appears in the texts about money and stakes and is ignored when the opponent has
// left. A code outside these four shows nothing.
void MessageInterfaceManager::ShowRematchErrorPopup(int error, int64_t amount) {
    if (error == kOpponentHasLeft)
        ShowNoticeSmallPopup(tableText("IDSM_OPP_USER_OUTROOM"), 1);
    else if (error == kTooPoorToStart || error == kTooPoorToStartToo)
        ShowNoticeSmallPopup(tableText("IDS_NOT_ENOUGH_PLAYMONEY", NumToStringByComma(amount)), 1);
    else if (error == kStakeTooHigh)
        ShowNoticeSmallPopup(tableText("stake_too_high", NumToStringByComma(amount)), 3);
}

void MessageInterfaceManager::ShowCheckNickResult(int result, Utf8View nickname) {
    // Without a nickname there is nothing to put into the text, so no notice appears. Every result
    // other than kNicknameFree gets the same negative text.
    if (nickname.isGiven())
        ShowNoticeSmallPopup(tableText(result == kNicknameFree ? "IDSM_ZURIV_ITEMUSE_5" : "IDSM_ZURIV_ITEMUSE_4",
                                       asWritten(nickname)),
                             2);
}

void MessageInterfaceManager::ShowChangeNickNameError(int error) {
    // Here an unknown code shows nothing, unlike the room refusals, which have a general text to
    // fall back on.
    if (const char* textId = textIdOf(error, kNicknameRefusals, nullptr))
        ShowNoticeLargePoup(tableText(textId), 2);
}
