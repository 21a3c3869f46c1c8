/*
 * Turns what clients send into calls of the handlers that services have registered. Each `step`
 * takes in new connections, passes their frames through `m_handlers`, then runs the engine and the
 * timers, and lets the outboxes send last, so that one turn's answers travel together. `wait`
 * sleeps between turns unless `serve` has left `m_hasBacklog` set. Closing a session only marks
 * it; it leaves `m_sessions` in `dropClosedSessions`, so a handler may close any session while the
 * loop walks the list.
 */
#include "server/core/Server.h"

#include "platform_common/MessageCatalog.h"
#include "platform_common/MessageId.h"
#include "platform_common/Protocol.h"
#include "server/engine/Engine.h"

#include <poll.h>

#include <cmath>

namespace server {
namespace {

constexpr size_t kMostSessions = 500;
/// The other places are for strangers, who may be about to sign in, and for players who come back to a game.
constexpr int kMostPlayers = 480;
/// So that one client's flood cannot keep the others waiting.
constexpr int kFramesPerTurn = 32;
/// A client that lets this much pile up has stopped reading.
constexpr size_t kMostUnsentBytes = 4 << 20;

/// What others would hear as often as a client sends it.
constexpr int kTalk[] = {
    MsgId::MSG_SV_ROOM_CHATDATA, MsgId::REQ_CM_CHATTING_SEND,   MsgId::REQ_CM_CHATTING_TO_GAMESERVER,
    MsgId::REQ_SV_ENTERROOM,     MsgId::REQ_SV_ZURIV_CHALLENGE, MsgId::REQ_SV_ZURIV_CHALLENGE_DENY,
    MsgId::REQ_SV_ZURIV_REMATCH, MsgId::REQ_SV_ZURIV_DRAW,      MsgId::MSG_SV_NOINVITE,
};

const std::string& loopbackOnly(const std::string& address) {
    if (!address.starts_with("127."))
        throw std::invalid_argument(address + " is no loopback address; the practice server listens on no other");
    return address;
}

// Being held back counts before anything else: a held-back account, guest or not, reaches only
// handlers registered with `From::HeldBack`.
bool isAmong(const Account& account, From from) {
    if (account.presence == Account::Presence::HeldBack)
        return from == From::HeldBack;
    return from != From::Members || !account.isGuest();
}

} // namespace

// Members are made in the order of their declaration, so the address is checked before a port is
// opened, and the database is opened only once both ports are held.
Server::Server(Options options, std::unique_ptr<Engine> engine)
    : m_options(std::move(options)), m_master(loopbackOnly(m_options.address), kMasterPort),
      m_game(m_options.address, kGamePort), m_store(m_options.database), m_random(m_options.seed),
      m_engine(std::move(engine)) {}

Server::~Server() {
    // Last made goes first, so a service can still use those it builds on; a vector clearing
    // itself promises no such order.
    while (!m_services.empty())
        m_services.pop_back();
}

std::vector<int> Server::idsOf(const google::protobuf::Descriptor& type) {
    std::vector<int> ids;
    for (const MessageCatalog::Entry& entry : MessageCatalog::entries()) {
        if (entry.type == type.name())
            ids.push_back(entry.id);
    }
    return ids;
}

void Server::onFrame(int id, std::function<void(Account&, const Frame&)> handler, From from) {
    m_handlers.emplace(std::pair(Session::Port::Game, id),
                       [handler = std::move(handler), from](Session& session, const Frame& frame) {
                           if (session.account && isAmong(*session.account, from))
                               handler(*session.account, frame);
                       });
}

int Server::random(int lowest, int highest) {
    return std::uniform_int_distribution(lowest, highest)(m_random);
}

void Server::step() {
    // Outside any `attempt`, so that a replaced database ends the turn before a handler can write
    // to it.
    m_store.requireSameFile();
    // Nobody loses on time because the disk was slow: the moves that came meanwhile are read first.
    const double now = monotonicSeconds();
    accept(m_master, Session::Port::Master);
    accept(m_game, Session::Port::Game);
    m_hasBacklog = false;
    for (Session& session : m_sessions) {
        if (!attempt([&] { serve(session); }))
            session.close();
    }
    dropClosedSessions();
    attempt([&] { m_engine->poll(); });
    attempt([&] {
        // `now` stays fixed: a timer that repeats every 5 seconds is next due at least 5 seconds
        // after it, so this loop ends. If an action throws, the others that are due wait for the
        // next turn.
        while (m_timers.runNext(now))
            continue;
    });
    turnEnded();
    for (Session& session : m_sessions)
        session.outbox().sendWhenDue();
}

void Server::accept(Listener& listener, Session::Port port) {
    while (auto connection = listener.accept()) {
        makeRoom();
        connected(m_sessions.emplace_back(port, std::move(connection)));
    }
}

// The sessions are in the order in which they came.
void Server::makeRoom() {
    if (m_sessions.size() < kMostSessions)
        return;
    const auto oldestStranger = std::ranges::find(m_sessions, nullptr, &Session::account);
    if (oldestStranger == m_sessions.end()) // as many have come back to a game
        return;
    oldestStranger->close();
    dropClosedSessions();
}

bool Server::makePlace() {
    const auto isPlayers = [](const Session& session) { return session.account && !session.isClosing(); };
    // Closing sessions do not count, so a guest closed below frees the place at once: 480 players
    // become 479, and another call in the same turn picks another guest.
    if (std::ranges::count_if(m_sessions, isPlayers) < kMostPlayers)
        return true;
    const auto oldestGuest = std::ranges::find_if(
        m_sessions, [&](const Session& session) { return isPlayers(session) && session.account->isGuest(); });
    if (oldestGuest == m_sessions.end())
        return false;
    oldestGuest->close();
    return true;
}

void Server::serve(Session& session) {
    Connection& connection = session.connection();
    for (int served = 0; !session.isClosing(); ++served) {
        // After 32 frames the flag is set without looking for a 33rd, so the next `wait` returns
        // at once even if exactly 32 had come.
        if (served == kFramesPerTurn) {
            m_hasBacklog = true;
            break;
        }
        const std::optional<Frame> frame = connection.receive();
        if (!frame) {
            if (connection.ended() || !connection.fault().empty())
                session.close();
            break;
        }
        if (session.account && std::ranges::count(kTalk, frame->id) > 0 && !session.account->mayTalk())
            continue;
        // Handlers of one id run in the order in which they were registered; a frame without any
        // is ignored.
        for (auto [handler, end] = m_handlers.equal_range({session.port, frame->id}); handler != end; ++handler)
            handler->second(session, *frame);
    }
    if (session.unsentBytes() > kMostUnsentBytes)
        session.close();
}

void Server::dropClosedSessions() {
    m_sessions.remove_if([&](Session& session) {
        if (!session.isClosing())
            return false;
        // The session is still whole while listeners hear of it, and is removed even if one
        // throws. Its outbox then hands over what was queued before the close.
        attempt([&] { disconnected(session); });
        return true;
    });
}

void Server::wait(double seconds) {
    if (m_hasBacklog)
        return;
    std::vector<pollfd> watched{{m_master.descriptor(), POLLIN, 0}, {m_game.descriptor(), POLLIN, 0}};
    for (Session& session : m_sessions) {
        // A socket with room is always writable, so asking for POLLOUT with nothing unsent would
        // end every sleep at once.
        const short events = session.connection().unsent() > 0 ? POLLIN | POLLOUT : POLLIN;
        watched.push_back({session.connection().descriptor(), events, 0});
        seconds = std::min(seconds, session.outbox().secondsToSend().value_or(seconds));
    }
    for (const int descriptor : m_engine->descriptors())
        watched.push_back({descriptor, POLLIN, 0});
    // The wait is rounded up to whole milliseconds: 0.4 ms becomes 1, where 0 would keep the loop
    // spinning until the time is due.
    seconds = std::min(seconds, m_timers.secondsToNext().value_or(seconds));
    ::poll(watched.data(), watched.size(), static_cast<int>(std::ceil(seconds * 1000)));
}

} // namespace server
