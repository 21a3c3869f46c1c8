/*
 * Shows the betting on one room's game by section: multipliers and totals of both sides, the
 * player's bets with their payouts, the jackpot and whether betting is possible. InitUI registers
 * the handlers and picks the section being played. SelectSection keeps the choice, asks the server
 * for its data and redraws at once from what is known; later answers and notifications redraw
 * again through RefreshUI. m_section counts from 0, but taps, texts and PossibleSectionBetting use
 * numbers from 1, hence the + 1 in many places.
 */
#include "betting/SectionBettingInfoPopup.h"

#include "CommProtoMSG.pb.h"
#include "betting/BetLottoJoinPopup.h"
#include "dispatch/Messages.h"
#include "dispatch/Notifications.h"
#include "dispatch/OwnRequest.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/ResultText.h"
#include "platform_common/RecordReader.h"
#include "platform_common/money/BetPayouts.h"
#include "platform_common/money/BettingFormulas.h"
#include "platform_common/money/SectionBetItem.h"
#include "platform_common/records/SectionBetRecords.h"
#include "room/RoomBase.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/Making.h"

namespace {

constexpr int kOwnBetRows = 4;
constexpr int kItemsOfABet = 2;

/// A side that nobody has backed may have any multiplier; in a cancelled section it means nothing.
int64_t shownMultiplier(const S_BET_BASIC_INFO_SUB& section, int colour, bool cancelled) {
    constexpr int64_t kLargestWhenCancelled = 9900;
    const int64_t hundredths = betMultiplier(section, colour);
    // In a cancelled section 25000 is cut to 9900, which reads as 99.0, while 150 stays as it is.
    // In other sections the value passes unchanged.
    return cancelled ? std::min(hundredths, kLargestWhenCancelled) : hundredths;
}

void showSideMultiplier(CCZ4UILayer* popup, int colour, int64_t hundredths, bool cancelled) {
    constexpr int kFontSize = 24;
    const mirel2d::Color4B white{255, 255, 255, 255}, yellow{255, 238, 107, 255}, outline{61, 55, 53, 255};
    const std::string name = formatText("<text>sec_bet_mul%d", colour);
    showOnOneLine(popup, name, multiplierText(hundredths) + (cancelled ? tableText("IDSM_INVALID_BETTING") : ""),
                  kFontSize);
    // The colour is set in both cases, since the same label serves one section after another and
    // would otherwise stay yellow.
    if (auto* label = popup->getControlAs<mirel2d::CCZ4Font>(name)) {
        label->setTextColor(cancelled ? yellow : white);
        label->setOutline(outline, 0.1f, 4);
    }
}

} // namespace

SectionBettingInfoPopup* SectionBettingInfoPopup::createPopup(int roomNum) {
    return makePopup<SectionBettingInfoPopup>({kBettingArt, "betting_info"}, &SectionBettingInfoPopup::InitUI,
                                              roomNum);
}

void SectionBettingInfoPopup::InitUI(int roomNum) {
    // The handlers compare each message's room with m_roomNum, so it is set before they are
    // registered.
    m_roomNum = roomNum;
    InitLogic();
    GameSystemMgr::ApplyButtonText(this, "<btn>go_betting", "<_text>enable", "<_text>disable");
    GameSystemMgr::ShowZ4Sprite(this, "<scene>tip", false);
    InitUI_PlayerInfo();
    // A bet without a stake blanks its row, so the rows start empty instead of showing what the
    // scene was drawn with.
    for (int row = 1; row <= kOwnBetRows; ++row)
        showOwnBet(row, {}, 0, 0);
    // Off until UpdateUI_SectionTap finds betting possible. It stays off if there is no room or no
    // section to select.
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>go_betting", false);
    SelectSection(GetSectionByRoomNum(roomNum));
}

void SectionBettingInfoPopup::InitLogic() {
    using Self = SectionBettingInfoPopup;
    m_listening.message<Body::Part>(&Self::PP_RES_BETTING_ALL_PLAYER_INFO);
    m_listening.message<Body::Part>(&Self::PP_RES_MYBET_OK_CHECK);
    m_listening.message<Body::Part>(&Self::PP_RES_BETTING_PLAYER_INFO);
    m_listening.answer<Body::Part>(&Self::PP_RES_SV_JOIN_STEPBET_LOTTO);
    m_listening.notification(Notification::kRoomBetsChanged, &Self::RefreshUI);
    // The server hands kAskedByOverview back in the answer, which lets the handler pass over
    // answers meant for other askers. It also drops the answer if the active room is not the one
    // shown here.
    if (const RoomBase* active = GameSystem()->FindActiveRoom())
        GetPacketProcessMan()->SP_REQ_MYBET_OK_CHECK(active->GetRoomNum(), kAskedByOverview);
}

void SectionBettingInfoPopup::InitUI_PlayerInfo() {
    if (!room())
        return;
    for (const eStone colour : {STONE_BLACK, STONE_WHITE})
        showBetPlayer(this, *room(), colour, "<text>nickname");
}

// What the server says

void SectionBettingInfoPopup::PP_RES_BETTING_ALL_PLAYER_INFO(const ProtoMSG::RES_SV_BETTING_ALL_PLAYER_INFO& all) {
    if (!room() || all.room_num() != m_roomNum)
        return;
    // The list may hold other players' bets; add keeps the player's own and files each under the
    // section it names.
    for (const S_USERBET_LIST& bet : readRecords<S_USERBET_LIST>(all.user_list(), all.user_count()))
        m_myBetList.add(bet.section, bet);
    // This goes to the section being played even if the player had chosen another. The request it
    // sends brings the section's own list, which takes the place of the bets added above.
    SelectSection(GetSectionByRoomNum(m_roomNum));
}

void SectionBettingInfoPopup::PP_RES_MYBET_OK_CHECK(const ProtoMSG::RES_SV_MYBET_OK_CHECK& answer) {
    if (answer.room_num() != m_roomNum || answer.where() != kAskedByOverview)
        return;
    // What a short field lacks counts as zero.
    m_powerInfo = *readRecord<BET_POWER_INFO>(answer.power_info() + recordBytes(BET_POWER_INFO{}));
    UpdateUI_PowerInfo();
}

void SectionBettingInfoPopup::PP_RES_BETTING_PLAYER_INFO(const ProtoMSG::RES_BETTING_PLAYER_INFO& answer) {
    if (!room() || answer.room_num() != m_roomNum)
        return;
    // The answer may belong to a section that is no longer on show. It is stored under its own
    // index, and the redraw reads the chosen one, so a late answer cannot mix the two.
    m_myBetList.replace(answer.section(), readRecords<S_USERBET_LIST>(answer.bet_list(), answer.bet_count()));
    RefreshUI();
}

void SectionBettingInfoPopup::PP_RES_SV_JOIN_STEPBET_LOTTO(const ProtoMSG::RES_SV_JOIN_STEPBET_LOTTO& answer) {
    if (room() && answer.rnum() == m_roomNum)
        GameSystem()->ShowPopup(BetLottoJoinRecvPopup::createPopup(m_roomNum, m_section, answer.ret()),
                                kTagBetJoin);
}

// What the player does

void SectionBettingInfoPopup::onCommand(mirel2d::Ref*, const char* command) {
    // The taps are tried first; a command that is none of them goes on to the table below.
    if (pressNumberedButton(this, command, "<btn>sec_tap", 1, kBetSections,
                            [&](int number) { SelectSection(number); }))
        return;
    const auto goBetting = [&] {
        MsgInterfaceMgr()->ShowPlayBettingPopup();
        closePopup();
    };
    pressButton(this, command,
                {{"<btn>close", [&] { closePopup(); }},
                 {"<btn>go_betting", goBetting},
                 {"<btn>info|<_btn>empty_btn", [&] { toggleTip(); }}});
}

int SectionBettingInfoPopup::GetLastSection() const {
    // The room's option is taken as its number of sections and capped, as there are records for
    // only kBetSections: an option of 6 gives 4. Without a room the result is 0, which keeps
    // SelectSection from doing anything.
    return room() ? std::min(int{room()->GetRoomInfo().bettingOption}, kBetSections) : 0;
}

void SectionBettingInfoPopup::SelectSection(int number) {
    // A number past the end means the last section. After the last move section
    // GetSectionByRoomNum gives 5, which in a room with 3 sections becomes 3 and so index 2.
    number = std::min(number, GetLastSection());
    // Without a room or sections the former choice stays, and nothing is requested or redrawn.
    if (number <= 0)
        return;
    m_section = number - 1;
    auto request = ownRequest<ProtoMSG::REQ_BETTING_BASIC_INFO>();
    request.set_room_num(m_roomNum);
    request.set_section(m_section);
    sendToGameServer(request);
    // The player's own bets are a request apart from the section's basic data, with an answer of
    // their own.
    OwnBets::request(m_roomNum, m_section);
    RefreshUI();
}

// Needs a room, which RefreshUI has tested by the time this is asked. After the game each section
// is past. During it, with 3 sections and play in the second, index 0 is past because 1 < 2, and
// index 1 is not because 2 < 2 fails.
bool SectionBettingInfoPopup::sectionIsPast() const {
    return room()->GetRoomState() == RoomState::Ended ||
           (m_section < GetLastSection() && m_section + 1 < GetSectionByRoomNum(m_roomNum));
}

void SectionBettingInfoPopup::toggleTip() {
    if (mirel2d::Node* tip = getControl("<scene>tip"))
        tip->setVisible(!tip->isVisible());
}

// What is shown

void SectionBettingInfoPopup::RefreshUI(mirel2d::Ref*) {
    // The four updates use room() without a test of their own, so they rely on being called from
    // here.
    if (!room())
        return;
    UpdateUI_CurSectionInfo();
    UpdateUI_CurMyBettingInfo();
    UpdateUI_LuckyMoney();
    UpdateUI_SectionTap();
}

void SectionBettingInfoPopup::UpdateUI_CurSectionInfo() {
    constexpr int kTotalSize = 15;
    const S_BET_BASIC_INFO_SUB section = sectionState(*room(), m_section);
    // An invalid section counts as cancelled only once it is past. While it can still take bets,
    // its state is not final and it is shown like a valid one.
    const bool cancelled = sectionIsPast() && !IsValidBetStepInfo(&section);
    for (const int colour : {STONE_BLACK, STONE_WHITE}) {
        const bool black = colour == STONE_BLACK;
        showSideMultiplier(this, colour, shownMultiplier(section, colour, cancelled), cancelled);
        showOnOneLine(this, formatText("<text>sec_total_money%d", colour),
                      NumToStringByCommaWithG(black ? section.blackMoney : section.whiteMoney), kTotalSize);
        GameSystemMgr::SetFontString(
            this, formatText("<text>sec_user_total_cnt%d", colour),
            tableText("IDSM_USER_CNT_STR_FMT", NumToString(black ? section.blackCount : section.whiteCount)));
    }
}

void SectionBettingInfoPopup::UpdateUI_CurMyBettingInfo() {
    const S_BET_BASIC_INFO_SUB section = sectionState(*room(), m_section);
    const bool ended = room()->GetRoomState() == RoomState::Ended;
    const int winner = static_cast<int>(resultOnBoard(m_roomNum).winner);
    // Wider than the test for the multipliers: a game that ended without a winner among the two
    // players also cancels the section, as there is then no side to pay.
    const bool cancelled = sectionIsPast() && (!IsValidBetStepInfo(&section) || (ended && !isPlayer(winner)));
    std::vector<S_USERBET_LIST> bets = m_myBetList.in(m_section);
    showEmptyListSign(this, "no", bets.empty());
    GameSystemMgr::SetFontString(this, "<text>section_bet_info",
                                 tableText("IDSM_ZURIV_SBI_MYBETINFO_FMT", m_section + 1));
    // Cancelled goes before ended, so a void section of a finished game speaks of returned stakes.
    // The running game has a heading for what a bet would bring.
    const char* payoutHead = cancelled ? "bet_returned" : ended ? "bet_paid_out" : "IDSM_BET_GET_MONEY";
    GameSystemMgr::SetFontString(this, "<text>get_head", bets.empty() ? "" : tableText(payoutHead));
    // The cases build on each other. A cancelled bet of 1000 shows 1000 whatever its colour; then
    // a finished game sorts out the losing side, whose payout still depends on the items used.
    // What is left is a winning bet or one still running, which shows what it would pay if it won.
    const auto payoutOf = [&](const S_USERBET_LIST& bet, int64_t multiplier) {
        if (cancelled)
            return int64_t{bet.stake};
        if (ended && bet.colour != winner)
            return lostBetPayout(bet.stake, bet.itemFlags);
        return wonBetPayout(bet.stake, multiplier, bet.itemFlags);
    };
    // Makes exactly four rows: further bets are not shown, and missing ones become records without
    // a stake, which blank their rows. This has to come after the tests for an empty list above,
    // since the list is never empty from here on.
    bets.resize(kOwnBetRows);
    int row = 0;
    for (const S_USERBET_LIST& bet : bets) {
        const int64_t multiplier = shownMultiplier(section, bet.colour, cancelled);
        showOwnBet(++row, bet, multiplier, payoutOf(bet, multiplier));
    }
}

void SectionBettingInfoPopup::showOwnBet(int row, const S_USERBET_LIST& bet, int64_t multiplier, int64_t payout) {
    constexpr int kDetailSize = 14, kAmountSize = 16;
    // A row counts as filled only with a stake and a real player's colour. Otherwise its texts,
    // stones and items are cleared, so nothing remains from the section shown before.
    const bool shown = bet.stake > 0 && isPlayer(bet.colour);
    const auto show = [&](const char* label, const Z4String& text, int fontSize) {
        // The label is a format that takes the row: for row 2 the first one becomes
        // <text>my_bet_cnt2.
        showOnOneLine(this, formatText(label, row), shown ? text : Z4String(), fontSize);
    };
    show("<text>my_bet_cnt%d", NumToString(row), kDetailSize);
    show("<text>my_bet_mul%d", multiplierText(multiplier), kDetailSize);
    show("<text>my_bet_money%d", NumToStringByCommaWithG(bet.stake), kAmountSize);
    show("<text>my_get_money%d", NumToStringByCommaWithG(payout), kAmountSize);
    GameSystemMgr::ShowZ4Sprite(this, formatText("<scene>black_stone%d", row), shown && bet.colour == STONE_BLACK);
    GameSystemMgr::ShowZ4Sprite(this, formatText("<scene>white_stone%d", row), shown && bet.colour == STONE_WHITE);

    std::vector<int> items = SBItem()->GetItemCodeListFromFlags(shown ? bet.itemFlags : 0);
    // Both places are always written. A bet with one item gets code 0 for the second, so
    // showSmallBetItem is called there too and an old picture can go; items beyond the second are
    // not shown.
    items.resize(kItemsOfABet);
    for (int place = 1; place <= kItemsOfABet; ++place)
        showSmallBetItem(this, formatText("<layer>item_%d_%d", row, place), items[place - 1]);
}

void SectionBettingInfoPopup::UpdateUI_LuckyMoney() {
    constexpr int kJackpotSize = 20;
    const S_BET_BASIC_INFO* book = room()->GetRoomBettingInfo();
    // The jackpot is worked out only from a book with a positive head; a missing book shows 0.
    const int64_t jackpot = book && book->head > 0 ? CalcStepBettingJackpotMoney(book) : 0;
    showOnOneLine(this, "<text>lucky_money_value1",
                  tableText("IDSM_PROFILEINFO_2", MoneyToStringEx(jackpot, false, true)), kJackpotSize);
}

void SectionBettingInfoPopup::UpdateUI_SectionTap() {
    // The scene's name holds the number of sections and the chosen one: the second of three is
    // tab3_2.
    setSpriteScene(this, "<scene>tab", formatText("tab%d_%d", GetLastSection(), m_section + 1));
    // Only kBettingPossible turns the button on; each other answer turns it off again, so it
    // follows the section as the choice or the game moves on.
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>go_betting",
                                    GameSystem()->PossibleSectionBetting(m_roomNum, m_section + 1) ==
                                        GameSystemMgr::kBettingPossible);
    GameSystemMgr::SetFontString(this, "<text>lucky_money_num",
                                 tableText("IDSM_BETLOTTO_TEXT5", room()->GetJoinToUserCount()));
}

void SectionBettingInfoPopup::UpdateUI_PowerInfo() {
    const auto show = [&](const char* label, const BET_POWER_INFO::Player& player) {
        GameSystemMgr::SetFontString(this, label,
                                     tableText("IDS_ZURIV_BETDLGBET_9", int{player.wins}, int{player.losses}));
    };
    show("<text>sec_score1", m_powerInfo.black);
    show("<text>sec_score2", m_powerInfo.white);
}
