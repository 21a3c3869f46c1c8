/*
 * Passes the game's requests to the methods of the Java side and takes its reports back. Requests
 * go through javaSide(), reports through the functions that defineJavaNatives() puts into
 * javaNatives(). Some answers, such as the free storage space, come only later as a report, so the
 * receiver is looked up when they arrive.
 */
#include "JavaBridge.h"

#include "SingletonPack.h"
#include "cGlobal.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/PatchScene.h"
#include "flow/QuarvelinMgr.h"
#include "flow/cSceneManager.h"
#include "java/Browser.h"
#include "java/JavaNatives.h"
#include "java/JavaSide.h"
#include "mirel2d/base/Log.h"
#include "text/TableText.h"

namespace {

/// Long enough to write the address down.
constexpr float kNoBrowserSeconds = 10;

auto& activity() {
    return javaSide().Zuriv;
}

// Logs before and after the call, so a call that never returns can be told from the log by its
// missing end line.
int loggedNumber(const char* name, const std::function<int()>& ask) {
    mirel2d::log("%s start", name);
    const int number = ask();
    mirel2d::log("%s end: %d", name, number);
    return number;
}

// Serves both ways of learning that no browser opened: a false from UrlLink at once, or a later
// report from Java.
void tellOfNoBrowser(const std::string& url) {
    MsgInterfaceMgr()->ShowNoticeLargePoup(tableText("link_no_browser", url), kNoBrowserSeconds);
}

} // namespace

void defineJavaNatives() {
    javaNatives().Web.nativeNoBrowser.define([](const std::string& url) {
        // Skips the message while a notice is already up, so that a second one is not stacked on
        // it.
        if (!GameSystem()->FindPopup(kTagNotice)) // which an impatient player's first tap has brought
            tellOfNoBrowser(url);
    });
    auto& natives = javaNatives().Zuriv;
    natives.nativeKeyboardHight.define([](float height) { cGlobal::sharedClass()->setKeyboardHeight(height); });
    // A length below 1 stores an empty id, whatever text came with it.
    natives.nativeGCMRegistrationId.define(
        [](const std::string& id, int length) { KWMgr()->setPushRegistrationId(length >= 1 ? id : ""); });
    natives.nativeGetStorageFreeSpaceByMega.define([](int megabytes) {
        // The player may have left the patch scene since the request. The cast gives null for
        // another scene and for none at all, and the answer is then dropped.
        if (auto* patchScene = dynamic_cast<PatchScene*>(GetSceneMgr()->getCurScene()))
            patchScene->DoneGetStorageFreeSpaceByMega(megabytes);
    });
}

void JTerminate() {
    activity().Terminate();
}

void JUrlLink(Utf8View url) {
    // The check comes before the call, so a refused address never reaches Java; it leaves a line
    // in the log and the player sees no notice.
    if (!isWebAddress(url))
        mirel2d::log("UrlLink: only http and https addresses are opened");
    else if (!javaSide().Web.UrlLink(std::string(url)))
        tellOfNoBrowser(std::string(url));
}

void JGetStorageFreeSpaceByMega(const std::string& path) {
    activity().JGetStorageFreeSpaceByMega(path);
}
int JgetDeviceMemory() {
    return loggedNumber("getMemoryInfo", activity().getMemoryInfo);
}
std::string GetExternalDirJNI() {
    return activity().getExternalDir();
}
void JSetCrashSightUserID(const std::string& userId) {
    activity().SetCrashSightUserID(userId);
}
void JPlayVibrate() {
    activity().PlayVibrate();
}

void JRequestNotificationPermission() {
    activity().RequestNotificationPermission();
}

void JSendNotification(int id, long long time, Utf8View title, Utf8View message) {
    // The views need not end in a terminator or outlive the call, so Java gets strings of its own.
    activity().sendNotification(id, time, std::string(title), std::string(message));
}

void JCancelNotification(int id) {
    activity().cancelNotification(id);
}
void JCancelNotifications() {
    activity().cancelNotifications();
}

bool JGetIsInstalledSocial(int app) {
    return activity().getIsInstalledSocial(app);
}

void JSendPostMessageToSocial(int app, const std::string& first, const std::string& second) {
    activity().SendPostMessageToSocial(app, first, second);
}

void JmyDb_UpdateDb_Excute(const std::string& key, std::span<const std::uint8_t> image, int first, int second) {
    // Java takes the length as a separate argument beside the copied bytes.
    const int size = static_cast<int>(image.size());
    mirel2d::log("myDb_UpdateDb_Excute start");
    // The Java method takes the two numbers the other way round.
    activity().myDb_UpdateDb_Excute(key, {image.begin(), image.end()}, size, second, first);
    mirel2d::log("myDb_UpdateDb_Excute end: %d", size);
}

int JgetTimetoDB(const std::string& key) {
    // Capturing the key by reference is enough, because loggedNumber calls the function before it
    // returns.
    return loggedNumber("getTimetoDB", [&] { return activity().getTimetoDB(key); });
}

int JgetImgtypetoDB(const std::string& key) {
    return loggedNumber("getImgtypetoDB", [&] { return activity().getImgtypetoDB(key); });
}

std::optional<std::vector<std::uint8_t>> JgetImagetoDB(const std::string& key) {
    mirel2d::log("getImagetoDB start");
    auto image = activity().getImagetoDB(key);
    // The log shows 0 for a missing image and for an empty one; the returned optional keeps them
    // apart.
    mirel2d::log("getImagetoDB end: %zu", image ? image->size() : 0);
    return image;
}
