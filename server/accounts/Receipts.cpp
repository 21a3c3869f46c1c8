#include "server/accounts/Receipts.h"

#include "server/accounts/SignIn.h"
#include "server/core/Server.h"

namespace server {

Receipts::Receipts(Server& server) : m_store(server.store()) {
    m_store.define("CREATE TABLE IF NOT EXISTS receipts (account INTEGER NOT NULL REFERENCES accounts ON DELETE "
                   "CASCADE, kind INTEGER NOT NULL, subject TEXT, owed INTEGER, PRIMARY KEY (account, kind))");
    m_store.run("UPDATE receipts SET owed = 1"); // the last server may have been killed
    SignIn& signIn = server.service<SignIn>();
    signIn.loggingOut.subscribe(
        [this](const Account& player) { m_store.run("DELETE FROM receipts WHERE account = ?", player.key); });
    signIn.signedOut.subscribe([this](const Account& player) {
        m_store.run("UPDATE receipts SET owed = 1 WHERE account = ?", player.key);
    });
}

bool Receipts::isOwed(const Account& player, PaidAnswer kind, std::string_view subject) const {
    return m_store
        .value("SELECT 1 FROM receipts WHERE account = ? AND kind = ? AND subject = ? AND owed", player.key, kind,
               subject)
        .has_value();
}

bool Receipts::settle(const Account& player, PaidAnswer kind, std::string_view subject,
                      const std::function<bool()>& pay) {
    return m_store.transaction([&] {
        const bool isFree = isOwed(player, kind, subject);
        forget(player, kind);
        if (isFree)
            return true;
        m_store.run("INSERT INTO receipts (account, kind, subject, owed) VALUES (?, ?, ?, 0)", player.key, kind,
                    subject);
        return pay();
    });
}

void Receipts::forget(const Account& player, PaidAnswer kind) {
    m_store.run("DELETE FROM receipts WHERE account = ? AND kind = ?", player.key, kind);
}

} // namespace server
