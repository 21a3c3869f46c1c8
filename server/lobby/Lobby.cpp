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

/// A person on the way to another group's connection is in no lobby.
bool isInLobby(const Account& account) {
    return account.isOnline() && (account.isHouse() || account.session);
}

/// The rows after the number `start`, which are then among those that the client has.
template <class Row>
Page<Row> takePage(const std::map<int, Row>& list, int start, int count,
                   std::shared_ptr<const std::map<int, Row>>& sent) {
    Page<Row> page{};
    auto known = std::make_shared<std::map<int, Row>>(*sent);
    auto row = list.upper_bound(start);
    for (; row != list.end() && std::ssize(page.rows) < std::clamp(count, 1, kLongestPage); ++row)
        page.rows.push_back((*known)[row->first] = row->second);
    page.isLast = row == list.end();
    sent = std::move(known);
    return page;
}

Frame newsOf(std::vector<ROOMMODINFO> changes) {
    MSG_SV_MODIFYROOM news;
    news.set_rmi_data(modificationBytes(std::move(changes)));
    news.set_total_size(static_cast<int>(news.rmi_data().size()));
    return completeFrame(news);
}

Frame newsOf(std::vector<USERMODINFO> changes) {
    MSG_SV_MODIFYUSER news;
    news.set_umi_data(modificationBytes(std::move(changes)));
    news.set_total_size(static_cast<int>(news.umi_data().size()));
    return completeFrame(news);
}

/// A list as it is now. Clients that had the same list before are sent the same bytes, which are made once.
template <class Change, class Row>
class Latest {
public:
    using List = std::map<int, Row>;

    explicit Latest(List list) : m_list(std::make_shared<const List>(std::move(list))) {}

    /// Sends what differs from `sent`, if anything does; `sent` is this list then.
    void tell(const Account& player, std::shared_ptr<const List>& sent) {
        const auto [news, isFirst] = m_news.try_emplace(sent);
        if (isFirst) {
            if (auto changes = changesSince(*sent); !changes.empty())
                news->second = newsOf(std::move(changes));
        }
        if (news->second)
            player.send(*news->second);
        sent = m_list;
    }

private:
    std::vector<Change> changesSince(const List& before) const {
        constexpr unsigned kNumberOnly = 1;
        const auto whole = decltype(Change::mask)().set();
        std::vector<Change> changes;
        for (const auto& [number, row] : before) {
            if (!m_list->contains(number))
                changes.push_back({eListModAction::Delete, kNumberOnly, row});
        }
        for (const auto& [number, row] : *m_list) {
            const auto old = before.find(number);
            if (old == before.end())
                changes.push_back({eListModAction::Add, whole, row});
            else if (std::memcmp(&old->second, &row, sizeof row) != 0)
                changes.push_back({eListModAction::Modify, whole, row});
        }
        return changes;
    }

    std::shared_ptr<const List> m_list;
    /// By the list before, which is kept so that no other can take its address.
    std::map<std::shared_ptr<const List>, std::optional<Frame>> m_news;
};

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
    return busyPlayers().contains(&account);
}

bool Lobby::takesInvitations(const Account& account, MatchBoard board) const {
    const auto visitor = m_visitors.find(&account);
    return visitor == m_visitors.end() || !visitor->second.refusesInvitations[board];
}

bool Lobby::meet(const Account& one, const Account& other) {
    return isInLobby(one) && isInLobby(other) && (one.isHouse() || other.isHouse() || one.channel == other.channel);
}

void Lobby::listRooms(Account& player, const REQ_SV_ALLROOMINFO& request) {
    auto& sent = m_visitors[&player].rooms;
    if (request.startnum() <= 0 || !sent) {
        sent = std::make_shared<List<ROOM_MOD_INFO>>();
        player.send(RES_SV_ALLROOMINFO_START());
    }
    const auto page = takePage(roomList(), request.startnum(), request.count(), sent);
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
        sent = std::make_shared<List<SMALLUSERINFO>>();
        player.send(RES_SV_ALLUSERINFO_START());
    }
    const auto page = takePage(userListFor(player), request.startnum(), request.count(), sent);
    RES_SV_ALLUSERINFO answer;
    answer.set_totnum(static_cast<int>(page.rows.size()));
    answer.set_arraysui(recordBytes(page.rows));
    answer.set_endflag(page.isLast);
    player.send(answer);
    if (page.isLast)
        player.send(RES_SV_ALLUSERINFO_END());
}

void Lobby::switchInvitations(Account& player, const MSG_SV_NOINVITE& request) {
    m_visitors[&player].refusesInvitations[matchBoardOf(request.invite_deny_type())] = request.is_no_invite();
    m_mayDiffer = true;
}

void Lobby::noteAiGame(Account& player, const Frame& frame) {
    m_visitors[&player].playsAi = readExactRecord<int32_t>(frame.body) == kAiGameBegins;
    m_mayDiffer = true;
}

void Lobby::sendChanges() {
    if (!std::exchange(m_mayDiffer, false))
        return;
    Latest<ROOMMODINFO, ROOM_MOD_INFO> rooms(roomList());
    std::map<std::pair<int, int>, Latest<USERMODINFO, SMALLUSERINFO>> usersByChannel;
    for (auto& [player, visitor] : m_visitors) {
        if (!player->session) // between two channels' connections
            continue;
        if (player->session->isFarBehind()) {
            m_mayDiffer = true; // then it is told of all at once
            continue;
        }
        if (visitor.rooms)
            rooms.tell(*player, visitor.rooms);
        if (visitor.users) {
            const std::pair channel(player->channel.group, player->channel.number);
            auto users = usersByChannel.find(channel);
            if (users == usersByChannel.end())
                users = usersByChannel.emplace(channel, userListFor(*player)).first;
            users->second.tell(*player, visitor.users);
        }
    }
}

std::unordered_set<const Account*> Lobby::busyPlayers() const {
    std::unordered_set<const Account*> busy;
    for (const auto& [number, room] : m_rooms.all()) {
        for (const auto& [slot, user] : room.users)
            busy.insert(user);
        if (room.isPlaying())
            busy.insert(room.seats.begin(), room.seats.end());
    }
    for (const auto& [player, visitor] : m_visitors) {
        if (visitor.playsAi)
            busy.insert(player);
    }
    return busy;
}

Lobby::List<ROOM_MOD_INFO> Lobby::roomList() const {
    List<ROOM_MOD_INFO> list;
    for (const auto& [number, room] : m_rooms.all())
        list[number] = room.listRow();
    return list;
}

Lobby::List<SMALLUSERINFO> Lobby::userListFor(const Account& viewer) const {
    const auto busy = busyPlayers();
    List<SMALLUSERINFO> list;
    for (const Account* account : m_accounts.all()) {
        if (meet(viewer, *account) && account->isSetUp() && !account->isGuest())
            list[account->userNum] = rowOf(*account, busy.contains(account));
    }
    return list;
}

SMALLUSERINFO Lobby::rowOf(const Account& account, bool isBusy) const {
    SMALLUSERINFO row{};
    row.userNum = account.userNum;
    row.rank = static_cast<uint8_t>(account.rank);
    row.id.set(Utf8View(account.id));
    row.nickname.set(Utf8View(account.nickname));
    row.stateBits = isBusy ? SMALLUSERINFO::kStateBusy : 0;
    row.refusesInvitations = !takesInvitations(account, kMatchNineteen);
    row.refusesNineLineInvitations = !takesInvitations(account, kMatchNine);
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
