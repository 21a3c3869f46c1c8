/*
 * Fills the table of app calls with what a desktop process can answer itself, and holds the one
 * table that callers share. A question that is answered through a native callback is queued on the
 * scheduler, so its caller has returned before the answer comes; the other questions return their
 * value directly.
 */
#include "java/JavaSide.h"

#include "java/Browser.h"
#include "java/JavaNatives.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Paths.h"
#include "mirel2d/base/Scheduler.h"
#include "mirel2d/view/GLView.h"

#include <unistd.h>

#include <algorithm>
#include <climits>
#include <cstdint>
#include <functional>

namespace {

using mirel2d::Director;

int toMegabytes(std::int64_t bytes) {
    // Limited before the narrowing cast: 5,000,000 bytes give 4, and from 2^51 bytes on the result
    // stays at INT_MAX.
    return static_cast<int>(std::min<std::int64_t>(bytes >> 20, INT_MAX));
}

void answerLater(std::function<void()> answer) {
    mirel2d::scheduler().runOnMainThread(std::move(answer));
}

void reportKeyboardHeight() {
    const mirel2d::GLView* view = Director::getInstance()->getGLView();
    javaNatives().Zuriv.nativeKeyboardHight(view ? view->getSoftKeyboardHeight() : 0);
}

} // namespace

JavaSide JavaSide::ofDesktop() {
    JavaSide side;
    side.Zuriv.Terminate.define([] { Director::getInstance()->requestEnd(); });
    side.Zuriv.JGetStorageFreeSpaceByMega.define([](const std::string& path) {
        // Captures a copy, since the caller's string may be gone by that frame.
        answerLater([path] {
            javaNatives().Zuriv.nativeGetStorageFreeSpaceByMega(toMegabytes(mirel2d::Paths::freeBytes(path)));
        });
    });
    side.Zuriv.CalcKeyboardhight.define([] { answerLater(reportKeyboardHeight); });
    side.Zuriv.getMemoryInfo.define([] { return toMegabytes(sysconf(_SC_PHYS_PAGES) * sysconf(_SC_PAGESIZE)); });
    side.Zuriv.getExternalDir.define(mirel2d::Paths::writableFolder);
    side.Web.UrlLink.define(openInBrowser);
    return side;
}

JavaSide& javaSide() {
    static JavaSide side = JavaSide::ofDesktop();
    return side;
}
