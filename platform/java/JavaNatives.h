#pragma once

#include <string>

#include "java/JavaMethod.h"

/// The game's entry points for the app around it, by class and name. The game defines them when it starts; until
/// then they do nothing and give 0. Engine thread only.
struct JavaNatives {
    struct {
        JavaMethod<void(float pixels)> nativeKeyboardHight;
        JavaMethod<void(const std::string& id, int length)> nativeGCMRegistrationId;
        JavaMethod<void(int megabytes)> nativeGetStorageFreeSpaceByMega;
    } Zuriv;

    /// The game takes no notice of these two.
    struct {
        JavaMethod<void()> nativeKeyboardHide;
    } Gateway, EditText;

    /// Figures for a display of performance.
    struct {
        JavaMethod<int()> usedMemoryMB;
        JavaMethod<int()> mirelSceneNodeCount, mirelDrawCalls, mirelDrawVerts;
        JavaMethod<int()> z4DrawCalls, z4DrawVerts, ftglDrawCalls, ftglDrawVerts;
        JavaMethod<void()> z4DrawCallsVertsClear, ftglDrawCallsVertsClear;
    } Renderer;
};

inline JavaNatives& javaNatives() {
    static JavaNatives natives;
    return natives;
}
