/*
 * Supplies the Java side with figures on memory and drawing. Memory is worked out from the
 * system's own table, while the counts are fetched from the director and the drawing counters when
 * Java asks.
 */
#include "RendererStatistics.h"

#include "java/JavaNatives.h"
#include "mirel2d/base/Application.h"
#include "mirel2d/base/Director.h"
#include "z4/gl/Z4DrawCounters.h"
#include "z4/text/Z4StringUtil.h"

#include <cstdio>
#include <fstream>
#include <string>
#include <string_view>

namespace {

// Checks for the application at each call and not when the function is defined, since the object
// can go and come again. Otherwise it returns the type's empty value: 0 for a number, nothing for
// void.
template <class Function>
auto onceStarted(Function function) {
    return [function] { return mirel2d::Application::getInstance() ? function() : decltype(function())(); };
}

} // namespace

int usedMemoryMB(const char* memoryInfoFile) {
    std::ifstream file(memoryInfoFile);
    if (!file)
        return -1;

    // Reading stops once the total, free and cached lines have been seen, in whatever order they
    // come.
    constexpr int kWantedLines = 3;
    long long usedKilobytes = 0;
    std::string line;
    for (int seen = 0; seen < kWantedLines && std::getline(file, line);) {
        // Compares only the start of the line, so "SwapCached" does not pass for "Cached".
        const auto is = [&](std::string_view name) { return z4stricmp(line.substr(0, name.size()), name) == 0; };
        if (!is("MemTotal") && !is("MemFree") && !is("Cached"))
            continue;
        long long kilobytes = 0;
        // Skips the name and reads the number; a line without one counts as 0.
        std::sscanf(line.c_str(), "%*s %lld", &kilobytes);
        // With 4096000 kB in total, 1024000 free and 1024000 cached, 2048000 remain, which gives
        // 2000 megabytes.
        usedKilobytes += is("MemTotal") ? kilobytes : -kilobytes;
        ++seen;
    }
    return static_cast<int>(usedKilobytes / 1024);
}

void defineRendererStatistics() {
    using mirel2d::Director;
    auto& natives = javaNatives().Renderer;
    // Needs no application object, so it is not wrapped; the lambda lets the default file name
    // apply.
    natives.usedMemoryMB.define([] { return usedMemoryMB(); });
    natives.mirelSceneNodeCount.define(onceStarted([] { return Director::getInstance()->getSceneNodeCount(); }));
    natives.mirelDrawCalls.define(onceStarted([] { return Director::getInstance()->getDrawCalls(); }));
    natives.mirelDrawVerts.define(onceStarted([] { return Director::getInstance()->getDrawnVertices(); }));
    natives.z4DrawCalls.define(onceStarted(z4drawCalls));
    natives.z4DrawVerts.define(onceStarted(z4drawVerts));
    natives.z4DrawCallsVertsClear.define(onceStarted(z4drawCallsVertsClear));
    natives.ftglDrawCalls.define(onceStarted(ftglDrawCalls));
    natives.ftglDrawVerts.define(onceStarted(ftglDrawVerts));
    natives.ftglDrawCallsVertsClear.define(onceStarted(ftglDrawCallsVertsClear));
}
