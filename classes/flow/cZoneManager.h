#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

#include <map>
#include <string>

/// An entry of the server list.
struct cServerState {
    std::string code; ///< in lower case
    std::string address;
    int port = 0;
    bool active = false;
};

/// The zone, its servers and their state.
/// So far it has only the server list, and nothing downloads that yet.
class cZoneManager : public mirel2d::Ref, public cRefSingleton<cZoneManager> {
public:
    /// Replaces the entry with the same code.
    void addServerState(const cServerState& server) { m_servers[server.code] = server; }

    /// Chooses the current entry; the case of the code does not matter.
    void setServerCode(std::string code);
    /// The current entry; null when the list has none for the code.
    const cServerState* getServerState() const;

private:
    std::string m_serverCode;
    std::map<std::string, cServerState> m_servers;
};
