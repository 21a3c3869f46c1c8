#pragma once

#include "z4/text/TextView.h"

#include <cstdint>
#include <optional>
#include <span>
#include <string>
#include <vector>

// The game's calls into the app's Java side. A method that the Java side lacks does nothing and gives false or 0.

/// Defines the entry points through which the Java side reports back.
void defineJavaNatives();

void JTerminate();
/// Opens an http or https address. Any other is refused, since players can write links.
void JUrlLink(Utf8View url);
/// The answer goes to the patch scene, if that is current when it arrives.
void JGetStorageFreeSpaceByMega(const std::string& path);
int JgetDeviceMemory();
/// Empty when there is none.
std::string GetExternalDirJNI();
void JSetCrashSightUserID(const std::string& userId);
void JPlayVibrate();

void JRequestNotificationPermission();
void JSendNotification(int id, long long time, Utf8View title, Utf8View message);
void JCancelNotification(int id);
void JCancelNotifications();

bool JGetIsInstalledSocial(int app);
void JSendPostMessageToSocial(int app, const std::string& first, const std::string& second);

// The Java side's cache of images. What the two numbers stored with an image mean is its own affair.
void JmyDb_UpdateDb_Excute(const std::string& key, std::span<const std::uint8_t> image, int first, int second);
/// When the image was stored, in seconds since 1970; 0 when there is none.
int JgetTimetoDB(const std::string& key);
int JgetImgtypetoDB(const std::string& key);
std::optional<std::vector<std::uint8_t>> JgetImagetoDB(const std::string& key);
