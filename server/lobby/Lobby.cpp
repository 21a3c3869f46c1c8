#include "server/lobby/Lobby.h"

#include "platform_common/ListModification.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/Channels.h"
#include "server/accounts/SignIn.h"

namespace server {
namespace {

constexpr int kLongestPage = 400;
constexpr int32_t kAiGameBegins = 0;

template <class Row>
struct Page {
    std::vector<Row> rows;
    bool isLast;
};

/// The rows after the number `start`, which are then among those that the client has.
template <class Row>
Page<Row> takePage(const std::map<int, Row>& list, int start, int count, std::map<int, Row>& sent) {
    Page<Row> page{};
    auto row = list.upper_bound(start);
    for (; row != list.end() && std::ssize(page.rows) < std::clamp(count, 1, kLongestPage); ++row)
        page.rows.push_back(sent[row->first] = row->second);
    page.isLast = row == list.end();
    return page;
}

/// The changes that turn `sent` into `list`, which it then is; empty when there are none.
template <class Change, class Row>
std::string takeChanges(const std::map<int, Row>& list, std::map<int, Row>& sent) {
    constexpr unsigned kNumberOnly = 1;
    const auto whole = decltype(Change::mask)().set();
    std::vector<Change> changes;
    for (const auto& [number, row] : sent) {
        if (!list.contains(number))
            changes.push_back({eListModAction::Delete, kNumberOnly, row});
    }
    for (const auto& [number, row] : list) {
        const auto before = sent.find(number);
        if (before == sent.end())
            changes.push_back({eListModAction::Add, whole, row});
        else if (std::memcmp(&before->second, &row, sizeof row) != 0)
            changes.push_back({eListModAction::Modify, whole, row});
    }
    sent = list;
    return changes.empty() ? std::string() : modificationBytes(changes);
}

} // namespace

Lobby::Lobby(Server& server) : m_accounts(server.service<Accounts>()), m_rooms(server.service<Rooms>()) {
    server.on(this, &Lobby::listRooms);
    server.on(this, &Lobby::listUsers);
    server.on(this, &Lobby::switchInvitations);
    server.onFrame(MsgId::SV_ASK_AIGAME, std::bind_front(&Lobby::noteAiGame, this));

    const auto note = [this](auto&...) { m_mayDiffer = true; };
    SignIn& signIn = server.service<SignIn>();
    m_rooms.changed.subscribe(note);
    m_accounts.changed.subscribe(note);
    server.service<Channels>().moved.subscribe(note);
    signIn.signedIn.subscribe(note);
    signIn.signedOut.subscribe(note);
    signIn.signedOut.subscribe([this](Account& player) { m_visitors.erase(&player); });
    server.turnEnded.subscribe([this] { sendChanges(); });
}

bool Lobby::isBusy(const Account& account) const {
    const auto visitor = m_visitors.find(&account);
    return m_rooms.roomOf(account) || m_rooms.gameRoomOf(account) ||
           (visitor != m_visitors.end() && visitor->second.playsAi);
}

bool Lobby::takesInvitations(const Account& account, bool nineLines) const {
    const auto visitor = m_visitors.find(&account);
    return visitor == m_visitors.end() || !visitor->second.refusesInvitations[nineLines];
}

bool Lobby::meet(const Account& one, const Account& other) {
    return one.isOnline() && other.isOnline() && (one.isHouse() || other.isHouse() || one.channel == other.channel);
}

void Lobby::listRooms(Account& player, const REQ_SV_ALLROOMINFO& request) {
    auto& sent = m_visitors[&player].rooms;
    if (request.startnum() <= 0 || !sent) {
        sent.emplace();
        player.send(RES_SV_ALLROOMINFO_START());
    }
    const auto page = takePage(roomList(), request.startnum(), request.count(), *sent);
    RES_SV_ALLROOMINFO answer;
    answer.set_total_num(static_cast<int>(page.rows.size()));
    answer.set_array_ri(recordBytes(page.rows));
    answer.set_end_flag(page.isLast);
    player.send(answer);
    if (page.isLast)
        player.send(RES_SV_ALLROOMINFO_END());
}

void Lobby::listUsers(Account& player, const REQ_SV_ALLUSERINFO& request) {
    auto& sent = m_visitors[&player].users;
    if (request.startnum() <= 0 || !sent) {
        sent.emplace();
        player.send(RES_SV_ALLUSERINFO_START());
    }
    const auto page = takePage(userListFor(player), request.startnum(), request.count(), *sent);
    RES_SV_ALLUSERINFO answer;
    answer.set_totnum(static_cast<int>(page.rows.size()));
    answer.set_arraysui(recordBytes(page.rows));
    answer.set_endflag(page.isLast);
    player.send(answer);
    if (page.isLast)
        player.send(RES_SV_ALLUSERINFO_END());
}

void Lobby::switchInvitations(Account& player, const MSG_SV_NOINVITE& request) {
    m_visitors[&player].refusesInvitations[request.invite_deny_type() != 0] = request.is_no_invite();
    m_mayDiffer = true;
}

void Lobby::noteAiGame(Account& player, const Frame& frame) {
    m_visitors[&player].playsAi = readExactRecord<int32_t>(frame.body) == kAiGameBegins;
    m_mayDiffer = true;
}

void Lobby::sendChanges() {
    if (!std::exchange(m_mayDiffer, false))
        return;
    for (auto& [player, visitor] : m_visitors) {
        if (!player->session) // between two channels' connections
            continue;
        MSG_SV_MODIFYROOM rooms;
        if (visitor.rooms)
            rooms.set_rmi_data(takeChanges<ROOMMODINFO>(roomList(), *visitor.rooms));
        rooms.set_total_size(static_cast<int>(rooms.rmi_data().size()));
        if (rooms.total_size() > 0)
            player->send(rooms);

        MSG_SV_MODIFYUSER users;
        if (visitor.users)
            users.set_umi_data(takeChanges<USERMODINFO>(userListFor(*player), *visitor.users));
        users.set_total_size(static_cast<int>(users.umi_data().size()));
        if (users.total_size() > 0)
            player->send(users);
    }
}

Lobby::List<ROOM_MOD_INFO> Lobby::roomList() const {
    List<ROOM_MOD_INFO> list;
    for (const auto& [number, room] : m_rooms.all())
        list[number] = room.listRow();
    return list;
}

Lobby::List<SMALLUSERINFO> Lobby::userListFor(const Account& viewer) const {
    List<SMALLUSERINFO> list;
    for (const Account* account : m_accounts.all()) {
        if (meet(viewer, *account) && account->isSetUp() && !account->isGuest())
            list[account->userNum] = rowOf(*account);
    }
    return list;
}

SMALLUSERINFO Lobby::rowOf(const Account& account) const {
    SMALLUSERINFO row{};
    row.userNum = account.userNum;
    row.rank = static_cast<uint8_t>(account.rank);
    row.id.set(Utf8View(account.id));
    row.nickname.set(Utf8View(account.nickname));
    row.stateBits = isBusy(account) ? SMALLUSERINFO::kStateBusy : 0;
    row.refusesInvitations = !takesInvitations(account, false);
    row.refusesNineLineInvitations = !takesInvitations(account, true);
    row.nation = static_cast<uint8_t>(account.nation);
    row.money = account.money().gold;
    row.premiumCode = static_cast<uint16_t>(account.premiumCode);
    row.siteNo = SITENO_LOGIN_KIND_2;
    row.rating.wins = account.ratingGames.wins;
    row.rating.losses = account.ratingGames.losses;
    row.rating.energy = account.rating;
    return row;
}

} // namespace server
