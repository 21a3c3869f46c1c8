#pragma once

#include "JavaBridge.h"
#include "Z4String.h"

#include <cstdint>
#include <functional>
#include <span>
#include <string>
#include <vector>

namespace mirel2d {
class CCZ4Sprite;
class Node;
} // namespace mirel2d

/// Small services for the screens. Each group is defined in the cUtil file named after it.
class cUtil {
public:
    // Numbers. `pad` stands once for each digit that is missing to `minimumDigits`.

    static std::string NumToString(std::int64_t value, int minimumDigits = -1, const Z4String& pad = "0");
    /// With a comma between the thousands.
    static std::string NumToMoney(std::int64_t value, int minimumDigits = -1, const Z4String& pad = "0");
    /// Counts in groups of four digits: the top group and its unit, then the first `digits` (0 to 4) of the next
    /// group and its unit, unless they are all 0. Where the string table has no such units, as NumToMoney.
    static std::string NumToKorAccountMoney(std::int64_t value, int digits, bool latinUnits);

    // Scrambler. It keeps addresses in the configuration from a casual look; it is no protection for secrets. Its
    // key is the setting "scramble_key". A text that is too long, or has no key to go with it, comes back as it is.

    static std::string encryptWithBase64(const std::string& text);
    /// A text without the scrambler's marker comes back as it is.
    static std::string decryptWithBase64(const std::string& text);

    // Gauge

    /// Winds the gauge's animation to `ratio` of the layer's width, where the whole animation spans its "<bound>".
    static void UpdateGauge(const mirel2d::Node* layer, mirel2d::CCZ4Sprite* gauge, float ratio, bool animate);

    // Events

    /// Calls back whenever the engine's event is posted, or with `once` only the next time, which frees the key
    /// again. False while the key is taken.
    static bool AddDirectorCustomEventListener(const std::string& eventName, const std::string& key, bool once,
                                               std::function<void()> callback);

    // Device: see JavaBridge.h.

    static void Terminate() { JTerminate(); }
    static void SetCrashSightUserID(const std::string& userId) { JSetCrashSightUserID(userId); }
    static bool GetIsInstalledSocial(int app) { return JGetIsInstalledSocial(app); }
    static void CancelNotification(int id) { JCancelNotification(id); }
    static void CancelNotifications() { JCancelNotifications(); }

    static void myDb_UpdateDb_Excute(const std::string& key, std::span<const std::uint8_t> image, int first,
                                     int second) {
        JmyDb_UpdateDb_Excute(key, image, first, second);
    }
    /// Reads a cached image; false when there is none from the last three days.
    static bool myDb_SelectDb_Excute(const std::string& key, std::vector<std::uint8_t>& image, int& type);

    // These do nothing on this platform.
    static void SendNotification(int /*id*/, long long /*time*/, Utf8View /*title*/, Utf8View /*message*/) {}
    static void myDb_CreateDb_Excute() {}
    static void myDb_DeleteDb_Excute() {}
    static void ShowIOSStatusbar(bool /*show*/) {}
};
