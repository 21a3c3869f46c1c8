/*
 * Makes the player and title texts shared by the list rows and the replay.
 */
#include "records/gibo/GiboTexts.h"

#include "facade/GameSystemMgr.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

Z4String GiboPlayer::shownName() const {
    // The leading colons reach the free function; without them the name would mean this method.
    return ::shownName(name);
}

Z4String GiboPlayer::shownRank() const {
    // An unranked player leaves an empty place in the title.
    return rank != 0 ? GameSystemMgr::RankText(rank) : Z4String();
}

Z4String giboTitle(int moves, Utf8View result, const GiboPlayer& black, const GiboPlayer& white) {
    return tableText("IDSM_GIBOVIEW_TITLE", moves, result, black.shownName(), black.shownRank(), white.shownName(),
                     white.shownRank());
}
