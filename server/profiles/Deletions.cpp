/*
 * Lets players ask for the removal of their accounts or take that back, and removes the accounts
 * when the period is over. The deletions table links the steps: decide() writes it,
 * holdBackIfPending() reads it at sign-in, and removeDue() looks in it for old requests.
 */
#include "server/profiles/Deletions.h"

#include "platform_common/AccountCodes.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/SignIn.h"
#include "server/core/Server.h"
#include "server/core/Time.h"

namespace server {

namespace {

constexpr double kSweepSeconds = 60;

} // namespace

Deletions::Deletions(Server& server) : m_store(server.store()), m_accounts(server.service<Accounts>()) {
    m_store.define(R"(CREATE TABLE IF NOT EXISTS deletions (
        account INTEGER PRIMARY KEY REFERENCES accounts ON DELETE CASCADE, asked INTEGER NOT NULL))");
    server.on(this, &Deletions::decide, From::HeldBack);
    server.service<SignIn>().admitting.subscribe(std::bind_front(&Deletions::holdBackIfPending, this));
    m_sweep = server.timers().every(kSweepSeconds, [this] { removeDue(); });
    // Requests may have come due while the server was not running.
    removeDue();
}

void Deletions::decide(Account& player, const PROTO_REQ_MOBILE_WITHDRAWAL& request) {
    const eMobileWithdrawal wish{request.withdrawal_type()};
    bool done = false;
    // A repeated request meets the primary key and is ignored, so the first time stands and the
    // answer is a refusal.
    if (wish == eMobileWithdrawal::Request && !player.isGuest())
        done = m_store.run("INSERT OR IGNORE INTO deletions (account, asked) VALUES (?, ?)", player.key,
                           epochSeconds()) > 0;
    else if (wish == eMobileWithdrawal::Cancel)
        done = m_store.run("DELETE FROM deletions WHERE account = ?", player.key) > 0;

    PROTO_RES_MOBILE_WITHDRAWAL answer;
    answer.set_result(done ? kWithdrawalDone : kWithdrawalRefused);
    answer.set_withdrawal_type(request.withdrawal_type());
    player.send(answer);
}

void Deletions::holdBackIfPending(Account& player, Admission& admission) {
    if (player.isGuest())
        return;
    const auto asked = m_store.value("SELECT asked FROM deletions WHERE account = ?", player.key);
    // Combined with |= so that another subscriber's decision to hold the player back is kept.
    admission.isHeldBack |= asked.has_value();
    PROTO_MSG_MOBILE_WITHDRAWAL_INFO news;
    news.set_is_withdrawal(asked.has_value());
    news.set_withdrawal_reg_time(asked.value_or(0));
    player.send(news);
}

void Deletions::removeDue() {
    // Were the period 100 seconds, then at 1000 a request made at 900 would be due, and one made
    // at 901 would not.
    const int64_t askedBy = epochSeconds() - kWithdrawalSeconds;
    for (const auto& [key] : m_store.rows<int64_t>("SELECT account FROM deletions WHERE asked <= ?", askedBy)) {
        // One who is still connected goes with a later sweep.
        if (Account* account = m_accounts.byKey(key); account && !account->session)
            m_accounts.remove(*account);
    }
}

} // namespace server
