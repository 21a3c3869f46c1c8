#include "betting/BetViews.h"

#include "dispatch/Messages.h"
#include "dispatch/OwnRequest.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/RecordReader.h"
#include "platform_common/money/BettingFormulas.h"
#include "platform_common/money/SectionBetItem.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "state/TableText.h"
#include "ui/ShownName.h"

void showBetPlayers(CCZ4UILayer* screen, const RoomBase& room, Utf8View nameStem) {
    for (const int colour : {STONE_BLACK, STONE_WHITE}) {
        const USERINFO_C& player = room.FindGamer(colour)->m_userInfo;
        setFittedText(screen, formatText("%s%d", nameStem, colour), shownName(player.nickname), "..");
        showText(screen, formatText("<text>grade%d", colour), GameSystemMgr::RankText(player.rank));
    }
}

int currentSection(int roomNum) {
    return GetSectionByTotalMove(GetRuleMgr()->GetTotalMove(roomNum));
}

int64_t betMultiplier(const RoomBase& room, int section, int colour) {
    constexpr int64_t kEven = 100;
    const S_BET_BASIC_INFO* book = room.GetRoomBettingInfo();
    if (!book || section < 0 || section >= kBetSections)
        return kEven;
    const S_BET_BASIC_INFO_SUB& odds = book->sections[section];
    return std::max(kEven, int64_t{colour == STONE_BLACK ? odds.blackMultiplier : odds.whiteMultiplier});
}

// Both decimals, so that stake times multiplier is the amount shown beside them.
Z4String multiplierText(int64_t hundredths) {
    return tableText("IDSM_MULTI_STR_FMT", formatText("%.2f", static_cast<double>(hundredths) / 100));
}

int64_t betWinnings(int64_t stake, int64_t multiplier, int itemFlags) {
    if (stake < 1)
        return 0;
    // Unsigned, since amounts from the wire may overflow.
    uint64_t winnings = static_cast<uint64_t>(stake) * static_cast<uint64_t>(multiplier) / 100;
    for (const int item : SBItem()->GetItemCodeListFromFlags(itemFlags)) {
        if (SectionBetItem::IsPlusItem(item))
            winnings += SBItem()->GetFaceValue(item);
    }
    return static_cast<int64_t>(winnings);
}

void requestOwnBets(int roomNum, int section) {
    auto request = ownRequest<ProtoMSG::REQ_BETTING_PLAYER_INFO>();
    request.set_room_num(roomNum);
    request.set_section(section);
    sendToGameServer(MsgId::REQ_BETTING_PLAYER_INFO, request);
}

std::optional<OwnBets> receiveOwnBets(char* frame, int length, int roomNum) {
    const auto answer = receive<ProtoMSG::RES_BETTING_PLAYER_INFO>(frame, length);
    if (!answer || answer->room_num() != roomNum || answer->section() < 0 || answer->section() >= kBetSections)
        return std::nullopt;
    auto bets = readRecords<S_USERBET_LIST>(answer->bet_list(), answer->bet_count());
    if (bets.empty() || bets.front().userId.utf8() != GetPlayerMgr()->GetUserInfo().id.utf8())
        return std::nullopt;
    return OwnBets{answer->section(), std::move(bets)};
}
