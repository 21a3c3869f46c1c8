#include "server/profiles/Profiles.h"

#include "platform_common/AccountCodes.h"
#include "server/accounts/Accounts.h"
#include "server/core/Server.h"
#include "server/profiles/Names.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>

namespace server {

namespace {

bool isUsable(std::u16string_view nickname) {
    return Names::isWellFormed(nickname) && !Names::isReserved(nickname);
}

} // namespace

Profiles::Profiles(Server& server) : m_store(server.store()), m_accounts(server.service<Accounts>()) {
    // Their notes can still be answered, and nobody else is to get what was meant for them.
    m_store.define("CREATE TABLE IF NOT EXISTS former_names (nickname TEXT NOT NULL)");
    m_accounts.removing.subscribe([this](const Account& account) {
        if (account.kind == Account::Kind::Member && account.isSetUp())
            m_store.run("INSERT INTO former_names (nickname) VALUES (?)", account.nickname);
    });
    server.on(this, &Profiles::checkNickname, From::Members);
    server.on(this, &Profiles::setUp, From::Members);
    server.on(this, &Profiles::chooseGrade, From::Members);
    server.on(this, &Profiles::show);
    server.on(this, &Profiles::showRating);
}

bool Profiles::isTaken(std::u16string_view nickname) const {
    const auto isLike = [&](const std::string& taken) {
        return Names::areAlike(nickname, Z4StringConvert::Utf8ToUtf16(taken));
    };
    return std::ranges::any_of(m_accounts.all(), isLike, &Account::nickname) ||
           std::ranges::any_of(m_store.rows<std::string>("SELECT nickname FROM former_names"),
                               [&](const auto& row) { return isLike(std::get<0>(row)); });
}

void Profiles::checkNickname(Account& player, const REQ_SV_CHECK_NEWNICKNAME& request) {
    const std::u16string nickname = Names::composed(readText(request.nickname()));
    RES_SV_CHECK_NEWNICKNAME answer;
    answer.set_flag(isUsable(nickname) && !isTaken(nickname) ? kNicknameFree : kNicknameTaken);
    player.send(answer);
}

void Profiles::setUp(Account& player, const REQ_SV_FIRST_SET& request) {
    const std::u16string nickname = Names::composed(readText(request.nickname()));
    RES_SV_SET_NEWNICKNAME answer;
    if (player.isSetUp() || !StartingGrade::isOffered(request.rank())) {
        answer.set_flag(kNicknameNotSaved);
    } else if (!isUsable(nickname)) {
        answer.set_flag(kNicknameUnusable);
    } else if (isTaken(nickname)) {
        answer.set_flag(kNicknameJustTaken);
    } else {
        m_store.transaction([&] {
            m_accounts.update(player, [&](Standing& standing) {
                standing.nickname = Z4StringConvert::Utf16ToUtf8(nickname);
                standing.rank = request.rank();
            });
            named(player);
        });
        answer.set_flag(kNicknameSet);
    }
    player.send(answer);
}

void Profiles::chooseGrade(Account& player, const REQ_SV_SELECT_RANK& request) {
    const int games = player.games.wins + player.games.losses + player.games.draws;
    if (!player.isSetUp() || games > StartingGrade::kMostGames || !StartingGrade::isOffered(request.rank()))
        return;
    m_accounts.update(player, [&](Standing& standing) { standing.startAtRank(request.rank()); });
}

void Profiles::show(Account& player, const REQ_SV_USERINFO& request) {
    MSG_SV_USERINFO answer; // Without a record it only ends the client's wait.
    answer.set_room_num(request.room_num());
    answer.set_open_flag(request.open_flag());
    if (const Account* user = m_accounts.byId(utf8Text(request.id())))
        answer.set_ui(recordBytes(m_accounts.profile(*user)));
    player.send(answer);
}

void Profiles::showRating(Account& player, const REQ_SV_RATING_GAME_USERINFO&) {
    RES_SV_RATING_GAME_USERINFO answer;
    answer.set_user_cn(wireText(player.code));
    answer.set_rating_game_info(recordBytes(m_accounts.profile(player).rating));
    player.send(answer);
}

} // namespace server
