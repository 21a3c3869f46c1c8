/*
 * Collects the strength, colour, handicap and komi of a game against the AI and sends them to the
 * server. The choices gather in m_terms: the strength buttons write it directly, while the three
 * lists are bound to its bytes. A change of colour refills the handicap list, and the handicap in
 * turn may set the komi, so the handlers run in that order. On confirming, the terms are copied to
 * setting_data_, where RoomAIPlay reads them, and only then requested.
 */
#include "room/ai/AIPlaySettingPopup.h"

#include "TextFormat.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/data/DataRecords.h"
#include "ranking/shortcuts/OpenShopPopup.h"
#include "rules/Rank.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "text/TimeLeftText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "ui/layer/ResizeScrollLayer.h"

#include <algorithm>

using namespace mirel2d;

namespace {

constexpr const char* kAISettingArt = "spr/negotiation.z4spr";
constexpr int kListZOrder = 100;
constexpr float kItemTimeInterval = 0.1f;
/// After this the spinner goes, and the player can try again.
constexpr float kCreatePatience = 15;

/// How long the player may still play the AI; 0 without the item.
PCTimeSpan aiItemTimeLeft() {
    // A missing item and one that has run out both give 0, so callers need a single test.
    const MOBILE_ITEM_DATA* item = GetPlayerMgr()->GetMobileItemDataByItemCode(kAIGameItemCode);
    const UTCTime now = GetClientTime()->GetUTCTime();
    return item && item->endTime > now ? item->endTime - now : PCTimeSpan(0);
}

std::string aiItemTimeText(PCTimeSpan left) {
    if (left.GetTotalSec() == 0)
        return formatText("%s %s", tableText("IDS_ZURIV_AI_ITEM_TIME"), tableText("IDS_ZURIV_COMMON_STR_39"));
    return timeLeftText(left, {"IDS_ZURIV_AI_ITEM_TIME_DAY", "IDS_ZURIV_AI_ITEM_TIME_HOUR",
                               "IDS_ZURIV_AI_ITEM_TIME_MIN", "IDS_ZURIV_AI_ITEM_TIME_SEC"});
}

} // namespace

Z4String AIPlaySettingPopup::PowerName(int power) {
    // The index is the power: names[0] belongs to the button dot1_1, names[3] to dot4_1. A power
    // outside the table gives an empty string.
    constexpr const char* names[AISettings::kPowers] = {"IDSM_AI_PRO", "IDSM_AI_HUMAN", "IDSM_AI_52", "IDSM_AI_58"};
    return power >= 0 && power < AISettings::kPowers ? tableText(names[power]) : Z4String();
}

int AIPlaySettingPopup::PowerForRank(int rank) {
    // Ranks outside the range from 18 kyu to nine dan get power 0. Within it the tests go from
    // strong to weak: a dan player gets 1, 9 kyu gets 2 and 10 kyu gets 3.
    if (rank > kNineDanRank || rank < rankOfKyu(18))
        return 0;
    return rank >= kFirstDanRank ? 1 : rank >= rankOfKyu(9) ? 2 : 3;
}

AIPlaySettingPopup* AIPlaySettingPopup::CreatePopup() {
    return makePopup<AIPlaySettingPopup>(
        {.file = kAISettingArt, .multiScene = "auto", .open = ePopupActionType::None}, &AIPlaySettingPopup::InitUI);
}

void AIPlaySettingPopup::InitUI() {
    GameSystemMgr::SetFontString(this, "<text>info2", tableText("IDSM_AI_SETTING_RANK"));
    GameSystemMgr::SetFontString(this, "<text>info3", tableText("IDSM_AI_SETTING_PLAY"));
    ProcessSelectPowerLogic(PowerForRank(GetPlayerMgr()->GetUserInfo().rank));

    initList(m_colourList, "colour_text", "1", m_terms.colour);
    initList(m_handicapList, "bet_money_text", "5", m_terms.handicap);
    initList(m_komiList, "bet_money_text1", "6", m_terms.komiIndex);
    m_colourList.Refill(
        2, [](int white) { return tableText(white ? "IDS_ZURIV_PLAYDLG_32" : "IDS_ZURIV_PLAYDLG_31"); });
    m_komiList.Refill(std::size(AISettings::kKomis), GameSystemMgr::DumIndexToString2);
    // The komi list is filled before this point because the handlers select an item in it. The
    // handicap list gets its first items from the direct call of the colour handler below.
    m_colourList.SetChangeCallback([this] { OnSelectMyColorListItem(); });
    m_handicapList.SetChangeCallback([this] { OnSelectHandicapListItem(); });
    OnSelectMyColorListItem();

    // Shows the time left at once instead of after the first interval.
    Update(0);
    schedule(&AIPlaySettingPopup::Update, kItemTimeInterval);
}

void AIPlaySettingPopup::initList(PopupListUI& list, const std::string& name, const std::string& number,
                                  std::uint8_t& choice) {
    // With "colour_text" and "1" the controls are <layer>open_colour_text, <scene>arrow1,
    // <btn>arrow1 and <text>colour_text.
    list.Initialize(this, kAISettingArt, "resize_list", "<layer>open_" + name, "<scene>arrow" + number,
                    "<btn>arrow" + number, "<text>" + name, kListZOrder);
    list.SetItemArt(kAISettingArt, "resize_list_item");
    // The list gets the address of the byte, so the byte must live as long as the list; the
    // callers pass fields of m_terms.
    list.SetBoundByte(&choice);
}

void AIPlaySettingPopup::Update(float /*dt*/) {
    GameSystemMgr::SetFontString(this, "<text>info4", aiItemTimeText(aiItemTimeLeft()));
}

void AIPlaySettingPopup::onCommand(Ref* /*sender*/, const char* command) {
    const auto all = lists();
    // This must be read before the loop, which closes lists. A press on confirm while a list is
    // open then only closes that list and asks for no game.
    const bool listWasOpen = std::ranges::any_of(all, &PopupListUI::isOpen);
    for (PopupListUI* list : all) {
        // An arrow toggles its own list and every other list is closed, so two are never open
        // together.
        if (list->CheckListBtn(command))
            list->ToggleListScroll();
        else
            list->OpenListScroll(false);
    }
    // The power is captured by value, since the returned function outlives the call that made it.
    const auto choose = [this](int power) { return [=, this] { ProcessSelectPowerLogic(power); }; };
    const auto confirm = [&] {
        if (!listWasOpen)
            OnClickYes();
    };
    pressButton(this, command,
                {{"<btn>dot1_1", choose(0)},
                 {"<btn>dot2_1", choose(1)},
                 {"<btn>dot3_1", choose(2)},
                 {"<btn>dot4_1", choose(3)},
                 {"<btn>confirm", confirm},
                 {"<btn>refuse|<btn>close", [&] { closePopup(); }}});
}

bool AIPlaySettingPopup::closeOpenPart() {
    const auto all = lists();
    const auto open = std::ranges::find_if(all, &PopupListUI::isOpen);
    if (open == all.end())
        return false;
    (*open)->OpenListScroll(false); // there is never a second
    return true;
}

void AIPlaySettingPopup::ProcessSelectPowerLogic(int power) {
    m_terms.power = static_cast<std::uint8_t>(power);
    for (int i = 0; i < AISettings::kPowers; ++i) {
        // Each power has two buttons, of which one shows. For power 2, dot3_2 shows and dot3_1 is
        // hidden; for the other three it is the reverse.
        GameSystemMgr::ShowZ4MenuItem(this, formatText("<btn>dot%d_1", i + 1), i != power);
        GameSystemMgr::ShowZ4MenuItem(this, formatText("<btn>dot%d_2", i + 1), i == power);
    }
}

/// Only black takes handicap stones.
void AIPlaySettingPopup::OnSelectMyColorListItem() {
    constexpr int kChoicesOfBlack = 5, kChoicesOfWhite = 2;
    // Index 0 is black, in the order in which InitUI filled the colour list.
    m_handicapList.Refill(m_colourList.getSelectedIndex() == 0 ? kChoicesOfBlack : kChoicesOfWhite,
                          GameSystemMgr::HandicapIndexToString);
    OnSelectHandicapListItem();
}

void AIPlaySettingPopup::OnSelectHandicapListItem() {
    // An even game selects the default komi of a fresh AISettings, and the other choices up to
    // kNoKomi select index 0. Higher handicaps leave the komi list as it is.
    if (const int handicap = m_handicapList.getSelectedIndex(); handicap <= AISettings::kNoKomi)
        m_komiList.OnSelectItem(handicap == AISettings::kEven ? AISettings().komiIndex : 0);
}

void AIPlaySettingPopup::OnClickYes() {
    for (PopupListUI* list : lists())
        list->UpdateData(true);
    // The time is checked again at the press, as it may have run out while the popup was open. The
    // popup is not closed when the shop is offered.
    if (aiItemTimeLeft().GetTotalSec() == 0) {
        GameSystem()->ShowPopup(OpenShopPopup::createPopup(), kTagAIPlayStart);
        return;
    }
    setting_data_ = m_terms;
    GetPacketProcessMan()->SP_REQ_AI_CREATE(GetPlayerMgr()->GetUserInfo().userNum, m_terms.power, m_terms.colour,
                                            m_terms.handicap, m_terms.komiIndex, true);
    MsgInterfaceMgr()->ShowWaittingPopup(true, kCreatePatience);
    closePopup();
}
