/*
 * Talks to the test's server as a bare client. What arrives is split into messages and queued in
 * one inbox, from which the waiting calls take the first that fits while they step the server.
 * Connecting comes first and signing in second; only a completed sign-in sets the account.
 */
#include "tests/support/WirePlayer.h"

#include "platform_common/Protocol.h"
#include "platform_common/records/LoginRecords.h"
#include "server/accounts/Accounts.h"
#include "tests/support/ConnectionTo.h"

using namespace ProtoMSG;

WirePlayer::WirePlayer(TestServer& server) : m_server(server) {
    connect();
}

WirePlayer::WirePlayer(TestServer& server, const std::string& nickname, int rank) : WirePlayer(server) {
    server.member(nickname, nickname, rank);
    signIn(nickname);
}

void WirePlayer::connect(server::Session::Port port) {
    const bool toMaster = port == server::Session::Port::Master;
    m_connection.reset();
    m_connection = connectionTo(m_server.address(), toMaster ? kMasterPort : m_server.core().gamePort());
    if (!m_connection)
        throw std::runtime_error("cannot reach the server");
    // Emptied before the wait, so that a version message from the old connection cannot pass for
    // the new one's.
    m_inbox.clear();
    expect(toMaster ? MsgId::MSG_MS_CHECKVERSION : MsgId::MSG_SV_CHECKVERSION);
}

bool WirePlayer::isCutOff() {
    // Messages that came before the end are kept in the inbox, and a bad frame throws here.
    collect();
    return m_connection->ended();
}

void WirePlayer::askToSignIn(const std::string& token) {
    REQ_SV_LOGIN_MOBILE request;
    request.set_ask_login_info(recordBytes(ASK_LOGININFO_MOBILE{}));
    request.set_game_token(token);
    send(request);
}

void WirePlayer::signIn(const std::string& token) {
    askToSignIn(token);
    expect<RES_SV_LOGIN_ACCEPT>();
    m_account = &m_server.service<server::Accounts>().member(token);
}

void WirePlayer::signInAsGuest() {
    ask<RES_SV_GUEST_LOGIN>(REQ_SV_GUEST_LOGIN());
    // A guest signs in without a token, so the account is found by the id in the user record that
    // the server sends.
    const USERINFO_C own = readRecord<USERINFO_C>(expect<MSG_SV_USERINFO>().ui()).value();
    m_account = m_server.service<server::Accounts>().byId(own.id.utf8());
}

server::Frame WirePlayer::expect(int id, double seconds) {
    std::optional<server::Frame> found;
    const auto hasId = [id](const server::Frame& frame) { return frame.id == id; };
    if (!m_server.runUntil([&] { return (found = takeFrame(hasId)).has_value(); }, seconds))
        throw std::runtime_error("no message " + std::to_string(id) + " came");
    return *found;
}

void WirePlayer::clear() {
    collect();
    m_inbox.clear();
}

void WirePlayer::collect() {
    // One received frame can hold several messages. They go to the back in order, which is why the
    // first match is the oldest.
    while (const auto frame = m_connection->receive())
        std::ranges::move(messagesIn(*frame), std::back_inserter(m_inbox));
    if (!m_connection->fault().empty())
        throw std::runtime_error("the server sent a bad frame: " + m_connection->fault());
}

std::optional<server::Frame> WirePlayer::takeFrame(const std::function<bool(const server::Frame&)>& isWanted) {
    collect();
    const auto found = std::ranges::find_if(m_inbox, isWanted);
    if (found == m_inbox.end())
        return std::nullopt;
    // Moved out first, as erasing destroys the element.
    server::Frame frame = std::move(*found);
    m_inbox.erase(found);
    return frame;
}
