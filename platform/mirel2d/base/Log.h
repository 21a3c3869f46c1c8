#pragma once

#include <functional>
#include <string_view>

namespace mirel2d {

/// Writes one diagnostic line, from any thread. Passwords, tokens and typed text never go here.
[[gnu::format(printf, 1, 2)]] void log(const char* format, ...);

/// A line that only a developer cares for; written when the setting "log_level" is "debug".
[[gnu::format(printf, 1, 2)]] void debugLog(const char* format, ...);

enum class LogPriority { Info, Warning, Error };

/// A line of the system's log, shown as "W/tag: text".
[[gnu::format(printf, 3, 4)]] void systemLog(LogPriority priority, const char* tag, const char* format, ...);

/// Receives each line, without its line end.
using LogSink = std::function<void(std::string_view line)>;

/// Sends the lines to `sink` in place of the standard error stream (empty: back there). Gives the previous sink.
LogSink setLogSink(LogSink sink);

} // namespace mirel2d
