#include "server/shop/Mail.h"

#include "platform_common/ShopCodes.h"
#include "platform_common/records/ShopRecords.h"
#include "server/accounts/SignIn.h"
#include "server/profiles/Profiles.h"
#include "server/shop/Catalogue.h"
#include "server/shop/Items.h"
#include "server/shop/RecordList.h"

namespace server {
namespace {

/// The newest that a list shows, so that it always fits a frame. Older ones come up as these are received.
constexpr int kListedMails = 100;
/// Its diamonds buy a board.
constexpr int kWelcomeGift = 9101;

// AUTOINCREMENT: a late request for a mail that is gone must not meet a new one under its number.
constexpr const char* kMailTable = R"(
    CREATE TABLE IF NOT EXISTS mails (
        id INTEGER PRIMARY KEY AUTOINCREMENT, account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE,
        reward INTEGER NOT NULL, sent INTEGER NOT NULL, expires INTEGER NOT NULL);
    CREATE INDEX IF NOT EXISTS mails_of_account ON mails (account))";

} // namespace

Mail::Mail(Server& server)
    : m_store(server.store()), m_catalogue(server.service<Catalogue>()), m_items(server.service<Items>()) {
    m_store.define(kMailTable);
    m_store.run("DELETE FROM mails WHERE expires BETWEEN 1 AND ?", epochSeconds());
    server.on<PROTO_REQ_MAIL_LIST>([this](Account& player, const auto&) { sendList(player); });
    server.on(this, &Mail::read, From::Members);
    server.service<SignIn>().signingIn.subscribe([this](Account& player) { sendList(player); });
    server.service<Profiles>().named.subscribe([this](Account& player) { send(player, kWelcomeGift); });
}

void Mail::send(const Account& player, int rewardId, std::optional<int> keptDays) {
    const int64_t now = epochSeconds();
    m_store.run("INSERT INTO mails (account, reward, sent, expires) VALUES (?, ?, ?, ?)", player.key, rewardId, now,
                keptDays ? now + *keptDays * kSecondsPerDay : 0);
    m_store.afterCommit([this, &player] { sendList(player); });
}

std::vector<Mail::Letter> Mail::lettersOf(const Account& player) const {
    std::vector<Letter> letters;
    for (const auto& [id, reward, sent, expires] : m_store.rows<int64_t, int, int64_t, int64_t>(
             "SELECT id, reward, sent, expires FROM mails WHERE account = ? AND (expires = 0 OR expires > ?) "
             "ORDER BY id DESC LIMIT ?",
             player.key, epochSeconds(), kListedMails))
        letters.push_back({id, reward, sent, expires});
    return letters;
}

std::vector<int> Mail::rewardsOf(const Account& player) const {
    std::vector<int> rewards;
    for (const Letter& letter : lettersOf(player))
        rewards.push_back(letter.rewardId);
    return rewards;
}

void Mail::read(Account& player, const PROTO_REQ_READ_MAIL& request) {
    // The player chooses when a membership starts, so "all" leaves those mails.
    std::vector<Letter> letters = lettersOf(player);
    std::erase_if(letters, [&](const Letter& letter) {
        return request.mail_unique() == kAllMails ? m_catalogue.isPremiumReward(letter.rewardId)
                                                  : letter.id != request.mail_unique();
    });

    PROTO_RES_READ_MAIL answer;
    answer.set_user_cn(wireText(player.code));
    m_store.transaction([&] {
        // Told before the new money: the client's log of the receipt starts from the old.
        m_store.afterCommit([&] { player.send(answer); });
        std::vector<int64_t> received;
        for (const Letter& letter : letters) {
            if (m_items.giveReward(player, letter.rewardId)) {
                m_store.run("DELETE FROM mails WHERE id = ?", letter.id);
                received.push_back(letter.id);
            }
        }
        if (!received.empty())
            answer.set_read_mail_unique_list(recordBytes(received));
        else if (!letters.empty() && m_catalogue.isPremiumReward(letters.front().rewardId))
            answer.set_result_code(kPremiumStillRuns);
        else
            answer.set_result_code(kMailGone);
    });
    sendList(player);
}

void Mail::sendList(const Account& player) const {
    std::vector<MAIL_DATA> mails;
    for (const Letter& letter : lettersOf(player)) {
        MAIL_DATA& mail = mails.emplace_back();
        mail.mail_unique = letter.id;
        mail.reward_id = letter.rewardId;
        mail.recv_mail_date = calendarTime(letter.sent);
        if (letter.expires != 0)
            mail.expire_date = calendarTime(letter.expires);
    }
    PROTO_RES_MAIL_LIST news;
    news.set_user_cn(wireText(player.code));
    setRecordList(news, mails);
    player.send(news);
}

} // namespace server
