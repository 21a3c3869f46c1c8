#include "flow/cZoneManager.h"

void cZoneManager::setServerCode(std::string code) {
    for (char& letter : code) {
        if (letter >= 'A' && letter <= 'Z')
            letter += 'a' - 'A';
    }
    m_serverCode = std::move(code);
}

const cServerState* cZoneManager::getServerState() const {
    const auto found = m_servers.find(m_serverCode);
    return found != m_servers.end() ? &found->second : nullptr;
}
