/*
 * Passes web addresses to xdg-open and watches the process it starts. openInBrowser checks the
 * address, spawns the opener and returns; follow then puts itself on the scheduler again until the
 * process has ended. An early failure goes back to the game through nativeNoBrowser, together with
 * the address.
 */
#include "java/Browser.h"

#include "java/JavaNatives.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/base/Scheduler.h"
#include "mirel2d/base/Settings.h"

#include <spawn.h>
#include <strings.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <cstring>

namespace {

/// It can last as long as the browser that it has started, so a later failure means no missing one.
constexpr double kSecondsToFindNone = 10;

/// Looks after xdg-open from frame to frame.
void follow(pid_t opener, double startedAt, const std::string& address) {
    int status = 0;
    // 0 means that it still runs. Asking until it ends also clears the finished process from the
    // system's table.
    if (waitpid(opener, &status, WNOHANG) == 0) {
        mirel2d::scheduler().runOnMainThread([=] { follow(opener, startedAt, address); });
    } else if (status != 0 && mirel2d::Clock::monotonicSeconds() - startedAt < kSecondsToFindNone) {
        mirel2d::log("xdg-open has found no browser");
        javaNatives().Web.nativeNoBrowser(address);
    }
}

} // namespace

bool isWebAddress(std::string_view text) {
    // The bytes are compared as unsigned, so those above 0x7F, as in UTF-8, are not taken for
    // control characters.
    if (std::ranges::any_of(text, [](unsigned char byte) { return byte <= ' ' || byte == 0x7F; }))
        return false;
    for (const std::string_view scheme : {"http://", "https://"}) {
        if (text.size() > scheme.size() && strncasecmp(text.data(), scheme.data(), scheme.size()) == 0)
            return !std::strchr("/\\?#", text[scheme.size()]);
    }
    return false;
}

std::string pageAddress(std::string_view siteSetting, std::string_view path) {
    std::string address = mirel2d::Settings::get(siteSetting);
    if (address.empty())
        address = mirel2d::Settings::get("base_url");
    // The path is joined as it is, with no slash added.
    return address.append(path);
}

bool openInBrowser(const std::string& address) {
    if (!isWebAddress(address)) {
        mirel2d::log("a link that is no http or https address was not opened");
        return false;
    }

    // No shell sees the address, and the browser inherits none of the game's sockets.
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    const char* const command[] = {"xdg-open", address.c_str(), nullptr};
    pid_t opener = 0;
    // The error number is the return value here, not errno.
    const int error =
        posix_spawnp(&opener, command[0], &files, nullptr, const_cast<char* const*>(command), environ);
    posix_spawn_file_actions_destroy(&files);
    if (error) {
        mirel2d::log("the browser could not be started: xdg-open: %s", std::strerror(error));
        return false;
    }
    follow(opener, mirel2d::Clock::monotonicSeconds(), address);
    // Says only that the opener has started, not that a page is shown.
    return true;
}
