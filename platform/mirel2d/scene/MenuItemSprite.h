#pragma once

#include "mirel2d/scene/MenuItem.h"

namespace mirel2d {

/// A menu item that shows the image of its state, or the normal image when that state has none.
/// The images are its children, anchored at (0, 0); the normal one gives it its size.
class MenuItemSprite : public MenuItem {
public:
    /// Any image may be null.
    bool initWithNormalSprite(Node* normal, Node* selected, Node* disabled, Callback callback);

    Node* getNormalImage() const { return m_normalImage.get(); }
    Node* getSelectedImage() const { return m_selectedImage.get(); }
    Node* getDisabledImage() const { return m_disabledImage.get(); }
    void setNormalImage(Node* image);
    void setSelectedImage(Node* image);
    void setDisabledImage(Node* image);

    void selected() override;
    void unselected() override;
    void setEnabled(bool enabled) override;

protected:
    void updateImagesVisibility();

private:
    void replaceImage(RefPtr<Node>& slot, Node* image);

    RefPtr<Node> m_normalImage;
    RefPtr<Node> m_selectedImage;
    RefPtr<Node> m_disabledImage;
};

} // namespace mirel2d
