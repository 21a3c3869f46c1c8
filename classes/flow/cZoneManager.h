#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

#include <map>
#include <string>

class cJSONObject;

/// An entry of the server list.
struct cServerState {
    std::string code; ///< in lower case
    std::string address;
    int port = 0;
    bool active = false;
};

/// The version of this client, as the configuration and the servers know it.
namespace ClientVersion {
inline constexpr int kMajor = 50, kMinor = 1, kPatch = 0;
inline constexpr int kNumber = kMajor * 100 + kMinor;
} // namespace ClientVersion

/// Which set of servers the client works against, where that zone's documents are, and its server list.
class cZoneManager : public mirel2d::Ref, public cRefSingleton<cZoneManager> {
public:
    enum class eZone { Real, QA, Dev };

    bool checkZone(eZone zone) const { return m_zone == zone; }
    bool checkDevZone() const { return checkZone(eZone::Dev); }
    bool checkTestZone() const { return !checkZone(eZone::Real); }
    std::string getZoneString() const { return getZoneString(m_zone); }
    static std::string getZoneString(eZone zone);

    /// The Real zone's game configuration may send this version of the client to the QA zone, for the rest of the
    /// run. True when it has just done so: the configuration must be fetched again. `isAuthentic` says that nobody
    /// on the way can have changed it.
    bool checkReal2QAConfigTrans(const cJSONObject& gameConfig, bool isAuthentic = true);

    // The documents

    /// The setting "base_url" with this client's path, or what the switch to QA gave.
    std::string getBaseURL() const;
    /// Where this server's patches belong, below the folder of all patches. Its test zone has its own.
    std::string getPatchFolder() const;
    /// False when somebody on the way may have chosen the address.
    bool isBaseURLAuthentic() const { return m_baseIsAuthentic; }
    std::string getGameConfigURL() const { return getGameConfigURL(m_zone); }
    std::string getGameConfigURL(eZone zone) const { return getBaseURL() + "/" + getGameConfigFile(zone); }
    std::string getServerStateURL() const { return getBaseURL() + "/" + getServerStateFile(m_zone); }
    std::string getPatchURL() const { return getBaseURL() + "/" + getPatchFile(); }
    static std::string getGameConfigFile(eZone zone) { return getZoneString(zone) + ".GameConfig.json"; }
    static std::string getServerStateFile(eZone zone) { return getZoneString(zone) + ".ServerState.json"; }
    static std::string getPatchFile() { return "PatchInfo.json"; }

    // The server list

    /// Replaces the list with that of a server-state document.
    void setServerList(const cJSONObject& serverState);
    void ClearServerList() { m_servers.clear(); }
    const std::map<std::string, cServerState>& getServerList() const { return m_servers; }
    /// Replaces the entry with the same code.
    void addServerState(const cServerState& server) { m_servers[server.code] = server; }

    /// Chooses the current entry; the case of the code does not matter.
    void setServerCode(std::string code);
    const std::string& getServerCode() const { return m_serverCode; }
    /// The review server if there is one, else the entry; null when the list has none for the code.
    const cServerState* getServerState() const { return getServerState(m_serverCode); }
    const cServerState* getServerState(const std::string& code) const;

    /// A server that stands in for all of the list, for a store's review. An empty address takes it away.
    void setReviewServer(const std::string& address, int port) { m_review = {"", address, port, !address.empty()}; }
    bool isReviewServer() const { return m_review.active; }

private:
    eZone m_zone = eZone::Real;
    std::string m_baseTemplate; ///< outside the Real zone
    bool m_baseIsAuthentic = true;
    cServerState m_review;
    std::string m_serverCode;
    std::map<std::string, cServerState> m_servers;
};
