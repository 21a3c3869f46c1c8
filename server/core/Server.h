#pragma once

#include "server/Listener.h"
#include "server/accounts/Account.h"
#include "server/core/Event.h"
#include "server/core/Options.h"
#include "server/core/Session.h"
#include "server/core/Store.h"
#include "server/core/Time.h"
#include "server/core/Timers.h"

#include <list>
#include <map>
#include <random>
#include <typeindex>

namespace server {

class Engine;

/// Whose messages a handler is given. Each kind includes those before it.
enum class From {
    Members,  ///< Signed in, and no guests.
    Players,  ///< Signed in.
    HeldBack, ///< Also those whose sign-in a service holds back.
};

/// What all services stand on: the sockets, the loop, the store, timers, chance and the engine. It answers nothing
/// by itself. See docs/practice-server.md.
class Server {
public:
    /// Throws, with one line that a person can act on, when a port or the database cannot be had.
    Server(Options options, std::unique_ptr<Engine> engine);
    ~Server();

    /// The one service of a class, which is made as `Service(server)` when it is first asked for. So a constructor
    /// may ask for the services that it builds on, as long as those do not ask back in theirs.
    template <class Service>
    Service& service() {
        if (const auto found = m_servicesByType.find(typeid(Service)); found != m_servicesByType.end())
            return *static_cast<Service*>(found->second);
        auto made = std::make_shared<Service>(*this);
        m_servicesByType[typeid(Service)] = made.get();
        m_services.push_back(made);
        return *made;
    }

    /// Has a service's member answer a message, under all the ids of its type. The first argument is the sender as
    /// the connection knows it, whatever the message claims. A damaged or incomplete message is dropped.
    template <class Service, class Message>
    void on(Service* service, void (Service::*handler)(Account&, const Message&), From from = From::Players) {
        on<Message>(std::bind_front(handler, service), from);
    }
    template <class Message>
    void on(std::function<void(Account&, const Message&)> handler, From from = From::Players) {
        for (const int id : idsOf(*Message::descriptor()))
            onFrame(id, parsing<Account, Message>(handler), from);
    }
    /// For a packed body, or where the id matters. An id may have several handlers; they are all called.
    void onFrame(int id, std::function<void(Account&, const Frame&)> handler, From from = From::Players);

    /// For the messages that come before anybody has signed in.
    template <class Service, class Message>
    void on(Service* service, void (Service::*handler)(Session&, const Message&), Session::Port port) {
        for (const int id : idsOf(*Message::descriptor()))
            m_handlers.emplace(std::pair(port, id), parsing<Session, Message>(std::bind_front(handler, service)));
    }

    Event<Session&> connected;
    Event<Session&> disconnected;
    /// The end of a turn of the loop, for sending together what the turn has changed.
    News<> turnEnded;

    const Options& options() const { return m_options; }
    uint16_t gamePort() const { return m_game.port(); }
    Store& store() { return m_store; }
    Timers& timers() { return m_timers; }
    Engine& engine() { return *m_engine; }
    /// For one more player who signs in, when need be at the expense of the oldest guest. False when there are only
    /// members.
    bool makePlace();
    /// A number from `lowest` to `highest`, both included.
    int random(int lowest, int highest);

    /// One turn of the loop: new clients, their messages, the engine's answers, timers. It never waits. Work that
    /// throws is logged and costs at most the connection that asked for it. Throws when the database was replaced.
    void step();
    /// Sleeps until `step` has something to do, a signal comes, or that much time has passed.
    void wait(double seconds);

private:
    using Handler = std::function<void(Session&, const Frame&)>;

    template <class Sender, class Message>
    static auto parsing(std::function<void(Sender&, const Message&)> handler) {
        return [handler](Sender& sender, const Frame& frame) {
            if (const auto message = frame.as<Message>())
                handler(sender, *message);
        };
    }
    static std::vector<int> idsOf(const google::protobuf::Descriptor& type);

    void accept(Listener& listener, Session::Port port);
    /// For one more session, when need be at the expense of the oldest in which nobody has signed in.
    void makeRoom();
    void serve(Session& session);
    void dropClosedSessions();

    Options m_options;
    Listener m_master;
    Listener m_game;
    Store m_store;
    Timers m_timers;
    std::mt19937 m_random;
    std::unique_ptr<Engine> m_engine;
    std::list<Session> m_sessions;
    bool m_hasBacklog = false; ///< A client had sent more than one turn takes.
    std::multimap<std::pair<Session::Port, int>, Handler> m_handlers;
    std::vector<std::shared_ptr<void>> m_services; ///< Each after those that it builds on.
    std::map<std::type_index, void*> m_servicesByType;
};

} // namespace server
