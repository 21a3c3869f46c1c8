#pragma once

#include "mirel2d/actions/Action.h"
#include "mirel2d/scene/MenuItemSprite.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <string>

namespace mirel2d {

/// The button: a normal, a selected and a disabled image from one animation file, laid out in the rectangle of the
/// normal one. Without a selected image a press makes it swell. Disabled, it shows its disabled image and dims the
/// labels on it; without that image all of it is greyed.
class CCZ4MenuItemSprite : public MenuItemSprite {
public:
    /// The tag of the press effect and of its undoing.
    static constexpr int kPressActionTag = static_cast<int>(0xC0C05003);

    /// Autoreleased; null when the matching `init` form fails.
    static CCZ4MenuItemSprite* itemWithMultiSceneOfFile(const char* file, const char* normal, const char* selected,
                                                        const char* disabled, Callback callback,
                                                        bool deriveStateNames = false);
    static CCZ4MenuItemSprite* itemWithSceneOfFile(const char* file, const char* normal, const char* selected,
                                                   const char* disabled, Callback callback,
                                                   bool deriveStateNames = false);
    static CCZ4MenuItemSprite* itemWithSheetOfFile(const char* file, int normal, int selected, int disabled,
                                                   Callback callback);
    static CCZ4MenuItemSprite* itemWithSprite(CCZ4Sprite* normal, CCZ4Sprite* selected, CCZ4Sprite* disabled,
                                              Callback callback);

    /// False only without a file name or a normal name: a button whose art is missing exists, and shows nothing.
    /// With `deriveStateNames` the selected and disabled names are the normal one with "_s" and "_d".
    bool initWithMultiSceneOfFile(const char* file, const char* normal, const char* selected, const char* disabled,
                                  Callback callback, bool deriveStateNames = false);
    bool initWithSceneOfFile(const char* file, const char* normal, const char* selected, const char* disabled,
                             Callback callback, bool deriveStateNames = false);
    /// A negative number means no such image; the normal one is required.
    bool initWithSheetOfFile(const char* file, int normal, int selected, int disabled, Callback callback);
    bool initWithSprite(CCZ4Sprite* normal, CCZ4Sprite* selected, CCZ4Sprite* disabled, Callback callback);

    /// A new image keeps the size, native offset and tag of the one it replaces. Null and a negative sheet
    /// number leave that image as it is.
    void setMultiSceneOfFile(const char* file, const char* normal, const char* selected, const char* disabled);
    void setSceneOfFile(const char* file, const char* normal, const char* selected, const char* disabled);
    void setSheetOfFile(const char* file, int normal, int selected, int disabled);
    void setNormalSprite(CCZ4Sprite* sprite);
    void setSelectedSprite(CCZ4Sprite* sprite);
    void setDisabledSprite(CCZ4Sprite* sprite);
    /// Null when the image is missing or another kind of node.
    CCZ4Sprite* getNormalSprite() const;
    CCZ4Sprite* getSelectedSprite() const;
    CCZ4Sprite* getDisabledSprite() const;

    /// Runs on a press in place of the built-in effect.
    void setSelectedAction(Action* action);
    /// Stretches the art, not the children, and lays the button out again.
    void setNativeScale(const Vec2& scale);
    /// Gives the button the size and the position that its normal art has in the file. False without that art.
    bool autoInitByToolRelated();
    /// Makes `bound` fill the image; a "<bound>" marked in the image's art replaces `bound` first.
    void setBoundRect(CCZ4Sprite* image, Rect& bound);

    void selected() override;
    void unselected() override;
    void activate() override;
    void setEnabled(bool enabled) override;
    void visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) override;

protected:
    /// Whether the art on show says that the button cannot be used. Asked whenever the button is drawn, so that it
    /// holds for labels that come later too.
    virtual bool dimsCaptions() const { return !isEnabled() && getDisabledImage(); }
    /// Stops a running press effect; else takes the present scale and rotation as those to return to.
    void beginPressEffect();
    /// Returns to them in a tenth of a second.
    void undoPressEffect();
    /// Stops all actions and returns to them at once.
    void resetToBase();
    void playClickSound() const;

    std::string m_clickSound; ///< A sound file; empty for none.
    RefPtr<Action> m_selectedAction;
    Color3B m_disabledColor;
    Color3B m_enabledColor;          ///< Saved while the button is disabled.
    Vec2 m_pressScale{1.05f, 1.05f}; ///< How much a press makes it swell.
    Vec2 m_baseScale{1, 1};
    float m_baseRotation = 0;

private:
    bool initWithNames(CCZ4Sprite::DrawingType type, const char* file, const char* normal, const char* selected,
                       const char* disabled, Callback callback, bool deriveStateNames);
    void setSprites(CCZ4Sprite* normal, CCZ4Sprite* selected, CCZ4Sprite* disabled);

    bool m_captionsDimmed = false;
};

} // namespace mirel2d
