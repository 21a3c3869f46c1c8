#pragma once

#include "z4/res/Z4Object.h"

#include <cstdint>
#include <string>

/// What sort of resource an object is. The game numbers its own kinds from 0x8FFF0001.
using Z4ResKind = std::uint32_t;
inline constexpr Z4ResKind kZ4ResSprite = 1;
inline constexpr Z4ResKind kZ4ResFont = 6;

/// An object that `Z4ResManager` shares by name. It leaves the manager with its last reference.
class Z4ResObj : public Z4Object {
public:
    ~Z4ResObj() override;

    /// The GL surface is gone: forget GL names without deleting them.
    virtual void OnLost() {}
    /// There is a new GL surface. False when the object could not be made usable again.
    virtual bool OnRestore() { return true; }
    /// The screen has another scale: drop what was painted for the old one.
    virtual void OnScreenScaleChanged() {}
    /// Gives back textures that can be made again on their next use.
    virtual void ReleaseRetainedTextures() {}

    /// The name it is shared under; empty for an object that the manager never held.
    const std::string& GetResName() const { return m_resName; }
    Z4ResKind GetResKind() const { return m_resKind; }

private:
    friend class Z4ResManager;
    std::string m_resName;
    Z4ResKind m_resKind = 0;
};

/// Makes the resources of one kind. It is used only during the call that it is passed to.
class Z4ResObjFactory {
public:
    virtual ~Z4ResObjFactory() = default;

    /// A loaded object with one reference, or null.
    virtual Z4ResObj* onNew(const char* path) = 0;
    /// Disposes of an object that never got shared.
    virtual void onCleanup(Z4ResObj* object) { delete object; }
    /// The object was loaded already: takes the caller's reference.
    virtual void onFind(Z4ResObj* object) { object->Share(); }
};
