#pragma once

#include "z4/res/Z4ResObj.h"

#include <functional>
#include <map>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

/// Shares loaded resources by name and carries them over a lost GL surface. It holds no reference
/// of its own, unless it is told to keep the art. Engine thread only.
class Z4ResManager {
public:
    using Listener = std::function<void(Z4ResObj* resource, const char* name, Z4ResKind kind)>;

    static Z4ResManager* Singleton();

    /// The resource of that name and kind, loaded when there is none; null when loading fails.
    /// The caller gets one reference.
    Z4ResObj* FindOrNew(const std::string& path, Z4ResKind kind, Z4ResObjFactory& factory);
    /// The same with a function as the factory.
    Z4ResObj* FindOrNew(const std::string& path, Z4ResKind kind, const std::function<Z4ResObj*()>& load);
    /// The loaded resource or null, without a reference.
    Z4ResObj* Find(const std::string& path, Z4ResKind kind) const;
    /// The next request for `path` loads the file afresh; who holds the old copy keeps it.
    void Forget(const std::string& path);

    /// While set, an animation file stays loaded after its last user, since one file holds many popups.
    void SetKeepsSprites(bool keep);

    /// `listener` hears of every resource that is loaded from now on; one listener for each key.
    void setListener(const void* key, Listener listener);
    void eraseListener(const void* key);

    void ProcessDeviceLost();
    /// False when some resource could not be restored.
    bool ProcessDeviceRestore();
    /// Both of the above: the surface was lost and is there again.
    bool RestoreResource();
    /// After a change of the screen's size: glyphs and art are painted again for the new scale.
    void RestoreFont();
    /// Asks the animation files whose name contains `filter` to give back textures not in use.
    void ReleaseSpriteTextureInImageRetainMode(std::string_view filter);

private:
    friend class Z4ResObj;

    void remove(Z4ResObj* resource);
    void announce(Z4ResObj* resource);
    void forEachResource(const std::function<void(Z4ResObj&)>& action);

    std::map<std::pair<std::string, Z4ResKind>, Z4ResObj*> m_shared;
    std::vector<Z4ResObj*> m_alive; ///< Also the forgotten ones, which still need restoring.
    bool m_keepsSprites = false;
    std::vector<Z4Ptr<Z4ResObj>> m_kept;
    std::map<const void*, Listener> m_listeners;
};
