#pragma once

#include "SingletonPack.h"
#include "facade/Answer.h"
#include "mirel2d/base/Color.h"
#include "mirel2d/base/Ref.h"
#include "ranking/notices/NoticeTypes.h"
#include "room/RoomTypes.h"
#include "z4/text/TextView.h"

#include <cstdint>
#include <string>
#include <vector>

class AlarmPopup;
class BadNetworkNotifyPopup;
class BadNetworkReconnectPopup;
class CommonPopup;
class NoticePopup;
class RoomChatDataList;
class RoomDisconnectPopup;
struct BDPLAY;
struct CheckTimeNotice;
struct ROOMUSERINFO_C;
struct RoomChatData;
struct SMALLUSERINFO;
struct USERINFO_C_INVITE;
enum MatchBoard : int;

/// Chooses the words in front of an alarm's text.
enum class eAlarmType { None, RoomEnter, RoomOut, Game, PlayBetting, SectionBetting };

/// Opens every message popup, on the current scene and at the height of its kind. Without a scene nothing is shown,
/// and nothing but the server's news is queued. Each section names the source file of its operations.
class MessageInterfaceManager : public mirel2d::Ref {
public:
    /// How long the spinner waits for the answer to most requests.
    static constexpr float kAnswerSeconds = 10;

    // ---- Notices, waiting and the connection (MessageInterfaceManager.cpp) ----

    /// A notice of 0 seconds or less stays until it is closed.
    NoticePopup* ShowNoticeSmallPopup(Utf8View text, float seconds, bool closeOnTouch = true);
    NoticePopup* ShowNoticeLargePoup(Utf8View text, float seconds);
    /// Closes all notices, of either size.
    void CloseNoticeSmallPopup();
    AlarmPopup* ShowAlarmPopup(eAlarmType type, Utf8View text, bool immediate = false);
    void ShowPolicyAlarmPopup(Utf8View text);
    /// A message box that fades in, with the text of that id.
    CommonPopup* ShowQuestion(Utf8View textId, eCommonPopupBtn buttons, BoxAnswer ok, BoxAnswer no = {});
    /// Says that the connection is lost. Either answer starts over from the intro.
    void ShowStartOverQuestion();

    /// Shows or removes the spinner. While one is there no second is made, and the new time-out is dropped. With 0
    /// seconds it stays until it is removed.
    void ShowWaittingPopup(bool show, float seconds = 0, TimeoutAnswer timeout = {});
    void ShowWaittingPopupEx(bool show, bool dim, bool spin, float seconds, TimeoutAnswer timeout = {});

    /// In place of an open one.
    void ShowConnectNoticePopup(NoticeState state);
    void CloseConnectNoticePopup();
    /// Offers to connect again, and does so whatever the answer.
    void ShowDisconnectNetworkPopup();
    void ShowServerCheckTimePopup(const CheckTimeNotice& notice);
    /// These two give the open one, if there is one.
    BadNetworkNotifyPopup* ShowBadNetworkNotifyPopup();
    BadNetworkReconnectPopup* ShowBadNetworkReconnectPopup();
    void CloseBadNetworkNotifyPopup();
    void CloseBadNetworkReconnectPopup();
    /// Asks whether to quit, unless a popup is open that has a say in the back key.
    void ShowEndPopup();
    /// Unless forced, only for a player who has not seen it.
    void ShowTutorialPopup(bool force);
    void ShowGameGradePopup();
    /// This platform has no game centre.
    void ShowGameCenterLoginInfoPopup() {}

    // ---- Refusals (MessageRefusals.cpp) ----

    /// Stays until it is closed, and then leads to the lobby, but nobody out of a seat.
    void ShowRefuseEnterRoomErrorPopup(int code);
    void ShowRefuseCreateRoomPopup(int error);
    void ShowMakeBDRuleError(int error);
    void ShowRematchErrorPopup(int error, std::int64_t amount);
    void ShowCheckNickResult(int result, Utf8View nickname);
    void ShowChangeNickNameError(int error);

    // ---- The lobby, challenges and invitations (MessageLobbyPopups.cpp) ----

    void ShowChallengePopup(bool challenging, bool roomFlag, const ROOMUSERINFO_C& opponent,
                            const BDPLAY& challenge, int roomNum);
    void ShowOppUserNegotiatePopup();
    void CloseOppUserNegotiatePopup();
    void ShowRequestPlayPopup(Utf16View userName);
    void CloseRequestPlayPopup();
    void ShowWithPlaySendPopup(const SMALLUSERINFO& user);
    void CloseWithPlaySendPopup();
    void ShowWithPlayRecvPopup(const USERINFO_C_INVITE& inviter, std::int64_t autoMatchingSeq, MatchBoard board);
    /// Offers to switch invitations on.
    void ShowCheckInviteSettingPopup();
    void ShowChannelPopup();
    void CloseChannelPopup();
    void ShowGiboSelectPopup();
    void ShowStoreSelectPopup();
    void ShowNewsPopup();
    /// The chooser between friends and notes; GameSystemMgr::ShowCommunityPopup opens those themselves.
    void ShowCommunityPopup();

    // ---- Rooms and boards (MessageRoomPopups.cpp) ----

    void ShowOutRoomCheckPopup();
    /// Only one of these two is open at a time, and only in a room.
    void ShowRoomChattingPopup();
    void ShowCommentaryPopup();
    /// Gives the open one, if there is one. Only that about the own connection takes another one's place.
    RoomDisconnectPopup* ShowRoomDisconnectPopup(int roomNum, RoomDisconnectPopupType type);
    void CloseRoomDisconnectPopup();
    /// Also switches the rule board to estimating.
    void ShowCalcPowerPopup(mirel2d::Node* parent, int boardId);
    /// The try-out board over that rule board, which the parent must be the scene of.
    void ShowNoabogiPopup(mirel2d::Node* parent, int boardId, int moveOffset);
    void ShowAIPlaySettingPopup();
    void ShowAIPlayCountHousePopup();

    // ---- Betting (MessageBettingPopups.cpp) ----

    void ShowBetCountOverPopup(int count);
    void ShowBetMoneyOverPopup();
    /// For the active room's current section, if a bet is possible there.
    void ShowPlayBettingPopup();
    void ShowBettingInfoPopup();
    void ShowMoneyRecordSelectPopup();
    void ShowBettingRecordPopup();
    void ShowBettingLottoRecordPopup();
    void ShowMoneyRecrodPopup();
    void ShowAlarmLottoPopup();

    // ---- The shop and the problem service (MessageShopPopups.cpp) ----

    /// Asks whether to buy. Goods that are not `direct` go to the mail box.
    void ShowBuyNoticePopup(int goodsId, bool direct);
    void ShowBuyNoticeLackMoney(int goodsId);
    void ShowFreeChargePopup(int kind, std::int64_t amount, int count);
    void ShowPremiumInfoPopup(int kind);
    void ShowPremiumExpirePopup(std::int64_t time);
    void ShowUserMyosuRetryPopup();
    void ShowUserMyosuHintPopup();
    void ShowUserMyosuExitPopup();
    /// These three act on the server's answers.
    void ShowUserMyosuUseServiceResult(int result, int group, int stage, bool retry);
    void ShowUserMyosuClearResult(int result);
    void ShowUserMyosuUseHintResult(int result);

    // ---- The account (MessageAccountPopups.cpp) ----

    /// The first set-up; guests have none.
    void ShowUserInfoSettingPopup();
    void ShowWithDrawalPopup();
    void ShowWithDrawalNoticePopup();
    void ShowWithDrawalCancelPopup(std::int64_t time);
    void ShowWithDrwaalCompletePopup();
    void ShowQuarvelinSChannelOptionUsedChannelIDPopup(int optionIndex, int value);
    void ShowQuarvelinSChannelOptionNewChannelIDPopup(int optionIndex, int value);

    // ---- A room's chat lines (MessageRoomChat.cpp) ----

    /// Adds a line to the room's list, unless its sender is blocked. `admin` above 100 makes it the system's.
    void AddRoomChatData(int roomNum, int admin, int rank, Utf16View id, Utf16View nickname, Utf16View text);
    /// The same for a canned line.
    void AddRoomMacroChatData(int roomNum, int admin, int rank, Utf16View id, Utf16View nickname, int macroIndex,
                              int macroSubIndex);
    void AddRoomTextData(RoomChatDataList* lines, Utf8View text, mirel2d::Color4B colour);
    void AddRoomProgressTextData(RoomChatDataList* lines, Utf8View text);
    void AddRoomNoticeTextData(RoomChatDataList* lines, Utf8View text);
    /// Hands a line to the open chat popup, or counts it as unread.
    void UpdateRoomChatPopup(const RoomChatData& line);
    /// Every message of the server becomes the same alarm.
    void AddServerMsg(Utf16View text);
    /// For a new screen: the server has forgotten what it said, so whatever could not be read yet comes again.
    void RepeatUnreadNews();
    static std::string MakeColourScriptText(mirel2d::Color3B colour, Utf8View text);

private:
    void ShowNews(const std::string& text);

    std::vector<std::string> m_unreadNews;
    std::string m_newsReader; ///< The user id of the player whose they are.
};
