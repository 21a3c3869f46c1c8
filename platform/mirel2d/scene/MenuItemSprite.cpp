/*
 * Keeps up to three image children and shows one of them according to the item's state. A change
 * of an image or of the state ends in updateImagesVisibility, which sets the visibility of all
 * three anew. The base class must change the state first, as the choice reads isEnabled and
 * isSelected.
 */
#include "mirel2d/scene/MenuItemSprite.h"

#include <utility>

namespace mirel2d {

bool MenuItemSprite::initWithNormalSprite(Node* normal, Node* selected, Node* disabled, Callback callback) {
    setCallback(std::move(callback));
    setNormalImage(normal);
    setSelectedImage(selected);
    setDisabledImage(disabled);
    return true;
}

void MenuItemSprite::setNormalImage(Node* image) {
    // A null image leaves the size as it was, and so does setting the same image again.
    if (image && image != m_normalImage)
        setContentSize(image->getContentSize());
    replaceImage(m_normalImage, image);
}

void MenuItemSprite::setSelectedImage(Node* image) {
    replaceImage(m_selectedImage, image);
}

void MenuItemSprite::setDisabledImage(Node* image) {
    replaceImage(m_disabledImage, image);
}

void MenuItemSprite::replaceImage(RefPtr<Node>& slot, Node* image) {
    if (image == slot)
        return;
    removeChild(slot);
    slot = image;
    if (image) {
        image->setAnchorPoint({0, 0});
        addChild(image);
    }
    updateImagesVisibility();
}

void MenuItemSprite::selected() {
    MenuItem::selected();
    updateImagesVisibility();
}

void MenuItemSprite::unselected() {
    MenuItem::unselected();
    updateImagesVisibility();
}

void MenuItemSprite::setEnabled(bool enabled) {
    if (enabled == isEnabled())
        return;
    MenuItem::setEnabled(enabled);
    updateImagesVisibility();
}

void MenuItemSprite::updateImagesVisibility() {
    // Disabled wins over selected; a selected item without a selected image falls back to the
    // normal one.
    const Node* ofState = !isEnabled() ? getDisabledImage() : isSelected() ? getSelectedImage() : nullptr;
    const Node* shown = ofState ? ofState : getNormalImage();
    for (Node* image : {getNormalImage(), getSelectedImage(), getDisabledImage()}) {
        if (image)
            image->setVisible(image == shown);
    }
}

} // namespace mirel2d
