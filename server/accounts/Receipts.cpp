/*
 * Remembers in a table what a player was charged for, so that an answer lost with its connection
 * can be had again without charge. settle writes a row with owed 0 when it takes the price; a
 * sign-out without logout turns that to 1, and the next settle for the same subject uses the row
 * up.
 */
#include "server/accounts/Receipts.h"

#include "server/accounts/SignIn.h"
#include "server/core/Server.h"

namespace server {
namespace {

/// The table `receipts` is an earlier build's, which kept one of each kind.
constexpr const char* kReceiptTables = R"(
    CREATE TABLE IF NOT EXISTS paid_answers (
        account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, kind INTEGER NOT NULL, subject TEXT NOT NULL,
        owed INTEGER NOT NULL, PRIMARY KEY (account, kind, subject));
    CREATE TABLE IF NOT EXISTS receipts (account, kind, subject, owed);
    INSERT OR IGNORE INTO paid_answers SELECT account, kind, subject, owed FROM receipts;
    DROP TABLE receipts)";

} // namespace

Receipts::Receipts(Server& server) : m_store(server.store()) {
    SignIn& signIn = server.service<SignIn>();
    m_store.define(kReceiptTables);
    // No signedOut was raised for the players of that time, so their rows would still say 0.
    m_store.run("UPDATE paid_answers SET owed = 1"); // the last server may have been killed
    // SignIn raises loggingOut before signedOut, so after a logout the update below finds no rows
    // to mark as owed.
    signIn.loggingOut.subscribe(
        [this](const Account& player) { m_store.run("DELETE FROM paid_answers WHERE account = ?", player.key); });
    signIn.signedOut.subscribe([this](const Account& player) {
        m_store.run("UPDATE paid_answers SET owed = 1 WHERE account = ?", player.key);
    });
}

bool Receipts::isOwed(const Account& player, PaidAnswer kind, std::string_view subject) const {
    return m_store
        .value("SELECT 1 FROM paid_answers WHERE account = ? AND kind = ? AND subject = ? AND owed", player.key,
               kind, subject)
        .has_value();
}

bool Receipts::settle(const Account& player, PaidAnswer kind, std::string_view subject,
                      const std::function<bool()>& pay) {
    return m_store.transaction([&] {
        // Read first, as the delete below takes this very row away.
        const bool isFree = isOwed(player, kind, subject);
        // Whoever asks for the next over the same connection has got the last. An earlier position does not come
        // back, but an earlier problem does.
        m_store.run(
            "DELETE FROM paid_answers WHERE account = ? AND kind = ? AND (subject = ? OR NOT owed OR kind < ?)",
            player.key, kind, subject, PaidAnswer::ProblemTry);
        // The row is used up and none replaces it, so the same request once more has to pay.
        if (isFree)
            return true;
        m_store.run("INSERT INTO paid_answers (account, kind, subject, owed) VALUES (?, ?, ?, 0)", player.key, kind,
                    subject);
        return pay();
    });
}

void Receipts::forget(const Account& player, PaidAnswer kind) {
    m_store.run("DELETE FROM paid_answers WHERE account = ? AND kind = ?", player.key, kind);
}

void Receipts::forget(const Account& player, PaidAnswer kind, std::string_view subject) {
    m_store.run("DELETE FROM paid_answers WHERE account = ? AND kind = ? AND subject = ?", player.key, kind,
                subject);
}

} // namespace server
