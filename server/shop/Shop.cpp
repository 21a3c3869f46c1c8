/*
 * Answers a member's request to buy an offer of the catalogue. buy() runs sell() inside a store
 * transaction and lets the result code decide whether it commits, so a sale that fails after the
 * payment gives the money back. sell() checks the offer first, then takes the price, and last
 * hands the reward over or mails it.
 */
#include "server/shop/Shop.h"

#include "server/accounts/Accounts.h"
#include "server/shop/Catalogue.h"
#include "server/shop/Items.h"
#include "server/shop/Mail.h"

namespace server {
namespace {

std::optional<Money> priceOf(const ShopInfo& offer) {
    switch (offer.currency) {
    case kPaidInGold:
        return Money{.gold = offer.price};
    case kPaidInDiamonds:
        return Money{.diamonds = offer.price};
    }
    // Any other currency has no price, and sell() then answers kGoodsGone.
    return std::nullopt;
}

} // namespace

Shop::Shop(Server& server)
    : m_store(server.store()), m_accounts(server.service<Accounts>()), m_catalogue(server.service<Catalogue>()),
      m_items(server.service<Items>()), m_mail(server.service<Mail>()) {
    server.on(this, &Shop::buy, From::Members);
}

void Shop::buy(Account& player, const PROTO_REQ_MOBILE_BUY_GOODS& request) {
    PROTO_RES_MOBILE_BUY_GOODS answer;
    answer.set_user_cn(wireText(player.code));
    answer.set_shop_no(request.shop_no());
    const bool sold = m_store.transaction([&] {
        // Told before the new money: the client's log of the purchase starts from the old.
        m_store.afterCommit([&] { player.send(answer); });
        // The queued send refers to this same answer, so the code set here still gets into it.
        answer.set_result_code(sell(player, request.shop_no(), request.direct_provide()));
        return answer.result_code() == kGoodsBought;
    });
    // Without a commit the queued send does not run, so a refusal goes out here.
    if (!sold)
        player.send(answer);
}

PurchaseResult Shop::sell(Account& player, int offerId, bool direct) {
    const ShopInfo* offer = m_catalogue.GetShopInfo(offerId);
    const auto price = offer && !offer->code.empty() ? priceOf(*offer) : std::nullopt;
    if (!price)
        return kGoodsGone;
    if (hasOrAwaitsPremium(player, *offer))
        return kHasPremiumAlready;
    if (!m_accounts.take(player, *price))
        return kGoodsTooDear;
    if (direct)
        return m_items.giveReward(player, offer->rewardId) ? kGoodsBought : kGoodsGone;
    m_mail.send(player, offer->rewardId);
    return kGoodsBought;
}

// A premium reward still waiting in the mail has not set premiumCode yet, so the mail is searched
// too.
bool Shop::hasOrAwaitsPremium(const Account& player, const ShopInfo& offer) const {
    return m_catalogue.isPremiumReward(offer.rewardId) &&
           (player.premiumCode != 0 || std::ranges::count(m_mail.rewardsOf(player), offer.rewardId) > 0);
}

} // namespace server
