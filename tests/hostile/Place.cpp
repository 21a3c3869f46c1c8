/*
 * Builds one fixed list of the screens the tests can visit, each a `Ground` with a scene and the
 * way into it, mostly joined by a popup's type, a function that opens it and the ids of messages
 * it takes as answers. Entering and opening are stored as functions of a `Tour`, so building the
 * list opens nothing; when run, they hand frames to the client or call the game's managers. An
 * opener does not enter its ground, so the ground's `enter` has to run first. Small helpers make
 * or combine places, a function per area lists them, and `allPlaces` joins those lists.
 */
#include "tests/hostile/Place.h"

#include "betting/AlarmLottoPopup.h"
#include "betting/AlarmPopup.h"
#include "betting/BetLottoJoinPopup.h"
#include "betting/BetNotciePopup.h"
#include "betting/CBettingAlarm.h"
#include "betting/FreeChargePopup.h"
#include "betting/SectionBettingInfoPopup.h"
#include "betting/SectionBettingPopup.h"
#include "betting/WinnerRate.h"
#include "betting/records/BetLottoRecordPopup.h"
#include "betting/records/BetMoneyRecordPopup.h"
#include "betting/records/BetRecordPopup.h"
#include "betting/records/MoneyRecordSelectPopup.h"
#include "community/CommunityManager.h"
#include "community/CommunityPopup.h"
#include "community/chat/CommunityChatPopup.h"
#include "community/chat/RoomChatPopup.h"
#include "community/notes/CommunityNoteFriendListPopup.h"
#include "community/notes/CommunityNoteRecvPopup.h"
#include "community/notes/CommunityNoteSendPopup.h"
#include "community/reports/RoomReportCallAdminPopup.h"
#include "community/reports/RoomReportPopup.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/ConnectManager.h"
#include "flow/cSceneManager.h"
#include "lobby/ChannelPopup.h"
#include "lobby/GiboSelectPopup.h"
#include "lobby/LobbyScene.h"
#include "lobby/ResultPopup.h"
#include "lobby/StartPopup.h"
#include "lobby/commentary/CommentaryPopup.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "lobby/helps/NoabogiMyosuPopup.h"
#include "lobby/helps/NoabogiPopup.h"
#include "lobby/helps/StrokePopup1.h"
#include "lobby/helps/StrokePopup2.h"
#include "lobby/matching/MatchingPopup.h"
#include "lobby/matching/MatchingWaitPopup.h"
#include "lobby/matching/PlayPopupEx.h"
#include "lobby/matching/WithPlayRecvPopup.h"
#include "lobby/matching/WithPlaySendPopup.h"
#include "lobby/users/UserListPopup.h"
#include "lobby/users/UserSearchPopup.h"
#include "mirel2d/base/ClassName.h"
#include "platform_common/MessageId.h"
#include "platform_common/records/RankingRecords.h"
#include "ranking/BadNetworkPopups.h"
#include "ranking/account/LoginChannelPopups.h"
#include "ranking/account/MembershipPopups.h"
#include "ranking/account/UserInfoSettingPopup.h"
#include "ranking/account/WithDrawalPopups.h"
#include "ranking/mail/ReceiveNoticePopup.h"
#include "ranking/mail/ReceivePopup.h"
#include "ranking/monthly/BetWinProtectPopup.h"
#include "ranking/monthly/RankingInfoPopups.h"
#include "ranking/monthly/RankingPopup.h"
#include "ranking/monthly/RankingPopupIOS.h"
#include "ranking/notices/CheckTimeNoticePopup.h"
#include "ranking/notices/CommonPopup.h"
#include "ranking/notices/ConnectNoticePopup.h"
#include "ranking/notices/NoticePopup.h"
#include "ranking/notices/PolicyAlarmPopup.h"
#include "ranking/notices/WattingPopup.h"
#include "ranking/profile/GradeInfoPopups.h"
#include "ranking/profile/UserInfoPopup.h"
#include "ranking/settings/SettingPopup.h"
#include "ranking/shortcuts/NewUserPopup.h"
#include "ranking/shortcuts/NewsSelectPopup.h"
#include "ranking/shortcuts/OpenShopPopup.h"
#include "ranking/shortcuts/StoreSelectPopup.h"
#include "ranking/shortcuts/ViewBenefitsPopup.h"
#include "ranking/tutorial/TutorialPopup.h"
#include "records/shop/ShopInfoPopup.h"
#include "room/ai/AIGiveUpPopup.h"
#include "room/ai/AIPlaySettingPopup.h"
#include "room/online/GiveUpPopup.h"
#include "room/online/RoomDisconnectPopup.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/MyosuManager.h"
#include "state/PlayerMgr.h"
#include "state/RoomDataMgr.h"
#include "state/SpecMgr.h"
#include "tests/support/Screen.h"

namespace {

using Ground = Place::Ground;
using Popups = MessageInterfaceManager;

// Keeps the order of the vector, since a later frame may need the state that an earlier one left
// behind.
void tellAll(const Frames& frames) {
    std::ranges::for_each(frames, tellClient);
}

// Ask this inside an opener and not while the list is built: the room exists once the ground has
// been entered, and its number belongs to that visit.
int activeRoom() {
    return GameSystem()->GetActiveRoomNum();
}

// Like the active room, this is to be asked when a popup opens, because the scene changes from
// place to place.
cSceneBase* currentScene() {
    return GetSceneMgr()->getCurScene();
}

// The scenes

/// For a scene that needs nothing but what the tour was told under these ids.
Ground plainScene(const char* name, SCENE scene, std::vector<int> answers = {}) {
    // The function outlives this call, so it holds its own copies of `scene` and `answers`.
    return {name, scene, [=](const Tour& tour) {
                // The scene changes first, so the messages below meet the new scene and not the
                // one before it. This happens on each entry, even if the scene is already up.
                GetSceneMgr()->ChangeScene(scene);
                for (const int id : answers)
                    tellClient(tour.last(id));
            }};
}

/// For one that is reached from another by stretches of the tour.
Ground replayed(const char* name, SCENE from, SCENE scene, std::vector<Frames Tour::*> stretches) {
    // The stretches are pointers to members of `Tour`, so a ground can be defined before there is
    // a tour; they are looked up in the one that is passed on entering.
    return {name, scene, [=](const Tour& tour) {
                // Going back to `from` is skipped when the target scene is already up. For the
                // room, a start from login leads to the lobby first, but a start from `SCENE_GAME`
                // stays there and just replays the stretches. Where `from` equals `scene`, as in
                // the AI game, the second test makes the change happen each time, so the scene
                // starts anew.
                if (GetSceneMgr()->getCurSceneEnum() != scene || from == scene)
                    GetSceneMgr()->ChangeScene(from);
                // The order matters: each stretch goes on from where the one before it ended, as
                // `playing` does after `invited`.
                for (const auto stretch : stretches)
                    tellAll(tour.*stretch);
            }};
}

const Ground kIntro = plainScene("intro", SCENE_INTRO);
const Ground kPatch = plainScene("patch", SCENE_PATCH);
const Ground kLogin = plainScene("login", SCENE_LOGIN);
// The messages are told in the order written here: channels, then the start of the room list, the
// rooms and the users.
const Ground kLobby = plainScene("lobby", SCENE_LOBBY,
                                 {MsgId::RES_SV_ALLCHANINFO, MsgId::RES_SV_ALLROOMINFO_START,
                                  MsgId::RES_SV_ALLROOMINFO, MsgId::RES_SV_ALLUSERINFO});
const Ground kShop = plainScene("shop", SCENE_SHOP, {MsgId::PROTO_RES_MOBILE_ITEM_LIST});
const Ground kRecords = plainScene("records", SCENE_GIBO, {MsgId::RES_SV_GIBOLIST});
// Enters `SCENE_GIBO`, not the scene it is listed under; the move to `SCENE_GIBO_VIEW` is left to
// the handling of `RES_SV_GIBOLIST_DOWN`. The temporary ground merely lends its `enter`, and its
// name is dropped.
const Ground kReplay{"replay", SCENE_GIBO_VIEW, plainScene("", SCENE_GIBO, {MsgId::RES_SV_GIBOLIST_DOWN}).enter};
const Ground kStudyList = plainScene("problems", SCENE_MYOSU_LOBBY);
// No scene is changed here: that is left to `PlayMyosu`, and nothing is taken from the tour. The
// lesson below works the same way through `PlayStudy`.
const Ground kProblem{"problem", SCENE_MYOSU_PLAY,
                      [](auto&) { MyosuMgr()->PlayMyosu(MyosuManager::kStageProblem, 1, 1); }};
const Ground kLesson{"lesson", SCENE_MYOSU_STUDY, [](auto&) { MyosuMgr()->PlayStudy(1, 1); }};
// This ground and the next two build on each other: the room replays `invited`, the game adds
// `playing`, and the count adds `counting`. A change to an early stretch therefore reaches the
// later grounds too.
const Ground kRoom = replayed("room", SCENE_LOBBY, SCENE_GAME, {&Tour::invited});
const Ground kGame = replayed("game", SCENE_LOBBY, SCENE_GAME, {&Tour::invited, &Tour::playing});
const Ground kCount = replayed("count", SCENE_LOBBY, SCENE_GAME, {&Tour::invited, &Tour::playing, &Tour::counting});
// Goes the whole way of `kGame` first, so that the message about the end finds a game to end.
const Ground kAfterGame{"after the game", SCENE_GAME, [](const Tour& tour) {
                            kGame.enter(tour);
                            tellClient(tour.first(MsgId::MSG_SV_ZURIV_ENDGAME));
                        }};
const Ground kLive = replayed("live match", SCENE_LOBBY, SCENE_GAME, {&Tour::watching});
// The bare scene, without the messages of `againstAI`; popups that belong before the start of a
// game use it.
const Ground kBeforeAI = plainScene("AI's room", SCENE_AI_PLAY);
// With the same scene as start and target, `replayed` always changes the scene, so no earlier AI
// game is carried over.
const Ground kAIGame = replayed("AI game", SCENE_AI_PLAY, SCENE_AI_PLAY, {&Tour::againstAI});

// The stone at 3, 3 has to be put before the AI's move is told, since that message answers a move
// of the player.
const Ground kAIsTurn{"AI's turn", SCENE_AI_PLAY, [](const Tour& tour) {
                          kAIGame.enter(tour);
                          GameSystem()->PutStone(3, 3);
                          tellClient(tour.first(MsgId::RES_SV_AI_MOVE));
                      }};
// `SetData` runs after the login scene has been entered, so the scene is already up when the game
// to return to is filled in.
const Ground kReturning{"login with a game to return to", SCENE_LOGIN, [](const Tour& tour) {
                            kLogin.enter(tour);
                            GetPlayerMgr()->continueGame.SetData(1, 1, 1);
                        }};

// The popups

template <class Popup>
Place popup(const Ground& ground, Place::Opening open, std::vector<int> answers = {}) {
    // The type info of a class lasts as long as the program, so the place can keep a bare pointer
    // to it. The type is a statement about what `open` leads to; nothing here checks it.
    return {ground, &typeid(Popup), std::move(open), std::move(answers)};
}

/// One that is made from these arguments, and lies at the height of that tag.
template <class Popup>
Place made(const Ground& ground, int tag, auto... arguments) {
    // The arguments are copied into the function and `createPopup` runs at each opening, so a
    // place can be opened repeatedly and gets a new popup each time. What must be read from the
    // live game does not belong in `arguments`, as they are evaluated while the list is built.
    return popup<Popup>(ground, [=](auto&) { GameSystem()->ShowPopup(Popup::createPopup(arguments...), tag); });
}

/// One that the game has an opener for.
template <class Popup>
Place shown(const Ground& ground, auto opener, auto... arguments) {
    // The opener is a pointer to a member of `MessageInterfaceManager`. Default arguments do not
    // apply through such a pointer, so a caller has to spell out each parameter, as with the `0.f`
    // of the large notice.
    return popup<Popup>(ground, [=](auto&) { std::invoke(opener, MsgInterfaceMgr(), arguments...); });
}

/// One that a message opens.
template <class Popup>
Place told(const Ground& ground, int id) {
    // Takes `tour.first(id)`, where `plainScene` takes `tour.last(id)`. The popup has to come from
    // the client's own handling of the message.
    return popup<Popup>(ground, [=](const Tour& tour) { tellClient(tour.first(id)); }, {});
}

/// One that is made for the active room.
template <class Popup>
Place ofRoom(const Ground& ground, int tag, auto make, auto... arguments) {
    // `make` gets the room number as its first argument, asked at the moment of opening, and then
    // the stored ones. With `made` the number would be fixed too early.
    return popup<Popup>(ground, [=](auto&) { GameSystem()->ShowPopup(make(activeRoom(), arguments...), tag); });
}

// Replaces the answers instead of adding to them, so wrap a place in this before it goes into
// `over`, not after, or the answers from below are lost.
Place answered(Place screen, std::vector<int> answers) {
    screen.answers = std::move(answers);
    return screen;
}

/// The second is opened from the first.
Place over(const Place& below, Place above) {
    // Both openers are copied into the new function before the assignment replaces `above.open`,
    // so the old one is still there to be called second. The ground stays that of `above` and the
    // ground of `below` is ignored, so the two must be given the same one.
    above.open = [first = below.open, second = above.open](const Tour& tour) {
        first(tour);
        second(tour);
    };
    // The popup below is still open and may be answered too, so its ids follow those of the upper
    // one. For the note that is read over the note tab, 0 ids of its own and 3 from the tab give
    // 3.
    above.answers.insert(above.answers.end(), below.answers.begin(), below.answers.end());
    return above;
}

// Places without a popup, for messages that meet the bare scene. A new ground has to be added here
// by hand to be visited by itself; using it for a popup does not do that.
std::vector<Place> scenes() {
    std::vector<Place> screens;
    for (const Ground& ground :
         {kIntro, kPatch, kLogin, kLobby, kStudyList, kProblem, kLesson, kReplay, kRoom, kGame, kCount, kAfterGame,
          kLive, kBeforeAI, kAIGame, kAIsTurn, kShop, kRecords, kReturning})
        screens.push_back({ground});
    return screens;
}

// Two of these use a lambda with `popup` and the rest go through `shown`. The ground is the scene
// the notice is laid over, so the same kind of notice may behave differently on another one.
std::vector<Place> notices() {
    return {
        popup<CommonPopup>(kLobby, [](auto&) { MsgInterfaceMgr()->ShowCheckInviteSettingPopup(); }),
        shown<NoticePopup>(kLobby, &Popups::ShowNoticeLargePoup, "A notice", 0.f),
        popup<WattingPopup>(kLobby, [](auto&) { MsgInterfaceMgr()->ShowWaittingPopup(true); }),
        shown<ConnectNoticePopup>(kLogin, &Popups::ShowConnectNoticePopup, NoticeState::ConnectingServer),
        shown<CheckTimeNoticePopup>(kLogin, &Popups::ShowServerCheckTimePopup, CheckTimeNotice{}),
        shown<PolicyAlarmPopup>(kLobby, &Popups::ShowPolicyAlarmPopup, "A policy"),
        shown<AlarmPopup>(kGame, &Popups::ShowAlarmPopup, eAlarmType::Game, "An alarm", true),
        shown<BadNetworkNotifyPopup>(kGame, &Popups::ShowBadNetworkNotifyPopup),
        shown<BadNetworkReconnectPopup>(kGame, &Popups::ShowBadNetworkReconnectPopup),
        shown<TutorialPopup>(kLobby, &Popups::ShowTutorialPopup, true),
    };
}

// The popups here lie on the lobby, except for the shop's, which needs `kShop`.
std::vector<Place> lobbyPopups() {
    const Place menu = made<MatchingPopup>(kLobby, kTagPlayMenu);
    // Needs a current `LobbyScene`, so it works on a lobby ground alone. Below it is used over the
    // menu: the popup has the same type in both places, but here a search has been started.
    const auto search = [](auto&) { LobbyScene::current()->StartAutoChallenge({}, kMatchNineteen); };
    // Tells the user list again, then invites the last entry of `users()`. `rbegin()` may be
    // followed only if the list has at least one user, so the tour's message has to bring some.
    const auto invite = [](const Tour& tour) {
        tellClient(tour.last(MsgId::RES_SV_ALLUSERINFO));
        MsgInterfaceMgr()->ShowWithPlaySendPopup(GetRoomDataMgr()->users().rbegin()->second);
    };
    // Written out because this class spells its maker `CreatePopup`, while `made` calls
    // `createPopup`.
    const auto wait = [](auto&) { GameSystem()->ShowPopup(MatchingWaitPopup::CreatePopup(), kTagPlayMenu); };
    return {
        answered(shown<ChannelPopup>(kLobby, &Popups::ShowChannelPopup), {MsgId::RES_SV_ALLCHANINFO}),
        shown<GiboSelectPopup>(kLobby, &Popups::ShowGiboSelectPopup),
        shown<StoreSelectPopup>(kLobby, &Popups::ShowStoreSelectPopup),
        shown<NewsSelectPopup>(kLobby, &Popups::ShowNewsPopup),
        menu,
        over(menu, popup<MatchingPopup>(kLobby, search, {MsgId::REQ_SV_BDWITHGAME_REFUSE})),
        popup<MatchingWaitPopup>(kLobby, wait),
        answered(made<UserListPopup>(kLobby, kTagUserList), {MsgId::RES_SV_ALLUSERINFO, MsgId::MSG_SV_MODIFYUSER}),
        made<UserSearchPopup>(kLobby, kTagUserList),
        popup<WithPlaySendPopup>(kLobby, invite),
        told<WithPlayRecvPopup>(kLobby, MsgId::REQ_SV_BDWITHGAME),
        made<NewUserPopup>(kLobby, kTagLobbyStart),
        made<SettingPopup>(kLobby, kTagSetting),
        made<ShopInfoPopup>(kShop, kTagShop),
    };
}

std::vector<Place> accountPopups() {
    // The address of the player's info is taken when the popup opens. Passed through `made`, it
    // would be taken while the list is built.
    const auto ownProfile = [](auto&) {
        GameSystem()->ShowPopup(UserInfoPopup::createPopup(&GetPlayerMgr()->GetUserInfo(), true), kTagUserInfo);
    };
    // The popup needs the id of an existing mail, so the list is told first and the front one is
    // used.
    const auto takeMail = [](const Tour& tour) {
        tellClient(tour.last(MsgId::PROTO_RES_MAIL_LIST));
        // With an empty list nothing is opened, as `front()` needs an element. The unary plus
        // turns `mail_unique` into a plain value, so no reference to the field itself is passed
        // on.
        if (const auto& mails = GetPlayerMgr()->mails; !mails.empty())
            GameSystem()->ShowPopup(ReceiveNoticePopup::createPopup({+mails.front().mail_unique}), kTagMailBox);
    };
    // Kept by name because it appears twice: by itself, and as the lower part of the notice about
    // a received mail.
    const Place mailBox = answered(made<ReceivePopup>(kLobby, kTagMailBox), {MsgId::PROTO_RES_MAIL_LIST});
    const Place profile = popup<UserInfoPopup>(
        kLobby, ownProfile,
        {MsgId::MSG_SV_USERINFO, MsgId::MSG_SV_CHANGE_MY_INFO, MsgId::PROTO_RES_MOBILE_ITEM_LIST,
         MsgId::MSG_SV_USER_GOLD_RANK_INFO, MsgId::RES_SV_RATING_GAME_USERINFO});
    // `StageOptions().wallSeconds` is the default of a fresh `StageOptions`, read once as the list
    // is built. The premium and withdrawal popups thus get a time that stays the same from one
    // opening to the next.
    return {
        profile,
        made<GoldGradeInfoPopup>(kLobby, kTagUserInfoDetail),
        shown<GameGradeInfoPopup>(kLobby, &Popups::ShowGameGradePopup),
        made<GradeGuidePopup>(kLobby, kTagNotice),
        shown<UserInfoSettingPopup>(kLobby, &Popups::ShowUserInfoSettingPopup),
        mailBox,
        over(mailBox, popup<ReceiveNoticePopup>(kLobby, takeMail)),
        shown<PremiumInfoPopup>(kLobby, &Popups::ShowPremiumInfoPopup, 5),
        shown<PremiumExpirePopup>(kLobby, &Popups::ShowPremiumExpirePopup, StageOptions().wallSeconds),
        made<WithDrawalPopup>(kLobby, kTagWithDrawal),
        shown<WithDrawalNoticePopup>(kLobby, &Popups::ShowWithDrawalNoticePopup),
        shown<WithDrawalCancelPopup>(kLogin, &Popups::ShowWithDrawalCancelPopup, StageOptions().wallSeconds),
        shown<WithDrawalCompletePopup>(kLogin, &Popups::ShowWithDrwaalCompletePopup),
        made<ChannelOptionUsedChannelIDPopup>(kLogin, kTagChannelOption, 0),
        made<ChannelOptionNewChannelIDPopup>(kLogin, kTagChannelOption, 0),
        made<GameCenterLoginInfoPopup>(kLogin, kTagNotice),
    };
}

// The three tabs are separate places of one popup class, because the tab decides which messages
// can fill it: gold has two ids, bets and rating one each.
std::vector<Place> rankingPopups() {
    const auto ranking = [](eRankingTab tab, std::vector<int> answers) {
        return answered(made<RankingPopup>(kLobby, kTagRanking, tab), answers);
    };
    const Place gold =
        ranking(eRankingTab::Gold, {MsgId::MSG_SV_USER_GOLD_RANK_INFO, MsgId::RES_SV_USER_GOLD_RANK_LIST});
    const Place bets = ranking(eRankingTab::BetWin, {MsgId::RES_BETTING_WINNER_RANK});
    const Place rating = ranking(eRankingTab::Rating, {MsgId::RES_SV_RATING_GAME_RANK});
    return {
        gold,
        bets,
        rating,
        answered(made<RankingPopupIOS>(kLobby, kTagRanking), {MsgId::RES_SV_RATING_GAME_RANK}),
        over(bets, made<BetWinProtectPopup>(kLobby, kTagRankingDetail4, BettingWinnerRank{})),
        made<GoldRankingInfoPopup>(kLobby, kTagRankingDetail1),
        made<BetWinInfoPopup>(kLobby, kTagRankingDetail1),
        made<RankingInfoPopup>(kLobby, kTagRankingDetail1),
        made<GoldRankRewardInfoPopup>(kLobby, kTagRankingDetail2),
        made<BetWinRewardInfoPopup>(kLobby, kTagRankingDetail3),
        made<RankingRewardInfoPopup>(kLobby, kTagRankingDetail2),
    };
}

// As with the ranking, each tab is a place with its own answers; the config tab has none.
std::vector<Place> communityPopups() {
    const auto tab = [](CommunityPopup::Tab tab, std::vector<int> answers) {
        return answered(made<CommunityPopup>(kLobby, kTagCommunity, tab, eCommunityNoteType::Normal), answers);
    };
    // The note popup is made from an id, so the list must be told first and hold at least one
    // note: `begin()` is followed without a test.
    const auto readNote = [](const Tour& tour) {
        tellClient(tour.last(MsgId::RES_CM_NOTE_LIST));
        const int64_t noteId = CommunityMgr()->notes().begin()->first;
        GameSystem()->ShowPopup(CommunityNoteRecvPopup::createPopup(noteId), kTagCommunityNote);
    };
    // The friends are told before the popup is made, so that it finds them on creation. The same
    // id is among its answers, so the list can also change while it is open.
    const auto pickFriends = [](const Tour& tour) {
        tellClient(tour.last(MsgId::RES_CM_FRIEND_LIST));
        GameSystem()->ShowPopup(CommunityNoteFriendListPopup::createPopup(0), kTagChat);
    };
    // Runs over the open note popup and goes through the user's own steps: let the game run, tap
    // the field, type, send. Sending is what should bring up the `WattingPopup` that this place is
    // listed under.
    const auto sendNote = [](const Tour& tour) {
        tour.game.runFor(0.5, 0.5);
        if (const mirel2d::Node* text = Stage::find("<input>text2"))
            tour.game.tap(text);
        tour.game.type("Hello");
        // The button's command is given directly to the open popup. Without an instance the step
        // is skipped, so the null test has to stay.
        if (CommunityNoteSendPopup* note = CommunityNoteSendPopup::s_instance)
            note->onCommand(nullptr, "<btn>send");
    };
    const Place notes = tab(CommunityPopup::kNoteTab, {MsgId::RES_CM_NOTE_LIST, MsgId::MSG_CM_SEND_NOTE_TO_CLIENT,
                                                       MsgId::RES_CM_NOTE_MODIFY});
    // Opened for a fixed recipient, and used three times: by itself, under the wait after sending,
    // and under the friend list.
    const Place writing =
        popup<CommunityNoteSendPopup>(kLobby, [](auto&) { CommunityNoteSendPopup::Open(u"Dolsori"); });
    return {
        tab(CommunityPopup::kFriendTab, {MsgId::RES_CM_FRIEND_LIST, MsgId::CM_ADD_BUDDY_SUCCESS}),
        notes,
        tab(CommunityPopup::kConfigTab, {}),
        over(notes, popup<CommunityNoteRecvPopup>(kLobby, readNote)),
        writing,
        over(writing, popup<WattingPopup>(kLobby, sendNote)),
        over(writing, popup<CommunityNoteFriendListPopup>(kLobby, pickFriends, {MsgId::RES_CM_FRIEND_LIST})),
        answered(told<CommunityChatPopup>(kLobby, MsgId::MSG_CM_CHATTING_START), {MsgId::MSG_CM_CHATTING_SEND}),
        answered(shown<RoomChatPopup>(kGame, &Popups::ShowRoomChattingPopup), {MsgId::MSG_SV_ROOM_CHATDATA}),
        ofRoom<RoomReportPopup>(kGame, kTagRoomReport, RoomReportPopup::simpleUI),
        ofRoom<RoomReportCallAdminPopup>(kGame, kTagRoomReport, RoomReportCallAdminPopup::simpleUI),
    };
}

// Several classes appear more than once because they are reached in different ways: `PlayPopupEx`
// by a challenge that comes in and by one that is sent, `CommonPopup` by two messages on two
// grounds.
std::vector<Place> gamePopups() {
    // Returns an opener for the given type. The type is copied into it, since the parameter is
    // gone by then, while the room is asked for at the opening.
    const auto disconnected = [](RoomDisconnectPopupType type) {
        return [type](auto&) { MsgInterfaceMgr()->ShowRoomDisconnectPopup(activeRoom(), type); };
    };
    // The result is filled in by hand: just the active room and `canRematch` are set, and other
    // fields keep their defaults. It goes with `kAfterGame`, where the game's end has been told.
    const auto result = [](auto&) {
        RESULT_POPUP_INFO info;
        info.roomNum = activeRoom();
        info.canRematch = true;
        GameSystem()->ShowPopup(ResultPopup::createPopup(info), kTagGameResult);
    };
    return {
        told<PlayPopupEx>(kRoom, MsgId::REQ_SV_ZURIV_CHALLENGE),
        popup<PlayPopupEx>(kRoom, [](auto&) { GameSystem()->SendChallengeLogic(activeRoom()); }),
        made<StartPopup>(kGame, kTagGameStart, 10'000, "Mirae", STONE_BLACK),
        ofRoom<GiveUpPopup>(kGame, kTagResign, GiveUpPopup::createPopup),
        popup<WattingPopup>(kGame, [](auto&) { ConnectMgr()->BeginReconnectToRoom(activeRoom()); }),
        told<CommonPopup>(kGame, MsgId::MSG_SV_ZURIV_MARKDEAD),
        told<CommonPopup>(kAfterGame, MsgId::MSG_SV_ZURIV_REMATCH),
        popup<RoomDisconnectPopup>(kGame, disconnected(RoomDisconnectPopupType::Own)),
        popup<RoomDisconnectPopup>(kGame, disconnected(RoomDisconnectPopupType::Opponent)),
        popup<ResultPopup>(kAfterGame, result),
        shown<AIPlaySettingPopup>(kBeforeAI, &Popups::ShowAIPlaySettingPopup),
        made<OpenShopPopup>(kBeforeAI, kTagAIPlayStart),
        made<AIGiveUpPopup>(kAIGame, kTagResign),
    };
}

std::vector<Place> helps() {
    // Makes the same place for any ground. The board is chosen at the opening: with active room 7
    // it is 7, and with 0 it is `RULEBOARD_GIBO`.
    const auto estimate = [](const Ground& ground) {
        const auto open = [](auto&) {
            MsgInterfaceMgr()->ShowCalcPowerPopup(currentScene(), activeRoom() > 0 ? activeRoom() : RULEBOARD_GIBO);
        };
        return popup<CalcPowerPopup>(ground, open, {MsgId::RES_SV_CALC_POWER_RESULT});
    };
    // Here 0 stands for the active room and another value is the board itself: `tryOut(0)` on the
    // live match gives its room number, `tryOut(RULEBOARD_MYOSU)` that constant. A fixed board
    // therefore cannot have the id 0.
    const auto tryOut = [](int boardId) {
        return [boardId](auto&) {
            MsgInterfaceMgr()->ShowNoabogiPopup(currentScene(), boardId ? boardId : activeRoom(), 0);
        };
    };
    return {
        estimate(kLive),
        estimate(kAIGame),
        estimate(kReplay),
        popup<NoabogiPopup>(kLive, tryOut(0)),
        popup<NoabogiPopup>(kReplay, tryOut(RULEBOARD_GIBO)),
        popup<NoabogiMyosuPopup>(kProblem, tryOut(RULEBOARD_MYOSU)),
        made<StrokePopup1>(kGame, kTagStrokeItem, MOBILE_ITEM_DATA{}, false),
        made<StrokePopup2>(kAIGame, kTagStrokeDiamond, true),
        made<ViewBenefitsPopup>(kLive, kTagGameCommand2),
        answered(shown<CommentaryPopup>(kLive, &Popups::ShowCommentaryPopup),
                 {MsgId::RES_LIVEMATCH_NC_ALLREFERENCE, MsgId::RES_LIVEMATCH_NC_ONEREFERENCEGUIDE}),
    };
}

std::vector<Place> bettingPopups() {
    // The room list is told first, and its first entry is announced. At least one room is needed,
    // as `begin()` is followed without a test. `room` refers to the manager's own entry, so the
    // rooms must not change before the popup is made.
    const auto announce = [](const Tour& tour) {
        tellClient(tour.last(MsgId::RES_SV_ALLROOMINFO));
        const ROOM_MOD_INFO& room = GetRoomDataMgr()->rooms().begin()->second;
        GameSystem()->ShowPopup(CBettingAlarm::createPopup(room), kTagRoomListData);
    };
    // Shared by the two lottery popups below, which are opened over it and, having no answers of
    // their own, end up with exactly its two ids.
    const Place bets = answered(shown<SectionBettingInfoPopup>(kLive, &Popups::ShowBettingInfoPopup),
                                {MsgId::RES_SV_BETTING_BASIC_INFO, MsgId::RES_SV_MYBET_OK_CHECK});
    return {
        answered(shown<SectionBettingPopup>(kLive, &Popups::ShowPlayBettingPopup),
                 {MsgId::RES_SV_BETTING_BASIC_INFO, MsgId::PROTO_RES_MOBILE_ITEM_LIST}),
        bets,
        over(bets, ofRoom<BetLottoJoinPopup>(kLive, kTagBetJoin, BetLottoJoinPopup::createPopup, 1)),
        over(bets, ofRoom<BetLottoJoinRecvPopup>(kLive, kTagBetJoin, BetLottoJoinRecvPopup::createPopup, 1, 1)),
        answered(made<WinnerRate>(kLive, kTagGameCommand),
                 {MsgId::MSG_SV_ALL_WINNING_RATE, MsgId::MSG_SV_WINNING_RATE}),
        shown<BetNotciePopup>(kLive, &Popups::ShowBetCountOverPopup, 3),
        shown<AlarmLottoPopup>(kLive, &Popups::ShowAlarmLottoPopup),
        popup<CBettingAlarm>(kLobby, announce),
        shown<FreeChargePopup>(kLobby, &Popups::ShowFreeChargePopup, FreeChargePopup::kRefilled, 100'000, 2),
        shown<MoneyRecordSelectPopup>(kLobby, &Popups::ShowMoneyRecordSelectPopup),
        answered(shown<BetRecordPopup>(kLobby, &Popups::ShowBettingRecordPopup), {MsgId::RES_SV_FINALBET_INFO}),
        answered(shown<BetLottoRecordPopup>(kLobby, &Popups::ShowBettingLottoRecordPopup),
                 {MsgId::RES_SV_JOIN_LOTTO_INFO}),
        answered(shown<BetMoneyRecordPopup>(kLobby, &Popups::ShowMoneyRecrodPopup),
                 {MsgId::RES_SV_FINALBATTLEBET_INFO}),
    };
}

} // namespace

// A null `popup` marks a bare scene, and the ground's name stands alone. Otherwise the result ends
// like " in lobby". Names are not unique: the three ranking tabs share one, so do not use them as
// keys.
std::string Place::name() const {
    return popup ? mirel2d::classNameOf(*popup) + " in " + ground.name : ground.name;
}

// Built at the first call and kept until the program ends, so references to its places stay valid.
// It copies the grounds above, which are themselves set up at start, so do not call it from the
// static initialisation of another file.
const std::vector<Place>& allPlaces() {
    static const std::vector<Place> screens = [] {
        std::vector<Place> all;
        // The functions can stand in one list because they share a signature. Their order here is
        // the order of the places; a new group is left out until it is added. Each returned vector
        // is a temporary, so its places can be moved instead of copied.
        for (const auto part : {scenes, notices, lobbyPopups, accountPopups, rankingPopups, communityPopups,
                                gamePopups, helps, bettingPopups})
            std::ranges::move(part(), std::back_inserter(all));
        return all;
    }();
    return screens;
}
