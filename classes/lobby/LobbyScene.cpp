// The lobby's visits, its head and its buttons.

#include "lobby/LobbyScene.h"

#include "SceneHooks.h"
#include "analytics/Q9orvunLogAPI.h"
#include "community/CommunityManager.h"
#include "dispatch/Notifications.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/ForMembers.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/ConnectManager.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "lobby/matching/MatchingPopup.h"
#include "lobby/users/UserListPopup.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/storage/UserDefault.h"
#include "platform_common/GFUtil_SV.h"
#include "platform_common/money/ZurivPremium.h"
#include "ranking/mail/ReceivePopup.h"
#include "ranking/monthly/RankingPopup.h"
#include "ranking/profile/GradeInfoPopups.h"
#include "ranking/profile/UserInfoPopup.h"
#include "ranking/shortcuts/NewUserPopup.h"
#include "records/shop/MoneyBar.h"
#include "records/shop/ShopScene.h"
#include "state/ClientChannelMgr.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/ShownName.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "z4/system/Z4Device.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>
#include <utility>

using namespace mirel2d;

namespace {

constexpr const char* kRefillReminder = "<scene>balloon_alram";

void OnClickMoveChan() {
    if (CallBack_LobbyChanList() || GameSystem()->ProcessGuestCheck() || GameSystem()->ProcessMaintance())
        return;
    // The popup opens without waiting for the answer, and fills its list anew on kChannelsChanged.
    GetPacketProcessMan()->SP_SV_ASK_ALLCHANINFO();
    MsgInterfaceMgr()->ShowChannelPopup();
}

void OnClickMyInfo() {
    GameSystem()->ShowPopup(UserInfoPopup::createPopup(&GetPlayerMgr()->GetUserInfo(), true), kTagUserInfo);
    GetPacketProcessMan()->SP_REQ_RATING_GAME_USERINFO();
}

void OnClickRanking() {
    GameSystem()->ShowPopup(RankingPopup::createPopup(eRankingTab::Gold), kTagRanking);
}

void OnClickGradeGuide() {
    GameSystem()->ShowPopup(GradeGuidePopup::createPopup(), kTagNotice);
}

void OnClickGibo() {
    // When the hook returns true, the press is dealt with and the popup stays away.
    if (!CallBack_ClickGiboView())
        MsgInterfaceMgr()->ShowGiboSelectPopup();
}

// Goes by the site number that the nickname itself yields, so no separate flag is needed. Three
// places rely on it: the start notice, the settings popup and the blank nickname in the head.
bool hasChosenNoNickname(const USERINFO_C& user) {
    return GFUtil_SV::GetSiteNoFromID(user.nickname.utf16()) == GFUtil_SV::kNewUserSite;
}

tagSYSTEMTIME today() {
    return GetClientTime()->GetLocalTime().GetSystemTime();
}

} // namespace

LobbyScene* LobbyScene::node() {
    return cSceneBase::node<LobbyScene>();
}

// Null while another scene is the current one, which UpdateChannelList relies on.
LobbyScene* LobbyScene::current() {
    return GetSceneMgr()->getCurSceneAs<LobbyScene>();
}

LobbyScene::LobbyScene() {
    listenForLists();
    listenForGames();
}

bool LobbyScene::init() {
    if (!cSceneBase::init())
        return false;
    // The head and the middle buttons are later looked up in this first layer; friends, news and
    // their marks in the second.
    setBG(addScreenLayer(kArtFile, "lobby"));
    setBG1(addScreenLayer(kArtFile, "lobby_bot"));
    setTouchEnabled(true);
    return true;
}

// Visits

void LobbyScene::StartScene() {
    // Leftover popups go first, since the greeting and the start popups below open new ones that
    // must stay. The head and the room list are filled once by hand before the notifications are
    // registered, which then keep them up to date.
    BaseZ4Popup::RemoveForceAllPopup();
    neededControl("<btn>matching_menu");
    UpdateMiddleButtons(true);
    schedule(&LobbyScene::Update);
    z4HideSoftKeyboard();
    EnterLobbyLogic();

    if (auto* reminder = getBG()->getControlAs<CCZ4Sprite>(kRefillReminder)) {
        reminder->setAniPlayLoop(true);
        reminder->playAnimation();
    }
    // The flag is cleared as it is read, so later visits skip the greeting until it is set again.
    if (std::exchange(GetPlayerMgr()->firstLobbyEntry, false))
        greetAfterSignIn();

    RefreshUIServer();
    RefreshRoomList();
    showRooms({});
    m_listening.notification(RoomDataMgr::kRoomsChanged, &LobbyScene::refreshRooms);
    m_listening.notification(Notification::kUserChanged, &LobbyScene::RefreshUserUI);
    m_listening.notification(Notification::kMarksChanged, &LobbyScene::RefreshNewMark);
    m_listening.notification(Notification::kItemsChanged, &LobbyScene::checkChosenBoard);
    showStartPopups();
}

void LobbyScene::greetAfterSignIn() {
    PlayerMgr& player = *GetPlayerMgr();
    const USERINFO_C& me = player.GetUserInfo();
    player.LoadSetting();
    m_roomListTab = 0;
    ZeviPlaySound(kSoundHello);
    // This condition and the one for the settings popup in showStartPopups exclude each other, so
    // the two do not open together. A player with only one of rank and chosen nickname gets
    // neither.
    if (me.rank != 0 && !hasChosenNoNickname(me) && GameSystem()->GetGameConfig().showNotice)
        KWMgr()->displayNoticeView(QuarvelinMgr::kNoticeAtStart);
    GetPacketProcessMan()->SP_REQ_SV_FREEREFILL_COUNT();
    GetPacketProcessMan()->SP_REQ_MAIL_LIST();
    GetLogAPI()->Login(Clock::wallSeconds(), me.rank, player.diamonds, me.money,
                       GameSystem()->GetLoginTypeForLogAPI());
    // Today is stored because the refill count has just been asked for; otherwise the first Update
    // could find a different day and ask again.
    UpdateDateInfo();
}

void LobbyScene::showStartPopups() {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    if (me.rank == 0 && hasChosenNoNickname(me))
        MsgInterfaceMgr()->ShowUserInfoSettingPopup();

    const bool hasPremium =
        ZurivPremium::IsMobilePremium(me.premiumCode, GetClientTime()->GetLocalTime().GetTime(), me.premiumEndTime);
    // An end at 500 with a last notice at 400 passes the time test, and a notice at 500 or later
    // does not, so an end that was already announced stays quiet.
    if (GFUtil_SV::IsMarketSNO(me.siteNo) && !hasPremium && me.premiumNoticeTime < me.premiumEndTime)
        MsgInterfaceMgr()->ShowPremiumExpirePopup(me.premiumEndTime);

    if (std::exchange(GetPlayerMgr()->channelLinkReward, false))
        GameSystem()->HAddChild(this, NewUserPopup::createPopup(), kTagLobbyStart);
    // The board may have run out while no lobby was listening for kItemsChanged, so it is looked
    // at on entry too.
    checkChosenBoard();
}

// Compares the stored owner with the present state and acts only on a change. Gaining the board
// stores the player; losing it clears the entry and, if a chosen board is still there to be named,
// tells the player that it ended. As the store then agrees with the state, one loss gives one
// notice.
void LobbyScene::checkChosenBoard(Ref*) {
    // Whoever had the chosen board when a lobby last looked. It is stored, as the board's time may end while the
    // program is closed.
    constexpr const char* kBoardOwnerKey = "board_owner";
    UserDefault& store = *UserDefault::getInstance();
    const PlayerMgr& player = *GetPlayerMgr();
    const ZURIVBOARD_DATA* chosen = player.chosenBoard();
    const bool hadIt = store.getString(kBoardOwnerKey) == player.GetUserCN();
    const bool hasIt = chosen && player.mayUse(*chosen);
    // With player A stored and B signed in without a board, both sides are false: A's entry stays,
    // and A can still be told of the end at a later visit.
    if (hadIt == hasIt)
        return;
    store.setString(kBoardOwnerKey, hasIt ? player.GetUserCN() : "");
    // Flushed before the notice, so that the change is kept even if the program ends soon after.
    store.flush();
    if (hasIt || !chosen)
        return;
    if (const ItemMobileInfo* item = Spec()->itemSpec().GetItemMobileInfo(chosen->itemCode))
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("lobby_board_ended", tableText(item->nameId)), 3);
}

void LobbyScene::UpdateDateInfo() {
    GetPlayerMgr()->lastLobbyEntry = today();
}

bool LobbyScene::CheckDateInfo() const {
    return GetPlayerMgr()->lastLobbyEntry.day != today().day;
}

void LobbyScene::EndScene() {
    // StartScene registers and schedules anew at each visit, so both are taken off at its end.
    NotificationCenter::getInstance()->removeAllObservers(this);
    unschedule(&LobbyScene::Update);
}

void LobbyScene::onEnter() {
    cSceneBase::onEnter();
    // Cleared here so that onEnterTransitionDidFinish can tell whether it was set in the meantime;
    // if not, the rooms are refreshed again there.
    GetRoomDataMgr()->setRefreshUICheck(false);
    GetRoomDataMgr()->RefreshRoomUI();
}

void LobbyScene::onEnterTransitionDidFinish() {
    cSceneBase::onEnterTransitionDidFinish();
    if (!GetRoomDataMgr()->getRefreshUICheck())
        GetRoomDataMgr()->RefreshRoomUI();
    // A game to be continued waits until the transition is over, and is left alone when a channel
    // has just been entered.
    if (GetPlayerMgr()->continueGame.isSet && !GetPlayerMgr()->channelJustEntered)
        ConnectMgr()->ContinueGameDataLogic();
}

void LobbyScene::onExit() {
    // When the program ends, the services have gone before the scene does.
    if (PacketProcessManager::existing())
        StopAutoChallenge();
    cSceneBase::onExit();
}

// Scheduled by StartScene. The day and the search are compared with what the last run kept, so
// requests and notifications go out at a change and not at every run.
void LobbyScene::Update(float) {
    // The free refills are counted by the day, and a new month has its own ranking.
    if (CheckDateInfo()) {
        // Stored before the requests, so that the next run finds the same day and does not send
        // them again.
        UpdateDateInfo();
        GetPacketProcessMan()->SP_REQ_SV_FREEREFILL_COUNT();
        GetPacketProcessMan()->SP_REQ_RATING_GAME_USERINFO();
    }
    // A change from false to true posts kSearchStarted once, and the way back posts kSearchEnded
    // once.
    if (const bool active = m_autoChallenge.IsActive(); active != m_autoChallengeShown) {
        m_autoChallengeShown = active;
        postNotification(active ? kSearchStarted : kSearchEnded);
    }
    // Asked at every run, so the button follows a chat ban without a notification for it.
    GameSystemMgr::EnableZ4MenuItem(m_bg1, "<btn>friends", !GameSystem()->CheckBanChat());
}

// The head and the marks

void LobbyScene::RefreshUIServer() {
    const ClientChannelMgr& channels = *GetClientChannelMgr();
    // Counts along with the badges from 1: in group 2 only the intermediate badge shows, and a
    // group outside 1 to 3 hides all three.
    int group = 0;
    for (const char* badge : {"<scene>beginning", "<scene>intermediate", "<scene>high"})
        GameSystemMgr::ShowZ4Sprite(getBG(), badge, ++group == channels.GetCurrentGroup());
    GameSystemMgr::SetImgNumber(getBG(), "<imgNum>title_number", channels.GetCurrentChannel());
    GameSystemMgr::SetFontString(getBG(), "<text>server_name",
                                 formatText("%d/%d", channels.GetCurrentGroup(), channels.GetCurrentChannel()));
    RefreshUserUI();
    RefreshNewMark();
}

void LobbyScene::RefreshUserUI(Ref*) {
    CCZ4UILayerEx& head = *getBG();
    const PlayerMgr& player = *GetPlayerMgr();
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    const bool isGuest = GameSystem()->IsGuestMode();
    // Both must hold: with a limit of 1000 and one refill left, 999 gold brings up the reminder
    // and exactly 1000 does not.
    const bool mayRefill = me.money < GameSystem()->GetFreeRefillMoney() && player.freeRefillsLeft > 0;
    GameSystemMgr::ShowZ4Sprite(&head, kRefillReminder, !isGuest && mayRefill);
    // Guests get fixed texts and dashes. They leave before RefreshUserGrade, so this refresh does
    // not mark the rooms as changed for them.
    if (isGuest) {
        GameSystemMgr::SetFontString(&head, "<text>nick", tableText("lobby_guest"));
        GameSystemMgr::SetFontString(&head, "<text>info", tableText("lobby_guest_hint"));
        for (const char* label : {"<text>dia", "<text>gold", "<_text>num"})
            GameSystemMgr::SetFontString(&head, label, "-");
        return;
    }
    GameSystemMgr::SetFontString(&head, "<text>nick", hasChosenNoNickname(me) ? "" : shownName(me.nickname));
    // Places count from 1; 0 or less reads as unranked.
    const int place = me.rating.rank;
    GameSystemMgr::SetFontString(&head, "<text>info",
                                 place > 0 ? tableText("IDSM_LOBBY_TITLE_INFO_NEW", place)
                                           : tableText("lobby_unranked"));
    GameSystemMgr::SetFontString(&head, "<text>dia", ownDiamondsText());
    GameSystemMgr::SetFontString(&head, "<text>gold", MoneyToStringEx(me.money, false, false));
    RefreshUserGrade();
}

void LobbyScene::RefreshUserGrade() {
    GameSystemMgr::SetFontString(getBG(), "<_text>num",
                                 GameSystemMgr::RankText(GetPlayerMgr()->GetUserInfo().rank));
    m_roomsChanged = true; // The own rank decides which games are listed.
}

void LobbyScene::RefreshNewMark(Ref*) {
    // These four marks are switched off at each refresh; only the mail and friends marks below
    // depend on a state.
    for (const char* mark : {"<scene>betting_new", "<scene>gibo_new", "<scene>store_new", "<scene>news_new"})
        GameSystemMgr::ShowZ4Sprite(m_bg1, mark, false);
    GameSystemMgr::ShowZ4Sprite(getBG(), "<scene>receive_new", GetPlayerMgr()->HasMailList());
    GameSystemMgr::ShowZ4Sprite(m_bg1, "<scene>friends_new", CommunityMgr()->CheckNewNote());
}

void LobbyScene::RefreshNewsBtn(float) {
    GameSystemMgr::EnableZ4MenuItem(m_bg1, "<btn>news", true);
}

void LobbyScene::UpdateMiddleButtons(bool show) {
    for (const char* button : {"<btn>study", "<btn>matching_menu", "<btn>waiting"})
        GameSystemMgr::ShowZ4MenuItem(getBG(), button, show);
}

// Posts only while a lobby is the current scene. An open ChannelPopup hears it and rebuilds its
// rows.
void LobbyScene::UpdateChannelList() {
    if (current())
        postNotification(kChannelsChanged);
}

// The buttons

void LobbyScene::OnCommand(Node*, const char* command) {
    // Tabs count from 1 in the art and from 0 in the code, so button 1 opens tab 0, the one that
    // greetAfterSignIn chooses. A press that is handled here does not reach the table below.
    if (pressNumberedButton(this, command, "<btn>tab", 1, kTabCount, [&](int n) { ChangeRoomListTab(n - 1); }))
        return;
    GameSystemMgr* game = GameSystem();
    MessageInterfaceManager* popups = MsgInterfaceMgr();
    // whileOpen and forMembers wrap the actions that need their condition. An entry without a
    // wrapper goes straight to its action, which is why OnClickMoveChan asks about guests and
    // maintenance itself.
    pressButton(
        this, command,
        {{"<btn>matching_menu", whileOpen([=] { game->ShowPopup(MatchingPopup::createPopup(), kTagPlayMenu); })},
         {"<btn>study", whileOpen([] { GetSceneMgr()->ChangeScene(SCENE_MYOSU_LOBBY); })},
         {"<btn>waiting", forMembers([=] { game->ShowPopup(UserListPopup::createPopup(), kTagUserList); })},
         {"<btn>server", OnClickMoveChan},

         {"<btn>profile", forMembers(OnClickMyInfo)},
         {"<btn>grade", forMembers(OnClickGradeGuide)},
         {"<btn>receive", forMembers([=] { game->ShowPopup(ReceivePopup::createPopup(), kTagMailBox); })},
         {"<btn>setting", [=] { game->ShowSettingPopup(); }},
         {"<btn>free", forMembers([] { GetPacketProcessMan()->SP_REQ_FREEREFILL_MONEY(); })},
         {"<btn>charge_dia", [] { ShopScene::Open(SHOPITEM_CASH); }},
         {"<btn>charge_gold", [] { ShopScene::Open(SHOPITEM_BOARD); }},

         {"<btn>gibo", OnClickGibo},
         {"<btn>ranking", forMembers(OnClickRanking)},
         {"<btn>store", whileOpen([=] { popups->ShowStoreSelectPopup(); })},
         {"<btn>friends", forMembers([=] { popups->ShowCommunityPopup(); })},
         {"<btn>massege", forMembers([=] { popups->ShowMoneyRecordSelectPopup(); })},
         {"<btn>news", [=] { popups->ShowNewsPopup(); }}});
}

void LobbyScene::onKeyReleased(KeyCode key, Event*) {
    // Other keys have no effect here; the lobby's own back key brings up a popup instead of
    // leaving at once.
    if (isOwnBackKey(key))
        MsgInterfaceMgr()->ShowEndPopup();
}
