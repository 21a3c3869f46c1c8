/*
 * Receives what the server says about the game as a whole, keeps it in the manager and passes it
 * on to the screens. Handlers are registered once; each then reads the records out of its message,
 * stores them, and opens a popup or posts a notification for whoever displays them. Estimates go
 * into a cache first and from there to their room and popup. Pages of bet and lotto records are
 * taken only while a request for them is open. The first message of a new connection cancels such
 * open requests, but the records stay until ClearBetRecords.
 */
#include "CommProtoMSG.pb.h"
#include "betting/CBettingAlarm.h"
#include "dispatch/Notifications.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "platform_common/AIMessageCodes.h"
#include "platform_common/RecordReader.h"
#include "ranking/profile/UserInfoPopup.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "state/RoomDataMgr.h"
#include "text/TableText.h"

using namespace ProtoMSG;

namespace {

template <class Record>
void appendPage(PagedRecords<Record>& list, std::string_view field, int count) {
    // Pages add up behind the earlier ones, and only a page with records raises the count. Two
    // pages of 20 and then an empty one leave 40 records and a pageCount of 2.
    const std::vector<Record> page = readRecords<Record>(field, count);
    list.records.insert(list.records.end(), page.begin(), page.end());
    list.pageCount += !page.empty();
}

/// Of two records with one name the first stays.
template <class Record>
void replaceByName(std::map<std::string, Record>& records, std::string_view field, int count) {
    // Unlike appendPage this starts afresh, so the map holds the records of the latest page alone
    // and an empty field leaves it empty.
    records.clear();
    for (const Record& record : readRecords<Record>(field, count))
        records.emplace(record.name.utf8(), record);
}

} // namespace

void GameSystemMgr::RegisterMessages() {
    m_listening.message(&GameSystemMgr::PP_RES_CALC_POWER_RESULT);
    m_listening.message(&GameSystemMgr::PP_RES_CALC_POWER_ERROR);
    m_listening.answer(&GameSystemMgr::PP_CSV_USERINFO);
    m_listening.message(&GameSystemMgr::PP_RES_SV_FREEREFILL_COUNT);
    m_listening.message(&GameSystemMgr::PP_RES_FINALBET_INFO);
    m_listening.message(&GameSystemMgr::PP_RES_SV_JOIN_LOTTO_INFO);
    m_listening.message(&GameSystemMgr::PP_RES_SV_FINALBATTLEBET_INFO);
    m_listening.message(&GameSystemMgr::PP_RES_SELF_VERIFY);
    m_listening.message(&GameSystemMgr::PP_MSG_MOBILE_PREMIUM_INFO);
    // ForgetAwaited takes no message from which the type could be told, so the id is given here.
    m_listening.message(MsgId::MSG_SV_CHECKVERSION, &GameSystemMgr::ForgetAwaited);
    m_listening.notification(RoomDataMgr::kLiveMatchAdded, &GameSystemMgr::AnnounceLiveMatch);
    m_listening.notification(RoomBase::kGameResultNotification, &GameSystemMgr::OnGameResult);
}

// Position estimates. All are kept here; boards that belong to no room have handlers of their own to show them.

void GameSystemMgr::PP_RES_CALC_POWER_RESULT(const RES_SV_CALC_POWER_RESULT& answer) {
    const auto estimate = readRecord<CALCRESULT2>(answer.result());
    // An estimate that the cache does not accept is not shown. One that is accepted while its room
    // or popup is missing stays in the cache, where CheckCalcPower finds it later.
    if (estimate && m_lastCalcResult.store(answer.mobile_sub_num(), *estimate))
        ShowEstimate(answer.mobile_sub_num(), *estimate);
}

void GameSystemMgr::PP_RES_CALC_POWER_ERROR(const RES_SV_CALC_POWER_ERROR& error) {
    CalcPowerPopup* popup = CalcPowerPopup::s_instance; // on the scene, or on a try-out board
    // refuse() stands first so that the cache hears of the error even when no popup is open.
    if (!m_lastCalcResult.refuse() || !popup || popup->isClosing())
        return;
    popup->CloseAction();
    // Being unable to pay gets a box that the player has to close; the other errors get only a
    // small notice.
    if (error.result_type() == kEstimateUnaffordable)
        Tell(tableText("IDS_ZURIV_SUBSCRIPTION_3", tableText("IDS_ZURIV_SUBSCRIPTION_1")), kTagGameBox);
    else
        MsgInterfaceMgr()->ShowNoticeSmallPopup(
            tableText(error.result_type() == kEstimateTooEarly ? "IDS_ZURIV_ADD_98" : "IDS_ERROR_AGAIN"), 5);
}

void GameSystemMgr::AskForLostEstimate() {
    CalcPowerPopup* popup = CalcPowerPopup::s_instance;
    // The request is repeated only while a popup waits for it. When that succeeds, the popup stays
    // open for the new answer; otherwise it closes with an error notice.
    if (!popup || m_lastCalcResult.repeatRequest())
        return;
    popup->CloseAction();
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDS_ERROR_AGAIN"), 5);
}

bool GameSystemMgr::CheckCalcPower(int roomNum) {
    // Answers from the cache without asking the server. False can mean an unknown estimate as well
    // as a missing room or popup.
    const CALCRESULT2* known = m_lastCalcResult.find(roomNum);
    return known && ShowEstimate(roomNum, *known);
}

bool GameSystemMgr::ShowEstimate(int roomNum, const CALCRESULT2& estimate) {
    RoomBase* room = FindRoomByRoomNum(roomNum);
    auto* popup = dynamic_cast<CalcPowerPopup*>(FindPopup(kTagCalcPower));
    // Both must be there before anything changes, so the stored map, the room and the popup keep
    // showing the same estimate.
    if (!room || !popup)
        return false;
    // The room is given the member and not the argument, because the member outlives this call.
    m_lastCalcOwnerMap = estimate.scoreMap;
    room->ProcessCalculateResult(m_lastCalcOwnerMap);
    popup->SetCalcPowerInfo(estimate);
    return true;
}

// The player's record.

void GameSystemMgr::PP_CSV_USERINFO(const MSG_SV_USERINFO& message) {
    const auto user = readRecord<USERINFO_C>(message.ui());
    // The player's own data is stored without a popup. Another user's opens the profile only when
    // open_flag is set and is dropped otherwise, as is a record that cannot be read.
    if (user && message.is_mydata())
        GetPlayerMgr()->SetUserInfo(*user);
    else if (user && message.open_flag() != 0)
        ShowPopup(UserInfoPopup::createPopup(&*user, false), kTagUserInfo);
}

void GameSystemMgr::PP_RES_SV_FREEREFILL_COUNT(const RES_SV_FREEREFILL_COUNT& answer) {
    // A failed answer sets the number to 0 instead of keeping the old one, and the notification
    // goes out in both cases.
    GetPlayerMgr()->freeRefillsLeft = answer.result_type() == 0 ? answer.count() : 0;
    postNotification(Notification::kUserChanged);
}

void GameSystemMgr::PP_RES_SELF_VERIFY(const RES_SV_SELF_VERIFY& answer) {
    // The wait is over whether the verification succeeded or not.
    RemovePopup(kTagWaiting);
    MsgInterfaceMgr()->ShowNoticeLargePoup(
        tableText(answer.is_success() ? "IDSM_SELF_AUTH_SUCCESS" : "IDSM_SELF_AUTH_FAIL"), 3);
}

void GameSystemMgr::PP_MSG_MOBILE_PREMIUM_INFO(const PROTO_MSG_MOBILE_PREMIUM_INFO& premium) {
    if (!namesThisPlayer(premium.user_cn()))
        return;
    // A reference, so the assignments below change the stored player directly.
    USERINFO_C& player = GetPlayerMgr()->GetUserInfo();
    player.premiumCode = static_cast<uint16_t>(premium.grade());
    player.premiumEndTime = premium.end_time();
    player.premiumNoticeTime = premium.notice_time();
}

// Live matches.

void GameSystemMgr::AnnounceLiveMatch(mirel2d::Ref*) {
    // When one of the conditions fails, the announcement is dropped and not put off. The current
    // scene and the count of alarms are looked at only now, when the match arrives.
    const ROOM_MOD_INFO* match = GetRoomDataMgr()->newestLiveMatch();
    const bool isBeingWelcomed = FindPopup(kTagUserInfoSetting) != nullptr;
    if (match && !IsPlaying() && !isBeingWelcomed && GetSceneMgr()->getCurSceneEnum() != SCENE_LOGIN &&
        CBettingAlarm::s_iProcessObjCnt == 0)
        ShowPopup(CBettingAlarm::createPopup(*match), kTagRoomListData);
}

// Bet records.

void GameSystemMgr::PP_RES_FINALBET_INFO(const RES_SV_FINALBET_INFO& page) {
    // Because pages are appended, one that answers no open request could put records in twice or
    // refill lists that were just emptied.
    if (!m_awaitedBets.take())
        return;
    // Four zero counts leave everything as it was, the ongoing bets included. If any count is set,
    // the ongoing bets are replaced, even by none. The notification follows in both cases, so a
    // waiting screen learns that its page has come.
    if (page.bet_info_count() || page.bet_info_count_pro() || page.bet_info_8dan_cnt() ||
        page.ongoing_bet_info_count()) {
        appendPage(m_nineDanFinalBetList, page.bet_info_9dan(), page.bet_info_count());
        appendPage(m_proFinalBetList, page.bet_info_pro(), page.bet_info_count_pro());
        appendPage(m_eightDanFinalBetList, page.bet_info_8dan(), page.bet_info_8dan_cnt());
        replaceByName(m_ongoingFinalBetMap, page.ongoing_bet_info(), page.ongoing_bet_info_count());
    }
    postNotification(Notification::kBetRecordsChanged);
}

// Runs like PP_RES_FINALBET_INFO but with its own awaited state, so bets and lotto entries can be
// requested side by side without one taking the other's answer.
void GameSystemMgr::PP_RES_SV_JOIN_LOTTO_INFO(const RES_SV_JOIN_LOTTO_INFO& page) {
    if (!m_awaitedLottoEntries.take())
        return;
    if (page.join_lotto_info_count() || page.join_lotto_info_count_pro() || page.join_lotto_info_8dan_cnt() ||
        page.ongoing_bet_info_count()) {
        appendPage(m_lottoNineDanList, page.join_lotto_info_9dan(), page.join_lotto_info_count());
        appendPage(m_lottoProList, page.join_lotto_info_pro(), page.join_lotto_info_count_pro());
        appendPage(m_lottoEightDanList, page.join_lotto_info_8dan(), page.join_lotto_info_8dan_cnt());
        replaceByName(m_ongoingLottoMap, page.ongoing_bet_info(), page.ongoing_bet_info_count());
    }
    postNotification(Notification::kBetRecordsChanged);
}

void GameSystemMgr::PP_RES_SV_FINALBATTLEBET_INFO(const RES_SV_FINALBATTLEBET_INFO& answer) {
    const auto games = readRecords<S_FINALBATTLE_INFO>(answer.final_battle_info_list(), answer.bat_info_count());
    if (!games.empty()) {
        // The first game's board decides for the whole answer. `list` is a reference, so the
        // assignment replaces that member; an empty answer leaves both lists alone.
        auto& list = games.front().boardLines == kNineLines ? m_finalBattleBetList9 : m_finalBattleBetList;
        list = games;
    }
    postNotification(Notification::kBetRecordsChanged);
}

PagedRecords<S_FINALBET_INFO>& GameSystemMgr::GetFinalBetList(BetListKind kind) {
    // A value other than the two named here, a sum of kinds included, gets the pro list.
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
    // Every line count except kNineLines gets the same list.
    return lines == kNineLines ? m_finalBattleBetList9 : m_finalBattleBetList;
}

// What a game server says first on each connection.
void GameSystemMgr::ForgetAwaited() {
    // Only the waiting ends. An answer to a request of the former connection is then no longer
    // taken, while records that have arrived stay.
    m_awaitedBets.forget();
    m_awaitedLottoEntries.forget();
    m_lastCalcResult.forgetAwaited();
}

void GameSystemMgr::ClearBetRecords() {
    // The kinds are named one by one because kAllBetLists is a sum and would select a single list.
    // Assigning {} also resets pageCount, so the next page counts as the first again.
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
