/*
 * Gives the betting screens their common parts: fitting texts, players and items into controls,
 * finding a game's section, and turning odds into text. OwnBets keeps the player's bets by
 * section: request asks the server, replace and add take in what arrives, in and stakedIn read it.
 * An index outside the sections is caught before an array is touched and gives an empty result or
 * no change.
 */
#include "betting/BetViews.h"

#include "CommProtoMSG.pb.h"
#include "dispatch/Messages.h"
#include "dispatch/OwnRequest.h"
#include "platform_common/money/BettingFormulas.h"
#include "records/shop/GoodsIcon.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/NationFlag.h"
#include "ui/ShownName.h"

namespace {

constexpr int kSmallestBetFont = 13;

bool isBetSection(int index) {
    return index >= 0 && index < kBetSections;
}

bool isOwnBet(const S_USERBET_LIST& bet) {
    return bet.userId.utf8() == GetPlayerMgr()->GetUserInfo().id.utf8();
}

} // namespace

void showOnOneLine(CCZ4UILayer* screen, Utf8View name, Utf8View text, int fontSize) {
    mirel2d::CCZ4Font* label = GameSystemMgr::SetFontString(screen, name, text);
    // A false result means that the text is too wide even at the smallest size; only then is it
    // cut. A missing label ends the work here too.
    if (!label || GameSystemMgr::Z4FontSetAutoSize(label, fontSize, kSmallestBetFont))
        return;
    // The cut has to fit the smallest font, so that size is set first.
    label->setFontSize(kSmallestBetFont);
    setFittedText(screen, name, text, "...");
}

void showBetPlayer(CCZ4UILayer* screen, const RoomBase& room, eStone colour, Utf8View nameStem) {
    constexpr int kNameSize = 17, kRankSize = 18, kLongPlaceShrinks = 5, kLastShortPlace = 99;
    const USERINFO_C& player = room.FindGamer(colour)->m_userInfo;
    showOnOneLine(screen, formatText("%s%d", nameStem, colour), shownName(player.nickname), kNameSize);

    const std::string rankLabel = formatText("<text>grade%d", colour);
    const int place = player.rating.rank;
    // Off nine lines the label shows the rank; on nine lines it shows the place in the rating,
    // blank for 0 or less. Place 99 starts at size 18, place 100 at 18 - 5 = 13 to make room for
    // the third figure.
    if (!playsOnNineLines(room))
        showOnOneLine(screen, rankLabel, GameSystemMgr::RankText(player.rank), kRankSize);
    else
        showOnOneLine(screen, rankLabel, place > 0 ? tableText("IDSM_NORMAL_RANK_FORMAT", NumToString(place)) : "",
                      place > kLastShortPlace ? kRankSize - kLongPlaceShrinks : kRankSize);
    showNationFlag(screen, colour, player.nicknameScript);
}

void showSmallBetItem(CCZ4UILayer* screen, Utf8View layer, int itemCode) {
    if (const ItemMobileInfo* item = Spec()->itemSpec().GetItemMobileInfo(itemCode))
        showGoodsIcon(screen, layer, item->iconFile, item->iconScene + "_small");
    else if (mirel2d::Node* place = screen->getControl(layer))
        place->removeAllChildren();
}

bool playsOnNineLines(const RoomBase& room) {
    return room.GetBoardLines() == kNineLines;
}

int GetSectionByRoomNum(int roomNum) {
    return GetSectionByTotalMove(GetRuleMgr()->GetTotalMove(roomNum));
}

S_BET_BASIC_INFO_SUB sectionState(const RoomBase& room, int index) {
    const S_BET_BASIC_INFO* book = room.GetRoomBettingInfo();
    // A missing book and an index out of range both end in a zeroed record, so callers need not
    // test for either.
    return book && isBetSection(index) ? book->sections[index] : S_BET_BASIC_INFO_SUB{};
}

double shownOdds(int64_t hundredths) {
    constexpr double kAgainstRoundingDown = 0.0005;
    // 115 becomes 1.1505 and is printed as 1.2, while 114 becomes 1.1405 and stays 1.1. The
    // addition is far smaller than a step of one hundredth, so it tips halves only.
    return static_cast<double>(hundredths) / 100 + kAgainstRoundingDown;
}

Z4String multiplierText(int64_t hundredths) {
    return tableText("IDSM_MULTI_STR_FMT", formatText("%.1f", shownOdds(hundredths)));
}

void OwnBets::request(int roomNum, int index) {
    auto request = ownRequest<ProtoMSG::REQ_BETTING_PLAYER_INFO>();
    request.set_room_num(roomNum);
    request.set_section(index);
    sendToGameServer(request);
}

void OwnBets::replace(int index, std::vector<S_USERBET_LIST> bets) {
    // Only the first bet is tested for its owner, so the list has to be one player's. An empty
    // list leaves the stored bets as they were.
    if (isBetSection(index) && !bets.empty() && isOwnBet(bets.front()))
        m_bets[index] = std::move(bets);
}

void OwnBets::add(int index, const S_USERBET_LIST& bet) {
    if (isBetSection(index) && isOwnBet(bet))
        m_bets[index].push_back(bet);
}

std::vector<S_USERBET_LIST> OwnBets::in(int index) const {
    return isBetSection(index) ? m_bets[index] : std::vector<S_USERBET_LIST>();
}

int64_t OwnBets::stakedIn(int index) const {
    int64_t sum = 0;
    for (const S_USERBET_LIST& bet : in(index))
        sum += std::clamp(int64_t{bet.stake}, int64_t{0}, INT64_MAX - sum);
    return sum;
}
