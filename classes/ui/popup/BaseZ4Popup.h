#pragma once

#include "Z4String.h"
#include "ui/popup/CCZ4PopupEx.h"

#include <cstdint>
#include <list>

/// The base of every popup of the game. Only the highest on the screen takes the back key, and a scene change can
/// end them all.
///
/// A popup comes from `makePopup`, and its `onCommand` is a `pressButton` that closes it on kCloseCommand.
class BaseZ4Popup : public CCZ4PopupEx {
public:
    /// What the back key and the automatic close send to `onCommand`, without a sender.
    static constexpr const char* kCloseCommand = "<btn>close";
    /// How dark the game's popups make the screen.
    static constexpr std::uint8_t kDimAlpha = 200;

    // The touch priorities of the game's popups.

    static constexpr int kTouchPriority = -129;
    /// Of what opens from another popup: rules, rewards, draws and drop-down lists.
    static constexpr int kUpperTouchPriority = -130;
    /// Of questions and waits.
    static constexpr int kUrgentTouchPriority = -133;
    /// Of the welcome to a new account, and of its deletion.
    static constexpr int kAccountTouchPriority = -135;
    /// Of the choice of an account while signing in.
    static constexpr int kSignInTouchPriority = -138;

    /// All that exist, the newest first; not owned.
    static inline std::list<BaseZ4Popup*> s_listOpenBasePopup;
    /// Of those on the screen that have a say in the back key, the newest of the highest; null when there is none.
    static BaseZ4Popup* topmost();
    /// Closes all without an animation. One that a close callback opens stays.
    static void RemoveAllPopup();
    /// The same without their close callbacks.
    static void RemoveForceAllPopup();

    /// Autoreleased; null when the file or the multi-scene is missing.
    static BaseZ4Popup* simplePopup(const char* file, const char* multiScene, bool dimmed,
                                    ePopupOpenActionType openType, std::uint8_t alpha);
    BaseZ4Popup();
    ~BaseZ4Popup() override;
    using CCZ4PopupEx::initWithMultiSceneOfFile;
    /// Builds the UI in the middle of the screen, or where a "<layout>" control anchors it in the safe area.
    bool initWithMultiSceneOfFile(const char* file, const char* multiScene, bool dimmed,
                                  ePopupOpenActionType openType, std::uint8_t alpha);

    /// Makes the popup modal, and lets it hear the back key.
    virtual void CreateBaseWin();
    /// Removes it at once; only the on-destroy target is told.
    virtual void CloseForce() { destroyUI(); }

    /// While set, the back key is ignored, and derived popups ignore their buttons.
    virtual bool getButtonTouchDisable() const { return m_buttonTouchDisabled; }
    virtual void setButtonTouchDisable(bool disable) { m_buttonTouchDisabled = disable; }
    /// How long a question is shown before it can be answered: a tap that comes sooner was meant for what the
    /// question has covered.
    static constexpr float kQuestionLockSeconds = 0.7f;
    /// Locks its buttons for that long. One that the player has just asked for answers as soon as a hand can have
    /// gone there, but not where the finger was.
    void lockQuestion();
    /// Sets it for that long. A touch that begins meanwhile reaches no button, not even when it ends later.
    void AutoButtonTouchDisableTrue(float seconds = kQuestionLockSeconds);
    void AutoButtonTouchDisableFalse();
    /// While such a time lasts.
    bool isLockedForNow() const { return isOverChild(); }

    /// Also while the buttons are locked, which only the player has to wait for.
    virtual void AutoClose();
    /// Calls `AutoClose` after that time, in place of an earlier order, unless the popup is closing by then. Any
    /// time but a positive one is ignored.
    void AutoCloseAction(float seconds);

    /// The back key then calls the target with the text, and `onCommand` no longer.
    void SetkeyBackClicked_CloseBtn(CommandTarget target, Z4String text);
    void SetkeyBackClicked_CloseBtn(auto* object, auto method, Z4String text) {
        SetkeyBackClicked_CloseBtn(ccz4BindTarget(object, method), std::move(text));
    }

    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;
    /// The back key first closes whatever is open inside the popup. False when nothing was.
    virtual bool closeOpenPart() { return false; }
    /// True for mere news, which leaves the back key to whatever is under it.
    virtual bool passesBackKey() const { return false; }

private:
    static void endAll(void (*end)(BaseZ4Popup&));
    void runTimer(int tag, float seconds, std::function<void()> then);

    CommandTarget m_backKeyTarget;
    Z4String m_backKeyText;
    bool m_buttonTouchDisabled = false;
};
