#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

#include <concepts>
#include <cstdint>
#include <map>
#include <vector>

/// Hands each received message to its handlers, and sends the requests.
/// Of its own handlers and requests, only those of the probe and the shutdown notice are built so far.
class PacketProcessManager : public mirel2d::Ref, public cRefSingleton<PacketProcessManager> {
public:
    PacketProcessManager();

    /// A handler gets the whole frame, valid during the call. The target is not retained: it must remove itself
    /// before it dies.
    template <std::derived_from<mirel2d::Ref> T>
    void AddPPFunc(int id, mirel2d::Ref* target, bool (T::*handler)(char* frame, int length)) {
        m_mapPacketFunc.emplace(id, PP_FUNC_PAIR{target, static_cast<Handler>(handler)});
    }
    /// Removes all handlers of the target, also those that have yet to see the current frame.
    void RemovePPFunc(const mirel2d::Ref* target);

    /// Calls the handlers that the id has now, in the order of their adding. Always gives 1.
    int ProcessPacket(int id, char* frame, int length);

    void SP_SV_NETWORK_CONDITION(int64_t sequence);

private:
    using Handler = bool (mirel2d::Ref::*)(char* frame, int length);

    struct PP_FUNC_PAIR {
        mirel2d::Ref* target;
        Handler handler;
    };

    bool PP_SV_SERVER_CONFIG_INFO(char* frame, int length);
    bool PP_SV_NETWORK_CONDITION(char* frame, int length);
    bool PP_MSG_SHUTDOWN(char* frame, int length);

    std::multimap<int, PP_FUNC_PAIR> m_mapPacketFunc;
    std::vector<PP_FUNC_PAIR> m_vecProcessing; ///< the current frame's; a removed one has no target
};

inline PacketProcessManager* GetPacketProcessMan() {
    return PacketProcessManager::sharedClass();
}
