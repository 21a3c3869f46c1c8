/*
 * Tells clients where to go: whoever connects to the master port is sent the protocol version
 * unasked, and a request is answered with the game server's address and port and a ticket for a
 * channel.
 */
#include "server/master/Master.h"

#include "platform_common/Protocol.h"
#include "platform_common/records/LoginRecords.h"
#include "server/accounts/Channels.h"

namespace server {

Master::Master(Server& server) : m_server(server) {
    server.on(this, &Master::nameGameServer, Session::Port::Master);
    server.connected.subscribe([](Session& session) {
        // Unlike the handler above, this subscription is not bound to a port, so sessions of other
        // ports are passed over here.
        if (session.port != Session::Port::Master)
            return;
        MSG_MS_CHECKVERSION version;
        version.set_ver(kProtocolVersion);
        session.send(completeFrame(version));
    });
}

void Master::nameGameServer(Session& session, const REQ_MS_DESTSERVERINFO& request) {
    const Channel channel = Channels::orDefault({request.group(), request.chan()});
    const auto group = static_cast<int16_t>(channel.group);
    const auto number = static_cast<int16_t>(channel.number);

    Ms_DestServerInfo destination{};
    destination.address.set(Utf8View(m_server.options().address));
    destination.port = m_server.gamePort();
    destination.ticket = {
        .seq_no = 1, .group_no = group, .chan_no = number, .server_num = group, .local_channel_no = number};

    RES_MS_DESTSERVERINFO answer;
    answer.set_di(recordBytes(destination));
    session.send(answer);
}

} // namespace server
