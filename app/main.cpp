#include "AppHost.h"
#include "AppIcon.h"
#include "Options.h"
#include "java/AgentSocket.h"
#include "mirel2d/base/Clock.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Settings.h"
#include "mirel2d/render/Image.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/view/OffscreenView.h"
#include "mirel2d/view/WindowView.h"

#include <malloc.h>

#include <chrono>
#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <thread>

using namespace mirel2d;

namespace {

constexpr int kExitBadUsage = 2;
/// Offscreen and without a limit of its own, the game runs until it has started up and has had a moment to fill its
/// screen.
constexpr double kLongestStartUpSeconds = 60;
constexpr double kSettleSeconds = 1;
constexpr const char* kOffscreenShot = "zuriv.png";
/// From this size on a block goes back to the system when it is freed; else pictures leave holes in the heap.
constexpr int kLargeBlockBytes = 128 << 10;

volatile std::sig_atomic_t s_interrupted = 0;

/// Ctrl+C and the end of the terminal end the game in good order, so that its settings are written. A second Ctrl+C
/// ends it at once.
void interrupt(int signal) {
    s_interrupted = 1;
    std::signal(signal, SIG_DFL);
}

/// A window if one is wanted and can be had; else an offscreen surface, with what the options then mean.
GLView* openView(Options& options) {
    if (!options.offscreen && WindowView::isDisplayAvailable()) {
        if (GLView* window = WindowView::create("zuriv", options.width, options.height))
            return window;
    }
    if (!options.offscreen)
        std::puts("There is no display, so the game runs offscreen.");
    if (options.shot.empty())
        options.shot = kOffscreenShot;
    options.offscreen = true;
    Renderer::instance().setScreenRasterised(false); // only the last picture is looked at
    return OffscreenView::create(options.width, options.height);
}

/// Until `isOver`, which is given the frames and the seconds so far, or until the game or the user ends it.
void runFrames(Director& director, const std::function<bool(int, double)>& isOver) {
    const double start = Clock::monotonicSeconds();
    double previous = start;
    double due = start;
    for (int frame = 1; !director.isEndRequested() && !s_interrupted; ++frame) {
        std::this_thread::sleep_for(std::chrono::duration<double>(due - Clock::monotonicSeconds()));
        const double now = Clock::monotonicSeconds();
        director.step(now - previous);
        previous = now;
        if (isOver(frame, now - start))
            break;
        // After a slow frame the next one comes at once, but none are made up for.
        due = std::max(due + director.getAnimationInterval(), now);
    }
}

bool runThroughStartUp(Director& director, const AppHost& host) {
    runFrames(director,
              [&](int, double seconds) { return host.hasStartedUp() || seconds >= kLongestStartUpSeconds; });
    if (!host.hasStartedUp()) {
        std::fputs("zuriv: the game did not get as far as the login screen\n", stderr);
        return false;
    }
    runFrames(director, [](int, double seconds) { return seconds >= kSettleSeconds; });
    return true;
}

bool saveShot(Director& director, const std::string& path) {
    Renderer::instance().setScreenRasterised(true);
    director.drawScene();
    if (!director.getGLView()->readPixels().save(path))
        return false;
    std::printf("The picture is in %s\n", std::filesystem::absolute(path).c_str());
    return true;
}

} // namespace

int main(int argc, char** argv) {
    std::optional<Options> options = Options::parse({argv + 1, argv + argc});
    if (!options || options->help) {
        std::fputs(Options::kUsage, options ? stdout : stderr);
        return options ? EXIT_SUCCESS : kExitBadUsage;
    }
    if (!options->setting.empty()) {
        std::puts(Settings::get(options->setting).c_str());
        return EXIT_SUCCESS;
    }
    mallopt(M_MMAP_THRESHOLD, kLargeBlockBytes);
    std::signal(SIGINT, interrupt);
    std::signal(SIGTERM, interrupt);
    if (std::signal(SIGHUP, interrupt) == SIG_IGN) // as nohup has it
        std::signal(SIGHUP, SIG_IGN);

    const auto agent = options->agent.empty() ? nullptr : AgentSocket::open(options->agent);
    if (!agent && !options->agent.empty())
        return EXIT_FAILURE;

    AppHost host;
    if (!host.launch([&] { return openView(*options); })) {
        std::fputs("zuriv: the game could not be launched\n", stderr);
        return EXIT_FAILURE;
    }
    Director& director = *Director::getInstance();
    if (!options->offscreen)
        director.getGLView()->setIcon(paintAppIcon());
    bool ranWell = true;
    if (options->offscreen && !agent && !options->frames && !options->seconds) {
        ranWell = runThroughStartUp(director, host);
    } else {
        runFrames(director, [&](int frames, double seconds) {
            if (agent)
                agent->poll();
            return frames == options->frames || (options->seconds && seconds >= *options->seconds);
        });
    }
    return (options->shot.empty() || saveShot(director, options->shot)) && ranWell ? EXIT_SUCCESS : EXIT_FAILURE;
}
