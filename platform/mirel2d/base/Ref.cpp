#include "mirel2d/base/Ref.h"

#include "mirel2d/script/ScriptEngine.h"

#include <vector>

namespace mirel2d {
namespace {

/// The count while the destructor runs: so far below 0 that no retaining brings the object back.
constexpr int kDyingCount = -(1 << 30);

std::atomic<int32_t> s_nextInstanceId{1};
std::atomic<int> s_livingCount{0};

/// Never destroyed: destructors of other statics may still autorelease.
std::vector<Ref*>& autoreleasePool() {
    static auto& pool = *new std::vector<Ref*>();
    return pool;
}

} // namespace

Ref::Ref() : m_instanceId(s_nextInstanceId.fetch_add(1, std::memory_order_relaxed)) {
    s_livingCount.fetch_add(1, std::memory_order_relaxed);
}

Ref::~Ref() {
    ScriptEngineManager::objectDestroyed(this);
    s_livingCount.fetch_sub(1, std::memory_order_relaxed);
}

void Ref::release() {
    if (m_referenceCount.fetch_sub(1, std::memory_order_acq_rel) != 1)
        return;
    // What the destructor calls may hold the object for a moment; letting go must not delete it a second time.
    m_referenceCount.store(kDyingCount, std::memory_order_relaxed);
    delete this;
}

void Ref::autorelease() {
    autoreleasePool().push_back(this);
}

int Ref::livingCount() {
    return s_livingCount.load(std::memory_order_relaxed);
}

void drainAutoreleasePool() {
    std::vector<Ref*>& pool = autoreleasePool();
    while (!pool.empty()) {
        for (Ref* object : std::exchange(pool, {}))
            object->release();
    }
}

} // namespace mirel2d
