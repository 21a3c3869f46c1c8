/*
 * Turns two kinds of record into the same Game and shows it as a row. Each simpleUI refuses
 * unusable records, and its ClearUI converts the rest for showGame. A press goes through open,
 * which leaves the players' names with GiboMgr, to the requestRecord of the row's own class, which
 * sets the replay title and starts the request.
 */
#include "records/gibo/GiboListItem.h"

#include "facade/GameSystemMgr.h"
#include "facade/ResultText.h"
#include "records/gibo/GiboDownLoadThreadWork.h"
#include "records/gibo/GiboMgr.h"
#include "rules/KWBDRuleExMgr.h"
#include "text/DateText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "ui/ShownName.h"

namespace {

constexpr char kGiboRowButton[] = "<btn>list_btn";

// A handicap of 1 has a text of its own and 2 to 9 put the number into theirs. Anything else, such
// as 0 or 10, reads as an even game.
Z4String giboHandicapText(int handicap) {
    constexpr int kMostStones = 9;
    if (handicap == 1)
        return tableText("IDSM_ZURIV_COMMON_STR_32");
    if (handicap > 1 && handicap <= kMostStones)
        return tableText("IDSM_ZURIV_COMMON_STR_31", handicap);
    return tableText("IDSM_GIBO_EVEN_GAME");
}

} // namespace

void GiboListItemBase::showGame(Game game) {
    m_game = std::move(game);
    setTag(m_game.number);
    // A rank of 0 leaves the name alone, without a space after it.
    for (const auto& [label, player] : {std::pair{"<text>player1", m_game.black}, {"<text>player2", m_game.white}})
        setFittedText(this, label,
                      player.rank != 0 ? player.shownName() + " " + player.shownRank() : player.shownName(), "..");
    setFittedText(this, "<text>date2", m_game.date, "..");
    setFittedText(this, "<text>info2",
                  tableText("IDSM_GIBOITEM_DESC_4", giboHandicapText(m_game.handicap), m_game.moves), "..");
    setFittedText(this, "<text>result2", m_game.result, "..");
}

void GiboListItemBase::SetTouch(bool enable) {
    GameSystemMgr::EnableZ4MenuItem(this, kGiboRowButton, enable);
}

void GiboListItemBase::open() {
    // Both requests show the waiting popup, so a second press finds it and does nothing.
    if (GameSystem()->FindPopup(kTagWaiting)) // one record at a time
        return;
    // The names go over as they were received, not in their shown form.
    GetGiboMgr()->m_blackName = m_game.black.name;
    GetGiboMgr()->m_whiteName = m_game.white.name;
    requestRecord();
}

void GiboListItemBase::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command, {{kGiboRowButton, [&] { open(); }}});
}

GiboListItem* GiboListItem::simpleUI(const GIBOLIST& record) {
    if (record.number < 0 || record.black.id.empty() || record.white.id.empty())
        return nullptr;
    return makeRow<GiboListItem>({kGiboArt, "list"}, &GiboListItem::ClearUI, record);
}

// Games on nine lines get rank 0 for both players, which hides the ranks in the row and also in
// the title made from the same players.
void GiboListItem::ClearUI(const GIBOLIST& record) {
    const auto playerOf = [&](const GIBOLIST::Player& player) {
        return GiboPlayer{player.nickname.utf8(), record.boardSize == kNineLines ? 0 : player.rank};
    };
    showGame({record.number, listDateText(record.date), playerOf(record.black), playerOf(record.white),
              record.handicap, record.moves, record.result.utf8()});
}

// The title is made before the request, from what the row shows, and waits in GiboMgr until the
// record opens.
void GiboListItem::requestRecord() {
    GetGiboMgr()->m_viewTitle = giboTitle(game().moves, game().result, game().black, game().white);
    GetGiboMgr()->RequestGiboData(game().number);
}

ProGiboListItem* ProGiboListItem::simpleUI(const PROGIBOLIST& record) {
    if (record.number < 0 || record.black.name.empty() || record.white.name.empty())
        return nullptr;
    return makeRow<ProGiboListItem>({kGiboArt, "list1"}, &ProGiboListItem::ClearUI, record);
}

// Ranks and result come as SGF text and are parsed first, so that they are shown in the game's own
// wording. The record gives no handicap here, and the 0 passed on reads as an even game.
void ProGiboListItem::ClearUI(const PROGIBOLIST& record) {
    const auto playerOf = [](const PROGIBOLIST::Player& player) {
        return GiboPlayer{player.name.utf8(), KWBDRuleExMgr::ParseSGFRankString(player.rank.utf8())};
    };
    RecordResult result;
    KWBDRuleExMgr::ParseSGFResultString(record.result.utf8(), result.winner, result.reason, result.score);
    showGame({record.number, record.date.utf8(), playerOf(record.black), playerOf(record.white), 0, record.moves,
              resultText(result)});
    setFittedText(this, "<text>contest", record.contest.utf8(), "..");
}

void ProGiboListItem::requestRecord() {
    // Without this the title of one of the player's own games, opened earlier, would stay for this
    // record.
    GetGiboMgr()->m_viewTitle.clear();
    GetGiboMgr()->RequestDownLoad(GiboDownLoadThreadWork::addressOf(game().number));
}
