/*
 * Plays the client by what is on screen: look() lets a moment pass and notes the buttons within
 * reach, and press() taps one of those noted. The count of quiet frames links the two, for press()
 * sets it to zero and look() reads nothing until it is back at two. So each press needs a fresh
 * look() that returned true before the next.
 */
#include "tests/badday/PatientPlayer.h"

#include "flow/PatchScene.h"
#include "flow/cSceneManager.h"
#include "mirel2d/scene/Scene.h"
#include "net/NetworkManager.h"
#include "tests/support/Screen.h"
#include "ui/popup/BaseZ4Popup.h"
#include "z4/system/Z4Thread.h"
#include "z4render/label/CCZ4Font.h"

namespace {

/// A request is sent in one frame and answered in the next.
constexpr int kFramesOfAnAnswer = 2;
constexpr double kIntroFrameSeconds = 2;

} // namespace

/// Frames are short only while the server is talking, for the client takes one message in each.
void PatientPlayer::wait() {
    // The patch's work is waited for in real time, as running the stage's frames would not hurry
    // it.
    const auto* patching = GetSceneMgr()->getCurSceneAs<PatchScene>();
    while (patching && patching->isWorking())
        z4Sleep(1);
    const double seconds = isIn(SCENE_INTRO)                                ? kIntroFrameSeconds
                           : patching || m_quietFrames >= kFramesOfAnAnswer ? m_longestMoment
                                                                            : Stage::kFrameSeconds;
    stage.runFor(seconds, seconds);
    const std::uint64_t heard = GetNetworkMgr()->GetDispatchedCount();
    // exchange() yields the count of the previous moment; if it equals the new one, nothing was
    // dispatched in between.
    m_quietFrames = std::exchange(m_framesHeard, heard) == heard ? m_quietFrames + 1 : 0;
}

bool PatientPlayer::look() {
    wait();
    // Emptied before the checks, so after a false look press() finds nothing and cannot tap a
    // place that is out of date.
    m_offered.clear();
    const BaseZ4Popup* popup = BaseZ4Popup::topmost();
    if (m_quietFrames < kFramesOfAnAnswer || GetSceneMgr()->getCurScene()->getParent() != stage.scene() ||
        (popup && (popup->isPlayingOpenAction() || popup->isClosing())))
        return false;
    for (const Control& control : offeredControls())
        m_offered[control.name] = control.place;
    return true;
}

bool PatientPlayer::isIn(SCENE scene) {
    return GetSceneMgr()->getCurSceneEnum() == scene;
}

bool PatientPlayer::standsIn(SCENE scene) {
    return isIn(scene) && !isSceneCovered();
}

bool PatientPlayer::press(std::initializer_list<const char*> buttons) {
    // The order of the names is their priority, not their order on the screen.
    for (const char* button : buttons) {
        if (const auto offered = m_offered.find(button); offered != m_offered.end()) {
            stage.tap(offered->second);
            m_quietFrames = 0;
            return true;
        }
    }
    return false;
}

void PatientPlayer::headForLobby() {
    press({"<btn>reconnection", "<btn>reconnect_center", "<btn>confirm", "<btn>yes", "<btn>close2", "<btn>close",
           "<btn>back", "<btn>google"});
}

std::string PatientPlayer::describeScreen() const {
    std::string text =
        screenName() + (GetNetworkMgr()->CheckGameServerSocket() ? "" : ", without a connection,") + " shows";
    // The words are read now, but the buttons below are those of the last look, and none if it
    // returned false.
    for (const auto* label : Stage::findAll<mirel2d::CCZ4Font>())
        text += " [" + label->getText() + "]";
    text += "\nand offers";
    for (const auto& [button, place] : m_offered)
        text += " " + button;
    return text;
}
