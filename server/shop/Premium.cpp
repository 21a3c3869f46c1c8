#include "server/shop/Premium.h"

#include "server/accounts/Accounts.h"
#include "server/accounts/SignIn.h"
#include "server/shop/Benefits.h"

namespace server {
namespace {

/// At least so often, as a machine that sleeps stops the timers.
constexpr double kMembershipCheckSeconds = 60;

/// Each star has one code for a month and the next for anything longer.
int premiumCodeOf(ItemKind star, int days) {
    constexpr int kDaysOfMonth = 31;
    const int month = star == kItemPremiumSilver ? ZurivPremium::kSilverMonth : ZurivPremium::kGoldMonth;
    return month + (days > kDaysOfMonth ? 1 : 0);
}

void sendBenefits(const Account& player) {
    MSG_SV_PREMIUMDATA news;
    news.set_premium_data(benefitRecords());
    news.set_premium_data_size(static_cast<int>(news.premium_data().size()));
    player.send(news);
}

void sendMembership(const Account& player) {
    PROTO_MSG_MOBILE_PREMIUM_INFO news;
    news.set_user_cn(wireText(player.code));
    news.set_grade(player.premiumCode);
    news.set_end_time(player.premiumEnd);
    news.set_notice_time(player.premiumNotice);
    player.send(news);
}

} // namespace

Premium::Premium(Server& server)
    : m_timers(server.timers()), m_store(server.store()), m_accounts(server.service<Accounts>()) {
    server.on(this, &Premium::acknowledgeEnd, From::Members);
    server.service<SignIn>().signingIn.subscribe([](Account& player) { sendBenefits(player); });
    endExpired();
}

bool Premium::start(Account& player, ItemKind star, int days) {
    if (player.premiumCode != 0)
        return false;
    change(player, [&](Standing& standing) {
        standing.premiumCode = premiumCodeOf(star, days);
        standing.premiumEnd = epochSeconds() + days * kSecondsPerDay;
    });
    return true;
}

void Premium::endExpired() {
    const int64_t now = epochSeconds();
    std::vector<Account*> members;
    std::ranges::copy_if(m_accounts.all(), std::back_inserter(members), &Account::premiumCode);
    double untilNext = kMembershipCheckSeconds;
    for (const Account* member : members) {
        if (member->premiumEnd > now)
            untilNext = std::min(untilNext, static_cast<double>(member->premiumEnd - now));
    }
    m_expiry = m_timers.after(untilNext, [this] { endExpired(); });
    for (Account* member : members) {
        // The end time stays: the lobby tells of it until the player has acknowledged it.
        if (member->premiumEnd <= now)
            change(*member, [](Standing& standing) { standing.premiumCode = 0; });
    }
}

void Premium::acknowledgeEnd(Account& player, const PROTO_REQ_NOTICE_PREMIUM&) {
    endExpired();
    if (player.premiumCode == 0)
        change(player, [](Standing& standing) { standing.premiumNotice = standing.premiumEnd; });
}

void Premium::change(Account& player, const std::function<void(Standing&)>& edit) {
    m_accounts.update(player, edit);
    m_store.afterCommit([&player] { sendMembership(player); });
}

} // namespace server
