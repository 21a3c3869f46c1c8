#pragma once

#include "java/JavaMethod.h"

#include <string>
#include <vector>

/// What a test harness sends along with the name of a request.
struct YrbRequest {
    int messageId = 0;
    std::string strArg;
    std::vector<float> position; ///< x, y, width and height in fractions of the frame, or empty
};

/// The game's entry points for the app around it, by class and name. The game defines them when it starts; until
/// then they do nothing and give 0. Engine thread only, unless said otherwise.
struct JavaNatives {
    struct {
        JavaMethod<void(float pixels)> nativeKeyboardHight;
        JavaMethod<void(const std::string& id, int length)> nativeGCMRegistrationId;
        JavaMethod<void(int megabytes)> nativeGetStorageFreeSpaceByMega;
    } Zuriv;

    struct {
        JavaMethod<void(const std::string& url)> nativeNoBrowser;
    } Web;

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

    struct {
        /// From any thread, once the agent has been accepted.
        JavaMethod<void(int type, const std::string& name, const YrbRequest& request)> onMessage;
    } YrbNativeBinder;
};

inline JavaNatives& javaNatives() {
    static JavaNatives natives;
    return natives;
}
