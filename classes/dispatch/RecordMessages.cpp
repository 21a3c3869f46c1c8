// Game records, problems and study courses.

#include "dispatch/PacketProcessManager.h"

#include "analytics/Q9orvunLogAPI.h"
#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/OwnRequest.h"
#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/RecordReader.h"
#include "records/shop/ShopScene.h"
#include "room/RoomBase.h"
#include "room/RoomUser.h"
#include "state/MyosuManager.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "state/TableText.h"

using namespace ProtoMSG;

namespace {

bool PP_RES_GIBO112(char* frame, int length) {
    constexpr int kReported = 0, kLastResult = 6;
    const auto answer = receive<RES_SV_GIBO112>(frame, length);
    if (!answer || !GameSystem()->FindActiveRoom(answer->room_num()))
        return false;
    // The whole room hears that a game was reported; a refusal is for the one who tried.
    const int result = answer->result();
    const bool isOwn = GetPlayerMgr()->IsOwnId(readText(answer->id()));
    if (result != kReported && !(isOwn && result > kReported && result <= kLastResult))
        return false;
    MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None, numberedText("IDS_GIBO112RET_", result));
    return true;
}

bool PP_SV_USER_MYOSU_PLAY_INFO(char* frame, int length) {
    const auto news = receiveOwn<PROTO_SV_USER_MYOSU_PLAY_INFO>(frame, length);
    if (!news || news->info_stream().empty())
        return false;
    MyosuMgr()->playInfo().SetPlayInfoStream(news->info_stream());
    return true;
}

bool PP_SV_USER_MYOSU_STUDY_BUY_INFO(char* frame, int length) {
    const auto news = receiveOwn<PROTO_SV_USER_MYOSU_STUDY_BUY_INFO>(frame, length);
    if (!news || news->info_stream().empty())
        return false;
    MyosuMgr()->studyBuyInfo().SetMyosuStudyBuyInfoStream(news->info_stream());
    return true;
}

/// Keeps the progress that an answer about a problem carries, and then shows the answer.
template <class Answer>
bool receiveProgress(char* frame, int length, const std::function<void(const Answer&, int group)>& show) {
    const auto answer = receiveOwn<Answer>(frame, length);
    const auto progress = answer ? readRecord<USER_MYOSU_GROUP_INFO>(answer->myosu_group_info()) : std::nullopt;
    if (!progress)
        return false;
    MyosuMgr()->playInfo().SetGroupInfo(*progress);
    show(*answer, progress->groupId);
    return true;
}

bool PP_RES_USER_MYOSU_USE_SERVICE(char* frame, int length) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    return receiveProgress<PROTO_RES_USER_MYOSU_USE_SERVICE>(frame, length, [](const auto& answer, int group) {
        MsgInterfaceMgr()->ShowUserMyosuUseServiceResult(answer.result_flag(), group, answer.req_stage_num(),
                                                         answer.retry_flag() != 0);
    });
}

bool PP_RES_USER_MYOSU_CLEAR_STAGE(char* frame, int length) {
    return receiveProgress<PROTO_RES_USER_MYOSU_CLEAR_STAGE>(frame, length, [](const auto& answer, int) {
        MsgInterfaceMgr()->ShowUserMyosuClearResult(answer.result_flag());
    });
}

bool PP_RES_USER_MYOSU_USE_HINT(char* frame, int length) {
    return receiveProgress<PROTO_RES_USER_MYOSU_USE_HINT>(frame, length, [](const auto& answer, int) {
        MsgInterfaceMgr()->ShowUserMyosuUseHintResult(answer.result_flag());
    });
}

bool PP_RES_USER_MYOSU_STUDY_PLAY(char* frame, int length) {
    return receiveOwn<PROTO_RES_USER_MYOSU_STUDY_PLAY>(frame, length).has_value();
}

void keepBoughtCourse(int courseId, int64_t diamondsLeft) {
    PlayerMgr& player = *GetPlayerMgr();
    player.diamonds = diamondsLeft;
    MyosuMgr()->studyBuyInfo().SetBuyInfo(courseId);
    postNotification(Notification::kMoneyChanged);
    postNotification(Notification::kCoursesChanged);
    if (const StudyListInfo* course = Spec()->GetStudyListSpec(courseId))
        GetLogAPI()->StudyBuy(mirel2d::Clock::wallSeconds(), player.GetUserCN(), player.GetUserID(), courseId,
                              course->price);
}

bool PP_RES_USER_MYOSU_STUDY_BUY(char* frame, int length) {
    enum Result { kBought, kTooFewDiamonds };
    const auto answer = receiveOwn<PROTO_RES_USER_MYOSU_STUDY_BUY>(frame, length, Body::WellFormed);
    if (!answer)
        return false;
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    if (answer->result_flag() == kBought) {
        keepBoughtCourse(answer->study_unique(), answer->user_diamond());
    } else if (answer->result_flag() == kTooFewDiamonds) {
        GameSystem()->AskYesNo(tableText("IDSM_BUY_NOTICE_LACK_DIAMOND"), kTagMessageBox,
                               [](mirel2d::Node*) { ShopScene::Open(SHOPITEM_CASH); });
    } else {
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_BUYSTIDU_RESULT_FAILED", answer->result_flag()), 1);
    }
    return true;
}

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

void PacketProcessManager::AddRecordHandlers() {
    AddPPFunc(MsgId::RES_SV_GIBO112, this, PP_RES_GIBO112);
    AddPPFunc(MsgId::PROTO_SV_USER_MYOSU_PLAY_INFO, this, PP_SV_USER_MYOSU_PLAY_INFO);
    AddPPFunc(MsgId::PROTO_RES_USER_MYOSU_USE_SERVICE, this, PP_RES_USER_MYOSU_USE_SERVICE);
    AddPPFunc(MsgId::PROTO_RES_USER_MYOSU_CLEAR_STAGE, this, PP_RES_USER_MYOSU_CLEAR_STAGE);
    AddPPFunc(MsgId::PROTO_RES_USER_MYOSU_USE_HINT, this, PP_RES_USER_MYOSU_USE_HINT);
    AddPPFunc(MsgId::PROTO_SV_USER_MYOSU_STUDY_BUY_INFO, this, PP_SV_USER_MYOSU_STUDY_BUY_INFO);
    AddPPFunc(MsgId::PROTO_RES_USER_MYOSU_STUDY_PLAY, this, PP_RES_USER_MYOSU_STUDY_PLAY);
    AddPPFunc(MsgId::PROTO_RES_USER_MYOSU_STUDY_BUY, this, PP_RES_USER_MYOSU_STUDY_BUY);
}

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
    request.set_key_kind(playerName.empty() ? 0 : 1);
    request.set_id(textBytes(playerName));
    request.set_page(page);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_GIBO112(int roomNum, int kind, int reason, Utf16View chat) {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    const RoomBase* room = GameSystem()->FindRoomByRoomNum(roomNum);
    const RoomUser* place = room ? room->FindRoomUserByNickName(Utf8View(me.nickname.utf8())) : nullptr;
    if (!place)
        return;
    auto request = ownRequest<REQ_SV_GIBO112>();
    request.set_room_num(roomNum);
    request.set_player_num(place->m_slotNum);
    request.set_kind(kind);
    request.set_id(textBytes(me.id.utf16()));
    request.set_submit_reason(reason);
    request.set_chat_data(textBytes(chat));
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_USER_MYOSU_USE_SERVICE(int group, int stage, bool retry, bool pay) {
    auto request = stageRequest<PROTO_REQ_USER_MYOSU_USE_SERVICE>(group, stage);
    request.set_retry_flag(retry);
    request.set_use_money_flag(pay);
    sendToGameServer(request);
}

void PacketProcessManager::SP_REQ_USER_MYOSU_CLEAR_STAGE(int group, int stage) {
    sendToGameServer(stageRequest<PROTO_REQ_USER_MYOSU_CLEAR_STAGE>(group, stage));
}

void PacketProcessManager::SP_REQ_USER_MYOSU_USE_HINT(int group, int stage) {
    sendToGameServer(stageRequest<PROTO_REQ_USER_MYOSU_USE_HINT>(group, stage));
}

void PacketProcessManager::SP_REQ_USER_MYOSU_STUDY_PLAY(int studyId) {
    sendToGameServer(courseRequest<PROTO_REQ_USER_MYOSU_STUDY_PLAY>(studyId));
}

void PacketProcessManager::SP_REQ_USER_MYOSU_STUDY_BUY(int studyId) {
    sendToGameServer(courseRequest<PROTO_REQ_USER_MYOSU_STUDY_BUY>(studyId));
}
