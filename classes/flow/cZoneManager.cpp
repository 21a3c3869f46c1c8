/*
 * Builds the addresses of the zone's documents and keeps the server list. The zone starts as Real,
 * and a game configuration can switch it to QA, after which the base address comes from the
 * decrypted template instead of the setting. Server codes are put in lower case both from the list
 * and in setServerCode, so that the map finds them by plain comparison.
 */
#include "flow/cZoneManager.h"

#include "Z4String.h"
#include "cJSONObject.h"
#include "cUtil.h"
#include "mirel2d/base/Settings.h"
#include "net/HttpTransfer.h"

#include <cJSON.h>

namespace {

constexpr const char* kProductPath = "/q9orvun/V##VERSION##";

std::string inLowerCase(std::string text) {
    for (char& letter : text) {
        if (letter >= 'A' && letter <= 'Z')
            letter += 'a' - 'A';
    }
    return text;
}

std::string textOf(const cJSONObject& object, const char* key) {
    std::string text;
    object.getParamString(key, text);
    return text;
}

/// The list ends at its first element that is no number.
bool listsThisVersion(const cJSONObject& versions) {
    // The number is 50 * 100 + 1 = 5001, so the list [5000, 5001] matches at its second element.
    cJSONObject version;
    while (versions.getNextElement(version) && cJSON_IsNumber(version.getItem())) {
        if (version.getItem()->valueint == ClientVersion::kNumber)
            return true;
    }
    return false;
}

} // namespace

std::string cZoneManager::getZoneString(eZone zone) {
    return zone == eZone::Real ? "Real" : zone == eZone::QA ? "QA" : "Dev";
}

bool cZoneManager::checkReal2QAConfigTrans(const cJSONObject& gameConfig, bool isAuthentic) {
    cJSONObject environment;
    cJSONObject versions;
    // The zone changes only after every condition has held. Once it is QA the first one fails, so
    // the switch happens at most once.
    if (!checkZone(eZone::Real) || !gameConfig.getParamObject("qa_environment", environment) ||
        !environment.getParamObject("AOS", versions) || !listsThisVersion(versions) ||
        !environment.getParamString("code", m_baseTemplate))
        return false;
    m_zone = eZone::QA;
    m_baseIsAuthentic = isAuthentic;
    return true;
}

std::string cZoneManager::getBaseURL() const {
    // In the Real zone the path becomes "/q9orvun/V50", as only the major version goes in.
    Z4String address = checkZone(eZone::Real) ? mirel2d::Settings::get("base_url") + kProductPath
                                              : cUtil::decryptWithBase64(m_baseTemplate);
    address.Replace("##ZONE##", getZoneString());
    address.Replace("##VERSION##", std::to_string(ClientVersion::kMajor));
    return address;
}

std::string cZoneManager::getPatchFolder() const {
    // The host is that of the setting even in QA, so the zone's name is what keeps the two folders
    // apart.
    return getZoneString() + '-' + inLowerCase(hostOf(mirel2d::Settings::get("base_url")));
}

void cZoneManager::setServerList(const cJSONObject& serverState) {
    // Cleared before the check, so a document without a list leaves none of the old entries.
    ClearServerList();
    cJSONObject list;
    if (!serverState.getParamObject("ServerList", list))
        return;
    cJSONObject entry;
    while (list.getNextElement(entry)) {
        // Any state other than "off", in whatever case, counts as active.
        cServerState server{.code = inLowerCase(textOf(entry, "ServerCode")),
                            .address = cUtil::decryptWithBase64(textOf(entry, "MasterIP")),
                            .active = inLowerCase(textOf(entry, "ServerState")) != "off"};
        entry.getParamInt("MasterPort", server.port);
        addServerState(server);
    }
}

void cZoneManager::setServerCode(std::string code) {
    m_serverCode = inLowerCase(std::move(code));
}

const cServerState* cZoneManager::getServerState(const std::string& code) const {
    if (isReviewServer())
        return &m_review;
    // The argument is not converted here, so a code passed in directly must already be in lower
    // case.
    const auto found = m_servers.find(code);
    return found != m_servers.end() ? &found->second : nullptr;
}
