#pragma once

#include "ui/layer/CCZ4ExtendedLayer.h"

#include <cstdint>
#include <functional>

enum class enTYPE_CCZ4POPUPEX : std::int32_t {
    Normal = 0,
    HidesScene = 2, ///< It covers the screen, so the scene need not be drawn once it is open.
};

/// A popup with the game's widgets, which tells when its opening starts and ends. The game's own popups derive from
/// BaseZ4Popup. No target is retained, and any of them may destroy the popup.
class CCZ4PopupEx : public CCZ4ExtendedLayer<CCZ4Popup> {
public:
    /// Of the opening animation, on the UI node.
    static constexpr int kOpenActionTag = 61423;
    /// An open type beyond the framework's; it looks like Fade.
    static constexpr ePopupOpenActionType kOpenByFadingAll{8};

    /// The application's ways to hide the scene behind a popup and to show it again; both may be empty.
    static inline std::function<void(mirel2d::Node* popup)> m_invisibleSceneBGFunc;
    static inline std::function<void()> m_visibleSceneBGFunc;

    /// Autoreleased; null when the file or the multi-scene is missing.
    static CCZ4PopupEx* simplePopup(const char* file, const char* multiScene, bool dimmed,
                                    ePopupOpenActionType openType);
    using CCZ4Popup::initWithMultiSceneOfFile;
    bool initWithMultiSceneOfFile(const char* file, const char* multiScene, bool dimmed,
                                  ePopupOpenActionType openType) override;
    /// These two build no UI.
    static CCZ4PopupEx* simplePopupForIngame(const char*, const char*, bool, ePopupOpenActionType);
    bool initWithMultiSceneOfFileForIngame(const char*, const char*, bool, ePopupOpenActionType) { return true; }

    virtual enTYPE_CCZ4POPUPEX getTypePopupEx() const { return m_popupType; }
    virtual void setTypePopupEx(enTYPE_CCZ4POPUPEX type) { m_popupType = type; }
    /// The scale that a UI with the control "<layer>ingame_popup_scale" gets when it is built.
    virtual float getPopupScaleValue() const { return m_popupScale; }
    virtual void setPopupScaleValue(float scale) { m_popupScale = scale; }

    // Opening. It happens once, when the popup first enters a scene.

    mirel2d::FiniteTimeAction* createPopupOpenAction() override;
    bool isPlayingOpenAction() const;
    void setOnOpenStartPopupTarget(NodeTarget target) { m_onOpenStart = std::move(target); }
    void setOnOpenStartPopupTarget(auto* object, auto method) {
        setOnOpenStartPopupTarget(ccz4BindTarget(object, method));
    }
    void setOnOpenFinishPopupTarget(NodeTarget target) { m_onOpenFinish = std::move(target); }
    void setOnOpenFinishPopupTarget(auto* object, auto method) {
        setOnOpenFinishPopupTarget(ccz4BindTarget(object, method));
    }
    void OnOpenStart();
    void OnOpenFinish();
    void invisibleSceneBG();
    /// Does nothing unless this popup has hidden the scene.
    void visibleSceneBG();

    // Closing

    /// Always with the popup's own close action. An opening that still runs ends here, untold.
    void closePopup(mirel2d::Action* unused = nullptr) override;
    /// Removes the popup after that time, without an animation or a callback.
    void timeToSayGoodbye(float seconds) { schedule(&CCZ4PopupEx::callbackSayGoodbye, seconds); }
    bool getTimeSayGoodByeEnabled() const { return isScheduled(&CCZ4PopupEx::callbackSayGoodbye); }
    /// Hears the back key while no popup that closes on it lies above.
    virtual void setCommandClickBackKey(std::function<void()> target) { m_onBackKey = std::move(target); }
    void setCommandClickBackKey(auto* object, auto method) {
        setCommandClickBackKey(ccz4BindTarget(object, method));
    }

    // Effects

    /// Plays the file's multi-scene "titleEff" for ever in the control "<layer>titleEff", if there are both.
    void setPopupTitleEffect();
    /// As that of the UI sprite.
    void playEndTarget(NodeTarget target);
    void playEndTarget(auto* object, auto method) { playEndTarget(ccz4BindTarget(object, method)); }

    void onExit() override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;
    mirel2d::Node* createDefaultControl(ControlProperty* property) override;

private:
    void callbackSayGoodbye(float /*dt*/) { removeFromParent(); }

    enTYPE_CCZ4POPUPEX m_popupType = enTYPE_CCZ4POPUPEX::Normal;
    float m_popupScale = 1;
    NodeTarget m_onOpenStart;
    NodeTarget m_onOpenFinish;
    std::function<void()> m_onBackKey;
    bool m_sceneHidden = false;
};
