/*
 * Plays through the shop and the mailbox with a client and a test server, checking what the screen
 * shows against what each side holds. Shopper gathers the moves the tests share, such as finding
 * an offer's button or choosing a board. A purchase takes the money at once but delivers by mail,
 * so the tests follow it from the offer through the receive button to the player's records. Where
 * a result must outlast memory, the client, and at times the server too, is restarted before the
 * check.
 */
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "login/LocalAccount.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/data/DataRecords.h"
#include "ranking/mail/ReceiveItem.h"
#include "ranking/mail/ReceivePopup.h"
#include "ranking/settings/SettingBoardItem.h"
#include "records/shop/ShopItem.h"
#include "records/shop/ShopScene.h"
#include "server/bets/LiveMatch.h"
#include "server/core/Wire.h"
#include "server/shop/Items.h"
#include "server/shop/Mail.h"
#include "state/PlayerMgr.h"
#include "tests/support/BoardOnStage.h"
#include "tests/support/Journey.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"

#include <gtest/gtest.h>

namespace {

// An offer and the item it brings have separate ids: 2001 is what is bought, 20001 is what the
// player then owns.
constexpr int kMapleOffer = 2001, kMapleItem = 20001, kMaplePrice = 150;
constexpr int kDiamondReward = 1001, kGoldReward = 2101, kHintReward = 3101, kSilverReward = 4001;

struct Shopper : Journey {
    using Journey::Journey;

    // When the shop isn't reached, the ASSERT ends only this helper; the calling test records the
    // failure and runs on.
    void enterShop(const char* choice) {
        choose("<btn>store");
        tap(choice);
        ASSERT_TRUE(reach(SCENE_SHOP));
        runFor(0.3, 0.1);
    }
    // Looks for the row by tag and by type, since a tag alone could belong to another layer. Gives
    // null when the open tab has no such row.
    static mirel2d::Node* offer(int id, const char* button = "<btn>btn") {
        for (auto* row : findAll<CCZ4UILayerEx>()) {
            if (row->getTag() == id && (dynamic_cast<ShopItem*>(row) || dynamic_cast<ShopPremiumItem*>(row)))
                return find(button, row);
        }
        return nullptr;
    }
    // Row 0 is the board that is used when no other is owned, row 1 the Maple board. Each call
    // walks through the settings buttons again.
    SettingBoardItem* boardSetting(int board) {
        for (const char* button : {"<btn>setting", "<btn>sub_title_grey2"})
            choose(button);
        return findAll<SettingBoardItem>().at(board);
    }
    /// Owns the board for that time, and chooses it in the settings.
    void useMapleBoard(int days) {
        // The days are given first, so that the board is already owned when it is chosen. With 0
        // days it is owned for a moment and ends within the 70 seconds the tests wait.
        server.service<server::Items>().giveDays(account(), kMapleItem, days);
        choose(find("<btn>select", boardSetting(1)));
        choose("<btn>apply");
    }
    static int boardInUse() { return GetPlayerMgr()->boardInUse()->id; }
    void watchLiveMatch() {
        GameSystem()->RoomIn(server.service<server::LiveMatch>().room()->number);
        ASSERT_TRUE(reach(SCENE_GAME));
        rest();
    }
    /// Of the watched game, between the lines.
    mirel2d::Color4B boardColour() { return picture().at((crossing({5, 5}) + crossing({6, 6})) * 0.5f); }
    void mail(int reward, std::optional<int> days = {}) {
        server.service<server::Mail>().send(account(), reward, days);
    }
};

TEST(ShopJourney, EveryTabHasOffers) {
    Shopper game;
    game.enterShop("<btn>1");
    EXPECT_EQ(game.findAll<ShopPremiumItem>().size(), 2u);
    game.shot("shop_premium");
    for (const auto& [button, name] :
         {std::pair{"<btn>cry_charge", "diamonds"}, {"<btn>board_d", "boards"}, {"<btn>item_d", "items"}}) {
        game.choose(button);
        EXPECT_GE(game.findAll<ShopItem>().size(), 3u) << name;
        game.shot(std::string("shop_") + name);
    }
    game.choose("<btn>cry_charge");
    game.choose(game.offer(kDiamondReward));
    EXPECT_TRUE(game.shows("It costs 1,000,000 gold."));
    game.shot("shop_question_gold");
    game.choose("<btn>no");
    game.awaitNotice();
    game.resize(480, 1060);
    game.setNotch(40, 20);
    game.shot("shop_tall");

    game.choose("<btn>info");
    game.shot("shop_info");
    game.pressBack();
    game.runFor(0.5, 0.1);
    EXPECT_EQ(GetSceneMgr()->getCurSceneEnum(), SCENE_SHOP) << "the key was the popup's";
    game.pressBack();
    EXPECT_TRUE(game.reach(SCENE_LOBBY));

    // Opening the shop while the connection is denied must leave nothing behind: the tab asked for
    // here is not the one shown at the next visit.
    GetPlayerMgr()->connectionDenied = true;
    ShopScene::Open(SHOPITEM_CASH);
    GetPlayerMgr()->connectionDenied = false;
    GetSceneMgr()->ZeviGameMoveStore();
    ASSERT_TRUE(game.reach(SCENE_SHOP));
    EXPECT_FALSE(game.find("<btn>item_d")) << "the usual tab is shown";
}

TEST(ShopJourney, ABoardIsPaidOnceComesByMailAndOutlastsARestart) {
    Shopper game;
    // 300 diamonds would pay for two boards, so a second charge could go through; the 150 left
    // prove that the double tap paid once.
    game.server.setMoney(game.account(), {0, 2 * kMaplePrice});
    game.enterShop("<btn>3");
    game.choose(game.offer(kMapleOffer));
    game.shot("shop_question");
    const Stage::Spot yes("<btn>yes");
    game.tap(yes);
    game.tap(yes);
    game.awaitNotice();
    EXPECT_EQ(game.account().money().diamonds, kMaplePrice);
    EXPECT_TRUE(game.shows(std::to_string(kMaplePrice)));
    EXPECT_TRUE(game.find("<scene>new"));
    // Paying doesn't yet give the board. It waits in the mail until the get button is pressed.
    EXPECT_FALSE(GetPlayerMgr()->HasMobileItem(kMapleItem));

    game.choose("<btn>receive");
    game.choose("<btn>get");
    EXPECT_TRUE(game.shows("Maple board (90 days)"));
    game.choose("<btn>confirm");
    EXPECT_TRUE(game.shows("IDSM_NO_RECEIVE_MSG"));
    EXPECT_FALSE(game.find("<scene>new"));
    game.shot("mail_empty");

    game.server.restart();
    game.restartClient();
    EXPECT_TRUE(GetPlayerMgr()->HasMobileItem(kMapleItem));
    EXPECT_EQ(GetPlayerMgr()->diamonds, kMaplePrice);
}

TEST(ShopJourney, AChosenBoardIsInUseWheneverItIsOwned) {
    constexpr const char* kEnded = "The time of your Maple board is over.";
    constexpr double kUntilItEnds = 70;
    Shopper game;
    game.useMapleBoard(0);
    EXPECT_EQ(game.boardInUse(), 1);
    ASSERT_TRUE(game.runUntil([&] { return game.shows(kEnded); }, kUntilItEnds));
    game.shot("lobby_board_ended");
    EXPECT_EQ(game.boardInUse(), 0);
    game.awaitNotice();
    EXPECT_TRUE(game.find("<scene>select", game.boardSetting(0)));
    game.shot("settings_board_ended");
    game.choose("<btn>close");

    // Only ownership is given back here. The choice of the Maple board outlived its time, so board
    // 1 is in use again without a visit to the settings.
    game.server.service<server::Items>().giveDays(game.account(), kMapleItem, 0);
    game.enterShop("<btn>3");
    EXPECT_EQ(game.boardInUse(), 1);
    // In the shop the end changes the board in use but shows no notice, which is held until the
    // lobby is reached.
    game.runFor(kUntilItEnds, 1);
    EXPECT_EQ(game.boardInUse(), 0);
    EXPECT_FALSE(game.shows(kEnded)) << "the lobby says so";
    game.pressBack();
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    EXPECT_TRUE(game.shows(kEnded));

    game.server.service<server::Items>().giveDays(game.account(), kMapleItem, 0);
    game.settle();
    // In both rounds the clock jumps and the client starts again. The first start finds a board
    // that ended meanwhile and says so; the second has no news and must stay silent.
    for (const bool isNews : {true, false}) {
        mirel2d::Clock::advance(kUntilItEnds);
        game.restartClient();
        game.rest();
        EXPECT_EQ(game.shows(kEnded), isNews) << "it ended while the program was closed";
    }

    game.awaitNotice();
    // Choosing board 0 replaces the remembered choice, so owning the Maple board again no longer
    // puts it in use.
    game.choose(game.find("<btn>select", game.boardSetting(0)));
    game.choose("<btn>apply");
    game.server.service<server::Items>().giveDays(game.account(), kMapleItem, 0);
    game.settle();
    EXPECT_EQ(game.boardInUse(), 0) << "chosen since";
}

TEST(ShopJourney, AnOpenBoardChangesByAChoiceInTheSettingsOnly) {
    Shopper game;
    game.watchLiveMatch();
    const mirel2d::Color4B first = game.boardColour();
    game.useMapleBoard(0);
    // The row selected in the settings and the board drawn in the open game can differ: (1, 0)
    // means that row 1 is selected while the game still has its first colour.
    const auto expectBoards = [&](int inUse, int shown) {
        EXPECT_TRUE(game.find("<scene>select", game.boardSetting(inUse)));
        game.choose("<btn>close");
        EXPECT_EQ(isNear(game.boardColour(), first), shown == 0);
    };
    expectBoards(1, 1);
    // The time runs out while the game is open. The settings fall back to row 0, but the open
    // board keeps the Maple look until the room is left and entered again.
    game.runFor(70, 1);
    expectBoards(0, 1);
    game.shot("watched_board_ended");

    GameSystem()->RequestOutRoom();
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    game.awaitNotice();
    game.watchLiveMatch();
    expectBoards(0, 0);
    // Owning the board again selects row 1 at once, yet the open board is repainted only by the
    // choice made afterwards.
    game.server.service<server::Items>().giveDays(game.account(), kMapleItem, 0);
    game.settle();
    expectBoards(1, 0);
    game.useMapleBoard(0);
    expectBoards(1, 1);
}

TEST(ShopJourney, TheBoardOfOnePlayerIsInUseForNobodyElse) {
    Shopper game({.prepare = [](TestServer& server) { server.member("JOURNEY2", "Hana"); }});
    const LocalAccount owner{.token = Journey::kToken, .channel = ""};
    const LocalAccount other{.token = "JOURNEY2", .channel = ""};
    game.useMapleBoard(90);
    mirel2d::Color4B colourBefore;
    // The expected boards go 0, 1, 0, 1, so each round's colour must differ from the one before. A
    // guest login gets board 0 although the owner's account is the one saved.
    for (const auto& [account, button, board] : {std::tuple{owner, "<btn>guest", 0},
                                                 {owner, "<btn>google", 1},
                                                 {other, "<btn>google", 0},
                                                 {owner, "<btn>google", 1}}) {
        GetSceneMgr()->LogOutProcessLogic();
        ASSERT_TRUE(game.reach(SCENE_LOGIN, 1));
        account.save();
        game.tap(button);
        ASSERT_TRUE(game.reach(SCENE_LOBBY));
        game.settle();
        EXPECT_EQ(game.boardInUse(), board) << button;
        EXPECT_FALSE(game.shows("The time of your Maple board is over."));
        game.watchLiveMatch();
        const mirel2d::Color4B colour = game.boardColour();
        // std::exchange hands back the colour of the last round and stores this one for the next.
        EXPECT_FALSE(isNear(colour, std::exchange(colourBefore, colour))) << button;
    }
}

TEST(ShopJourney, APurchaseWhoseAnswerIsLostWaitsInTheMail) {
    Shopper game;
    game.server.setMoney(game.account(), {0, kMaplePrice});
    game.settle();
    GetPacketProcessMan()->SP_REQ_MOBILE_BUY_GOODS(kMapleOffer, false);
    game.server.core().step(); // without a frame of the client's, which would read the answer
    ASSERT_EQ(game.account().money().diamonds, 0);
    game.cutConnection();
    // The client still counts its old 150 diamonds, which shows that it has not read the answer,
    // although the server has already charged.
    ASSERT_EQ(GetPlayerMgr()->diamonds, kMaplePrice);

    game.restartClient();
    EXPECT_EQ(GetPlayerMgr()->diamonds, 0);
    EXPECT_EQ(GetPlayerMgr()->mails.size(), 1u);
}

TEST(ShopJourney, WhoIsTooPoorIsShownTheWayToMore) {
    Shopper game;
    // One diamond short: 149 against 150. The yes button then leads to the diamond offers, where 0
    // gold is too little as well.
    game.server.setMoney(game.account(), {0, kMaplePrice - 1});
    game.enterShop("<btn>3");
    game.choose(game.offer(kMapleOffer));
    EXPECT_TRUE(game.shows("IDSM_BUY_NOTICE_LACK_DIAMOND"));
    game.choose("<btn>yes");
    game.choose(game.offer(kDiamondReward));
    EXPECT_TRUE(game.shows("IDSM_SHOP_LACK_GOLD"));
    EXPECT_EQ(game.account().money().diamonds, kMaplePrice - 1);
}

TEST(ShopJourney, AMembershipStartsWhenItIsReceived) {
    Shopper game;
    game.enterShop("<btn>1");
    game.choose(game.offer(1, "<btn>btn1"));
    game.choose("<btn>yes");
    game.awaitNotice();
    game.choose(game.offer(1, "<btn>btn1"));
    EXPECT_TRUE(game.shows("IDSM_SHOP_BUY_ERR_3"));
    game.awaitNotice();

    game.choose("<btn>receive");
    // Receiving all leaves memberships out, and the box holds nothing else, so the button is
    // disabled.
    EXPECT_FALSE(isEnabled(game.find("<btn>receiveall")));
    game.choose("<btn>get");
    EXPECT_TRUE(GetPlayerMgr()->HasRunningPremium());

    game.server.restart();
    game.restartClient();
    EXPECT_TRUE(GetPlayerMgr()->HasRunningPremium());
    game.enterShop("<btn>1");
    game.choose(game.offer(2, "<btn>btn2"));
    EXPECT_TRUE(game.shows("IDSM_SHOP_BUY_ERR_1"));
}

TEST(MailJourney, ReceivingAllSumsUpAndLeavesMemberships) {
    Shopper game;
    // The two diamond rewards are not neighbours in the list, so their sum, 2 x 100 = 200, has to
    // be gathered over the whole box.
    for (const int reward : {kHintReward, kDiamondReward, kSilverReward, kDiamondReward})
        game.mail(reward);
    game.mail(kGoldReward, 2);
    const server::Money before = game.account().money();
    // After 90 seconds the gold mail, sent for 2 days, has a little over 23 hours and 58 minutes
    // left beyond its first day, shown as 1 d 23 h.
    game.runFor(90, 30);
    game.choose("<btn>receive");
    EXPECT_TRUE(game.shows("1 d 23 h left"));
    game.shot("mail_box");

    game.choose("<btn>receiveall");
    EXPECT_TRUE(game.shows("Diamonds : 200"));
    game.shot("mail_received");
    EXPECT_EQ(GetPlayerMgr()->diamonds, before.diamonds + 200);
    // The unary plus makes a plain value of the field, so that EXPECT_EQ doesn't bind a reference
    // to the field itself.
    EXPECT_EQ(+GetPlayerMgr()->GetUserInfo().money, before.gold + 500'000);
    EXPECT_EQ(game.findAll<ReceiveItem>().size(), 1u);
}

TEST(MailJourney, AReceiptCountsAlsoWhenTheBoxIsClosed) {
    Shopper game;
    game.mail(kHintReward);
    game.settle();
    ASSERT_TRUE(GetPlayerMgr()->HasMailList());
    // The receipt comes straight from the server with no mailbox open, so the packet alone must
    // update the player's list. The mail is matched by its unique id, and the user field may hold
    // anything.
    ProtoMSG::PROTO_RES_READ_MAIL receipt;
    receipt.set_user_cn("any bytes");
    receipt.set_read_mail_unique_list(recordBytes(GetPlayerMgr()->mails.at(0).mail_unique));
    game.account().send(receipt);
    game.settle();
    EXPECT_FALSE(GetPlayerMgr()->HasMailList());
}

} // namespace
