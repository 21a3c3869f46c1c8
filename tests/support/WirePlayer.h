#pragma once

#include "server/Connection.h"
#include "server/core/Wire.h"
#include "tests/support/TestServer.h"

#include <deque>
#include <stdexcept>

/// A player who is nothing but a connection to the test's server: the other side in a journey, or the only client
/// in a test of a service. What it waits for in vain throws, which fails the test and says why.
///
///     WirePlayer mirae(server, "Mirae");
///     const auto mails = mirae.ask<ProtoMSG::PROTO_RES_MAIL_LIST>(ProtoMSG::PROTO_REQ_MAIL_LIST());
class WirePlayer {
public:
    /// Connects and no more.
    explicit WirePlayer(TestServer& server);
    /// Signs in as a member who is set up; the nickname is the token too. What came with the sign-in waits to
    /// be taken.
    WirePlayer(TestServer& server, const std::string& nickname, int rank = TestServer::kUsualRank);

    /// A new connection in place of any other; what had come over the old one is forgotten.
    void connect(server::Session::Port port = server::Session::Port::Game);
    void hangUp() { m_connection.reset(); }
    /// Whether the server has hung up.
    bool isCutOff();

    /// Only asks; the first sign-in with a token makes an account that is not set up.
    void askToSignIn(const std::string& token);
    /// These wait for the acceptance.
    void signIn(const std::string& token);
    void signInAsGuest();
    /// The server's own record of whoever signed in last.
    server::Account& account() const { return *m_account; }

    /// Required fields that are not set travel as 0 or empty.
    void send(const google::protobuf::Message& message) { send(server::completeFrame(message)); }
    void send(const server::Frame& frame) { m_connection->send(frame); }
    server::Connection& connection() { return *m_connection; }

    /// Takes the oldest such message out of those that have come, letting time pass until there is one. Other
    /// messages stay where they are.
    template <class Message>
    Message expect(double seconds = 10) {
        std::optional<Message> message;
        if (!m_server.runUntil([&] { return (message = take<Message>()).has_value(); }, seconds))
            throw std::runtime_error("no " + Message::descriptor()->name() + " came");
        return *message;
    }
    server::Frame expect(int id, double seconds = 10);

    /// The same without any time passing; nothing when none has come.
    template <class Message>
    std::optional<Message> take() {
        const auto frame = takeFrame([](const server::Frame& frame) { return frame.is<Message>(); });
        return frame ? std::optional(frame->template as<Message>().value()) : std::nullopt;
    }
    /// Whether such a message comes within that time.
    template <class Message>
    bool receives(double seconds = 0.2) {
        return m_server.runUntil([&] { return take<Message>().has_value(); }, seconds);
    }
    /// Sends, and waits for an answer that had not come before.
    template <class Answer>
    Answer ask(const google::protobuf::Message& request) {
        while (take<Answer>())
            continue;
        send(request);
        return expect<Answer>();
    }
    /// Forgets all that has come.
    void clear();

protected:
    TestServer& m_server;

private:
    void collect();
    std::optional<server::Frame> takeFrame(const std::function<bool(const server::Frame&)>& isWanted);

    std::unique_ptr<server::Connection> m_connection;
    std::deque<server::Frame> m_inbox;
    server::Account* m_account = nullptr;
};
