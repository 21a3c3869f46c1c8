/*
 * Turns a number of seconds into timed warnings. SetShutdown stores the time, shows its warning
 * and starts a one-second timer; each tick lowers the time and calls Update, which opens a popup
 * when warningFor has a text.
 */
#include "net/ShutdownChecker.h"

#include "SingletonPack.h"
#include "TextFormat.h"
#include "facade/MessageInterfaceManager.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "text/cStringTable.h"

namespace {

constexpr int kMinute = 60;

std::string warningFor(int seconds) {
    const auto text = [](const char* id) { return std::string(cStringTable::sharedClass()->getText(id).c_str()); };
    // 180 gives the text with 3, while 90 matches no case and gives an empty string, which Update
    // takes as no warning.
    if (seconds > kMinute && seconds % kMinute == 0)
        return formatText(text("IDSM_BDSERVER_MAIN_72"), seconds / kMinute);
    if (seconds == kMinute)
        return formatText(text("IDSM_BDSERVER_MAIN_71"), 1);
    if (seconds == 10)
        return formatText(text("IDSM_BDSERVER_MAIN_74"), seconds);
    if (seconds == 5)
        return text("IDSM_BDSERVER_MAIN_70");
    return {};
}

} // namespace

ShutdownChecker::~ShutdownChecker() {
    // The timer must not outlive the object it calls.
    mirel2d::scheduler().unscheduleAllForTarget(this);
}

void ShutdownChecker::SetShutdown(int seconds) {
    // Ends a countdown that is still running, which is also how a negative time cancels.
    mirel2d::scheduler().unschedule(this, &ShutdownChecker::OnSecond);
    m_secondsLeft = seconds;
    if (seconds < 0)
        return;
    // OnSecond lowers the time before it calls Update, so the starting value would otherwise get
    // no warning.
    Update();
    mirel2d::scheduler().schedule(this, &ShutdownChecker::OnSecond, 1);
}

void ShutdownChecker::OnSecond(float) {
    // The tick at 0 leaves -1, and the one after it stops the timer.
    if (m_secondsLeft < 0)
        return mirel2d::scheduler().unschedule(this, &ShutdownChecker::OnSecond);
    --m_secondsLeft;
    Update();
}

void ShutdownChecker::Update() {
    if (const std::string warning = warningFor(m_secondsLeft); !warning.empty())
        MsgInterfaceMgr()->ShowAlarmPopup(eAlarmType::None, warning, false);
}
