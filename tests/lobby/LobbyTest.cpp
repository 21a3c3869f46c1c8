// The lobby's head, its lists, and the channels.

#include "dispatch/Registrations.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "lobby/ChannelItem.h"
#include "lobby/LobbyScene.h"
#include "lobby/RoomListItem.h"
#include "platform_common/MatchKind.h"
#include "platform_common/money/ZurivPremium.h"
#include "state/ClientChannelMgr.h"
#include "state/ClientTime.h"
#include "state/PlayerMgr.h"
#include "tests/support/StagedLobby.h"
#include "text/AsWritten.h"
#include "text/TableText.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <gmock/gmock.h>

using namespace mirel2d;
using namespace ProtoMSG;
using testing::ElementsAre;
using enum eListModAction;

namespace {

const std::string kWidestName(19, 'W');

ROOM_MOD_INFO live(ROOM_MOD_INFO room, const std::string& title) {
    room.isLiveMatch = 1;
    room.title.set(Utf8View(title));
    return room;
}

ROOM_MOD_INFO betting(ROOM_MOD_INFO room, int matchKind) {
    room.bettingRoom = 1;
    room.matchKind = matchKind;
    return room;
}

ROOM_MOD_INFO ended(ROOM_MOD_INFO room) {
    room.state = RoomState::Ended;
    return room;
}

std::vector<ROOM_MOD_INFO> manyRooms(int count) {
    std::vector<ROOM_MOD_INFO> rooms;
    for (int number = 1; number <= count; ++number) {
        rooms.push_back(StagedLobby::room(number * 10, formatText("black%d", number), "white"));
        rooms.back().nation[0] = number * 2 % ROOM_MOD_INFO::kNationCount;
        rooms.back().nation[1] = rooms.back().nation[0] + 1;
    }
    return rooms;
}

struct Lobby : testing::Test, StagedLobby {
    CCZ4ScrollLayer* list() { return dynamic_cast<CCZ4ScrollLayer*>(find("<scroll>list")); }
    std::vector<int> listedRooms() {
        const std::vector<std::int64_t>& numbers = list()->getRows().keys;
        return {numbers.begin(), numbers.end()};
    }

    void hearUsualRooms() {
        std::vector rooms{live(room(1, "haejin", "jialing", 109), "Spring Cup, final"),
                          betting(room(2, "dolsori", "haneul", 58), kBigMatch),
                          betting(room(3, "baram", "yun7", 58), kLeaguerMatch),
                          room(4, "mirae2", "okdol"),
                          room(5, "kumo", "hwan"),
                          room(6, "saebyeok", "namu", 20),
                          ended(live(room(7, "soyeon", "takumi", 107), "Masters, round 2"))};
        for (ROOM_MOD_INFO& each : rooms)
            each.nation[1] = each.roomNum % 4;
        hearRooms(rooms);
        hearUsers({});
    }

    static void listChannels(const std::vector<CHANNELINFO>& channels) {
        GetClientChannelMgr()->SetAllChannelInfo(0, {}, static_cast<int>(channels.size()), recordBytes(channels));
    }
};

TEST_F(Lobby, EachTabListsItsRoomsAndAnEmptyOneSaysSo) {
    EXPECT_TRUE(shows("Fetching"));
    hearUsualRooms();
    shot("lobby");
    EXPECT_THAT(listedRooms(), ElementsAre(1, 7, 3, 2, 5, 4));
    tap("<btn>tab2");
    EXPECT_THAT(listedRooms(), ElementsAre(1, 7));
    tap("<btn>tab3");
    EXPECT_THAT(listedRooms(), ElementsAre(3, 2));
    tap("<btn>tab4");
    EXPECT_THAT(listedRooms(), ElementsAre(5, 4));
    EXPECT_EQ(textOf("<text>player1", list()->getItemByIndex(0)), "kumo");

    hearChange(Delete, room(5, "", ""));
    hearChange(Delete, room(4, "", ""));
    EXPECT_TRUE(shows("No games here"));
    shot("lobby_empty");

    const std::string title = "<style=1,2,3>Cup";
    hearChange(Add, live(room(8, "haejin", "jialing", 109), title));
    tap("<btn>tab2");
    EXPECT_EQ(textOf("<text>game_title1", list()->getItemByIndex(0)), asWritten(title));
}

TEST_F(Lobby, TheGamesOfThePlayersRankAreThoseOfANewRankAtOnce) {
    hearUsualRooms();
    USERINFO_C me = GetPlayerMgr()->GetUserInfo();
    const auto gamesAtRank = [&](int rank) {
        me.rank = rank;
        MSG_SV_CHANGE_MY_INFO news;
        news.set_my_info(recordBytes(me));
        hear(news);
        return listedRooms();
    };
    EXPECT_THAT(gamesAtRank(0), ElementsAre(1, 7, 3, 2)) << "before the first set-up";
    EXPECT_THAT(gamesAtRank(20), ElementsAre(1, 7, 3, 2, 6));
    tap("<btn>tab4");
    EXPECT_THAT(gamesAtRank(kOwnRank), ElementsAre(5, 4));
}

TEST_F(Lobby, TheLongestNamesAndAmountsFitOnATallScreen) {
    USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    me.nickname.set(Utf8View(kWidestName));
    me.rank = 2;
    me.rating.rank = 123'456;
    me.money = 999'999'999'999;
    GetPlayerMgr()->diamonds = 10'000;
    GetPlayerMgr()->freeRefillsLeft = 1;
    CPremiumData::GetInstance()->GetPremiumData(0)->freeRefillMoney = me.money + 1;
    postNotification("REFRESH_USER_UI");
    EXPECT_EQ(textOf("<text>dia"), "9999+");
    EXPECT_TRUE(find("<scene>balloon_alram"));

    auto rooms = manyRooms(12);
    rooms.push_back(live(room(1, kWidestName, "#GG_" + kWidestName, 2), std::string(47, 'W')));
    me.rank = kOwnRank;
    hearRooms(rooms);
    resize(480, 1140);
    setNotch(40, 20);
    shot("lobby_longest");
    EXPECT_LT(boundsOf(find("<btn>news")).minY(), 0);
}

TEST_F(Lobby, AsksForOnePageAfterAnotherAndOnlyOnceForAChannel) {
    EXPECT_EQ(sent<REQ_SV_ALLROOMINFO>().size(), 1u);
    EXPECT_EQ(sent<REQ_SV_ALLUSERINFO>().size(), 1u);
    hearRooms(manyRooms(3), false);
    EXPECT_EQ(sent<REQ_SV_ALLROOMINFO>().at(0).startnum(), 30);
    hearUsers({user(2, "kumo"), user(9, "hwan")}, false);
    EXPECT_EQ(sent<REQ_SV_ALLUSERINFO>().at(0).startnum(), 9);
    hearUsers({}, false);
    EXPECT_FALSE(isEnabled(find("<btn>server")));

    hearRooms({}, false);
    EXPECT_TRUE(isEnabled(find("<btn>server")));
    EXPECT_THAT(listedRooms(), ElementsAre(30, 20, 10));

    GetSceneMgr()->ChangeScene(SCENE_GIBO);
    runFor(1, 0.25);
    hearChange(Delete, room(20, "", ""));
    GetSceneMgr()->ChangeScene(SCENE_LOBBY);
    runFor(1, 0.25);
    EXPECT_THAT(listedRooms(), ElementsAre(30, 10));
    EXPECT_TRUE(sent<REQ_SV_ALLROOMINFO>().empty() && sent<REQ_SV_ALLUSERINFO>().empty());
}

TEST_F(Lobby, AsksOnceForTheFreeRefillsAndThePlaceOfANewDay) {
    const tagSYSTEMTIME beforeMidnight = PCTime(2025, 6, 30, 14, 59, 59).GetSystemTime();
    const auto asked = [&] {
        return std::pair(sent<REQ_SV_FREEREFILL_COUNT>().size(), sent<REQ_SV_RATING_GAME_USERINFO>().size());
    };
    for (const SCENE midnight : {SCENE_LOBBY, SCENE_GIBO}) {
        GetClientTime()->Initialize(beforeMidnight);
        runFor(0.1);
        asked();
        GetSceneMgr()->ChangeScene(midnight);
        runFor(2, 0.1);
        GetSceneMgr()->ChangeScene(SCENE_LOBBY);
        runFor(2, 0.1);
        EXPECT_THAT(asked(), testing::Pair(1u, 1u)) << midnight;
    }
    RatingGameInfo rating{};
    rating.rank = 7;
    RES_SV_RATING_GAME_USERINFO answer;
    answer.set_user_cn(server::wireText(GetPlayerMgr()->GetUserCN()));
    answer.set_rating_game_info(recordBytes(rating));
    hear(answer);
    EXPECT_EQ(textOf("<text>info"), tableText("IDSM_LOBBY_TITLE_INFO_NEW", 7));
}

TEST_F(Lobby, ChannelsCanBeChangedAfterFiveSecondsWithoutLists) {
    EXPECT_FALSE(isEnabled(find("<btn>server")));
    runFor(5, 0.5);
    EXPECT_TRUE(isEnabled(find("<btn>server")));
}

TEST_F(Lobby, ItsRowsStayUnderTheFingerWhileRoomsComeAndGoAndInAnotherWindow) {
    hearRooms(manyRooms(90));
    step(2);
    ASSERT_EQ(list()->getRowCount(), 90);
    list()->setScrollPos(0.5f);
    step();
    Node* row = findAll<RoomListItem>().at(3);
    const int pressedRoom = row->getTag();
    const Rect place = boundsOf(find("<btn>watching", row));

    press(place.center());
    hearChange(Add, room(999, "new", "game"));
    hearChange(Add, room(pressedRoom + 1, "right", "above"));
    hearChange(Delete, room(900, "", ""));
    hearChange(Delete, room(10, "", ""));
    hearChange(Modify, live(room(20, "now", "live"), "It moves to the top"));
    EXPECT_EQ(boundsOf(find("<btn>watching", row)), place);
    release();
    EXPECT_EQ(sent<REQ_SV_ENTERROOM>().at(0).room_num(), pressedRoom);
    EXPECT_EQ(listedRooms().front(), 20);

    for (const int height : {1000, 880}) {
        resize(480, height);
        list()->setScrollPos(1);
        step();
        EXPECT_TRUE(std::ranges::any_of(findAll<RoomListItem>(), [&](const RoomListItem* row) {
            return row->getTag() == listedRooms().back();
        })) << height;
    }
}

TEST_F(Lobby, AChannelRowOutlivesTheListThatItCameFrom) {
    hearUsualRooms();
    listChannels({{1, 1, 412, {}}, {2, 1, 1'204, {}}, {2, 2, 87, {}}, {3, 1, 356, {}}, {4, 1, 5, {}}});
    tap("<btn>server");
    shot("lobby_channels");
    const auto rows = findAll<ChannelItem>();
    ASSERT_EQ(rows.size(), 4u);

    tap(find("<btn>entering_btn"));
    EXPECT_TRUE(shows("intermediate channel 1 already"));
    runFor(5, 0.25);
    GetClientChannelMgr()->Clear();
    tap(find("<btn>enter_btn", rows[3]));
    const auto moves = sent<REQ_SV_ENTERCHAN>();
    ASSERT_EQ(moves.size(), 1u);
    EXPECT_EQ(moves[0].group_num(), 3);

    LobbyScene::UpdateChannelList();
    EXPECT_TRUE(findAll<ChannelItem>().empty() && shows("No channels"));
}

TEST(RoomMarks, SayWhatKindOfGameItIs) {
    const auto at = [](int rank) { return StagedLobby::room(1, "a", "b", rank); };
    ROOM_MOD_INFO featured = betting(at(58), kBigMatch), closed = featured, unlisted = at(20);
    featured.isFeatured = 1;
    closed.bettingRoom = 2;
    unlisted.matchKind = kBigMatch;
    using enum GameSystemMgr::RoomGroup;
    const std::tuple<ROOM_MOD_INFO, const char*, GameSystemMgr::RoomGroup> cases[] = {
        {at(0), "", kOrdinaryGroup},
        {at(1), "icon6_21", kOrdinaryGroup},
        {at(41), "icon6_1", kOrdinaryGroup},
        {at(42), "icon5_1", kOrdinaryGroup},
        {at(57), "icon5_8", kOrdinaryGroup},
        {at(99), "icon5_9", kOrdinaryGroup},
        {at(100), "", kOrdinaryGroup},
        {ended(at(42)), "icon5_1", kOrdinaryGroup},
        {unlisted, "", kOrdinaryGroup},
        {live(at(109), ""), "live", kLiveGroup},
        {ended(live(featured, "")), "live_d", kEndedLiveGroup},
        {featured, "icon4", kFeaturedGroup},
        {betting(at(58), kLeaguerMatch), "icon2", kLeaguerGroup},
        {betting(at(58), kNineRankMatch), "icon3", kNineRankGroup},
        {closed, "icon3_d", kBigGroup},
        {betting(at(56), kUnnamedMatch), "icon5_8", kOrdinaryGroup},
        {ended(betting(at(58), kNormalMatch)), "icon3_d", kEndedBettingGroup},
        {betting(at(58), 4), "", kNoRoomGroup},
    };
    for (const auto& [room, mark, group] : cases) {
        EXPECT_EQ(RoomListItem::markOf(room), mark) << "group " << group;
        EXPECT_EQ(GameSystemMgr::FindRoomGroup(&room), group) << mark;
    }
}

} // namespace
