#pragma once

#include "z4render/CCZ4Target.h"
#include "z4render/label/CCZ4Font.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"

#include <cstdint>
#include <functional>
#include <string>

enum class _BUTTON_CLICKMODE : std::int32_t {
    Click,     ///< Fires on release.
    Repeat,    ///< Fires faster and faster while held, and once more on release.
    LongPress, ///< Fires on release, or instead as soon as it has been held long enough.
};

/// The button of the game's screens. To the framework's it adds a locked look, labels that follow its state, and
/// firing while held. No target is retained, and any of them may destroy the button.
class CCZ4MenuItemSpriteEx : public mirel2d::CCZ4MenuItemSprite {
public:
    using CCZ4Sprite = mirel2d::CCZ4Sprite;
    using PressTarget = std::function<void(mirel2d::Ref* button)>;

    /// Which label shows; any other number hides all three.
    enum TextState : int { kNormalText, kSelectText, kLockText };

    static constexpr int kHoldActionTag = 263183;
    /// While set, a long press does nothing.
    static inline bool DisableLongTouchMode = false;

    /// Autoreleased; null without a file name or a normal image. Without a lock name it is the normal one with
    /// "_l"; with neither a selected nor a disabled name, they are the normal one with "_s" and "_d".
    static CCZ4MenuItemSpriteEx* itemWithMultiSceneOfFile(const char* file, const char* normal,
                                                          const char* selected, const char* disabled,
                                                          const char* locked, Callback callback);
    static CCZ4MenuItemSpriteEx* itemWithSceneOfFile(const char* file, const char* normal, const char* selected,
                                                     const char* disabled, const char* locked, Callback callback);
    static CCZ4MenuItemSpriteEx* itemWithSheetOfFile(const char* file, int normal, int selected, int disabled,
                                                     int locked, Callback callback);
    static CCZ4MenuItemSpriteEx* itemWithSprite(CCZ4Sprite* normal, CCZ4Sprite* selected, CCZ4Sprite* disabled,
                                                CCZ4Sprite* locked, Callback callback);
    CCZ4MenuItemSpriteEx();

    // Pressing

    void selected() override;
    void unselected() override;
    void activate() override;
    void setEnabled(bool enabled) override;

    void setTouchMode(_BUTTON_CLICKMODE mode) { m_touchMode = mode; }
    /// The seconds until a held button first repeats.
    void setReleaseCheckTime(float seconds) { m_releaseCheckTime = seconds; }
    /// Lets the callback tell a long press from a tap.
    bool isLongPressFiring() const { return m_longPressFiring; }
    /// How much a button without a selected image swells.
    void setSelectScale(float scale) { setSelectScale(scale, scale); }
    void setSelectScale(float x, float y) { m_pressScale = {x, y}; }
    /// Called after each `selected`, and after each `unselected`.
    void setSelectedTarget(PressTarget target) { m_selectedTarget = std::move(target); }
    void setSelectedTarget(auto* object, auto method) { setSelectedTarget(ccz4BindTarget(object, method)); }
    void setCanceledTarget(PressTarget target) { m_canceledTarget = std::move(target); }
    void setCanceledTarget(auto* object, auto method) { setCanceledTarget(ccz4BindTarget(object, method)); }

    /// Set the toggle flag, and press or release the button to match.
    void ToggleSelected();
    void ToggleUnSelected();
    void setToggleSelected(bool selected) { m_toggleSelected = selected; }
    bool getToggleSelected() const { return m_toggleSelected; }

    // Locks. The two kinds are independent, and neither keeps the button from being pressed.

    /// Lays the lock image over the button, enables it, and takes its pressed look away for good. With
    /// `swapDisabledImage` it keeps its normal look if it is disabled while locked.
    void setIsLocked(bool locked, bool swapDisabledImage);
    bool getIsLocked() const { return m_isLocked; }
    /// Shows the lock image in place of the others; a button without one is hidden.
    virtual void locked();
    virtual void unlocked();

    /// From the normal image's file; what that lacks changes nothing.
    void setLockedMScene(const char* name);
    void setLockedScene(const char* name);
    void setLockedSheet(int sheetNo);
    /// The sprite becomes a child in place of the old lock image; null for none.
    void setLockedSprite(CCZ4Sprite* sprite);
    /// For a sprite that has its own place in the tree.
    void setLockSprite(CCZ4Sprite* sprite);
    CCZ4Sprite* getLockedSprite() const { return m_lockImage; }

    // Labels and tint. A null label is ignored.

    void setNormalText(mirel2d::CCZ4Font* label);
    /// Shown while the button is disabled.
    void setSelectText(mirel2d::CCZ4Font* label);
    void setLockText(mirel2d::CCZ4Font* label);
    void SetButtonTextState(int state);
    /// Whether disabling tints the button and its children.
    virtual bool getIsSetDisableColor() const { return m_tintsWhenDisabled; }
    virtual void setIsSetDisableColor(bool tint) { m_tintsWhenDisabled = tint; }

protected:
    bool dimsCaptions() const override;

private:
    using DrawingType = CCZ4Sprite::DrawingType;

    static constexpr float kFirstRepeatSeconds = 0.1f;

    static CCZ4MenuItemSpriteEx* itemWithNames(DrawingType type, const char* file, const char* normal,
                                               const char* selected, const char* disabled, const char* locked,
                                               Callback callback);
    CCZ4Sprite* createImage(DrawingType type, const char* name, bool play) const;
    void setLockedArt(CCZ4Sprite* sprite);
    void showLockImage(bool visible);
    void swapInNormalLook();

    void callReleaseAction();
    void callbackRelease();
    void fireLongPress();
    void fireRepeat();
    void endHold();

    /// What the normal image was made from; None for sheets and ready sprites.
    DrawingType m_normalType = DrawingType::None;
    std::string m_normalName;
    bool m_tintsWhenDisabled = true;
    mirel2d::RefPtr<mirel2d::CCZ4Font> m_normalText;
    mirel2d::RefPtr<mirel2d::CCZ4Font> m_selectText;
    mirel2d::RefPtr<mirel2d::CCZ4Font> m_lockText;
    PressTarget m_selectedTarget;
    PressTarget m_canceledTarget;

    bool m_showingLocked = false;
    bool m_isLocked = false;
    mirel2d::RefPtr<CCZ4Sprite> m_lockImage;
    bool m_lockImageFollowsNormal = false; ///< It was drawn for the normal image's frame.
    mirel2d::RefPtr<Node> m_savedDisabledImage;

    _BUTTON_CLICKMODE m_touchMode = _BUTTON_CLICKMODE::Click;
    bool m_holding = false;
    bool m_longPressFiring = false;
    float m_firstRepeatInterval = kFirstRepeatSeconds;
    float m_releaseCheckTime = kFirstRepeatSeconds; ///< Until the next hold event.
    /// 1 while pressed. A long press releases the button itself, so lifting the finger makes it negative.
    int m_pressCount = 0;
    bool m_toggleSelected = false;
};
