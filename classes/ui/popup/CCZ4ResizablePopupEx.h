#pragma once

#include "ui/layer/CCZ4ExtendedLayer.h"
#include "z4render/popup/CCZ4ResizablePopup.h"

extern template class CCZ4ExtendedLayer<CCZ4ResizablePopup>;

/// A popup that grows with its texts, with the game's widgets but for the list. No script takes over its buttons.
class CCZ4ResizablePopupEx : public CCZ4ExtendedLayer<CCZ4ResizablePopup> {
public:
    /// Autoreleased; null when the file or the multi-scene is missing.
    static CCZ4ResizablePopupEx* simplePopup(const char* file, const char* multiScene, bool dimmed,
                                             ePopupOpenActionType openType);
    static CCZ4ResizablePopupEx* simplePopup(const char* file, int multiSceneNo, bool dimmed,
                                             ePopupOpenActionType openType);
    CCZ4ResizablePopupEx() { enableCommandHandler(false); }

    virtual void setCommandClickBackKey(std::function<void()> target) { m_onBackKey = std::move(target); }
    void setCommandClickBackKey(auto* object, auto method) {
        setCommandClickBackKey(ccz4BindTarget(object, method));
    }

    /// Removes the popup after that time, and clears the caller's pointer to it, which must live until then.
    void timeToSayGoodbye(float seconds, mirel2d::Node** slot = nullptr);
    bool getTimeSayGoodByeEnabled() const { return m_goodbyeEnabled; }
    /// The texts keep the look of their tracks.
    void changeTitleTextProperty(Utf8View) {}
    void changeBodyTextProperty(Utf8View) {}

    mirel2d::Node* createDefaultControl(ControlProperty* property) override;
    void onCommandScript(mirel2d::Ref*, const char*, XTrackData*, bool&) override {}
    /// The key goes on to others unless it closes the popup.
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;

private:
    void callbackSayGoodbye(float);

    bool m_goodbyeEnabled = false;
    mirel2d::Node** m_goodbyeSlot = nullptr;
    std::function<void()> m_onBackKey;
};
