// Game records, problems and study courses.

#include "CommProtoMSG.pb.h"
#include "analytics/Q9orvunLogAPI.h"
#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/OwnRequest.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/RecordReader.h"
#include "platform_common/ShopCodes.h"
#include "records/shop/ShopScene.h"
#include "room/RoomBase.h"
#include "room/RoomUser.h"
#include "state/MyosuManager.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"

using namespace ProtoMSG;

namespace {

void PP_RES_GIBO112(const RES_SV_GIBO112& answer) {
    constexpr int kReported = 0, kLastResult = 6;
    // A lost result would read as 0, which is kReported, and would announce a report that may not
    // have gone through.
    if (!answer.has_result() || !GameSystem()->FindActiveRoom(answer.room_num()))
        return;
    // The whole room hears that a game was reported; a refusal is for the one who tried.
    const int result = answer.result();
    const bool isOwn = GetPlayerMgr()->IsOwnId(readText(answer.id()));
    // For example, 0 is shown to everybody in the room, 3 only to the player whose id the answer
    // names, and 7 or -1 to nobody. The text number below therefore stays within 0 to 6.
    if (result != kReported && !(isOwn && result > kReported && result <= kLastResult))
        return;
    MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None, numberedText("IDS_GIBO112RET_", result));
}

// Takes over the player's progress as one stream. An empty stream is ignored, so that it cannot
// replace what is already held.
void PP_SV_USER_MYOSU_PLAY_INFO(const PROTO_SV_USER_MYOSU_PLAY_INFO& news) {
    if (namesThisPlayer(news.user_cn()) && !news.info_stream().empty())
        MyosuMgr()->playInfo().SetPlayInfoStream(news.info_stream());
}

// Takes over the list of bought courses as one stream; a single purchase is added to the same
// object by keepBoughtCourse.
void PP_SV_USER_MYOSU_STUDY_BUY_INFO(const PROTO_SV_USER_MYOSU_STUDY_BUY_INFO& news) {
    if (namesThisPlayer(news.user_cn()) && !news.info_stream().empty())
        MyosuMgr()->studyBuyInfo().SetMyosuStudyBuyInfoStream(news.info_stream());
}

/// Keeps the progress that an answer about a problem carries, and gives the problem's group; nothing for an answer
/// to somebody else.
std::optional<int> keepProgress(const auto& answer) {
    // Both checks stand before the store, so that an unreadable record or another player's
    // progress never reaches playInfo. The three problem handlers below rely on this and do
    // nothing more with the answer when it gives nothing.
    const auto progress = readRecord<USER_MYOSU_GROUP_INFO>(answer.myosu_group_info());
    if (!progress || !namesThisPlayer(answer.user_cn()))
        return {};
    MyosuMgr()->playInfo().SetGroupInfo(*progress);
    return progress->groupId;
}

void PP_RES_USER_MYOSU_USE_SERVICE(const PROTO_RES_USER_MYOSU_USE_SERVICE& answer) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    // The progress is stored even if the result flag is missing; only the display of the result
    // depends on that flag. The group shown comes from the stored record, the stage from the
    // answer.
    if (const auto group = keepProgress(answer); group && answer.has_result_flag())
        MsgInterfaceMgr()->ShowUserMyosuUseServiceResult(answer.result_flag(), *group, answer.req_stage_num(),
                                                         answer.retry_flag() != 0);
}

void PP_RES_USER_MYOSU_CLEAR_STAGE(const PROTO_RES_USER_MYOSU_CLEAR_STAGE& answer) {
    // Leaves before NoteReportHeard, so that an answer to somebody else does not count as the
    // answer to this player's report.
    if (!keepProgress(answer))
        return;
    MyosuMgr()->NoteReportHeard();
    // The new progress is already stored by keepProgress, so listeners that redraw at once read
    // the current state.
    postNotification(Notification::kProblemSolved);
    MsgInterfaceMgr()->ShowUserMyosuClearResult(answer.result_flag());
}

void PP_RES_USER_MYOSU_USE_HINT(const PROTO_RES_USER_MYOSU_USE_HINT& answer) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    if (keepProgress(answer) && answer.has_result_flag())
        MsgInterfaceMgr()->ShowUserMyosuUseHintResult(answer.result_flag());
}

// Books a successful purchase. The server sends the balance that remains, so it is assigned and no
// price is subtracted here. Balance and course are both set before the notifications, because the
// screens redraw from them.
void keepBoughtCourse(int courseId, int64_t diamondsLeft) {
    PlayerMgr& player = *GetPlayerMgr();
    player.diamonds = diamondsLeft;
    MyosuMgr()->studyBuyInfo().SetBuyInfo(courseId);
    postNotification(Notification::kMoneyChanged);
    postNotification(Notification::kCoursesChanged);
    // The price for the log comes from the course table. A course missing there is still kept as
    // bought, but is not logged.
    if (const StudyListInfo* course = Spec()->GetStudyListSpec(courseId))
        GetLogAPI()->StudyBuy(mirel2d::Clock::wallSeconds(), player.GetUserCN(), player.GetUserID(), courseId,
                              course->price);
}

void PP_RES_USER_MYOSU_STUDY_BUY(const PROTO_RES_USER_MYOSU_STUDY_BUY& answer) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    // A missing balance would read as 0 and wipe out the player's diamonds, and a missing flag
    // could pass for a real result, so the answer is dropped without either.
    if (!namesThisPlayer(answer.user_cn()) || !answer.has_result_flag() || !answer.has_user_diamond())
        return;
    if (answer.result_flag() == kCourseBought) {
        keepBoughtCourse(answer.study_unique(), answer.user_diamond());
    } else if (answer.result_flag() == kCourseTooDear) {
        // Too few diamonds leads to a question rather than a plain notice, and its callback opens
        // the shop at SHOPITEM_CASH.
        GameSystem()->AskYesNo(tableText("IDSM_BUY_NOTICE_LACK_DIAMOND"), kTagMessageBox,
                               [](mirel2d::Node*) { ShopScene::Open(SHOPITEM_CASH); });
    } else {
        // Any other result is shown with its number in the text; balance and courses stay as they
        // were.
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_BUYSTIDU_RESULT_FAILED", answer.result_flag()), 1);
    }
}

// Shared by the requests about one problem, which is named by its group and its stage within the
// message.
template <class Request>
Request stageRequest(int group, int stage) {
    auto request = ownRequest<Request>();
    request.set_group_num(group);
    request.set_stage_num(stage);
    return request;
}

template <class Request>
Request courseRequest(int studyId) {
    auto request = ownRequest<Request>();
    request.set_study_unique(studyId);
    return request;
}

} // namespace

/// A course starts without waiting for the answer, which has no handler.
void PacketProcessManager::AddRecordHandlers() {
    // The message id is deduced from the type of the handler's parameter, so changing that type
    // also changes which message the handler receives.
    on(PP_RES_GIBO112);
    on(PP_SV_USER_MYOSU_PLAY_INFO);
    on(PP_RES_USER_MYOSU_USE_SERVICE);
    on(PP_RES_USER_MYOSU_CLEAR_STAGE);
    on(PP_RES_USER_MYOSU_USE_HINT);
    on(PP_SV_USER_MYOSU_STUDY_BUY_INFO);
    on(PP_RES_USER_MYOSU_STUDY_BUY);
}

// The caller chooses the key, page and board size; the flag and both rank fields are the same in
// each request.
void PacketProcessManager::SP_REQ_GIBOLIST(int keyKind, Utf16View key, int page, int boardSize) {
    constexpr int kAnyRank = 3;
    REQ_SV_GIBOLIST request;
    request.set_jpost_flag(0);
    request.set_key_kind(keyKind);
    request.set_key(textBytes(key));
    request.set_rank1(kAnyRank);
    request.set_rank2(kAnyRank);
    request.set_page(page);
    request.set_board_size(boardSize);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_GIBOLIST_DOWN(int64_t recordNo) {
    REQ_SV_GIBOLIST_DOWN request;
    request.set_no(recordNo);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_PROGIBOLIST(Utf16View playerName, int page) {
    REQ_SV_PROGIBOLIST request;
    // The key kind follows from the name: an empty one sends 0 with an empty id, any other sends 1
    // with the name as the id.
    request.set_key_kind(playerName.empty() ? 0 : 1);
    request.set_id(textBytes(playerName));
    request.set_page(page);
    sendToGameServer(request);
}

// Sends nothing unless the room exists and the player is found in it by nickname, because the
// server is told the player's slot there.
void PacketProcessManager::SP_REQ_GIBO112(int roomNum, int kind, int reason, Utf16View chat) {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    const RoomBase* room = GameSystem()->FindRoomByRoomNum(roomNum);
    const RoomUser* place = room ? room->FindRoomUserByNickName(Utf8View(me.nickname.utf8())) : nullptr;
    if (!place)
        return;
    auto request = ownRequest<REQ_SV_GIBO112>();
    request.set_room_num(roomNum);
    // This is the slot in the room, not the account's user number.
    request.set_player_num(place->m_slotNum);
    request.set_kind(kind);
    request.set_id(textBytes(me.id.utf16()));
    request.set_submit_reason(reason);
    request.set_chat_data(textBytes(chat));
    sendToGameServer(request);
}

// For these two the player waits. Whatever came in first would change what the answer is for, or leave it behind.

void PacketProcessManager::SP_REQ_USER_MYOSU_USE_SERVICE(int group, int stage, bool retry, bool pay) {
    auto request = stageRequest<PROTO_REQ_USER_MYOSU_USE_SERVICE>(group, stage);
    request.set_retry_flag(retry);
    request.set_use_money_flag(pay);
    // The template argument names the answer to wait for. While an identical request awaits it, no
    // second one goes out; the same stage with another retry or pay flag is a different request.
    sendOnceToGameServer<PROTO_RES_USER_MYOSU_USE_SERVICE>(request);
    // Raised even when the request was held back as a repeat, since the first one's answer is
    // still due and will take it down.
    MsgInterfaceMgr()->ShowWaittingPopup(true, MessageInterfaceManager::kAnswerSeconds);
}

void PacketProcessManager::SP_REQ_USER_MYOSU_USE_HINT(int group, int stage) {
    sendOnceToGameServer<PROTO_RES_USER_MYOSU_USE_HINT>(stageRequest<PROTO_REQ_USER_MYOSU_USE_HINT>(group, stage));
    MsgInterfaceMgr()->ShowWaittingPopup(true, MessageInterfaceManager::kAnswerSeconds);
}

// Reports a solved problem without raising the popup, so the player can go on.
// PP_RES_USER_MYOSU_CLEAR_STAGE later stores the progress and notes that the report was heard.
void PacketProcessManager::SP_REQ_USER_MYOSU_CLEAR_STAGE(int group, int stage) {
    sendToGameServer(stageRequest<PROTO_REQ_USER_MYOSU_CLEAR_STAGE>(group, stage));
}

void PacketProcessManager::SP_REQ_USER_MYOSU_STUDY_PLAY(int studyId) {
    sendToGameServer(courseRequest<PROTO_REQ_USER_MYOSU_STUDY_PLAY>(studyId));
}

// Does not raise the popup itself, though the answer's handler lowers it. Nothing is booked until
// that answer arrives with the new balance.
void PacketProcessManager::SP_REQ_USER_MYOSU_STUDY_BUY(int studyId) {
    sendToGameServer(courseRequest<PROTO_REQ_USER_MYOSU_STUDY_BUY>(studyId));
}
