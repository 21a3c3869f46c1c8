/*
 * Formats each message into one line and hands it to the installed sink or, without one, to the
 * standard error stream. `log`, `debugLog` and `systemLog` all end in `writeLine`, which cleans
 * the line first and then delivers it under the lock of the one shared `Output`. Since that lock
 * is held while the sink runs, a sink must neither log nor call `setLogSink`.
 */
#include "mirel2d/base/Log.h"

#include "mirel2d/base/Settings.h"

#include <cstdarg>
#include <cstdio>
#include <mutex>
#include <string>
#include <utility>

namespace mirel2d {
namespace {

struct Output {
    std::mutex lock;
    LogSink sink;
};

/// Never destroyed: destructors of other statics may still log.
Output& output() {
    static auto& instance = *new Output();
    return instance;
}

/// Names and answers from outside go into the lines, and must neither end one nor steer a terminal.
void dropControls(std::string& line) {
    for (std::size_t i = 0; i < line.size(); ++i) {
        const auto byte = static_cast<unsigned char>(line[i]);
        const auto next = static_cast<unsigned char>(i + 1 < line.size() ? line[i + 1] : 0);
        if ((byte < ' ' && byte != '\t') || byte == 0x7f)
            line[i] = '?';
        else if (byte == 0xc2 && next >= 0x80 && next < 0xa0) // the same once more, in UTF-8
            line.replace(i, 2, "?");
    }
}

void writeLine(std::string line, const char* format, va_list arguments) {
    // Longer texts are cut to 2047 bytes; the prefix in `line` does not count.
    char text[2048];
    if (std::vsnprintf(text, sizeof text, format, arguments) > 0)
        line += text;
    // For a line of nothing but line ends the search gives npos, and npos + 1 is 0, so all of it
    // goes.
    line.erase(line.find_last_not_of("\r\n") + 1);
    dropControls(line);

    const std::lock_guard guard(output().lock);
    if (output().sink)
        output().sink(line);
    else
        std::fprintf(stderr, "%s\n", line.c_str());
}

} // namespace

void log(const char* format, ...) {
    va_list arguments;
    va_start(arguments, format);
    writeLine({}, format, arguments);
    va_end(arguments);
}

void debugLog(const char* format, ...) {
    // Asked once, at the first call: later changes of the setting have no effect in this run.
    static const bool wanted = Settings::get("log_level") == "debug";
    if (!wanted)
        return;
    va_list arguments;
    va_start(arguments, format);
    writeLine({}, format, arguments);
    va_end(arguments);
}

void systemLog(LogPriority priority, const char* tag, const char* format, ...) {
    // Indexed by `LogPriority`, so both must keep the same order.
    constexpr const char* kPrefixes[] = {"I/", "W/", "E/"};
    va_list arguments;
    va_start(arguments, format);
    writeLine(std::string(kPrefixes[static_cast<int>(priority)]) + tag + ": ", format, arguments);
    va_end(arguments);
}

LogSink setLogSink(LogSink sink) {
    // Once this returns, no line is still on its way to the previous sink.
    const std::lock_guard guard(output().lock);
    return std::exchange(output().sink, std::move(sink));
}

} // namespace mirel2d
