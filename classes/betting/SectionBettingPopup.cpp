/*
 * Lets the player put together one bet and send it to the server. Opening the popup registers the
 * handlers and asks whether a bet is allowed; that answer either closes the popup or sets the
 * section and brings up the side buttons. From then on, taps change the stake, the side or the two
 * item slots, and each change ends in a redraw that works out chips, payouts and chosen items from
 * that state. The side has no field of its own: it is read back from which side button is
 * disabled. Sending takes a confirmed question, after which the popup closes.
 */
#include "betting/SectionBettingPopup.h"

#include "CommProtoMSG.pb.h"
#include "betting/SectionBettingItemLayer.h"
#include "dispatch/Notifications.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/CappedSum.h"
#include "platform_common/RecordReader.h"
#include "platform_common/money/BetPayouts.h"
#include "platform_common/money/BettingFormulas.h"
#include "platform_common/money/SectionBetItem.h"
#include "platform_common/records/SectionBetRecords.h"
#include "room/RoomBase.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/FillList.h"
#include "ui/Making.h"
#include "ui/ShownName.h"
#include "ui/widgets/CCZ4MenuItemSpriteEx.h"

namespace {

struct MoneyChip {
    const char* button;
    int64_t amount;
};
// Also the floor for the half chip, and the least gold at which the button for starting over is
// offered.
constexpr int64_t kSmallestChip = 100'000;
// These chips add a fixed amount to the stake. The remaining two, "<btn>chip2" and "<btn>chip1",
// are absent because they set the whole stake from the player's gold.
constexpr MoneyChip kMoneyChips[]{{"<btn>chip6", kSmallestChip},
                                  {"<btn>chip5", 1'000'000},
                                  {"<btn>chip4", 10'000'000},
                                  {"<btn>chip3", 100'000'000}};

// One row for each side that can be bet on. The chosen scene serves as the button's disabled look,
// since a disabled button is what marks the choice.
struct BetSide {
    eStone stone;
    const char* button;
    const char* chosenScene;
    const char* multiplierLabel;
};
constexpr BetSide kBetSides[]{{STONE_BLACK, "<btn>win_black", "win_black2", "<text>black_bet_multi"},
                              {STONE_WHITE, "<btn>win_white", "win_white2", "<text>white_bet_multi"}};

constexpr const char* kBetItemList = "<scroll>item_scroll";

// Callers that compute a stake or a balance from this raise a negative value to 0 first.
int64_t ownGold() {
    return GetPlayerMgr()->GetUserInfo().money;
}

Z4String amountInG(int64_t amount) {
    return NumToStringByComma(amount) + "G";
}

} // namespace

SectionBettingPopup* SectionBettingPopup::createPopup(int roomNum) {
    return makePopup<SectionBettingPopup>({kBettingArt, "betting"}, &SectionBettingPopup::InitUI, roomNum);
}

void SectionBettingPopup::InitUI(int roomNum) {
    // Must come first, because room() looks the game up by this number in the steps below.
    m_roomNum = roomNum;
    InitLogic();
    GameSystemMgr::ApplyButtonText(this, "<btn>betting", "<_text>enable", "<_text>disable");
    InitUI_Font();
    InitUI_ItemScroll();
    InitUI_PlayerInfo();
    for (const BetSide& side : kBetSides) {
        GameSystemMgr::DisableSpriteMenuItem(this, side.button, kBettingArt, side.chosenScene);
        if (auto* button = getControlAs<CCZ4MenuItemSpriteEx>(side.button)) {
            button->setIsSetDisableColor(false); // disabled means chosen here, which is no reason to grey it
            // Hidden until the server's answer reaches SetBettingPlayInfo, so no side can be
            // tapped before the section is known.
            button->setVisible(false);
        }
    }
    UpdateTapUIState();
    UpdateMoneyInfo();
}

void SectionBettingPopup::InitLogic() {
    using Self = SectionBettingPopup;
    m_listening.message<Body::Part>(&Self::PP_RES_BETTING_ERROR_INFO);
    m_listening.message<Body::Part>(&Self::PP_RES_MYBET_OK_CHECK);
    m_listening.message<Body::Part>(&Self::PP_RES_BETTING_PLAYER_INFO);
    m_listening.notification(Notification::kItemsChanged, &Self::UpdateItemScroll);
    // Asked only after the handlers above are registered, so that the answer finds one. Without an
    // active room nothing is asked, and the popup stays without sides.
    if (const RoomBase* active = GameSystem()->FindActiveRoom())
        GetPacketProcessMan()->SP_REQ_MYBET_OK_CHECK(active->GetRoomNum(), kAskedByBetPopup);
}

void SectionBettingPopup::InitUI_Font() {
    GameSystemMgr::SetFontString(this, "<_text>change", tableText("IDSM_BETTING_CHANGE_MONEY"));
    GameSystemMgr::SetFontString(this, "<text>all_money", tableText("IDSM_BET_HAVE_MONEY"));
    GameSystemMgr::SetFontString(this, "<text>my_money", tableText("IDSM_BET_BET_MONEY"));
    GameSystemMgr::SetFontString(this, "<text>get_money", tableText("IDSM_BET_GET_MONEY"));
}

void SectionBettingPopup::InitUI_ItemScroll() {
    // The cells are made once, here. Later changes of counts or choice only redraw them through
    // RefreshUI.
    fillList(this, kBetItemList, Spec()->betItems(), [this](const ZURIVBETITEM_DATA& item) {
        return SectionBettingItemLayer::simpleUI(this, item.itemCode);
    });
}

void SectionBettingPopup::InitUI_PlayerInfo() {
    if (!room())
        return;
    for (const BetSide& side : kBetSides)
        showBetPlayer(this, *room(), side.stone, "<text>player");
}

// What the server says

void SectionBettingPopup::PP_RES_MYBET_OK_CHECK(const ProtoMSG::RES_SV_MYBET_OK_CHECK& answer) {
    // The same kind of answer can belong to a question asked elsewhere, so `where` has to match
    // the value this popup sent.
    if (answer.room_num() != GameSystem()->GetActiveRoomNum() || answer.where() != kAskedByBetPopup)
        return;
    // Stored before SetBettingPlayInfo runs, because the limit of the running section depends on
    // it.
    m_keptBetMoney = answer.bet_money();
    const int number = GetSectionByRoomNum(answer.room_num());
    const auto state = GameSystem()->PossibleSectionBetting(answer.room_num(), number);
    if (number > kBetSections) {
        GameSystem()->Tell(tableText("bet_too_late"));
        closePopup();
    } else if (answer.ret_flag() == kMayNotBet || state == GameSystemMgr::kBettingLimitReached) {
        Handle_BettingOver();
    } else if (state == GameSystemMgr::kBettingPossible) {
        // `number` counts from 1 and m_section from 0, so the third section is passed on as 2.
        SetBettingPlayInfo(number - 1, answer.ret_color());
    } else {
        closePopup();
    }
}

void SectionBettingPopup::PP_RES_BETTING_PLAYER_INFO(const ProtoMSG::RES_BETTING_PLAYER_INFO& answer) {
    if (!room() || answer.room_num() != m_roomNum)
        return;
    m_myBetList.replace(answer.section(), readRecords<S_USERBET_LIST>(answer.bet_list(), answer.bet_count()));
    // Summed anew over all sections for each answer, as the answers come one section at a time.
    // With nothing staked the label keeps its text.
    int64_t staked = 0;
    for (int section = 0; section < kBetSections; ++section)
        staked = cappedSum(staked, m_myBetList.stakedIn(section));
    if (staked > 0)
        GameSystemMgr::SetFontString(this, "<_text>chips", tableText("bet_staked", amountInG(staked)));
}

// The dispatcher's own handler says what is wrong.
void SectionBettingPopup::PP_RES_BETTING_ERROR_INFO(const ProtoMSG::RES_SV_BETTING_ERROR_INFO& answer) {
    if (readRecord<uint16_t>(answer.error_info()) == m_roomNum)
        closePopup();
}

void SectionBettingPopup::SetBettingPlayInfo(int section, int stone) {
    if (!room())
        return;
    m_section = section;
    m_betMoney = 0;
    GameSystemMgr::SetFontString(
        this, "<text>info",
        numberedText(playsOnNineLines(*room()) ? "IDSM_ZURIV_BET_PLAY_SECTION_NINE" : "IDSM_ZURIV_BET_PLAY_SECTION",
                     section + 1));
    // Someone playing in this game gets their own colour as the side, whatever the server's answer
    // named.
    if (isPlayer(room()->GetMyStone()))
        stone = room()->GetMyStone();
    // With a fixed side, that button is shown but disabled, which makes it the chosen one, and the
    // other is hidden yet enabled. For STONE_BLACK, GetSelectStone therefore gives black at once.
    // Without a fixed side both are shown and enabled, and none is chosen.
    for (const BetSide& side : kBetSides)
        GameSystemMgr::ShowEnableZ4MenuItem(this, side.button, !isPlayer(stone) || side.stone == stone,
                                            side.stone != stone);
    // Earlier sections are requested too, since the staked total covers the whole game: for
    // section 2 the requests are 0, 1 and 2.
    for (int opened = 0; opened <= section; ++opened)
        OwnBets::request(m_roomNum, opened);
    UpdateTapUIState();
    UpdateMoneyInfo();
    UpdateBettingMulti();
}

void SectionBettingPopup::Handle_BettingOver() {
    GameSystem()->BettingOverNotify();
    closePopup();
}

// What the player does

void SectionBettingPopup::onCommand(mirel2d::Ref*, const char* command) {
    // The chips that add an amount are tried first, from their table; a command that matches one
    // goes no further.
    for (const MoneyChip& chip : kMoneyChips) {
        if (pressButton(this, command, {{chip.button, [&] { ProcessMoneyChipClick(chip.amount); }, Click::Silent}}))
            return;
    }
    pressButton(this, command,
                {{"<btn>close", [&] { closePopup(); }},
                 {"<btn>betting", [&] { Handle_PlayBetting(); }},
                 {"<btn>change", [&] { startOver(); }},
                 {"<btn>win_black", [&] { ClickWinStoneLogic(STONE_BLACK); }},
                 {"<btn>win_white", [&] { ClickWinStoneLogic(STONE_WHITE); }},
                 {"<btn>chip2", [&] { ProcessHalfChipClick(); }, Click::Silent},
                 {"<btn>chip1", [&] { ProcessAllInChipClick(); }, Click::Silent}});
}

// A button that can't be found counts as not chosen. STONE_EMPTY means that both sides are still
// open, and the stake and sending code refuse to go on with it.
eStone SectionBettingPopup::GetSelectStone() const {
    for (const BetSide& side : kBetSides) {
        if (const auto* button = getControlAs<mirel2d::CCZ4MenuItemSprite>(side.button);
            button && !button->isEnabled())
            return side.stone;
    }
    return STONE_EMPTY;
}

void SectionBettingPopup::ClickWinStoneLogic(eStone stone) {
    // Disabling one button and enabling the other in the same pass keeps the choice to a single
    // side.
    for (const BetSide& side : kBetSides)
        GameSystemMgr::EnableZ4MenuItem(this, side.button, side.stone != stone);
    UpdateMoneyInfo();
}

void SectionBettingPopup::ProcessMoneyChipClick(int64_t amount) {
    if (GetSelectStone() == STONE_EMPTY || !room())
        return;
    // A stake may reach the limit exactly. With 5,000,000 left to bet and a chip of 1,000,000, a
    // stake of 4,000,000 passes and one of 4,500,000 is refused. The player's gold isn't tested
    // here; showChips hides the chips it can't cover.
    if (ownLimit(true) - amount < m_betMoney) {
        ShowBettingLimitPopup();
    } else {
        m_betMoney += amount;
        UpdateMoneyInfo();
    }
    ZeviPlaySound(kSoundChipOne);
}

void SectionBettingPopup::ProcessHalfChipClick() {
    // With 150,000 gold, half is 75,000, so the stake becomes 100,000; with 60,000 it becomes all
    // 60,000. With 1,000,000 gold and a limit of 300,000, half is cut to 300,000.
    replaceStake([](int64_t money, int64_t limit) {
        // Half would be no more than the smallest chip. Whether so little passes the limit is left to the server.
        return money / 2 <= kSmallestChip ? std::min(money, kSmallestChip) : std::min(money / 2, limit);
    });
}

void SectionBettingPopup::ProcessAllInChipClick() {
    replaceStake([](int64_t money, int64_t limit) { return std::min(money, limit); });
}

// Overwrites the stake instead of adding to it, so pressing the same chip twice gives the same
// result. `stakeOf` is a plain function pointer, so the lambdas passed in can't capture anything.
// When the limit leaves nothing, the old stake stays and the notice is shown.
void SectionBettingPopup::replaceStake(int64_t (*stakeOf)(int64_t money, int64_t limit)) {
    if (GetSelectStone() == STONE_EMPTY || !room())
        return;
    ZeviPlaySound(kSoundChipMany);
    const int64_t limit = ownLimit(true);
    if (limit < 1)
        return ShowBettingLimitPopup();
    m_betMoney = stakeOf(std::max<int64_t>(ownGold(), 0), limit);
    UpdateMoneyInfo();
}

int64_t SectionBettingPopup::GetSectionBetLimitByType(int premiumCode, int premiumFlag, int matchKind,
                                                      bool deductOwn) const {
    const PremiumInfo& benefits = *ZurivPremium::GetPremiumInfoPtr(premiumCode, premiumFlag);
    const int64_t limit = std::max<int64_t>(sectionBetLimitOf(benefits, matchKind), 0);
    // The bet list and the kept amount are two accounts of the same stakes, arriving in separate
    // answers. Taking the larger avoids counting them twice: with a limit of 10,000,000 and both
    // at 3,000,000, 7,000,000 is left, not 4,000,000. Without `deductOwn` the section isn't used,
    // so that form also works while m_section is still -1.
    const int64_t staked = deductOwn ? std::max(m_myBetList.stakedIn(m_section), m_keptBetMoney) : 0;
    return std::max<int64_t>(limit - staked, 0);
}

// Reads the room without testing it, so callers must have checked room() first.
int64_t SectionBettingPopup::ownLimit(bool deductOwn) const {
    const USERINFO_C& player = GetPlayerMgr()->GetUserInfo();
    return GetSectionBetLimitByType(player.premiumCode, player.premiumType, room()->GetRoomInfo().matchKind,
                                    deductOwn);
}

bool SectionBettingPopup::takesShield(int itemCode) const {
    const bool isHeld = SectionBettingItemLayer::heldCount(itemCode) > 0;
    // Measured against the full limit, not what is left of it. A held item needs only the smallest
    // one's face value to fit, so a large one already owned stays usable; one not held has to fit
    // with its own value.
    return ownLimit(false) >= SBItem()->GetFaceValue(isHeld ? SectionBetItem::kSmallestProtectItem : itemCode);
}

void SectionBettingPopup::ShowBettingLimitPopup() {
    constexpr float kNoticeSeconds = 5;
    MsgInterfaceMgr()->ShowNoticeLargePoup(tableText("IDSM_BET_LIMIT_DESC",
                                                     MoneyToStringEx(ownLimit(false), false, false), m_section + 1,
                                                     MoneyToStringEx(ownLimit(true), false, false)),
                                           kNoticeSeconds);
}

void SectionBettingPopup::UseItemCallBack(mirel2d::Node* button, const char*) {
    if (isClosing() || !room() || room()->GetRoomInfo().is8DanBetting)
        return;
    playClick();
    const int itemCode = button->getTag();
    // Comes before the count check, so that a shield that would be refused is never offered for
    // sale.
    if (SectionBetItem::IsProtectItem(itemCode) && !takesShield(itemCode)) {
        GameSystem()->Tell(tableText("bet_no_shield"), kTagGameBox);
        return;
    }
    if (SectionBettingItemLayer::heldCount(itemCode) < 1)
        return MsgInterfaceMgr()->ShowBuyNoticePopup(Spec()->GetShopIDFromBetSpec(itemCode), true);
    // There is one slot for each kind, so picking a second shield replaces the first but leaves
    // the other slot alone. Tapping the chosen item again sets its slot back to 0.
    int& slot = SectionBetItem::IsProtectItem(itemCode) ? m_protectItem : m_plusItem;
    slot = slot == itemCode ? 0 : itemCode;
    UpdateMoneyInfo();
}

// Both slots are merged into one value, which the payout formulas and the packet take alike, so
// the amounts shown rest on the same items as the bet sent.
int SectionBettingPopup::itemFlags() const {
    return SBItem()->GetFlagByItemCode(m_plusItem) | SBItem()->GetFlagByItemCode(m_protectItem);
}

// Clears the stake and both items but keeps the chosen side.
void SectionBettingPopup::startOver() {
    m_betMoney = 0;
    ResetUseItemFlag();
    UpdateMoneyInfo();
}

// The first condition that fails is the one the player is told about. Nothing is sent from here:
// the packet goes out from Handle_SendBettingPlayPacket, once the question is answered with yes.
void SectionBettingPopup::Handle_PlayBetting() {
    if (!room())
        return;
    const eStone side = GetSelectStone();
    if (room()->GetRoomInfo().is8DanBetting && !room()->CheckGamer()) {
        GameSystem()->Tell(tableText("IDSM_BETTING_ERROR_8DAN_WATCH"), kTagGameBox);
    } else if (side == STONE_EMPTY) {
        GameSystem()->Tell(tableText("IDS_ZURIV_BETDLGBET_20"), kTagGameBox);
    } else if (m_betMoney <= 0) {
        GameSystem()->Tell(tableText("IDS_ZURIV_BETDLGBET_21"), kTagGameBox);
    } else {
        const Z4String question =
            tableText(side == STONE_BLACK ? "IDS_ZURIV_ADD_70" : "IDS_ZURIV_ADD_71",
                      shownName(room()->FindGamer(side)->m_userInfo.nickname), NumToStringByComma(m_betMoney));
        GameSystem()->AskYesNo(question, kTagGameBox, {this, &SectionBettingPopup::Handle_SendBettingPlayPacket});
    }
}

void SectionBettingPopup::Handle_SendBettingPlayPacket() {
    // The side is read again because the question was open in between. Stake, section and items
    // are likewise taken as they stand now, not as they stood when it was asked.
    const eStone side = GetSelectStone();
    if (side == STONE_EMPTY)
        return;
    // The section goes out counted from 0, unlike the number shown to the player. The item flags
    // must be read before ResetUseItemFlag clears the slots.
    GetPacketProcessMan()->SP_REQ_BETTING_MYBETTING_SEND({.roomNum = static_cast<uint16_t>(m_roomNum),
                                                          .userNum = GetPlayerMgr()->GetUserInfo().userNum,
                                                          .colour = static_cast<uint8_t>(side),
                                                          .section = static_cast<uint8_t>(m_section),
                                                          .unread6 = {},
                                                          .stake = m_betMoney,
                                                          .itemFlags = itemFlags()});
    ResetUseItemFlag();
    closePopup();
}

// What is shown

void SectionBettingPopup::UpdateTapUIState() {
    // Before the server allows a bet, m_section is -1 and the scene is "tab0_betting"; section 2
    // gives "tab3_betting".
    setSpriteScene(this, "<scene>tab", formatText("tab%d_betting", m_section + 1));
}

// Run once the section is set, so these labels keep the odds of that moment, while showProspects
// reads the odds again at each redraw.
void SectionBettingPopup::UpdateBettingMulti() {
    if (!room() || m_section < 0)
        return;
    for (const BetSide& side : kBetSides) {
        const int64_t hundredths = betMultiplier(sectionState(*room(), m_section), side.stone);
        GameSystemMgr::SetFontString(this, side.multiplierLabel,
                                     tableText("IDS_ZURIV_ROOMMENU_8", shownOdds(hundredths)));
    }
}

// The common redraw after any change of side, stake or items. Without a side the prompt to choose
// one stands in place of the slip, and the chips are hidden along with it.
void SectionBettingPopup::UpdateMoneyInfo() {
    const eStone side = GetSelectStone();
    const bool hasSlip = side != STONE_EMPTY && room();
    GameSystemMgr::ShowZ4Sprite(this, "<scene>select", side == STONE_EMPTY);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>slip", hasSlip);
    // The loop variable is a std::string so that "_count" can be appended: each caption has a
    // partner label of that name holding the amount.
    for (const std::string line : {"<text>all_money", "<text>my_money", "<text>get_money"}) {
        GameSystemMgr::ShowZ4Font(this, line, hasSlip);
        GameSystemMgr::ShowZ4Font(this, line + "_count", hasSlip);
    }
    showChips(hasSlip);
    if (hasSlip)
        showProspects(*room(), side);
    RefreshUI();
}

// Offers chips by what the player's gold covers; the betting limit is checked only when one is
// pressed.
void SectionBettingPopup::showChips(bool sideIsChosen) {
    constexpr int kFirstKindWithLeastHalf = 2;
    constexpr int64_t kLeastMoneyForHalf = 400'000;
    const auto offer = [&](const char* button, bool affordable) {
        GameSystemMgr::ShowZ4MenuItem(this, button, sideIsChosen && affordable);
    };
    // The first comparison rules out a stake above the gold held. With 5,000,000 gold and
    // 4,500,000 staked, 500,000 is left, so of these chips only the one for 100,000 stays.
    for (const MoneyChip& chip : kMoneyChips)
        offer(chip.button, ownGold() >= m_betMoney && ownGold() - m_betMoney >= chip.amount);
    offer("<btn>chip2",
          ownGold() >= kLeastMoneyForHalf || (room() && room()->GetRoomInfo().matchKind < kFirstKindWithLeastHalf));
    offer("<btn>chip1", true);
    offer("<btn>change", ownGold() >= kSmallestChip);
}

void SectionBettingPopup::showProspects(const RoomBase& room, eStone side) {
    constexpr int kQuietSize = 15, kAmountSize = 20;
    const S_BET_BASIC_INFO_SUB section = sectionState(room, m_section);
    showSmallBetItem(this, "<layer>item_small_0", m_plusItem);
    showSmallBetItem(this, "<layer>item_small_1", m_protectItem);
    // Shows what would remain after the bet: 1,000,000 gold with a stake of 300,000 gives 700,000.
    showOnOneLine(this, "<text>all_money_count", amountInG(std::max<int64_t>(ownGold(), 0) - m_betMoney),
                  kQuietSize);
    showOnOneLine(this, "<text>my_money_count", amountInG(m_betMoney), kAmountSize);
    showOnOneLine(this, "<text>get_money_count",
                  amountInG(wonBetPayout(m_betMoney, betMultiplier(section, side), itemFlags())), kAmountSize);
    // Only one of the two lines below has text at a time: what a loss brings if the section's
    // betting is valid, or the note on cancelling if it isn't.
    const bool counts = IsValidBetStepInfo(&section);
    const Z4String loss = m_protectItem
                              ? tableText("bet_if_lost_shielded", amountInG(lostBetPayout(m_betMoney, itemFlags())))
                              : tableText("bet_if_lost");
    GameSystemMgr::SetFontString(this, "<_text>otherwise", counts ? loss : "");
    GameSystemMgr::SetFontString(this, "<_text>cancelled", counts ? "" : tableText("bet_if_cancelled"));
}

// Needs no rebuilding of the list, since each cell looks up its held count when redrawn.
void SectionBettingPopup::UpdateItemScroll(mirel2d::Ref*) {
    RefreshUI();
}

void SectionBettingPopup::RefreshUI() {
    auto* list = getControlAs<CCZ4ScrollLayer>(kBetItemList);
    // A missing list ends the loop before its first step, and entries of another type are skipped.
    for (int index = 0; list && index < list->getItemCount(); ++index) {
        if (auto* cell = dynamic_cast<SectionBettingItemLayer*>(list->getItemByIndex(index)))
            cell->UpdateUI(cell->getTag() == m_plusItem || cell->getTag() == m_protectItem);
    }
}
