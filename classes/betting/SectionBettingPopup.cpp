#include "betting/SectionBettingPopup.h"

#include "betting/BetViews.h"
#include "dispatch/Messages.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/RecordReader.h"
#include "platform_common/money/SectionBetItem.h"
#include "platform_common/money/ZurivPremium.h"
#include "records/shop/GoodsIcon.h"
#include "room/RoomBase.h"
#include "state/MoneyText.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "state/SpecMgr.h"
#include "state/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/FillList.h"
#include "ui/Making.h"
#include "ui/ShownName.h"

namespace {

constexpr const char* kBetPopupArt = "spr/popup1.z4spr";
constexpr int64_t kSmallestChip = 100'000;
constexpr std::pair<const char*, int64_t> kChips[]{{"<btn>chip6", kSmallestChip},
                                                   {"<btn>chip5", 1'000'000},
                                                   {"<btn>chip4", 10'000'000},
                                                   {"<btn>chip3", 100'000'000}};

int64_t heldBetItems(int itemCode) {
    const MOBILE_ITEM_DATA* held = GetPlayerMgr()->GetMobileItemDataByItemCode(itemCode);
    return held ? held->count : 0;
}

class SectionBettingItemLayer : public CCZ4UILayerEx {
public:
    void InitUI(SectionBettingPopup* popup, int itemCode, bool chosen) {
        m_popup = popup;
        setTag(itemCode);
        const int64_t count = heldBetItems(itemCode);
        showText(this, "<text>item_cnt", count > 99 ? Z4String("99+") : NumToString(count));
        GameSystemMgr::ShowZ4Sprite(this, "<scene>select", chosen);
        if (const ItemMobileInfo* item = Spec()->itemSpec().GetItemMobileInfo(itemCode))
            showGoodsIcon(this, "<layer>icon", item->iconFile, item->iconScene + (count > 0 ? "" : "_d"));
    }
    void onCommand(mirel2d::Ref*, const char* command) override {
        pressButton(this, command, {{"<btn>item_btn", [&] { m_popup->UseItemCallBack(getTag()); }}});
    }

private:
    SectionBettingPopup* m_popup = nullptr;
};

} // namespace

SectionBettingPopup* SectionBettingPopup::createPopup(int roomNum) {
    return makePopup<SectionBettingPopup>({kBetPopupArt, "betting"}, &SectionBettingPopup::InitUI, roomNum);
}

void SectionBettingPopup::InitUI(int roomNum) {
    m_roomNum = roomNum;
    m_listening.message(MsgId::RES_SV_BETTING_ERROR_INFO, &SectionBettingPopup::PP_RES_BETTING_ERROR_INFO);
    m_listening.message(MsgId::RES_SV_MYBET_OK_CHECK, &SectionBettingPopup::PP_RES_MYBET_OK_CHECK);
    m_listening.message(MsgId::RES_BETTING_PLAYER_INFO, &SectionBettingPopup::PP_RES_BETTING_PLAYER_INFO);
    m_listening.notification("REFRESH_ITEM_UI", &SectionBettingPopup::RefreshItems);
    m_listening.notification("REFRESH_UI", &SectionBettingPopup::RefreshUI); // the odds move with every bet
    m_listening.notification(RoomBase::kGameResultNotification, &SectionBettingPopup::RecvGameResult);
    GetPacketProcessMan()->SP_REQ_MYBET_OK_CHECK(roomNum, 0);
    RefreshItems();
    RefreshUI();
}

bool SectionBettingPopup::PP_RES_MYBET_OK_CHECK(char* frame, int length) {
    constexpr int kMayNotBet = 255;
    const auto answer = receive<ProtoMSG::RES_SV_MYBET_OK_CHECK>(frame, length);
    if (!answer || answer->room_num() != m_roomNum || answer->where() != 0)
        return false;
    m_keptBetMoney = std::max<int64_t>(answer->bet_money(), 0);
    const int section = currentSection(m_roomNum);
    const auto state = GameSystem()->PossibleSectionBetting(m_roomNum, section);
    if (section > kBetSections) {
        GameSystem()->Tell(tableText("IDS_ZURIV_GAMEDLG_116"));
    } else if (answer->ret_flag() == kMayNotBet || state == GameSystemMgr::kBettingLimitReached) {
        GameSystem()->BettingOverNotify();
    } else if (state == GameSystemMgr::kBettingPossible) {
        SetBettingPlayInfo(section - 1, answer->ret_color());
        return true;
    }
    closePopup();
    return true;
}

bool SectionBettingPopup::PP_RES_BETTING_PLAYER_INFO(char* frame, int length) {
    const auto own = receiveOwnBets(frame, length, m_roomNum);
    if (!own || own->section != m_section)
        return false;
    int64_t staked = 0;
    for (const S_USERBET_LIST& bet : own->bets)
        staked += std::clamp(int64_t{bet.stake}, int64_t{0}, INT64_MAX - staked);
    m_keptBetMoney = std::max(m_keptBetMoney, staked);
    return true;
}

bool SectionBettingPopup::PP_RES_BETTING_ERROR_INFO(char* frame, int length) {
    const auto answer = receive<ProtoMSG::RES_SV_BETTING_ERROR_INFO>(frame, length);
    if (answer && readRecord<uint16_t>(answer->error_info()) == m_roomNum)
        closePopup();
    return answer.has_value();
}

void SectionBettingPopup::SetBettingPlayInfo(int section, int stone) {
    const RoomBase& room = *GameSystem()->FindRoomByRoomNum(m_roomNum);
    m_section = section;
    m_side = room.GetMyStone() != STONE_EMPTY ? room.GetMyStone() : stone;
    m_sideIsFixed = m_side == STONE_BLACK || m_side == STONE_WHITE;
    if (!m_sideIsFixed)
        m_side = 0;
    showText(this, "<text>info", numberedText("IDSM_ZURIV_BET_PLAY_SECTION", section + 1));
    requestOwnBets(m_roomNum, section);
    RefreshUI();
}

void SectionBettingPopup::RefreshUI(mirel2d::Ref*) {
    const RoomBase* room = GameSystem()->FindRoomByRoomNum(m_roomNum);
    if (!room)
        return;
    showBetPlayers(this, *room, "<text>player");
    for (const auto& [colour, name] : {std::pair{STONE_BLACK, "black"}, {STONE_WHITE, "white"}}) {
        showText(this, formatText("<text>%s_bet_multi", name),
                 m_section < 0 ? Z4String() : multiplierText(betMultiplier(*room, m_section, colour)));
        GameSystemMgr::ShowZ4MenuItem(this, formatText("<btn>win_%s", name), !m_sideIsFixed && m_side != colour);
        GameSystemMgr::ShowZ4Sprite(this, formatText("<scene>backed%d", int{colour}), m_side == colour);
    }
    const int64_t rest = GetPlayerMgr()->GetUserInfo().money - m_betMoney;
    for (const auto& [chip, amount] : kChips)
        GameSystemMgr::EnableZ4MenuItem(this, chip, m_side && rest >= amount);
    for (const char* button : {"<btn>chip1", "<btn>chip2", "<btn>change"})
        GameSystemMgr::EnableZ4MenuItem(this, button, m_side != 0);
    const int64_t winnings = betWinnings(m_betMoney, betMultiplier(*room, m_section, m_side), itemFlags());
    showText(this, "<text>all_money_count", NumToStringByCommaWithG(rest));
    showText(this, "<text>my_money_count", NumToStringByCommaWithG(m_betMoney));
    showText(this, "<text>get_money_count", NumToStringByCommaWithG(winnings));
}

void SectionBettingPopup::RefreshItems(mirel2d::Ref*) {
    fillList(this, "<scroll>item_scroll", Spec()->betItems(), [this](const ZURIVBETITEM_DATA& item) {
        const int code = item.itemCode;
        return makeRow<SectionBettingItemLayer>({kBetPopupArt, "betting_scroll_item"},
                                                &SectionBettingItemLayer::InitUI, this, code,
                                                code == m_plusItem || code == m_protectItem);
    });
}

void SectionBettingPopup::UseItemCallBack(int itemCode) {
    const RoomBase* room = GameSystem()->FindRoomByRoomNum(m_roomNum);
    if (!room || room->GetRoomInfo().is8DanBetting)
        return;
    if (heldBetItems(itemCode) < 1)
        return MsgInterfaceMgr()->ShowBuyNoticePopup(Spec()->GetShopIDFromBetSpec(itemCode), true);
    int& slot = SectionBetItem::IsProtectItem(itemCode) ? m_protectItem : m_plusItem;
    slot = slot == itemCode ? 0 : itemCode;
    RefreshUI();
    RefreshItems();
}

void SectionBettingPopup::onCommand(mirel2d::Ref*, const char* command) {
    for (const auto& chip : kChips) {
        if (chip.first == std::string_view(command)) {
            pressButton(this, command,
                        {{chip.first, [&] { setStake(m_betMoney + chip.second, kSoundChipOne); }, Click::Silent}});
            return;
        }
    }
    const int64_t money = GetPlayerMgr()->GetUserInfo().money;
    const auto stakeUpTo = [&](int64_t wish) {
        setStake(limitLeft() < 1 ? wish : std::min(wish, limitLeft()), kSoundChipMany);
    };
    const auto startOver = [&] {
        m_betMoney = m_plusItem = m_protectItem = 0;
        RefreshUI();
        RefreshItems();
    };
    pressButton(
        this, command,
        {{"<btn>close", [&] { closePopup(); }},
         {"<btn>betting", [&] { Handle_PlayBetting(); }},
         {"<btn>change", startOver},
         {"<btn>win_black", [&] { ClickWinStoneLogic(STONE_BLACK); }},
         {"<btn>win_white", [&] { ClickWinStoneLogic(STONE_WHITE); }},
         {"<btn>chip2", [&] { stakeUpTo(std::max(money / 2, std::min(money, kSmallestChip))); }, Click::Silent},
         {"<btn>chip1", [&] { stakeUpTo(money); }, Click::Silent}});
}

void SectionBettingPopup::ClickWinStoneLogic(int stone) {
    m_side = stone;
    RefreshUI();
}

int64_t SectionBettingPopup::sectionLimit() const {
    constexpr int kRecordOfKind7 = 8;
    const RoomBase* room = GameSystem()->FindRoomByRoomNum(m_roomNum);
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    const PremiumInfo& benefits = *ZurivPremium::GetPremiumInfoPtr(me.premiumCode, me.premiumType);
    switch (room ? room->GetRoomInfo().matchKind : 0) {
    case 1:
        return benefits.sectionBetLimitKind1;
    case 2:
        return benefits.sectionBetLimitKind2;
    case 3:
    case 4:
    case 5:
        return benefits.sectionBetLimit;
    case 6:
        return benefits.sectionBetLimitKind6;
    case 7:
        return CPremiumData::GetInstance()->GetPremiumData(kRecordOfKind7)->sectionBetLimit;
    default:
        return 0;
    }
}

int64_t SectionBettingPopup::limitLeft() const {
    return std::max(sectionLimit(), m_keptBetMoney) - m_keptBetMoney;
}

int SectionBettingPopup::itemFlags() const {
    return SBItem()->GetFlagByItemCode(m_plusItem) | SBItem()->GetFlagByItemCode(m_protectItem);
}

void SectionBettingPopup::setStake(int64_t stake, int sound) {
    constexpr float kNoticeSeconds = 5;
    ZeviPlaySound(sound);
    if (stake > limitLeft()) {
        MsgInterfaceMgr()->ShowNoticeLargePoup(tableText("IDSM_BET_LIMIT_DESC",
                                                         MoneyToStringEx(sectionLimit(), false, false),
                                                         m_section + 1, MoneyToStringEx(limitLeft(), false, false)),
                                               kNoticeSeconds);
        return;
    }
    m_betMoney = stake;
    RefreshUI();
}

void SectionBettingPopup::Handle_PlayBetting() {
    const RoomBase* room = GameSystem()->FindRoomByRoomNum(m_roomNum);
    if (!room)
        return;
    if (room->GetRoomInfo().is8DanBetting && !room->CheckGamer()) {
        GameSystem()->Tell(tableText("IDSM_BETTING_ERROR_8DAN_WATCH"));
    } else if (!m_side || m_betMoney <= 0) {
        GameSystem()->Tell(tableText(m_side ? "IDS_ZURIV_BETDLGBET_21" : "IDS_ZURIV_BETDLGBET_20"));
    } else {
        const Z4String question =
            tableText(m_side == STONE_BLACK ? "IDS_ZURIV_ADD_70" : "IDS_ZURIV_ADD_71",
                      shownName(room->FindGamer(m_side)->m_userInfo.nickname), NumToStringByComma(m_betMoney));
        GameSystem()->AskYesNo(question, kTagMessageBox,
                               {this, &SectionBettingPopup::Handle_SendBettingPlayPacket});
    }
}

void SectionBettingPopup::Handle_SendBettingPlayPacket(mirel2d::Node*) {
    GetPacketProcessMan()->SP_REQ_BETTING_MYBETTING_SEND({static_cast<uint16_t>(m_roomNum),
                                                          GetPlayerMgr()->GetUserInfo().userNum,
                                                          static_cast<uint8_t>(m_side),
                                                          static_cast<uint8_t>(m_section),
                                                          {},
                                                          m_betMoney,
                                                          itemFlags()});
    closePopup();
}
