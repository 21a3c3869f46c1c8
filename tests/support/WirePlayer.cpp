#include "tests/support/WirePlayer.h"

#include "platform_common/records/LoginRecords.h"
#include "server/accounts/Accounts.h"

#include <arpa/inet.h>
#include <sys/socket.h>

#include <system_error>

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
    // Both directions have the same frames, so the server's end of a connection does for a client too.
    const int descriptor = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    m_connection.reset();
    sockaddr_in place{};
    place.sin_family = AF_INET;
    place.sin_port = htons(toMaster ? server::Listener::kMasterPort : m_server.core().gamePort());
    inet_pton(AF_INET, m_server.address().c_str(), &place.sin_addr);
    if (::connect(descriptor, reinterpret_cast<const sockaddr*>(&place), sizeof place) != 0)
        throw std::system_error(errno, std::generic_category(), "cannot reach the game server");
    m_connection = std::make_unique<server::Connection>(descriptor);
    m_inbox.clear();
    expect(toMaster ? MsgId::MSG_MS_CHECKVERSION : MsgId::MSG_SV_CHECKVERSION);
}

bool WirePlayer::isCutOff() {
    collect();
    return m_connection->ended();
}

void WirePlayer::askToSignIn(const std::string& playerId) {
    REQ_SV_LOGIN_MOBILE request;
    request.set_ask_login_info(recordBytes(ASK_LOGININFO_MOBILE{}));
    request.set_player_id(playerId);
    send(request);
}

void WirePlayer::signIn(const std::string& playerId) {
    askToSignIn(playerId);
    expect<RES_SV_LOGIN_ACCEPT>();
    m_account = &m_server.service<server::Accounts>().member(playerId);
}

void WirePlayer::signInAsGuest() {
    ask<RES_SV_GUEST_LOGIN>(REQ_SV_GUEST_LOGIN());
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
    while (auto frame = m_connection->receive())
        m_inbox.push_back(std::move(*frame));
    if (!m_connection->fault().empty())
        throw std::runtime_error("the server sent a bad frame: " + m_connection->fault());
}

std::optional<server::Frame> WirePlayer::takeFrame(const std::function<bool(const server::Frame&)>& isWanted) {
    collect();
    const auto found = std::ranges::find_if(m_inbox, isWanted);
    if (found == m_inbox.end())
        return std::nullopt;
    server::Frame frame = std::move(*found);
    m_inbox.erase(found);
    return frame;
}
