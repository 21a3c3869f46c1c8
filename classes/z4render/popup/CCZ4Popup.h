#pragma once

#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/popup/CCZ4PopupActions.h"

#include <cstdint>

namespace mirel2d {
class Action;
class FiniteTimeAction;
class LayerColor;
class RenderTexture;
} // namespace mirel2d

/// A window over the scene. It opens with an animation when it enters, may dim what is behind it, and removes
/// itself at the end of its closing animation. "<btn>ok" and "<btn>cancel" close it.
class CCZ4Popup : public CCZ4UILayer {
public:
    /// What the back key does to listeners below the popup.
    enum class eKeypadProcessType : std::int32_t {
        StopWhenClosing, ///< They hear it unless it closes the popup.
        StopAlways,
        Propagate,
    };

    static inline ePopupOpenActionType s_defaultPopupOpenActionType = ePopupActionType::Spring;
    static inline ePopupCloseActionType s_defaultPopupCloseActionType = ePopupActionType::Spring;
    /// While false, no popup hears the back key.
    static inline bool s_bKeypad_allPopupEnabled = false;
    static inline eKeypadProcessType s_eKeypadProcessType = eKeypadProcessType::StopWhenClosing;
    static constexpr std::int32_t kUIDisabledWhileOpening = 1;
    /// 0, or kUIDisabledWhileOpening.
    static inline std::int32_t s_GlobalPopupUIState = 0;

    static void setDefaultPopupOpenActionType(ePopupOpenActionType type) { s_defaultPopupOpenActionType = type; }
    static void setDefaultPopupCloseActionType(ePopupCloseActionType type) { s_defaultPopupCloseActionType = type; }
    static void setIsKeypad_allPopupEnabled(bool enabled, eKeypadProcessType type);

    /// Autoreleased; null when the file or the multi-scene is missing.
    static CCZ4Popup* simplePopup(const char* file, const char* multiScene, bool dimmed,
                                  ePopupOpenActionType openType);
    /// The meta property "backcolorlayer" ("alpha", "r,g,b" or "r,g,b,alpha") dims whatever `dimmed` says.
    virtual bool initWithMultiSceneOfFile(const char* file, const char* multiScene, bool dimmed,
                                          ePopupOpenActionType openType);
    /// Never dimmed.
    virtual bool initWithMultiSceneOfFile(const char* file, const char* multiScene);

    /// Closes with that action, or with the popup's own when it is null. Only the first call counts. Without an
    /// animation the popup may be gone when the call returns.
    virtual void closePopup(mirel2d::Action* action = nullptr);
    /// Also true once it is closed.
    bool isClosing() const { return m_state >= State::Closing; }
    /// It is in the running scene, and has not ended.
    bool isOnScreen() const { return isRunning() && m_state != State::Closed; }
    /// Called once, when closing starts, in place of `onClosePopup`.
    void setOnClosePopupTarget(NodeTarget target) { m_onCloseTarget = std::move(target); }
    void setOnClosePopupTarget(auto* object, auto method) { setOnClosePopupTarget(ccz4BindTarget(object, method)); }
    void setPopupCloseActionType(ePopupCloseActionType type) { m_closeActionType = type; }
    /// Actions for the UI node; null for no animation. Making the first puts that node into its starting state.
    virtual mirel2d::FiniteTimeAction* createPopupOpenAction();
    virtual mirel2d::FiniteTimeAction* createPopupCloseAction();

    void disablePopupUI() { enableUI(false); }
    void enablePopupUI() { enableUI(true); }
    /// Makes the popup modal: nothing below it can be touched.
    void setClaimTouchesOutside(bool claim) { m_claimTouchesOutside = claim; }
    /// Whether a modal popup on the screen lies over that node. For listeners that hear touches before the scene.
    static bool isUnderModalPopup(const mirel2d::Node* node);
    /// A modal one closes the keyboard of a field that it covers. With false it closes only a soft keyboard, and
    /// whoever is typing at a real one goes on.
    void setTakesKeyboard(bool takes) { m_takesKeyboard = takes; }
    void setMovable(bool movable) { m_movable = movable; }
    void setCloseOnTouchInside(bool close) { m_closeOnTouchInside = close; }
    void setCloseOnTouchOutside(bool close) { m_closeOnTouchOutside = close; }
    void setIsKeypad_closePopupEnabled(bool enabled) { m_keypadCloses = enabled; }
    bool getIsKeypad_closePopupEnabled() const { return m_keypadCloses; }

    /// Null when nothing is dimmed.
    mirel2d::LayerColor* getBackColorLayer() const;
    /// A picture of the UI rectangle, from its lower left corner; 0 means that side of the rectangle.
    mirel2d::RenderTexture* createPopupCaptureImage(int width, int height);

    CCZ4Popup();
    ~CCZ4Popup() override;
    /// Plays the opening animation, once for each time that the popup is added.
    void onEnter() override;
    /// One that was closed starts afresh.
    void onAttachedToParent() override;
    /// Counts once for each time that the popup is added.
    void destroyUI() override;
    void onCommand(mirel2d::Ref* sender, const char* command) override;
    bool onTouchBegan(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void onTouchMoved(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void onTouchEnded(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void onTouchCancelled(mirel2d::Touch* touch, mirel2d::Event* event) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;

protected:
    /// Called when closing starts, unless an on-close target is set.
    virtual void onClosePopup() {}
    /// For when it comes or goes: that changes what lies under a finger on it.
    virtual void expectSecondTap() const;
    /// Covers all of the screen behind the popup with a layer that fades in to this colour; it replaces an earlier
    /// one.
    void dimBackground(const mirel2d::Color4B& color);
    /// The action as it is, or, as s_GlobalPopupUIState asks, with the UI disabled while it runs.
    mirel2d::FiniteTimeAction* guardOpening(mirel2d::FiniteTimeAction* action);

    ePopupOpenActionType m_openActionType = ePopupActionType::Default;
    ePopupCloseActionType m_closeActionType = ePopupActionType::Default;

private:
    enum class State { Made, Open, Closing, Closed };

    bool closesOnTouch(bool inside) const { return inside ? m_closeOnTouchInside : m_closeOnTouchOutside; }

    mirel2d::RefPtr<mirel2d::LayerColor> m_backColorLayer;
    NodeTarget m_onCloseTarget;
    State m_state = State::Made;
    bool m_keypadCloses = s_eKeypadProcessType != eKeypadProcessType::StopWhenClosing;
    bool m_claimTouchesOutside = false;
    bool m_takesKeyboard = true;
    bool m_movable = false;
    bool m_closeOnTouchInside = false;
    bool m_closeOnTouchOutside = false;
    bool m_touchBeganInside = false;
    bool m_dragging = false;
    int m_dragTouchId = -1;
    mirel2d::Vec2 m_lastDragPoint; ///< In the world.
};
