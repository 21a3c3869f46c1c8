#include "tests/light/Census.h"

#include "dispatch/PacketProcessManager.h"
#include "mirel2d/actions/ActionManager.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/NotificationCenter.h"
#include "mirel2d/base/Scheduler.h"
#include "mirel2d/render/Texture.h"
#include "server/games/Rooms.h"
#include "tests/support/Journey.h"

#include <malloc.h>

/// Null in a program without the address sanitizer.
extern "C" [[gnu::weak]] size_t __sanitizer_get_current_allocated_bytes();

using namespace mirel2d;

namespace {

constexpr const char* kHeapBytes = "heap bytes";

int64_t heapBytes() {
    if (__sanitizer_get_current_allocated_bytes)
        return __sanitizer_get_current_allocated_bytes();
    const struct mallinfo2 heap = mallinfo2();
    return heap.uordblks + heap.hblkhd;
}

} // namespace

Census::Census(Journey& game) {
    TestServer& server = game.server;
    game.picture(); // painted art waits in memory until it is drawn
    // Every finished game is kept in the database, whose cache has a limit of its own.
    server.core().store().define("PRAGMA shrink_memory");
    m_counts = {
        {kHeapBytes, heapBytes()},
        {"nodes, listeners and other counted objects", Ref::livingCount()},
        {"textures", Texture::livingCount()},
        {"actions", Director::getInstance()->getActionManager()->getNumberOfRunningActions()},
        {"timers", scheduler().getTimerCount()},
        {"message handlers", GetPacketProcessMan()->GetHandledIds().size()},
        {"observers", NotificationCenter::getInstance()->getObserverCount()},
        {"the server's timers", server.core().timers().count()},
        {"the server's rooms", server.service<server::Rooms>().all().size()},
    };
}

std::map<std::string, int64_t> Census::growthSince(const Census& earlier, int64_t heapSlack) const {
    std::map<std::string, int64_t> growth;
    for (const auto& [what, count] : m_counts) {
        const int64_t more = count - earlier.m_counts.at(what);
        if (more > (what == kHeapBytes ? heapSlack : 0))
            growth[what] = more;
    }
    return growth;
}
