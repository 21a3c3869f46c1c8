/*
 * Delivers each received frame to the handlers registered under its message id, and keeps a list
 * of requests whose answers are still due. Handlers may unregister targets while a frame is being
 * delivered, so ProcessPacket works from a copy of the matching entries, and RemovePPFunc has to
 * reach that copy as well as the map. StartAwaiting fills the list of awaited answers; arrivals
 * and age shorten it.
 */
#include "dispatch/PacketProcessManager.h"

#include "facade/MessageInterfaceManager.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/base/Log.h"
#include "platform_common/MessageCatalog.h"

#include <algorithm>

PacketProcessManager::PacketProcessManager() {
    AddConnectionHandlers();
    AddRoomHandlers();
    AddGameHandlers();
    AddMatchingHandlers();
    AddAIHandlers();
    AddShopHandlers();
    AddMailHandlers();
    AddAccountHandlers();
    AddCommunityHandlers();
    AddBettingHandlers();
    AddRankingHandlers();
    AddRecordHandlers();
}

void PacketProcessManager::RemovePPFunc(const mirel2d::Ref* target) {
    // Blanked, not erased: ProcessPacket may be looping over this vector, and erasing would
    // invalidate its iterators and destroy the handler that is running.
    for (PP_FUNC_PAIR& waiting : m_vecProcessing) {
        if (waiting.target == target)
            waiting.target = nullptr;
    }
    std::erase_if(m_mapPacketFunc, [&](const auto& entry) { return entry.second.target == target; });
}

std::vector<int> PacketProcessManager::GetHandledIds() const {
    std::vector<int> ids;
    for (const auto& [id, handler] : m_mapPacketFunc)
        ids.push_back(id);
    return ids;
}

void PacketProcessManager::forgetOverdue() {
    constexpr double kMostSeconds = 60; // a dead line is found out within 40, and the next one starts afresh
    const double now = mirel2d::Clock::monotonicSeconds();
    // With a limit of 60, a request noted at second 100 is dropped by the first check at second
    // 160 or later.
    std::erase_if(m_awaited, [&](const Awaited& it) { return now - it.since >= kMostSeconds; });
}

bool PacketProcessManager::StartAwaiting(int answerId, std::string request) {
    forgetOverdue();
    for (const Awaited& it : m_awaited) {
        // Both must match, so requests with different contents can await the same answer id side
        // by side.
        if (it.answerId == answerId && it.request == request)
            return false;
    }
    m_awaited.push_back({answerId, std::move(request), mirel2d::Clock::monotonicSeconds()});
    return true;
}

bool PacketProcessManager::KeepsWaitingFor(int answerId) {
    forgetOverdue();
    if (std::ranges::count(m_awaited, answerId, &Awaited::answerId) == 0)
        return false;
    MsgInterfaceMgr()->ShowWaittingPopup(true, MessageInterfaceManager::kAnswerSeconds);
    return true;
}

int PacketProcessManager::ProcessPacket(int id, char* frame, int length) {
    if (id == MsgId::SV_HEARTBEAT)
        return 1;
    // The server answers in the order of the requests. A note has a second answer, which refuses it.
    const int answerId = id == MsgId::MSG_CM_ERROR_TO_CLIENT ? MsgId::RES_CM_SEND_NOTE : id;
    // Takes out only the oldest entry for this id, and does so before the handlers run, so that a
    // handler can send the same request again without being refused.
    if (const auto answered = std::ranges::find(m_awaited, answerId, &Awaited::answerId);
        answered != m_awaited.end())
        m_awaited.erase(answered);
    for (auto [entry, end] = m_mapPacketFunc.equal_range(id); entry != end; ++entry)
        m_vecProcessing.push_back(entry->second);
    for (const PP_FUNC_PAIR& next : m_vecProcessing) {
        // Keeps the target alive through its own call, even if the handler gives up the last other
        // reference to it.
        const auto target = mirel2d::keepAlive(next.target);
        if (target && !next.handler(frame, length))
            mirel2d::debugLog("message %d %s is damaged", id, std::string(MessageCatalog::typeOf(id)).c_str());
    }
    m_vecProcessing.clear();
    return 1;
}
