#include "facade/GameSystemMgr.h"

#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/Registrations.h"
#include "facade/MessageInterfaceManager.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "platform_common/MessageId.h"
#include "platform_common/RecordReader.h"
#include "ranking/profile/UserInfoPopup.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "state/TableText.h"

using namespace ProtoMSG;

namespace {

constexpr int kSmallBoardLines = 9;

template <class Record>
void appendPage(PagedRecords<Record>& list, std::string_view field, int count) {
    const std::vector<Record> page = readRecords<Record>(field, count);
    list.records.insert(list.records.end(), page.begin(), page.end());
    list.pageCount += !page.empty();
}

/// Of two records with one name the first stays.
template <class Record>
void replaceByName(std::map<std::string, Record>& records, std::string_view field, int count) {
    records.clear();
    for (const Record& record : readRecords<Record>(field, count))
        records.emplace(record.name.utf8(), record);
}

} // namespace

void GameSystemMgr::RegisterMessages() {
    const auto add = [this](int id, auto handler) { GetPacketProcessMan()->AddPPFunc(id, this, handler); };
    add(MsgId::RES_SV_CALC_POWER_RESULT, &GameSystemMgr::PP_RES_CALC_POWER_RESULT);
    add(MsgId::RES_SV_CALC_POWER_ERROR, &GameSystemMgr::PP_RES_CALC_POWER_ERROR);
    add(MsgId::MSG_SV_USERINFO, &GameSystemMgr::PP_CSV_USERINFO);
    add(MsgId::RES_SV_FREEREFILL_COUNT, &GameSystemMgr::PP_RES_SV_FREEREFILL_COUNT);
    add(MsgId::RES_SV_FINALBET_INFO, &GameSystemMgr::PP_RES_FINALBET_INFO);
    add(MsgId::RES_SV_JOIN_LOTTO_INFO, &GameSystemMgr::PP_RES_SV_JOIN_LOTTO_INFO);
    add(MsgId::RES_SV_FINALBATTLEBET_INFO, &GameSystemMgr::PP_RES_SV_FINALBATTLEBET_INFO);
    add(MsgId::RES_SV_SELF_VERIFY, &GameSystemMgr::PP_RES_SELF_VERIFY);
    add(MsgId::PROTO_MSG_MOBILE_PREMIUM_INFO, &GameSystemMgr::PP_MSG_MOBILE_PREMIUM_INFO);
}

// Position estimates. Boards that belong to no room have handlers of their own for the same messages.

bool GameSystemMgr::PP_RES_CALC_POWER_RESULT(char* frame, int length) {
    const auto answer = receive<RES_SV_CALC_POWER_RESULT>(frame, length);
    const auto estimate = answer ? readRecord<CALCRESULT2>(answer->result()) : std::nullopt;
    if (!estimate || !ShowEstimate(answer->mobile_sub_num(), *estimate))
        return false;
    m_lastCalcResult.store(*estimate);
    return true;
}

bool GameSystemMgr::PP_RES_CALC_POWER_ERROR(char* frame, int length) {
    constexpr int kTooEarly = 4;
    const auto error = receive<RES_SV_CALC_POWER_ERROR>(frame, length);
    // Requests for the AI's game, a replay and a try-out board name no room.
    if (!error || (error->room_num() != 0 && !FindRoomByRoomNum(error->room_num())))
        return false;
    MsgInterfaceMgr()->ShowNoticeSmallPopup(
        tableText(error->result_type() == kTooEarly ? "IDS_ZURIV_ADD_98" : "IDS_ERROR_AGAIN"), 5);
    CalcPowerPopup* popup = CalcPowerPopup::s_instance; // on the scene, or on a try-out board
    if (popup)
        popup->CloseAction();
    return popup != nullptr;
}

bool GameSystemMgr::CheckCalcPower(int roomNum) {
    if (const CALCRESULT2* known = m_lastCalcResult.find(roomNum); known && ShowEstimate(roomNum, *known))
        return true;
    m_lastCalcResult.noteRequest(roomNum);
    return false;
}

bool GameSystemMgr::ShowEstimate(int roomNum, const CALCRESULT2& estimate) {
    RoomBase* room = FindRoomByRoomNum(roomNum);
    auto* popup = dynamic_cast<CalcPowerPopup*>(FindPopup(kTagCalcPower));
    if (!room || !popup)
        return false;
    m_lastCalcOwnerMap = estimate.scoreMap;
    room->ProcessCalculateResult(m_lastCalcOwnerMap);
    popup->SetCalcPowerInfo(estimate);
    return true;
}

// The player's record.

bool GameSystemMgr::PP_CSV_USERINFO(char* frame, int length) {
    RemovePopup(kTagWaiting);
    const auto message = receive<MSG_SV_USERINFO>(frame, length);
    if (!message)
        return false;
    const auto user = readRecord<USERINFO_C>(message->ui());
    if (user && message->is_mydata())
        GetPlayerMgr()->SetUserInfo(*user);
    else if (user && message->open_flag() != 0)
        ShowPopup(UserInfoPopup::createPopup(&*user, false), kTagUserInfo);
    return true;
}

bool GameSystemMgr::PP_RES_SV_FREEREFILL_COUNT(char* frame, int length) {
    const auto answer = receive<RES_SV_FREEREFILL_COUNT>(frame, length);
    if (!answer)
        return false;
    GetPlayerMgr()->freeRefillsLeft = answer->result_type() == 0 ? answer->count() : 0;
    postNotification(Notification::kUserChanged);
    return true;
}

bool GameSystemMgr::PP_RES_SELF_VERIFY(char* frame, int length) {
    const auto answer = receive<RES_SV_SELF_VERIFY>(frame, length);
    if (!answer)
        return false;
    RemovePopup(kTagWaiting);
    MsgInterfaceMgr()->ShowNoticeLargePoup(
        tableText(answer->is_success() ? "IDSM_SELF_AUTH_SUCCESS" : "IDSM_SELF_AUTH_FAIL"), 3);
    return true;
}

bool GameSystemMgr::PP_MSG_MOBILE_PREMIUM_INFO(char* frame, int length) {
    const auto premium = receive<PROTO_MSG_MOBILE_PREMIUM_INFO>(frame, length);
    USERINFO_C& player = GetPlayerMgr()->GetUserInfo();
    if (!premium || !player.hasUserCode(premium->user_cn()))
        return false;
    player.premiumCode = static_cast<uint16_t>(premium->grade());
    player.premiumEndTime = premium->end_time();
    player.premiumNoticeTime = premium->notice_time();
    return true;
}

// Bet records.

bool GameSystemMgr::PP_RES_FINALBET_INFO(char* frame, int length) {
    const auto page = receive<RES_SV_FINALBET_INFO>(frame, length);
    if (!page)
        return false;
    if (page->bet_info_count() || page->bet_info_count_pro() || page->bet_info_8dan_cnt() ||
        page->ongoing_bet_info_count()) {
        appendPage(m_nineDanFinalBetList, page->bet_info_9dan(), page->bet_info_count());
        appendPage(m_proFinalBetList, page->bet_info_pro(), page->bet_info_count_pro());
        appendPage(m_eightDanFinalBetList, page->bet_info_8dan(), page->bet_info_8dan_cnt());
        replaceByName(m_ongoingFinalBetMap, page->ongoing_bet_info(), page->ongoing_bet_info_count());
    }
    postNotification(Notification::kBetRecordsChanged);
    return true;
}

bool GameSystemMgr::PP_RES_SV_JOIN_LOTTO_INFO(char* frame, int length) {
    const auto page = receive<RES_SV_JOIN_LOTTO_INFO>(frame, length);
    if (!page)
        return false;
    if (page->join_lotto_info_count() || page->join_lotto_info_count_pro() || page->join_lotto_info_8dan_cnt() ||
        page->ongoing_bet_info_count()) {
        appendPage(m_lottoNineDanList, page->join_lotto_info_9dan(), page->join_lotto_info_count());
        appendPage(m_lottoProList, page->join_lotto_info_pro(), page->join_lotto_info_count_pro());
        appendPage(m_lottoEightDanList, page->join_lotto_info_8dan(), page->join_lotto_info_8dan_cnt());
        replaceByName(m_ongoingLottoMap, page->ongoing_bet_info(), page->ongoing_bet_info_count());
    }
    postNotification(Notification::kBetRecordsChanged);
    return true;
}

bool GameSystemMgr::PP_RES_SV_FINALBATTLEBET_INFO(char* frame, int length) {
    const auto answer = receive<RES_SV_FINALBATTLEBET_INFO>(frame, length);
    if (!answer)
        return false;
    const auto games = readRecords<S_FINALBATTLE_INFO>(answer->final_battle_info_list(), answer->bat_info_count());
    if (!games.empty()) {
        const bool onSmallBoard = games.front().boardLines == kSmallBoardLines;
        auto& list = onSmallBoard ? m_finalBattleBetList9 : m_finalBattleBetList;
        list = games;
    }
    postNotification(Notification::kBetRecordsChanged);
    return true;
}

PagedRecords<S_FINALBET_INFO>& GameSystemMgr::GetFinalBetList(BetListKind kind) {
    return kind == kBetListNineDan    ? m_nineDanFinalBetList
           : kind == kBetListEightDan ? m_eightDanFinalBetList
                                      : m_proFinalBetList;
}

PagedRecords<S_JOIN_LOTTO_INFO>& GameSystemMgr::GetLottoList(BetListKind kind) {
    return kind == kBetListNineDan    ? m_lottoNineDanList
           : kind == kBetListEightDan ? m_lottoEightDanList
                                      : m_lottoProList;
}

const std::vector<S_FINALBATTLE_INFO>& GameSystemMgr::GetFinalBattleBetList(int lines) const {
    return lines == kSmallBoardLines ? m_finalBattleBetList9 : m_finalBattleBetList;
}

void GameSystemMgr::ClearBetRecords() {
    for (const BetListKind kind : {kBetListNineDan, kBetListPro, kBetListEightDan}) {
        GetFinalBetList(kind) = {};
        GetLottoList(kind) = {};
    }
    m_ongoingFinalBetMap.clear();
    m_ongoingLottoMap.clear();
    m_finalBattleBetList.clear();
    m_finalBattleBetList9.clear();
}

void GameSystemMgr::BettingOverNotify() {
    MsgInterfaceMgr()->ShowNoticeLargePoup(tableText("IDS_ZURIV_ADD_58"), 1);
}
