/*
 * Keeps track of the one delegate that has the keyboard and passes the view's text input to it.
 * attach and detach first finish the composition, then ask for consent, and only then change
 * m_attached, switch the view's keyboard and call the did-callbacks. The switch also queues an
 * announcement on the scheduler, which tells all delegates and then the height observers.
 * Callbacks may destroy delegates, so those in use are held during the calls.
 */
#include "mirel2d/input/IMEDispatcher.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/base/Scheduler.h"
#include "mirel2d/input/IMEDelegate.h"
#include "mirel2d/input/KeyboardheightUpdateObserver.h"
#include "mirel2d/view/GLView.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace mirel2d {
namespace {

/// Most listeners are nodes, and Enter may close the popup that holds them.
template <class Listener>
RefPtr<Ref> hold(Listener* listener) {
    // A listener that is not a Ref gives null here, and nothing is held.
    return keepAlive(dynamic_cast<Ref*>(listener));
}

/// Calls those who are in the list now, unless an earlier call has removed them.
template <class Listener, class Call>
void tellAll(const std::vector<Listener*>& listeners, Call call) {
    // The copy keeps the loop valid while calls change the list; whoever is added meanwhile is not
    // told this time.
    for (Listener* listener : std::vector(listeners)) {
        if (std::ranges::find(listeners, listener) == listeners.end())
            continue;
        const auto held = hold(listener);
        call(*listener);
    }
}

float softKeyboardPixels() {
    const GLView* view = Director::getInstance()->getGLView();
    return view ? view->getSoftKeyboardHeight() : 0;
}

} // namespace

IMEDispatcher* IMEDispatcher::getInstance() {
    // Never destroyed: delegates remove themselves in destructors, which may run at exit.
    static auto* const instance = new IMEDispatcher;
    return instance;
}

void IMEDispatcher::add(IMEDelegate* delegate) {
    m_delegates.push_back(delegate);
}

void IMEDispatcher::remove(IMEDelegate* delegate) {
    std::erase(m_delegates, delegate);
    if (m_attached == delegate) {
        m_attached = nullptr;
        // The delegate is being destroyed, so it gets no didDetachWithIME, but the others still
        // hear of the closing.
        switchKeyboard(false);
    }
}

bool IMEDispatcher::attach(IMEDelegate* delegate) {
    // Attaching the attached delegate again succeeds without any calls; null fails.
    if (!delegate || delegate == m_attached)
        return delegate != nullptr;
    const auto heldNew = hold(delegate);
    const auto heldOld = hold(m_attached);
    // Comes while the old delegate is still attached, so that the composed text goes to it.
    // m_attached is read again afterwards.
    finishComposition();
    if ((m_attached && !m_attached->canDetachWithIME()) || !delegate->canAttachWithIME())
        return false;

    // Changed before the callbacks, so isAttachedWithIME already gives the new answer in both of
    // them.
    IMEDelegate* previous = std::exchange(m_attached, delegate);
    switchKeyboard(true);
    if (previous)
        previous->didDetachWithIME();
    delegate->didAttachWithIME();
    return true;
}

bool IMEDispatcher::detach(IMEDelegate* delegate) {
    if (!delegate || delegate != m_attached)
        return false;
    const auto held = hold(delegate);
    finishComposition();
    if (delegate != m_attached || !delegate->canDetachWithIME())
        return false;
    m_attached = nullptr;
    switchKeyboard(false);
    delegate->didDetachWithIME();
    return true;
}

void IMEDispatcher::closeKeyboard() {
    // Goes through the virtual method, so an override takes part.
    if (const auto held = hold(m_attached); m_attached)
        m_attached->detachWithIME();
}

/// What was being composed belongs to the delegate that loses the keyboard.
void IMEDispatcher::finishComposition() {
    if (GLView* view = Director::getInstance()->getGLView(); view && m_attached)
        view->finishComposition();
}

void IMEDispatcher::switchKeyboard(bool open) {
    Director* director = Director::getInstance();
    if (GLView* view = director->getGLView())
        view->setIMEKeyboardState(open);
    // Not at once: fields note that they are being edited only after the attach has succeeded.
    director->getScheduler()->runOnMainThread([this, open] { announce(open); });
}

void IMEDispatcher::announce(bool open) {
    // Read when the announcement runs, not when the switch was made, and the same for all
    // delegates.
    const float height = softKeyboardPixels();
    tellAll(m_delegates, [&](IMEDelegate& delegate) {
        if (open)
            delegate.keyboardWillShowAndroid(height);
        else
            delegate.keyboardWillHideAndroid(height);
    });
    reportKeyboardHeight();
}

void IMEDispatcher::reportKeyboardHeight() {
    // At 2 pixels to the world unit, 600 pixels are reported as 300. Without an attached delegate
    // the height is 0, whatever the view says.
    const float units = softKeyboardPixels() / Director::getInstance()->getWorldFit().scale().y;
    const int height = isKeyboardOpen() ? static_cast<int>(std::lround(units)) : 0;
    // Stored before the observers are told, so a report made from one of their calls does not
    // repeat the same height.
    if (std::exchange(m_reportedHeight, height) != height)
        tellAll(m_heightObservers, [&](auto& observer) { observer.CallBack_UpdateKeyboardHeight(height); });
}

void IMEDispatcher::dispatchInsertText(std::string_view text) {
    // Empty text is dropped here but not in dispatchSetText, where it replaces the whole text.
    if (const auto held = hold(m_attached); m_attached && !text.empty())
        m_attached->insertText(text);
}

void IMEDispatcher::dispatchSetText(std::string_view text) {
    if (const auto held = hold(m_attached); m_attached)
        m_attached->setText(text);
}

void IMEDispatcher::dispatchDeleteBackward() {
    if (const auto held = hold(m_attached); m_attached)
        m_attached->deleteBackward();
}

void IMEDispatcher::dispatchComposition(std::string_view text) {
    if (const auto held = hold(m_attached); m_attached)
        m_attached->setComposition(text);
}

Rect IMEDispatcher::getCaretBox() const {
    return m_attached ? m_attached->getCaretBox() : Rect();
}

void IMEDispatcher::setEditLineButtons(std::string_view confirm, std::string_view cancel) {
    m_editLine.confirmLabel = confirm;
    m_editLine.cancelLabel = cancel;
}

void IMEDispatcher::reset() {
    // Delegates and height observers stay in their lists, which they leave in their own
    // destructors.
    m_attached = nullptr;
    m_editLine = {};
    m_reportedHeight = 0;
}

} // namespace mirel2d
