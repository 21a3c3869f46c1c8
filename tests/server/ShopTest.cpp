/*
 * Drives the shop, mailbox, memberships and free refills through the requests a client would send,
 * and checks result codes and balances. buy() either leaves goods in a mail, which read() then
 * collects, or hands them over at once. Time passes by moving the shared clock; passDays() also
 * restarts the server, so what is checked afterwards has survived a restart. The last test reads
 * the offer tables themselves and compares prices instead of buying.
 */
#include "server/shop/Shop.h"

#include "mirel2d/base/Clock.h"
#include "platform_common/money/SectionBetItem.h"
#include "platform_common/records/ShopRecords.h"
#include "server/shop/Benefits.h"
#include "server/shop/Catalogue.h"
#include "server/shop/Items.h"
#include "server/shop/Mail.h"
#include "server/shop/Refills.h"
#include "tests/support/WirePlayer.h"

#include <gtest/gtest.h>

using namespace server;

namespace {

constexpr int kDiamondPack = 1001, kMapleBoard = 2001, kBetBonus = 3001, kAIWeek = 3201, kSilverMonth = 4001,
              kGoldMonth = 4003;
constexpr int kMapleItem = 20001, kBetBonusItem = 10003;

struct ShopService : testing::Test {
    int buy(int offer, bool direct = false) {
        PROTO_REQ_MOBILE_BUY_GOODS request;
        request.set_shop_no(offer);
        request.set_direct_provide(direct);
        return mirae.ask<PROTO_RES_MOBILE_BUY_GOODS>(request).result_code();
    }
    static int read(WirePlayer& player, int64_t mail) {
        PROTO_REQ_READ_MAIL request;
        request.set_mail_unique(mail);
        return player.ask<PROTO_RES_READ_MAIL>(request).result_code();
    }
    std::vector<MAIL_DATA> mails() {
        return readRecords<MAIL_DATA>(mirae.ask<PROTO_RES_MAIL_LIST>(PROTO_REQ_MAIL_LIST()).list_stream());
    }
    int refill() { return mirae.ask<RES_SV_FREEREFILL_MONEY>(REQ_SV_FREEREFILL_MONEY()).flag(); }
    // The clock moves before the restart, so the server comes up with the days already gone; the
    // player then has to connect and sign in afresh.
    void passDays(double days) {
        mirel2d::Clock::advance(days * kSecondsPerDay);
        server.restart();
        mirae.connect();
        mirae.signIn("Mirae");
    }
    Items& items() { return server.service<Items>(); }
    Money money() const { return mirae.account().money(); }

    TestServer server;
    WirePlayer mirae{server, "Mirae"};
};

TEST_F(ShopService, SellsForExactlyThePriceAndTakesNothingForARefusal) {
    // The gold is one short of the pack's 1,000,000, while the 600 diamonds are exactly the price
    // of the bonus bought below.
    server.setMoney(mirae.account(), {999'999, 600});
    EXPECT_EQ(buy(kDiamondPack), kGoodsTooDear);
    EXPECT_EQ(buy(77), kGoodsGone);
    EXPECT_EQ(money(), (Money{999'999, 600}));

    EXPECT_EQ(buy(kBetBonus, true), kGoodsBought);
    EXPECT_EQ(money(), (Money{999'999, 0}));
    EXPECT_TRUE(mails().empty());
    EXPECT_TRUE(items().use(mirae.account(), kBetBonusItem));
    EXPECT_FALSE(items().use(mirae.account(), kBetBonusItem));
}

TEST_F(ShopService, AMailIsReceivedOnceAndOnlyByItsOwner) {
    server.setMoney(mirae.account(), {1'000'000, 0});
    ASSERT_EQ(buy(kDiamondPack), kGoodsBought);
    const int64_t mail = mails().at(0).mail_unique;

    WirePlayer thief(server, "Thief");
    EXPECT_EQ(read(thief, mail), kMailGone);
    EXPECT_EQ(read(mirae, mail), kMailCollected);
    EXPECT_EQ(read(mirae, mail), kMailGone);
    EXPECT_EQ(money(), (Money{0, 100}));
}

TEST_F(ShopService, DaysAddUpAndRunOutAndSoDoMails) {
    ASSERT_EQ(buy(kAIWeek, true), kGoodsBought);
    server.service<Mail>().send(mirae.account(), kMapleBoard, 7);
    // The bought week is added to the starting days, so 0.1 day is left here, while the seven-day
    // mail has lapsed along with the item inside it.
    passDays(Items::kStartingAIDays + 6.9);
    EXPECT_TRUE(items().holds(mirae.account(), kAIGameItemCode));
    EXPECT_TRUE(mails().empty());
    EXPECT_FALSE(items().holds(mirae.account(), kMapleItem));

    // Earlier messages are dropped, so the list awaited below can only be one sent, unasked, when
    // 0.2 day more carries the item past its end.
    mirae.clear();
    mirel2d::Clock::advance(0.2 * kSecondsPerDay);
    const auto left = readRecords<MOBILE_ITEM_DATA>(mirae.expect<PROTO_RES_MOBILE_ITEM_LIST>().list_stream());
    ASSERT_EQ(left.size(), 1u);
    EXPECT_EQ(+left[0].itemCode, kHintItemCode);
}

TEST_F(ShopService, OneMembershipAtATime) {
    server.setMoney(mirae.account(), {0, 5'000});
    ASSERT_EQ(buy(kGoldMonth), kGoodsBought);
    ASSERT_EQ(buy(kSilverMonth), kGoodsBought);
    EXPECT_EQ(buy(kSilverMonth), kHasPremiumAlready);
    // The number -1 stands for all mails, yet both memberships must stay, as only one can run at a
    // time.
    read(mirae, -1);
    const auto waiting = mails();
    ASSERT_EQ(waiting.size(), 2u) << "'all' leaves memberships";

    EXPECT_EQ(read(mirae, waiting[0].mail_unique), kMailCollected);
    EXPECT_EQ(mirae.expect<PROTO_MSG_MOBILE_PREMIUM_INFO>().grade(), 5);
    EXPECT_EQ(read(mirae, waiting[1].mail_unique), kPremiumStillRuns);
    EXPECT_EQ(buy(kSilverMonth, true), kHasPremiumAlready);

    constexpr int kLastSeconds = 20;
    // Twenty seconds of the 30 days are left after this, so the 21 seconds run below cross the end
    // while the player is connected.
    passDays(30 - 1.0 * kLastSeconds / kSecondsPerDay);
    EXPECT_EQ(mirae.account().premiumCode, 5);
    server.runFor(kLastSeconds + 1, 1);
    EXPECT_EQ(mirae.account().premiumCode, 0);
    EXPECT_LT(mirae.account().premiumNotice, mirae.account().premiumEnd);
    const auto told = mirae.ask<PROTO_MSG_MOBILE_PREMIUM_INFO>(PROTO_REQ_NOTICE_PREMIUM());
    EXPECT_EQ(told.notice_time(), told.end_time());
    EXPECT_EQ(read(mirae, waiting[1].mail_unique), kMailCollected);
    EXPECT_EQ(mirae.account().premiumCode, 7);
}

TEST_F(ShopService, RefillsThoseWhoAreShortThreeTimesADay) {
    EXPECT_EQ(refill(), kRefillNotNeeded);
    // The numbers are the refills left after each grant; the fourth request is refused and must
    // leave the 100 gold as it was.
    for (const int expected : {2, 1, 0, int{kNoRefillLeft}}) {
        server.setMoney(mirae.account(), {100, 0});
        EXPECT_EQ(refill(), expected);
        EXPECT_EQ(money().gold, 100 + (expected >= 0 ? benefitsOf(0).refilledMoney : 0));
    }
    passDays(1);
    EXPECT_EQ(refill(), 2);
}

TEST_F(ShopService, NoRoundOfExchangesMakesMoney) {
    const Catalogue& catalogue = server.service<Catalogue>();
    // A pack of 100 diamonds for 1,000,000 gold makes 10,000 gold a diamond; an offer that gives
    // gold for diamonds must yield less than the cheapest such rate.
    double cheapestDiamond = 1e18, dearestDiamond = 0; // in gold: bought, and sold
    for (const ZURIV_SHOP_DATA& offer : readSharedTable<ZURIV_SHOP_DATA>(server.core())) {
        if (const double diamonds = catalogue.CountInReward(offer.rewardId, kItemDiamond))
            cheapestDiamond = std::min(cheapestDiamond, offer.price / diamonds);
        if (const double gold = catalogue.CountInReward(offer.rewardId, kItemGold))
            dearestDiamond = std::max(dearestDiamond, gold / offer.price);
    }
    // Without any offer of gold the next comparison would pass on the initial 0.
    EXPECT_GT(dearestDiamond, 0);
    EXPECT_LT(dearestDiamond, cheapestDiamond);

    // Nor does a bonus on a bet that cannot be lost.
    for (const ZURIV_SHOP_DATA& offer : readSharedTable<ZURIV_SHOP_DATA>(server.core())) {
        for (const auto& item : readSharedTable<ZURIVBETITEM_DATA>(server.core())) {
            if (item.shopId == offer.id && SectionBetItem::IsPlusItem(item.itemCode)) {
                // The offer's price in diamonds is turned into gold at the cheapest rate, the one
                // most favourable to a buyer, and must still cover the item's face value.
                EXPECT_GE(offer.price * cheapestDiamond, SBItem()->GetFaceValue(item.itemCode));
            }
        }
    }
}

} // namespace
