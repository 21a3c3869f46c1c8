/*
 * Runs the settings popup on a working copy of the player's settings. Presses inside the tabs
 * arrive at SceneOnCommand, which tries the settings, then the tab titles, then the account
 * buttons; a changed setting goes into the copy, is redrawn and enables the apply button.
 * ApplySetting merges the edited fields into the player's settings, saves and sends them, while
 * closing drops the copy. Push consent bypasses the copy and is read from the player manager each
 * time it is drawn.
 */
#include "ranking/settings/SettingPopup.h"

#include "cUrlLink.h"
#include "dispatch/Notifications.h"
#include "dispatch/PacketProcessManager.h"
#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "flow/cZoneManager.h"
#include "java/Browser.h"
#include "platform_common/AccountCodes.h"
#include "ranking/settings/SettingBoardItem.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "state/SpecMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/FillList.h"
#include "ui/Making.h"
#include "z4/system/Z4Device.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <algorithm>

using namespace mirel2d;

namespace {

constexpr const char* kSettingsArt = "spr/popup_setting.z4spr";
// These must stay in ascending order, as replayChoiceOf counts the ones below a value to find its
// index.
constexpr std::array kReplayIntervals{0.5f, 1.0f, 2.0f};
constexpr int kStoneSoundCount = 4;

// The pointer to member lets one table row serve the toggling, the drawing and the applying of a
// switch.
struct SettingSwitch {
    const char* button;
    const char* sprite; ///< These two with "_on" and "_off" added.
    const char* label;
    bool PlayerSettings::*value;
};

constexpr SettingSwitch kSwitches[] = {
    {"<btn>zoom_onoff", "zoom", "zoom", &PlayerSettings::pressmode},
    {"<btn>balloon_onoff", "balloon", "balloon", &PlayerSettings::speechbubble},
    {"<btn>invite_onoff", "invite", "invite", &PlayerSettings::invite},
    {"<btn>invite_9", "invite_9", "9invite", &PlayerSettings::invite9},
    {"<btn>effect_onoff", "effect", "effect", &PlayerSettings::sound_effect},
    {"<btn>sound_onoff", "sound", "sound", &PlayerSettings::sound_move},
};

/// Of the sprites whose names are the stem and a number from 1, only the one with that index.
void showChoice(CCZ4UILayer* tab, const char* stem, int count, int chosen) {
    // The index starts at 0 and the sprite names at 1, so choice 2 shows the sprite ending in 3. A
    // choice outside the range hides them all.
    for (int index = 0; index < count; ++index)
        GameSystemMgr::ShowZ4Sprite(tab, formatText("<scene>%s%d", stem, index + 1), index == chosen);
}

/// The first choice that is at least as slow; their number when there is none.
int replayChoiceOf(float interval) {
    // An interval of 1.0 has one faster choice and gives index 1, as does 0.7; 3.0 is slower than
    // all three and gives 3, which is no valid index.
    return static_cast<int>(
        std::ranges::count_if(kReplayIntervals, [&](float choice) { return choice < interval; }));
}

bool mayChooseGrade(const USERINFO_C& player) {
    // Widening the first count makes the whole sum 64 bits wide.
    const int64_t games = int64_t{player.gameCounts[0]} + player.gameCounts[1] + player.gameCounts[2];
    // The rank has an upper limit here but no lower one, which is why the index derived from it
    // can be negative. Odd codes, guests and players in a game are turned away too.
    return player.rank <= StartingGrade::codeAt(StartingGrade::kCount - 1) && player.rank % 2 == 0 &&
           games <= StartingGrade::kMostGames && GetSceneMgr()->getCurSceneEnum() != SCENE_GAME &&
           !GameSystem()->IsGuestMode();
}

std::string versionText() {
    using namespace ClientVersion;
    const cZoneManager& zone = *cZoneManager::sharedClass();
    // A test zone adds its name and the patch number; elsewhere only the major and minor numbers
    // are shown.
    return zone.checkTestZone() ? formatText("%s_v%d.%d.%d", zone.getZoneString(), kMajor, kMinor, kPatch)
                                : formatText("v%d.%d", kMajor, kMinor);
}

void logOutUnlessGoogle() {
    if (KWMgr()->getLoginType() == kLoginGoogle)
        GameSystem()->ShowMessageBox(GetSceneMgr()->getCurScene(), "IDSM_AOS_LOGOUT_GUIDE");
    else
        GetSceneMgr()->LeaveScreen([] { GetSceneMgr()->LogOutProcessLogic(); });
}

void copyPlayerId() {
    z4SetClipboardString(KWMgr()->getPlayerId());
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDSM_COPY_COMPLETE"), 1);
}

} // namespace

SettingPopup* SettingPopup::createPopup() {
    return makePopup<SettingPopup>(
        {.file = kSettingsArt, .multiScene = "setting0", .open = ePopupActionType::Slide},
        &SettingPopup::SetContents);
}

// The three layers come first, because all the later steps write into them. If one can't be made,
// setup stops with false before any settings are read.
bool SettingPopup::SetContents() {
    for (int tab = 0; tab < kTabCount; ++tab) {
        CCZ4UILayer* layer = CCZ4UILayerEx::simpleUI(kSettingsArt, formatText("setting%d", tab + 1).c_str());
        if (!layer)
            return false;
        // Buttons inside a tab go to SceneOnCommand, while those of the frame, such as apply and
        // close, go to onCommand.
        layer->setCommandTarget(this, &SettingPopup::SceneOnCommand);
        addControl(layer, formatText("<layer>setting%d", tab + 1), nullptr);
        m_pSettingLayer[tab] = layer;
    }
    // Both copies start equal, and only the working one is corrected below. A corrected value
    // therefore counts as edited: a stored interval of 3.0 becomes 0.5 and is written back with
    // the next apply, even if the player never touched it.
    m_settings = m_settingsAtOpening = GetPlayerMgr()->settings;
    if (replayChoiceOf(m_settings.autointerval) == std::ssize(kReplayIntervals))
        m_settings.autointerval = kReplayIntervals.front();
    if (m_settings.movetype < 0 || m_settings.movetype >= kStoneSoundCount)
        m_settings.movetype = 0;

    // Apply stays disabled until SettingChanged enables it.
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>apply", false);
    const bool isGuest = GameSystem()->IsGuestMode(); // the id is that of the last member
    GameSystemMgr::SetFontString(m_pSettingLayer[kAccountTab], "<text>info",
                                 isGuest ? "-" : KWMgr()->getPlayerId());
    GameSystemMgr::EnableZ4MenuItem(m_pSettingLayer[kAccountTab], "<btn>capy", !isGuest);
    GameSystemMgr::SetFontString(m_pSettingLayer[kAccountTab], "<text>info2", versionText());
    RefreshPush();
    CheckChangeGrade();
    ChangeTab(kGeneralTab);
    // When the items change, the right to use a board may change with them, so the rows are
    // redrawn.
    m_listening.notification(Notification::kItemsChanged, &SettingPopup::RefreshSettings);
    return true;
}

void SettingPopup::ChangeTab(int tab) {
    for (int other = 0; other < kTabCount; ++other)
        m_pSettingLayer[other]->setVisible(other == tab);
    // The board rows are made on a visit to their tab, not at opening. New rows show no state yet,
    // so the refresh has to follow the filling.
    if (tab == kBoardTab)
        FillBoardList();
    RefreshSettings();
}

void SettingPopup::FillBoardList() {
    // Each row gets a copy of this callback, which holds the popup's address, so the rows must not
    // outlive the popup.
    const auto choose = [this](int boardId) {
        m_settings.boardtype = boardId;
        // This stays set even if the player returns to the first board.
        m_boardChosen = true;
        SettingChanged();
    };
    fillList(m_pSettingLayer[kBoardTab], "<scroll>board", Spec()->boards(),
             [&](const ZURIVBOARD_DATA& board) { return SettingBoardItem::simpleUI(board, choose); });
}

// Draws the general and the board tab from the working copy, whichever of them is visible.
void SettingPopup::RefreshSettings(Ref*) {
    CCZ4UILayer* general = m_pSettingLayer[kGeneralTab];
    for (const SettingSwitch& setting : kSwitches)
        showSwitch(general, setting.sprite, setting.label, m_settings.*setting.value);
    showChoice(general, "autoshow_", std::ssize(kReplayIntervals), replayChoiceOf(m_settings.autointerval));

    CCZ4UILayer* board = m_pSettingLayer[kBoardTab];
    showChoice(board, "movetype_", kStoneSoundCount, m_settings.movetype);
    const auto* list = board->getControlAs<CCZ4ScrollLayer>("<scroll>board");
    // Before the first visit to the board tab there are no rows to refresh. The cast relies on
    // FillBoardList putting nothing but SettingBoardItem rows into this list.
    for (int row = 0; list && row < list->getItemCount(); ++row)
        static_cast<SettingBoardItem*>(list->getItemByIndex(row))->RefreshUI(m_settings.boardtype);
}

void SettingPopup::SettingChanged() {
    RefreshSettings();
    // Apply isn't disabled again when an edit is undone; ApplySetting sorts out what really
    // differs.
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>apply", true);
}

void SettingPopup::RefreshPush() {
    showSwitch(m_pSettingLayer[kAccountTab], "all", "all", GetPlayerMgr()->IsPushAllowed());
    showSwitch(m_pSettingLayer[kAccountTab], "night", "night", GetPlayerMgr()->IsNightPushAllowed());
}

void SettingPopup::CheckChangeGrade() {
    const USERINFO_C& player = GetPlayerMgr()->GetUserInfo();
    // Neighbouring starting grades lie two codes apart: a rank 4 above the lowest code gives index
    // 2, and one 2 below it gives -1. If the player may not choose, the index stays empty.
    if (mayChooseGrade(player))
        m_iGradeIndex = (player.rank - StartingGrade::kLowestCode) / 2;
    RefreshChangeGradeUI();
}

void SettingPopup::RefreshChangeGradeUI() {
    CCZ4UILayer* tab = m_pSettingLayer[kAccountTab];
    // An empty optional compares less than any number, so both a missing and a negative index show
    // the dash.
    GameSystemMgr::SetFontString(
        tab, "<text>grade", m_iGradeIndex >= 0 ? numberedText("IDSM_ZURIV_CONFIGRANK_", *m_iGradeIndex + 1) : "-");
    // An empty index disables both arrows, and either end of the range disables its own. A
    // negative index leaves both enabled, and a step in either direction then lands on the first
    // grade.
    GameSystemMgr::EnableZ4MenuItem(tab, "<btn>left", m_iGradeIndex && m_iGradeIndex != 0);
    GameSystemMgr::EnableZ4MenuItem(tab, "<btn>right", m_iGradeIndex && m_iGradeIndex != StartingGrade::kCount - 1);
}

void SettingPopup::SceneOnCommand(Node*, const char* command) {
    // Each stage says whether it took the command, and the next one is tried only if it didn't.
    // Changing tabs doesn't enable apply.
    if (OnSettingCommand(command))
        SettingChanged();
    else if (!pressNumberedButton(this, command, "<btn>sub_title_grey", 1, kTabCount,
                                  [&](int number) { ChangeTab(number - 1); }))
        OnAccountCommand(command);
}

bool SettingPopup::OnSettingCommand(const char* command) {
    // The string view makes this compare the text of the commands rather than their addresses.
    const auto toggled = std::ranges::find(kSwitches, std::string_view(command), &SettingSwitch::button);
    if (toggled != std::end(kSwitches))
        return pressButton(this, command, {{command, [&] { m_settings.*toggled->value ^= true; }}});

    const auto chooseInterval = [&](int number) { m_settings.autointerval = kReplayIntervals[number - 1]; };
    const auto chooseSound = [&](int number) {
        // Button 1 stands for sound 0. The sound ids follow one another from kSoundStone, so the
        // choice is added to it for the sample, and the button's own click is silenced.
        m_settings.movetype = number - 1;
        ZeviForcePlaySound(kSoundStone + m_settings.movetype);
    };
    return pressNumberedButton(this, command, "<btn>autoshow_", 1, std::ssize(kReplayIntervals), chooseInterval) ||
           pressNumberedButton(this, command, "<btn>movetype_", 1, kStoneSoundCount, chooseSound, Click::Silent);
}

void SettingPopup::OnAccountCommand(const char* command) {
    constexpr int kSupportPage = 2;
    const auto stepGrade = [&](int step) {
        // The clamp keeps the index within the starting grades: from the last one a step up stays
        // there, and from -1 a step down gives 0.
        m_iGradeIndex = std::clamp(m_iGradeIndex.value_or(0) + step, 0, StartingGrade::kCount - 1);
        // Without this flag, ApplySetting couldn't tell a chosen grade from the fallback it uses
        // for an empty index.
        m_bGradeChanged = true;
        RefreshChangeGradeUI();
        SettingChanged();
    };
    // The consent is changed in the player manager at once, and the switch is then drawn from what
    // is stored there. Apply is not enabled, since nothing in the copy has changed.
    const auto togglePush = [&] {
        GetPlayerMgr()->SetPushAllow(!GetPlayerMgr()->IsPushAllowed(), true);
        RefreshPush();
    };
    const auto toggleNightPush = [&] {
        GetPlayerMgr()->SetNightPushAllow(!GetPlayerMgr()->IsNightPushAllowed(), true);
        RefreshPush();
    };
    pressButton(this, command,
                {{"<btn>left", [&] { stepGrade(-1); }},
                 {"<btn>right", [&] { stepGrade(+1); }},
                 {"<btn>all_onoff", togglePush},
                 {"<btn>night_onoff", toggleNightPush},
                 {"<btn>capy", copyPlayerId},
                 {"<btn>coupon", [] { KWMgr()->displayCouponView(); }},
                 {"<btn>policy", [] { KWMgr()->displayNoticeView(QuarvelinMgr::kNoticeOnRequest); }},
                 {"<btn>costumer", [] { KWMgr()->displayCustomerSupportView(kSupportPage); }},
                 {"<btn>notice", [] { cUrlLink::UrlLink(pageAddress("notice_site", "/noticeList")); }},
                 {"<btn>help", [] { cUrlLink::UrlLink(pageAddress("help_site", "/game/q9orvun?lcLocale=ko")); }},
                 {"<btn>logout", logOutUnlessGoogle},
                 {"<btn>delete", [] { MsgInterfaceMgr()->ShowWithDrawalPopup(); }}});
}

// Merges field by field instead of assigning the whole copy, which would overwrite settings
// changed elsewhere while the popup was open.
void SettingPopup::ApplySetting() {
    constexpr int kChosenInSettings = 2;
    PlayerMgr& player = *GetPlayerMgr();
    // The others may have changed meanwhile: the answer to an invitation can refuse all that follow.
    const auto takeIfEdited = [&](auto value) {
        // If invitations were on at opening and are refused meanwhile, an untouched switch is
        // equal in both copies, so the refusal stands.
        if (m_settings.*value != m_settingsAtOpening.*value)
            player.settings.*value = m_settings.*value;
    };
    for (const SettingSwitch& setting : kSwitches)
        takeIfEdited(setting.value);
    takeIfEdited(&PlayerSettings::autointerval);
    takeIfEdited(&PlayerSettings::movetype);
    takeIfEdited(&PlayerSettings::boardtype);

    // The fallback to 0 has no effect by itself, because the request also needs the flag. Stepping
    // up and back to the current rank sends nothing.
    const int grade = StartingGrade::codeAt(m_iGradeIndex.value_or(0));
    if (m_bGradeChanged && grade != player.GetUserInfo().rank)
        GetPacketProcessMan()->SP_REQ_SELECT_RANK(grade, kChosenInSettings);
    // Saving and sending take no values, so the merged fields have to be in place first.
    player.SaveSetting();
    player.SendClientConfig();
    // Posted after the merge, so that listeners find the new board in the player's settings.
    if (m_boardChosen)
        postNotification(Notification::kBoardSkinChanged);
    closePopup();
}

void SettingPopup::onCommand(Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>close", [&] { closePopup(); }},
                 {"<btn>apply", [&] { ApplySetting(); }},
                 {"<btn>info", [] { MsgInterfaceMgr()->ShowGameGradePopup(); }}});
}
