/*
 * Lists the channels with their head counts and moves players between them. Within a group a move
 * just changes the account's channel; to another group, the player gets an address and a pass, is
 * detached from the old session, and has to present the pass on a new one. Until then `m_moves`
 * holds the pending move with a timer that signs the player out. Arrival, expiry and sign-out each
 * end the wait.
 */
#include "server/accounts/Channels.h"

#include "platform_common/records/LoginRecords.h"
#include "platform_common/records/RoomRecords.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/SignIn.h"

#include <algorithm>

namespace server {
namespace {

constexpr const char* kGroupNames[] = {"Beginner", "Intermediate", "Advanced"};
constexpr int kChannelsInGroup = 2;
/// The same for every grade, so that two people on one server see each other.
constexpr Channel kStartingChannel{1, 1};
constexpr double kMoveSeconds = 15;

// Both numbers count from 1, so the groups are 1 to 3 and a default `Channel` of 0 and 0 is not
// valid.
bool isChannel(Channel channel) {
    return channel.group >= 1 && channel.group <= std::ssize(kGroupNames) && channel.number >= 1 &&
           channel.number <= kChannelsInGroup;
}

Frame channelAnswer(int result) {
    RES_SV_ENTERCHAN_ACCEPT answer;
    answer.set_enter_channel_info(recordBytes(ENTERCHANINFO{result}));
    return answer;
}

/// The pass stands in for a sign-in, so it must not follow from the server's seed.
std::string newPass(uint16_t userNum) {
    CONNECT_MOVECHANINFO pass{};
    std::random_device chance;
    std::ranges::generate(pass.unread0, [&] { return static_cast<uint8_t>(chance()); });
    pass.userNum = userNum;
    return recordBytes(pass);
}

} // namespace

Channels::Channels(Server& server)
    : m_server(server), m_accounts(server.service<Accounts>()), m_signIn(server.service<SignIn>()) {
    server.on(this, &Channels::list);
    server.on(this, &Channels::enter);
    server.on(this, &Channels::arrive, Session::Port::Game);
    m_signIn.signedOut.subscribe([this](Account& account) {
        // Drops the pass with the move, so it cannot bring back a player who has signed out. An
        // expired move is also cleared this way, as its timer signs the player out.
        std::erase_if(m_moves, [&](const auto& move) { return move.second.account == &account; });
        account.undelivered.clear();
    });
}

Channel Channels::orDefault(Channel wanted) {
    return isChannel(wanted) ? wanted : kStartingChannel;
}

void Channels::list(Account& player, const REQ_SV_ALLCHANINFO&) {
    std::vector<GROUPINFO> groups;
    std::vector<CHANNELINFO> channels;
    for (const char* name : kGroupNames) {
        groups.emplace_back().name.set(Utf8View(name));
        for (int16_t number = 1; number <= kChannelsInGroup; ++number) {
            // The group was just appended, so the size is its number, counted from 1.
            const auto group = static_cast<int16_t>(groups.size());
            const auto users = std::ranges::count_if(m_accounts.all(), [&](const Account* account) {
                // House players count in every channel: with 10 of them online and 4 people in one
                // channel, that one shows 14 and an empty one 10.
                return account->isOnline() && (account->isHouse() || account->channel == Channel{group, number});
            });
            channels.push_back({group, number, static_cast<int16_t>(users), {}});
        }
    }
    RES_SV_ALLCHANINFO answer;
    answer.set_total_group(static_cast<int>(groups.size()));
    answer.set_array_gi(recordBytes(groups));
    answer.set_total_channel(static_cast<int>(channels.size()));
    answer.set_array_ci(recordBytes(channels));
    player.send(answer);
}

void Channels::enter(Account& player, const REQ_SV_ENTERCHAN& request) {
    const Channel wanted{request.group_num(), request.channel_num()};
    if (!isChannel(wanted))
        return player.send(channelAnswer(ENTERCHANINFO::kNoSuchChannel));
    bool isHeld = false;
    // Only a change of group can be refused, as it alone costs the connection.
    if (player.channel.group != wanted.group)
        leavingGroup(player, isHeld);
    if (isHeld)
        return player.send(channelAnswer(ENTERCHANINFO::kInRoom));
    // `exchange` sets the new channel and returns the old, so this compares the two groups, and
    // `sendToOtherGroup` already reads the new channel from the player.
    if (std::exchange(player.channel, wanted).group == wanted.group)
        player.send(channelAnswer(ENTERCHANINFO::kEntered));
    else
        sendToOtherGroup(player);
    moved(player);
}

void Channels::sendToOtherGroup(Account& player) {
    MSG_SV_DESTCHANNELINFO destination;
    destination.set_domain(wireText(m_server.options().address));
    destination.set_port(m_server.gamePort());
    destination.set_group_num(player.channel.group);
    destination.set_channel_num(player.channel.number);
    destination.set_mi(newPass(player.userNum));
    // Must come before `detach`: without a session, the message would wait in `undelivered` for
    // the very connection it is meant to bring about.
    player.send(destination);

    m_signIn.detach(player);
    const auto neverArrived = [this, &player] { m_signIn.signOut(player); };
    m_moves[destination.mi()] = {&player, m_server.timers().after(kMoveSeconds, neverArrived)};
}

void Channels::arrive(Session& session, const REQ_SV_CONNECT_MOVECHAN& request) {
    if (session.account)
        return;
    // Taking the move out of the map makes the pass work once; an unknown, used or expired one
    // closes the session.
    const auto move = m_moves.extract(request.mi());
    if (!move)
        return session.close();
    m_signIn.carryOver(*move.mapped().account, session);
    // The answer goes ahead of the messages held back during the move, which then follow in the
    // order they were sent.
    session.send(channelAnswer(ENTERCHANINFO::kEntered));
    for (Frame& frame : std::exchange(session.account->undelivered, {}))
        session.send(std::move(frame));
    moved(*session.account);
}

} // namespace server
