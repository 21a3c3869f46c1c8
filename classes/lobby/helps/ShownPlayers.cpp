/*
 * Looks up a player's name by stone colour, first in the active room and then in the replay's game
 * info, and adds a rank for players seated in a room.
 */
#include "lobby/helps/ShownPlayers.h"

#include "TextFormat.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "room/RoomBase.h"
#include "rules/KWBDRuleExMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

Z4String shownPlayerName(int colour) {
    std::string name;
    if (const RoomBase* room = GameSystem()->FindActiveRoom()) {
        name = room->FindGamer(colour)->m_nickName;
    } else if (tagGAME_INFO game{}; GetSceneMgr()->getCurSceneEnum() == SCENE_GIBO_VIEW &&
                                    GetRuleMgr()->GetGameInfo(RULEBOARD_GIBO, game)) {
        // Any colour but STONE_BLACK reads white's name. The size of blackNick bounds both reads,
        // so the two fields must stay equally long.
        name = readUtf16FieldAsUtf8(colour == STONE_BLACK ? game.blackNick : game.whiteNick, sizeof game.blackNick);
    }
    return shownName(name);
}

Z4String shownPlayerNameAndRank(int colour) {
    const RoomBase* room = GameSystem()->FindActiveRoom();
    if (!room || !room->FindGamer(colour)->IsSet())
        return shownPlayerName(colour);
    const USERINFO_C& user = room->FindGamer(colour)->m_userInfo;
    if (room->GetBoardLines() != kNineLines)
        return formatText("%s %s", shownPlayerName(colour), GameSystemMgr::RankText(user.rank));
    // A place of 0 or less means unranked, so the name stands alone; place 12 would be put into
    // the ranking text after the name.
    if (user.rating.rank <= 0)
        return shownPlayerName(colour);
    const Z4String place = tableText("IDSM_NORMAL_RANK_FORMAT", NumToString(user.rating.rank));
    return formatText("%s %s", shownPlayerName(colour), place);
}
