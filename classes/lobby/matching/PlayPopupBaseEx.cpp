/*
 * Keeps the drop-down lists of a challenge popup in step with the record in m_playInfo. UpdateData
 * copies the lists one way and then adjusts the stake and the game kind tabs to the record. Button
 * presses go to CheckListClick, which toggles the list that owns the button and closes the others.
 * Lists are stored by type, and a popup may make only some of them.
 */
#include "lobby/matching/PlayPopupBaseEx.h"

#include "facade/GameSystemMgr.h"
#include "platform_common/money/ZurivPremium.h"
#include "state/PlayerMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/popup/PlayPopupListUIEx.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"

#include <algorithm>
#include <utility>

using namespace mirel2d;

namespace {

constexpr std::pair<const char*, const char*> kCaptions[] = {
    {"<text>info1", "IDSM_GIBOITEM_DESC_2"},
    {"<text>info2", "IDSM_PLAY_POPUP_SET_BOARD"},
    {"<text>info3", "IDSM_PLAY_POPUP_SET_PLAY"},
    {"<text>board_setting", "IDSM_PLAYPOPUPEX_DESC_1"},
    {"<text>sub_black_white", "IDSM_PLAYPOPUPEX_DESC_2"},
    {"<text>sub_dum", "IDSM_PLAYPOPUPEX_DESC_3"},
    {"<text>sub_time", "IDSM_PLAYPOPUPEX_DESC_4"},
    {"<text>sub_money", "IDSM_PLAYPOPUPEX_DESC_5"},
    {"<text>setting", "IDSM_PLAYPOPUPEX_DESC_6"},
};

} // namespace

PlayPopupBaseEx::PlayPopupBaseEx() = default;
// The header only declares PlayPopupListUIEx, and unique_ptr needs the full type to delete one.
// Constructor and destructor are therefore defined here, where the type is included.
PlayPopupBaseEx::~PlayPopupBaseEx() = default;

void PlayPopupBaseEx::InitCommonUI() {
    for (const auto& [control, id] : kCaptions)
        GameSystemMgr::SetFontString(this, control, tableText(id));
}

void PlayPopupBaseEx::CreateListUI() {
    CreateColourList();
    CreateDumHandicapList();
    CreatePlayTimeList();
    CreateBetMoneyList();
}

void PlayPopupBaseEx::CreateColourList() {
    createList(PlayPopupListUIExType::Colour, "black_white", "arrow1");
}

void PlayPopupBaseEx::CreateDumHandicapList() {
    createList(PlayPopupListUIExType::DumHandicap, "dum", "arrow2");
}

void PlayPopupBaseEx::CreatePlayTimeList() {
    createList(PlayPopupListUIExType::PlayTime, "time", "arrow3");
}

void PlayPopupBaseEx::CreateBetMoneyList() {
    createList(PlayPopupListUIExType::BetMoney, "money", "arrow4");
}

void PlayPopupBaseEx::createList(PlayPopupListUIExType type, const std::string& subject, const std::string& arrow) {
    // A list's items point at it, so it is never replaced.
    if (!getList(type)) {
        // The control names are built from two words. For the colour list they are
        // "<layer>open_black_white", "<scene>arrow1", "<btn>arrow1" and "<text>black_white", and
        // the art must use the same names.
        m_lists[type] = std::make_unique<PlayPopupListUIEx>(this, "<layer>open_" + subject, "<scene>" + arrow,
                                                            "<btn>" + arrow, "<text>" + subject);
    }
}

PlayPopupListUIEx* PlayPopupBaseEx::getList(PlayPopupListUIExType type) const {
    // Uses find because operator[] would insert a null list, which the loops over m_lists would
    // then dereference.
    const auto found = m_lists.find(type);
    return found != m_lists.end() ? found->second.get() : nullptr;
}

void PlayPopupBaseEx::UpdateData(bool toRecord) {
    // The lists go first: when copying to the record, the handicap just chosen must be there
    // before updateStakeList judges it.
    for (const auto& [type, list] : m_lists)
        list->UpdateData(toRecord);
    updateStakeList();
    updateGameKindButtons();
}

void PlayPopupBaseEx::updateStakeList() {
    PlayPopupListUIEx* stakes = getList(PlayPopupListUIExType::BetMoney);
    if (!stakes)
        return;
    BD_RULE& rule = m_playInfo.rule;
    // Only a friendly game with stones loses its stake. With handicapIndex 1 it keeps the stake,
    // with 2 the list is disabled and the stake becomes 0, and a game of another kind keeps it at
    // any index.
    const bool allowed = rule.gameKind != kFriendlyGame || rule.handicapIndex < kFirstHandicapWithStones;
    stakes->setEnable(allowed);
    if (!allowed) {
        // The earlier stake is not remembered, so allowing stakes again leaves the index at 0
        // until the player chooses.
        rule.stakeIndex = 0;
        // Or the label would go on showing a stake that is not played for.
        stakes->UpdateData(false);
    }
}

void PlayPopupBaseEx::updateGameKindButtons() {
    const std::uint8_t kind = m_playInfo.rule.gameKind;
    // For kinds beyond kBettingGame both tabs stay as they are.
    if (kind > kBettingGame)
        return;
    // They are tabs: the one that can be pressed leads to the other kind.
    if (auto* grade = getControlAs<CCZ4MenuItemSprite>("<btn>grade"))
        grade->setEnabled(kind == kFriendlyGame);
    if (auto* friendly = getControlAs<CCZ4MenuItemSprite>("<btn>closeness"))
        friendly->setEnabled(kind != kFriendlyGame);
}

bool PlayPopupBaseEx::CheckListClick(const char* command) {
    for (const auto& [type, list] : m_lists) {
        if (!list->CheckListBtn(command))
            continue;
        // A disabled list still claims its button: the call returns true, but no list opens or
        // closes.
        if (list->isEnabled()) {
            list->ToggleListScroll();
            // Passing the type spares the list just toggled, so at most one stays open.
            CloseAllListUI(type);
        }
        return true;
    }
    return false;
}

bool PlayPopupBaseEx::closeOpenPart() {
    // Has to be asked before CloseAllListUI, after which no list would be open. The caller learns
    // whether there was anything to close.
    const bool wasOpen = std::ranges::any_of(m_lists, [](const auto& entry) { return entry.second->isOpen(); });
    CloseAllListUI();
    return wasOpen;
}

// The default, None, is the type of no list made here, so a call without an argument closes them
// all.
void PlayPopupBaseEx::CloseAllListUI(PlayPopupListUIExType except) {
    for (const auto& [type, list] : m_lists) {
        if (type != except)
            list->OpenListScroll(false);
    }
}

void PlayPopupBaseEx::UpdateMyPlayMoneyInfo() {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    // A betting game is shown with no play cost whatever the player's premium. A cost of 0 then
    // selects the fixed text instead of an amount.
    const std::int64_t cost = m_playInfo.rule.gameKind == kBettingGame ? 0 : ZurivPremium::benefitsOf(me).playCost;
    const Z4String money = cost != 0 ? MoneyToStringWithG(cost) : tableText("IDS_PLAY_MONEY_PATH");
    GameSystemMgr::SetFontString(this, "<text>game_money", formatText("%s %s", tableText("IDS_PLAY_MONEY"), money));
}

void PlayPopupBaseEx::UpdateBottomCheckBox() {
    // The mark is optional in the art, so a missing control is skipped. Any nonzero value in the
    // record shows it.
    if (Node* mark = getControl("<scene>dot5"))
        mark->setVisible(m_playInfo.rule.forbidsHints != 0);
    if (Node* mark = getControl("<scene>dot6"))
        mark->setVisible(m_playInfo.rule.forbidsEstimates != 0);
}

void PlayPopupBaseEx::SaveLastPlayInfo() {
    // The values are matched to the fields by position, so their order must follow that of the
    // record. The handicap and the stake are not kept.
    const BD_RULE& rule = m_playInfo.rule;
    *GetPlayerMgr()->GetPlaySetLastData() = {rule.timeLimitIndex, rule.byoyomiCountIndex, rule.byoyomiSecondsIndex,
                                             rule.boardLineIndex, m_playInfo.playTimeIndex};
}
