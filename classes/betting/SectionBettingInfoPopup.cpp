#include "betting/SectionBettingInfoPopup.h"

#include "betting/BetLottoJoinPopup.h"
#include "betting/BetViews.h"
#include "dispatch/Messages.h"
#include "dispatch/OwnRequest.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/RecordReader.h"
#include "platform_common/money/BettingFormulas.h"
#include "room/RoomBase.h"
#include "state/MoneyText.h"
#include "state/PlayerMgr.h"
#include "state/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

namespace {

constexpr int kAskedByOverview = 1;
constexpr size_t kOwnBetRows = 4;

} // namespace

SectionBettingInfoPopup* SectionBettingInfoPopup::createPopup(int roomNum) {
    return makePopup<SectionBettingInfoPopup>({"spr/popup1.z4spr", "betting_info"},
                                              &SectionBettingInfoPopup::InitUI, roomNum);
}

void SectionBettingInfoPopup::InitUI(int roomNum) {
    using Self = SectionBettingInfoPopup;
    m_roomNum = roomNum;
    m_listening.message(MsgId::RES_SV_BETTING_ALL_PLAYER_INFO, &Self::PP_RES_BETTING_ALL_PLAYER_INFO);
    m_listening.message(MsgId::RES_SV_MYBET_OK_CHECK, &Self::PP_RES_MYBET_OK_CHECK);
    m_listening.message(MsgId::RES_BETTING_PLAYER_INFO, &Self::PP_RES_BETTING_PLAYER_INFO);
    m_listening.message(MsgId::RES_SV_JOIN_STEPBET_LOTTO, &Self::PP_RES_SV_JOIN_STEPBET_LOTTO);
    m_listening.notification("REFRESH_UI", &Self::RefreshUI);
    m_listening.notification(RoomBase::kGameResultNotification, &Self::RecvGameResult);
    GetPacketProcessMan()->SP_REQ_MYBET_OK_CHECK(roomNum, kAskedByOverview);
    SelectSection(currentSection(roomNum));
}

void SectionBettingInfoPopup::onCommand(mirel2d::Ref*, const char* command) {
    if (pressNumberedButton(this, command, "<btn>sec_tap", 1, kBetSections,
                            [&](int number) { SelectSection(number); }))
        return;
    const auto goBetting = [&] {
        MsgInterfaceMgr()->ShowPlayBettingPopup();
        closePopup();
    };
    pressButton(this, command, {{"<btn>close", [&] { closePopup(); }}, {"<btn>go_betting", goBetting}});
}

void SectionBettingInfoPopup::SelectSection(int number) {
    const RoomBase* room = GameSystem()->FindRoomByRoomNum(m_roomNum);
    number = room ? std::min({number, int{room->GetRoomInfo().bettingOption}, kBetSections}) : 0;
    if (number > 0) {
        m_section = number - 1;
        auto request = ownRequest<ProtoMSG::REQ_BETTING_BASIC_INFO>();
        request.set_room_num(m_roomNum);
        request.set_section(m_section);
        sendToGameServer(MsgId::REQ_BETTING_BASIC_INFO, request);
        requestOwnBets(m_roomNum, m_section);
    }
    RefreshUI();
}

void SectionBettingInfoPopup::RefreshUI(mirel2d::Ref*) {
    const RoomBase* room = GameSystem()->FindRoomByRoomNum(m_roomNum);
    const S_BET_BASIC_INFO* book = room ? room->GetRoomBettingInfo() : nullptr;
    if (!book)
        return;
    const S_BET_BASIC_INFO_SUB& odds = book->sections[m_section];
    const bool finished = m_section + 1 < currentSection(m_roomNum) || !room->CheckOnGame();
    const bool cancelled = finished && !IsValidBetStepInfo(&odds);
    showBetPlayers(this, *room, "<text>nickname");
    for (const int colour : {STONE_BLACK, STONE_WHITE}) {
        const bool black = colour == STONE_BLACK;
        showText(this, formatText("<text>sec_bet_mul%d", colour),
                 cancelled ? tableText("IDSM_INVALID_BETTING")
                           : multiplierText(betMultiplier(*room, m_section, colour)));
        showText(this, formatText("<text>sec_total_money%d", colour),
                 NumToStringByCommaWithG(black ? odds.blackMoney : odds.whiteMoney));
        showText(this, formatText("<text>sec_user_total_cnt%d", colour),
                 tableText("IDSM_USER_CNT_STR_FMT", NumToString(black ? odds.blackCount : odds.whiteCount)));
    }
    UpdateUI_CurMyBettingInfo(*room, cancelled);
    showText(this, "<text>lucky_money_value1",
             NumToStringByCommaWithG(book->head > 0 ? CalcStepBettingJackpotMoney(book) : 0));
    showText(this, "<text>lucky_money_num", tableText("IDSM_BETLOTTO_TEXT5", room->GetJoinToUserCount()));
    for (int section = 0; section < kBetSections; ++section)
        GameSystemMgr::ShowZ4Sprite(this, formatText("<scene>sec_tap%d_on", section + 1), section == m_section);
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>go_betting",
                                    GameSystem()->PossibleSectionBetting(m_roomNum, m_section + 1) ==
                                        GameSystemMgr::kBettingPossible);
}

void SectionBettingInfoPopup::UpdateUI_CurMyBettingInfo(const RoomBase& room, bool cancelled) {
    const auto& bets = m_myBetList[m_section];
    showText(this, "<text>section_bet_info",
             tableText(bets.empty() ? "bet_none_in_round" : "IDSM_ZURIV_SBI_MYBETINFO_FMT", m_section + 1));
    for (size_t row = 0; row < kOwnBetRows; ++row) {
        const S_USERBET_LIST bet = row < bets.size() ? bets[row] : S_USERBET_LIST{};
        const int number = static_cast<int>(row) + 1;
        const int64_t multiplier = betMultiplier(room, m_section, bet.colour);
        const auto show = [&](const char* stem, const Z4String& text) {
            showText(this, formatText("%s%d", stem, number), bet.stake > 0 ? text : Z4String());
        };
        show("<text>my_bet_money", NumToStringByComma(bet.stake));
        show("<text>my_bet_mul", multiplierText(multiplier));
        show("<text>my_get_money",
             NumToStringByCommaWithG(cancelled ? bet.stake : betWinnings(bet.stake, multiplier, bet.itemFlags)));
        GameSystemMgr::ShowZ4Sprite(this, formatText("<scene>black_stone%d", number), bet.colour == STONE_BLACK);
        GameSystemMgr::ShowZ4Sprite(this, formatText("<scene>white_stone%d", number), bet.colour == STONE_WHITE);
    }
}

bool SectionBettingInfoPopup::PP_RES_BETTING_ALL_PLAYER_INFO(char* frame, int length) {
    const auto all = receive<ProtoMSG::RES_SV_BETTING_ALL_PLAYER_INFO>(frame, length);
    if (!all || all->room_num() != m_roomNum)
        return false;
    for (const S_USERBET_LIST& bet : readRecords<S_USERBET_LIST>(all->user_list(), all->user_count())) {
        if (bet.section < kBetSections && bet.userId.utf8() == GetPlayerMgr()->GetUserInfo().id.utf8())
            m_myBetList[bet.section].push_back(bet);
    }
    SelectSection(currentSection(m_roomNum));
    return true;
}

bool SectionBettingInfoPopup::PP_RES_MYBET_OK_CHECK(char* frame, int length) {
    const auto answer = receive<ProtoMSG::RES_SV_MYBET_OK_CHECK>(frame, length);
    if (!answer || answer->room_num() != m_roomNum || answer->where() != kAskedByOverview)
        return false;
    const auto power = *readRecord<BET_POWER_INFO>(answer->power_info() + recordBytes(BET_POWER_INFO{}));
    showText(this, "<text>sec_score1",
             tableText("IDS_ZURIV_BETDLGBET_9", int{power.black.wins}, int{power.black.losses}));
    showText(this, "<text>sec_score2",
             tableText("IDS_ZURIV_BETDLGBET_9", int{power.white.wins}, int{power.white.losses}));
    return true;
}

bool SectionBettingInfoPopup::PP_RES_BETTING_PLAYER_INFO(char* frame, int length) {
    const auto own = receiveOwnBets(frame, length, m_roomNum);
    if (own)
        m_myBetList[own->section] = own->bets;
    RefreshUI();
    return own.has_value();
}

bool SectionBettingInfoPopup::PP_RES_SV_JOIN_STEPBET_LOTTO(char* frame, int length) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    const auto answer = receive<ProtoMSG::RES_SV_JOIN_STEPBET_LOTTO>(frame, length);
    if (answer && answer->rnum() == m_roomNum)
        GameSystem()->ShowPopup(BetLottoJoinRecvPopup::createPopup(m_roomNum, m_section, answer->ret()),
                                kTagBetJoin);
    return answer.has_value();
}
