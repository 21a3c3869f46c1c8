// The extended button's images, locks and labels.

#include "ui/widgets/CCZ4MenuItemSpriteEx.h"

#include "z4render/node/CCZ4RecurseActions.h"

#include <utility>

using namespace mirel2d;

namespace {

// Builds the buttons and decides which image and which label each of them shows. The factories
// have the base class make the state images and then add a lock image, which becomes a child of
// the button; setLockSprite instead takes one that is placed elsewhere. Two lock states share that
// image and the lock label: setIsLocked lays the image over an enabled button, while locked and
// unlocked swap it for the other images. setEnabled picks the label and the tint, so setIsLocked
// has to set its own label after it.
constexpr float kSelectScale = 1.02f;
constexpr int kLockImageTag = 4;

void show(Node* node, bool visible) {
    if (node)
        node->setVisible(visible);
}

} // namespace

CCZ4MenuItemSpriteEx* CCZ4MenuItemSpriteEx::itemWithMultiSceneOfFile(const char* file, const char* normal,
                                                                     const char* selected, const char* disabled,
                                                                     const char* locked, Callback callback) {
    return itemWithNames(DrawingType::MultiScene, file, normal, selected, disabled, locked, std::move(callback));
}

CCZ4MenuItemSpriteEx* CCZ4MenuItemSpriteEx::itemWithSceneOfFile(const char* file, const char* normal,
                                                                const char* selected, const char* disabled,
                                                                const char* locked, Callback callback) {
    return itemWithNames(DrawingType::Scene, file, normal, selected, disabled, locked, std::move(callback));
}

CCZ4MenuItemSpriteEx* CCZ4MenuItemSpriteEx::itemWithNames(DrawingType type, const char* file, const char* normal,
                                                          const char* selected, const char* disabled,
                                                          const char* locked, Callback callback) {
    const auto init = type == DrawingType::Scene ? &CCZ4MenuItemSprite::initWithSceneOfFile
                                                 : &CCZ4MenuItemSprite::initWithMultiSceneOfFile;
    // If only one of the two names is given, nothing is derived and the other is passed on as it
    // came.
    const bool deriveStateNames = Utf8View(selected).empty() && Utf8View(disabled).empty();
    auto* button = makeInitialized<CCZ4MenuItemSpriteEx>(init, file, normal, selected, disabled,
                                                         std::move(callback), deriveStateNames);
    if (!button)
        return nullptr;
    // Type and name are kept so that swapInNormalLook can make a second copy of the normal image.
    // Buttons from sheets or ready sprites leave the type at None, for which createImage makes
    // nothing.
    button->m_normalType = type;
    button->m_normalName = normal;
    // For a normal image "btn" and no lock name this looks for "btn_l". If the file lacks it,
    // createImage returns null and the button simply has no lock image.
    const std::string lockName = Utf8View(locked).empty() ? button->m_normalName + "_l" : locked;
    button->setLockedArt(button->createImage(type, lockName.c_str(), true));
    return button;
}

CCZ4MenuItemSpriteEx* CCZ4MenuItemSpriteEx::itemWithSheetOfFile(const char* file, int normal, int selected,
                                                                int disabled, int locked, Callback callback) {
    auto* button = makeInitialized<CCZ4MenuItemSpriteEx>(&CCZ4MenuItemSprite::initWithSheetOfFile, file, normal,
                                                         selected, disabled, std::move(callback));
    if (button)
        button->setLockedSheet(locked);
    return button;
}

CCZ4MenuItemSpriteEx* CCZ4MenuItemSpriteEx::itemWithSprite(CCZ4Sprite* normal, CCZ4Sprite* selected,
                                                           CCZ4Sprite* disabled, CCZ4Sprite* locked,
                                                           Callback callback) {
    auto* button = makeInitialized<CCZ4MenuItemSpriteEx>(&CCZ4MenuItemSprite::initWithSprite, normal, selected,
                                                         disabled, std::move(callback));
    if (button)
        button->setLockedArt(locked);
    return button;
}

CCZ4MenuItemSpriteEx::CCZ4MenuItemSpriteEx() {
    setSelectScale(kSelectScale);
}

/// Null, and no report, when the normal image's file lacks the name.
CCZ4Sprite* CCZ4MenuItemSpriteEx::createImage(DrawingType type, const char* name, bool play) const {
    const CCZ4Sprite* normal = name ? getNormalSprite() : nullptr;
    CCZ4Sprite* image = nullptr;
    if (normal && type == DrawingType::Scene && normal->getScene(name))
        image = CCZ4Sprite::spriteSceneWithFile(normal->getFileName(), name);
    else if (normal && type == DrawingType::MultiScene && normal->getMultiScene(name))
        image = CCZ4Sprite::spriteMultiSceneWithFile(normal->getFileName(), name);
    if (image && play)
        image->playAnimation();
    return image;
}

void CCZ4MenuItemSpriteEx::setLockedMScene(const char* name) {
    setLockedArt(createImage(DrawingType::MultiScene, name, true));
}

void CCZ4MenuItemSpriteEx::setLockedScene(const char* name) {
    setLockedArt(createImage(DrawingType::Scene, name, true));
}

void CCZ4MenuItemSpriteEx::setLockedSheet(int sheetNo) {
    if (const CCZ4Sprite* normal = getNormalSprite(); normal && normal->isValidSheet(sheetNo))
        setLockedArt(CCZ4Sprite::spriteSheetWithFile(normal->getFileName(), sheetNo));
}

// For art drawn to the frame of the normal image. Null leaves the present lock image alone,
// whereas setLockedSprite would remove it.
void CCZ4MenuItemSpriteEx::setLockedArt(CCZ4Sprite* sprite) {
    if (!sprite)
        return;
    setLockedSprite(sprite);
    // Set only after setLockedSprite, which clears the flag.
    m_lockImageFollowsNormal = true;
    // The sprite has just taken over the visibility of its predecessor. If that was on show, this
    // call fits the new one to the normal image at once.
    showLockImage(sprite->isVisible());
}

void CCZ4MenuItemSpriteEx::setLockedSprite(CCZ4Sprite* sprite) {
    // The reference keeps the old image alive after its removal, until its visibility has been
    // read below.
    const RefPtr<CCZ4Sprite> previous = std::exchange(m_lockImage, sprite);
    m_lockImageFollowsNormal = false;
    removeChild(previous);
    if (!sprite)
        return;
    addChild(sprite, 0, kLockImageTag);
    sprite->setAnchorPoint({0, 0});
    // A first lock image starts hidden; a replacement shows only if the old one did.
    sprite->setVisible(previous && previous->isVisible());
}

// The sprite is held but not added as a child, and showing it never changes its scale, offset or
// size.
void CCZ4MenuItemSpriteEx::setLockSprite(CCZ4Sprite* sprite) {
    if (!sprite)
        return;
    m_lockImage = sprite;
    m_lockImageFollowsNormal = false;
    sprite->setVisible(false);
}

void CCZ4MenuItemSpriteEx::showLockImage(bool visible) {
    show(m_lockImage, visible);
    // Only now, since the button may have been stretched after it was made.
    if (const CCZ4Sprite* normal = getNormalSprite(); visible && normal && m_lockImageFollowsNormal) {
        // The flag is set only along with a sprite and cleared when the sprite is taken away, so
        // m_lockImage is not null here.
        m_lockImage->setNativeScale(normal->getNativeScale());
        m_lockImage->setNativeOffset(normal->getNativeOffset());
        m_lockImage->setContentSize(normal->getContentSize());
    }
}

void CCZ4MenuItemSpriteEx::setIsLocked(bool locked, bool swapDisabledImage) {
    m_isLocked = locked;
    if (locked) {
        setEnabled(true);
        if (swapDisabledImage)
            swapInNormalLook();
        setSelectedImage(nullptr);
        setSelectScale(1);
    } else {
        // Going through the disabled state brings the normal label back.
        setEnabled(false);
        // The exchange empties the slot, so that the next lock can swap again.
        if (swapDisabledImage && m_savedDisabledImage)
            setDisabledImage(std::exchange(m_savedDisabledImage, {}));
        setEnabled(true);
    }
    showLockImage(locked);
    // Comes last because a change of state in setEnabled hides the lock label. The normal label is
    // not hidden here, so both can show.
    show(m_lockText, locked);
}

// Puts a copy of the normal image in the place of the disabled one. The filled slot blocks a
// second swap; otherwise locking twice would save the copy as if it were the original.
void CCZ4MenuItemSpriteEx::swapInNormalLook() {
    if (!getDisabledImage() || m_savedDisabledImage)
        return;
    if (CCZ4Sprite* copy = createImage(m_normalType, m_normalName.c_str(), false)) {
        m_savedDisabledImage = getDisabledImage();
        // The normal sprite exists here, since createImage returns null without it.
        copy->setNativeScale(getNormalSprite()->getNativeScale());
        setDisabledSprite(copy);
        // The newest child would cover the lock.
        if (m_lockImage && m_lockImage->getParent() == this)
            reorderChild(m_lockImage, 0);
    }
}

void CCZ4MenuItemSpriteEx::locked() {
    // A repeated call must not restart the lock animation.
    if (std::exchange(m_showingLocked, true))
        return;
    SetButtonTextState(kLockText);
    if (!m_lockImage) {
        setVisible(false);
        return;
    }
    m_lockImage->jumpTo(0);
    m_lockImage->playAnimation();
    showLockImage(true);
    show(getNormalImage(), false);
    show(getDisabledImage(), false);
}

void CCZ4MenuItemSpriteEx::unlocked() {
    if (!std::exchange(m_showingLocked, false))
        return;
    if (m_lockImage) {
        m_lockImage->stopAnimation();
        showLockImage(false);
        // locked has hidden two images itself, so the base class is asked to choose again.
        updateImagesVisibility();
    }
    SetButtonTextState(kNormalText);
    // Brings back a button that was hidden for want of a lock image. It also shows one that
    // something else has hidden meanwhile.
    setVisible(true);
}

void CCZ4MenuItemSpriteEx::setEnabled(bool enabled) {
    // Disabling twice would otherwise store the tinted colour as m_enabledColor, and enabling
    // would then restore the tint.
    if (enabled == isEnabled())
        return;
    if (!enabled) {
        m_enabledColor = getColor();
        // A disabled button does not hear the finger lift.
        endHold();
        // The base version releases the look without calling m_canceledTarget or counting
        // m_pressCount down.
        if (isSelected())
            CCZ4MenuItemSprite::unselected();
    }
    SetButtonTextState(enabled ? kNormalText : kSelectText);
    if (m_tintsWhenDisabled)
        ccz4RecursiveSetColor(this, enabled ? m_enabledColor : m_disabledColor, false, true);
    // Past the framework's button, which always tints.
    MenuItemSprite::setEnabled(enabled);
}

// While the lock image stands in for the others, only the lack of a lock label counts and the tint
// switch is not asked. Otherwise the tint must be on, no select label set, and the base class must
// agree.
bool CCZ4MenuItemSpriteEx::dimsCaptions() const {
    // A label that was made for the state keeps its own colour, and so does one on a face that shows through a
    // lock.
    if (m_lockImage && m_showingLocked)
        return !m_lockText;
    return m_tintsWhenDisabled && !m_selectText && CCZ4MenuItemSprite::dimsCaptions();
}

void CCZ4MenuItemSpriteEx::setNormalText(CCZ4Font* label) {
    if (label)
        m_normalText = label;
}

// The label starts hidden even on a disabled button, and waits for the next change of state.
void CCZ4MenuItemSpriteEx::setSelectText(CCZ4Font* label) {
    if (label)
        m_selectText = label;
    show(label, false);
}

void CCZ4MenuItemSpriteEx::setLockText(CCZ4Font* label) {
    if (label)
        m_lockText = label;
    show(label, false);
}

// Each role needs a label of its own. One label used as both normal and select text would be shown
// by the first line and hidden by the second.
void CCZ4MenuItemSpriteEx::SetButtonTextState(int state) {
    show(m_normalText, state == kNormalText);
    show(m_selectText, state == kSelectText);
    show(m_lockText, state == kLockText);
}
