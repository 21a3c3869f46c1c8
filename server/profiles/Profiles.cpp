#include "server/profiles/Profiles.h"

#include "platform_common/AccountCodes.h"
#include "server/accounts/Accounts.h"
#include "server/core/Server.h"
#include "z4/text/Z4StringConvert.h"

#include <glib.h>

#include <algorithm>

namespace server {

namespace {

/// These count as letters or marks, but cannot be seen.
constexpr std::u16string_view kInvisible = u"\u034F\u115F\u1160\u17B4\u17B5\u180B\u180C\u180D\u180F\u3164\uFFA0"
                                           "\uFE00\uFE01\uFE02\uFE03\uFE04\uFE05\uFE06\uFE07"
                                           "\uFE08\uFE09\uFE0A\uFE0B\uFE0C\uFE0D\uFE0E\uFE0F";

/// The same for all names that differ only in case, or in form as full-width letters do.
std::string plainForm(const std::string& name) {
    g_autofree gchar* letters = g_utf8_normalize(name.c_str(), -1, G_NORMALIZE_ALL);
    g_autofree gchar* folded = g_utf8_casefold(letters, -1);
    return folded;
}

/// Whether the first word is that of the house players' names. Another begins with a capital, unless all letters
/// are capitals, or with whatever has no small form, such as a digit.
bool beginsWithBot(const std::u16string& nickname) {
    const bool hasSmall = std::ranges::any_of(nickname, g_unichar_islower);
    return plainForm(Z4StringConvert::Utf16ToUtf8(nickname.substr(0, 3))) == "bot" &&
           !(hasSmall ? g_unichar_islower : g_unichar_isupper)(nickname[3]);
}

/// Letters, digits, and the marks that many scripts put on them.
bool isUsable(const std::string& name) {
    const std::u16string nickname = Z4StringConvert::Utf8ToUtf16(name);
    const auto isAllowed = [](char16_t unit) {
        return (g_unichar_isalpha(unit) || g_unichar_isdigit(unit) || g_unichar_ismark(unit)) &&
               kInvisible.find(unit) == kInvisible.npos;
    };
    return nickname.size() >= kShortestNickname && nickname.size() <= kLongestNickname &&
           !g_unichar_ismark(nickname.front()) && std::ranges::all_of(nickname, isAllowed) &&
           !beginsWithBot(nickname);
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

bool Profiles::isTaken(const std::string& nickname) const {
    const auto isSame = [wanted = plainForm(nickname)](const std::string& taken) {
        return plainForm(taken) == wanted;
    };
    return std::ranges::any_of(m_accounts.all(), isSame, &Account::nickname) ||
           std::ranges::any_of(m_store.rows<std::string>("SELECT nickname FROM former_names"),
                               [&](const auto& row) { return isSame(std::get<0>(row)); });
}

void Profiles::checkNickname(Account& player, const REQ_SV_CHECK_NEWNICKNAME& request) {
    const std::string nickname = Z4StringConvert::Composed(utf8Text(request.nickname()));
    RES_SV_CHECK_NEWNICKNAME answer;
    answer.set_flag(isUsable(nickname) && !isTaken(nickname) ? kNicknameFree : kNicknameTaken);
    player.send(answer);
}

void Profiles::setUp(Account& player, const REQ_SV_FIRST_SET& request) {
    const std::string nickname = Z4StringConvert::Composed(utf8Text(request.nickname()));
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
                standing.nickname = nickname;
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
