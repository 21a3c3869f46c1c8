/*
 * Finds resources by path and kind in one map and lists every living one in a second container, so
 * that forgotten objects still hear of device changes. Both hold plain pointers, which stay valid
 * because the destructor of a resource removes it from them. FindOrNew registers a new object
 * before it tells the listeners, and the device calls walk over the living objects.
 */
#include "z4/res/Z4ResManager.h"

namespace {

// Refers to the caller's function without copying it, so it must not outlive the FindOrNew call
// that makes it.
class FunctionFactory : public Z4ResObjFactory {
public:
    explicit FunctionFactory(const std::function<Z4ResObj*()>& load) : m_load(load) {}
    Z4ResObj* onNew(const char*) override { return m_load(); }

private:
    const std::function<Z4ResObj*()>& m_load;
};

} // namespace

Z4ResObj::~Z4ResObj() {
    Z4ResManager::Singleton()->remove(this);
}

Z4ResManager* Z4ResManager::Singleton() {
    // Never destroyed: other statics release their resources while the program ends.
    static auto* manager = new Z4ResManager;
    return manager;
}

Z4ResObj* Z4ResManager::FindOrNew(const std::string& path, Z4ResKind kind, Z4ResObjFactory& factory) {
    if (Z4ResObj* found = Find(path, kind)) {
        factory.onFind(found);
        return found;
    }
    Z4ResObj* resource = factory.onNew(path.c_str());
    if (!resource)
        return nullptr;
    resource->m_resName = path;
    resource->m_resKind = kind;
    m_shared[{path, kind}] = resource;
    m_alive.push_back(resource);
    // The creator's reference goes to the caller, so the kept pointer needs one of its own.
    if (m_keepsSprites && kind == kZ4ResSprite) {
        resource->Share();
        m_kept.emplace_back(resource);
    }
    announce(resource);
    return resource;
}

Z4ResObj* Z4ResManager::FindOrNew(const std::string& path, Z4ResKind kind, const std::function<Z4ResObj*()>& load) {
    FunctionFactory factory(load);
    return FindOrNew(path, kind, factory);
}

Z4ResObj* Z4ResManager::Find(const std::string& path, Z4ResKind kind) const {
    const auto found = m_shared.find({path, kind});
    return found == m_shared.end() ? nullptr : found->second;
}

void Z4ResManager::Forget(const std::string& path) {
    std::erase_if(m_shared, [&](const auto& entry) { return entry.first.first == path; });
}

void Z4ResManager::SetKeepsSprites(bool keep) {
    // Either value drops the references kept so far; `true` holds only sprites that are loaded
    // afterwards.
    m_keepsSprites = keep;
    m_kept.clear();
}

void Z4ResManager::setListener(const void* key, Listener listener) {
    m_listeners[key] = std::move(listener);
}

void Z4ResManager::eraseListener(const void* key) {
    m_listeners.erase(key);
}

void Z4ResManager::ProcessDeviceLost() {
    forEachResource([](Z4ResObj& resource) { resource.OnLost(); });
}

bool Z4ResManager::ProcessDeviceRestore() {
    bool restored = true;
    // OnRestore stands left of && so that the remaining resources are still restored after one has
    // failed.
    forEachResource([&](Z4ResObj& resource) { restored = resource.OnRestore() && restored; });
    return restored;
}

bool Z4ResManager::RestoreResource() {
    ProcessDeviceLost();
    return ProcessDeviceRestore();
}

void Z4ResManager::RestoreFont() {
    forEachResource([](Z4ResObj& resource) { resource.OnScreenScaleChanged(); });
}

void Z4ResManager::ReleaseSpriteTextureInImageRetainMode(std::string_view filter) {
    forEachResource([&](Z4ResObj& resource) {
        if (resource.GetResKind() == kZ4ResSprite && resource.GetResName().find(filter) != std::string::npos)
            resource.ReleaseRetainedTextures();
    });
}

void Z4ResManager::remove(Z4ResObj* resource) {
    std::erase(m_alive, resource);
    // Compares objects and not names, because after Forget the same path may belong to a newer
    // resource.
    std::erase_if(m_shared, [&](const auto& entry) { return entry.second == resource; });
}

void Z4ResManager::announce(Z4ResObj* resource) {
    // A listener may erase itself or another one.
    const auto listeners = m_listeners;
    for (const auto& [key, listener] : listeners) {
        // The loop runs over a copy, so the live map tells whether an earlier listener has erased
        // this one. Listeners added meanwhile wait for the next resource.
        if (listener && m_listeners.contains(key))
            listener(resource, resource->GetResName().c_str(), resource->GetResKind());
    }
}

void Z4ResManager::forEachResource(const std::function<void(Z4ResObj&)>& action) {
    // Held for the walk, since a resource may load or release others.
    std::vector<Z4Ptr<Z4ResObj>> held;
    for (Z4ResObj* resource : m_alive) {
        resource->Share();
        held.emplace_back(resource);
    }
    for (const auto& resource : held)
        action(*resource);
}
