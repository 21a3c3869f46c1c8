#include "server/shop/Refills.h"

#include "server/accounts/Accounts.h"
#include "server/accounts/SignIn.h"
#include "server/shop/Benefits.h"

namespace server {

Refills::Refills(Server& server) : m_store(server.store()), m_accounts(server.service<Accounts>()) {
    m_store.define(R"(CREATE TABLE IF NOT EXISTS refills (
        account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, day INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS refills_of_account ON refills (account, day))");
    server.on(this, &Refills::refill, From::Members);
    SignIn& signIn = server.service<SignIn>();
    signIn.signingIn.subscribe([this](Account& player) { sendCount(player); });
    // A client asks for this on its first visit to the lobby.
    server.on<REQ_SV_FREEREFILL_COUNT>([this, &signIn](Account& player, const auto&) {
        sendCount(player);
        signIn.inLobby(player);
    });
}

void Refills::refill(Account& player, const REQ_SV_FREEREFILL_MONEY&) {
    const std::optional<RefillRefusal> refusal = refusalFor(player);
    if (!refusal) {
        m_store.transaction([&] {
            m_store.run("INSERT INTO refills (account, day) VALUES (?, ?)", player.key, gameDay(epochSeconds()));
            m_accounts.give(player, {.gold = benefitsOf(player.premiumCode).refilledMoney});
        });
    } else {
        sendCount(player); // the refusal shows it, and a new day may have begun
    }
    RES_SV_FREEREFILL_MONEY answer;
    answer.set_flag(refusal ? int{*refusal} : leftToday(player));
    answer.set_money(player.money().gold);
    player.send(answer);
}

std::optional<RefillRefusal> Refills::refusalFor(const Account& player) const {
    if (player.money().gold >= benefitsOf(player.premiumCode).freeRefillMoney)
        return kRefillNotNeeded;
    if (leftToday(player) == 0)
        return kNoRefillLeft;
    std::optional<RefillRefusal> refusal;
    asking(player, refusal);
    return refusal;
}

int Refills::leftToday(const Account& player) const {
    const auto used = m_store.value<int>("SELECT count(*) FROM refills WHERE account = ? AND day = ?", player.key,
                                         gameDay(epochSeconds()));
    return std::max(0, kPerDay - used.value_or(0));
}

void Refills::sendCount(const Account& player) const {
    RES_SV_FREEREFILL_COUNT news;
    news.set_count(leftToday(player));
    player.send(news);
}

} // namespace server
