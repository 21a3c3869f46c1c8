#pragma once

#include "java/JavaMethod.h"

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

/// The methods that the game calls on the app around it, by class and name. Texts are UTF-8. Engine thread only.
///
/// A desktop defines Terminate, JGetStorageFreeSpaceByMega, CalcKeyboardhight, getMemoryInfo, getExternalDir and
/// UrlLink. It has no notifications, vibration, social apps, image cache, edit bar, crash reporter, app icons or
/// test harness. A test defines whichever it wants to hear, until its stage ends.
struct JavaSide {
    static JavaSide ofDesktop();

    using Text = const std::string&;
    using Bytes = std::vector<std::uint8_t>;

    struct {
        JavaMethod<void()> Terminate;
        /// The answer comes in a later frame, through nativeGetStorageFreeSpaceByMega.
        JavaMethod<void(Text path)> JGetStorageFreeSpaceByMega;
        /// The device's memory in megabytes.
        JavaMethod<int()> getMemoryInfo;
        JavaMethod<std::string()> getExternalDir;
        JavaMethod<void(Text userId)> SetCrashSightUserID;
        JavaMethod<void()> PlayVibrate;

        /// The answer comes in a later frame, through nativeKeyboardHight.
        JavaMethod<void()> CalcKeyboardhight;
        /// Puts a text back into the device's edit box.
        JavaMethod<void(Text text)> refreshImeFocus;

        JavaMethod<void()> RequestNotificationPermission;
        JavaMethod<void(int id, std::int64_t time, Text title, Text message)> sendNotification;
        JavaMethod<void(int id)> cancelNotification;
        JavaMethod<void()> cancelNotifications;

        JavaMethod<bool(int app)> getIsInstalledSocial;
        JavaMethod<void(int app, Text first, Text second)> SendPostMessageToSocial;

        // The cache of images. Its times are seconds since 1970, 0 for a key without an image.
        JavaMethod<void(Text key, const Bytes& image, int size, int, int)> myDb_UpdateDb_Excute;
        JavaMethod<int(Text key)> getTimetoDB;
        JavaMethod<int(Text key)> getImgtypetoDB;
        JavaMethod<std::optional<Bytes>(Text key)> getImagetoDB;
    } Zuriv;

    struct {
        /// Whether a browser is being opened. If there is none after all, nativeNoBrowser follows.
        JavaMethod<bool(Text url)> UrlLink;
    } Web;

    struct {
        /// An edit bar above the soft keyboard.
        JavaMethod<void(Text text, int limit, bool flag, Text confirm, Text cancel)> AddKeyboardExtraEditUI;
    } Gateway;

    struct {
        /// Width and height as little-endian 32-bit integers, then the RGBA pixels.
        JavaMethod<Bytes(Text package)> getAppIcon;
    } AppInfo;

    /// The test harness's end of the agent. Its requests come through YrbNativeBinder.onMessage.
    struct {
        /// Whether the harness accepts the agent.
        JavaMethod<bool()> initialize;
        JavaMethod<void(int messageId, Text reply)> sendMessage;
        /// A text that answers no request.
        JavaMethod<void(Text text)> sendAsyncMessage;
    } Yrb;
};

JavaSide& javaSide();
