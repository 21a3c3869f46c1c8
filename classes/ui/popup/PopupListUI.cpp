/*
 * Runs a drop-down list whose nodes live in the owner's UI while the choice is kept here as an
 * index. Initialize must come first, then items are added between lock and unlock, and
 * UpdateTextUI copies the chosen item's text to the label. A tap comes back from the item through
 * OnSelectItem, which closes the list, stores the index and tells the owner. The bound byte
 * carries the choice to and from the owner's settings when UpdateData is called.
 */
#include "ui/popup/PopupListUI.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "ui/layer/ResizeScrollLayer.h"
#include "ui/layout/cLayout.h"
#include "ui/popup/BaseZ4Popup.h"
#include "ui/popup/PopupListItem.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>

using namespace mirel2d;

namespace {

constexpr float kScreenMargin = 12;
constexpr Color3B kEnabledColor{255, 255, 255};
constexpr Color3B kDisabledColor{200, 200, 200};

} // namespace

void PopupListUI::Initialize(CCZ4UILayer* owner, const char* file, const char* multiScene, Utf8View anchor,
                             Utf8View arrow, Utf8View button, Utf8View label, int zOrder) {
    // The name is stored before the early return, so CheckListBtn recognises the button even when
    // no list could be made.
    m_buttonName = button;
    if (!owner || !owner->getUINode())
        return;
    m_listLayer = ResizeScrollLayer::simpleUI(file, multiScene);
    if (m_listLayer) {
        m_listLayer->setTouchPriority(BaseZ4Popup::kUpperTouchPriority);
        // If the anchor is missing, the list stays where its own creation put it.
        if (const Node* anchorControl = owner->getControl(anchor))
            m_listLayer->setPosition(anchorControl->getPosition());
        owner->getUINode()->addChild(m_listLayer, zOrder);
        m_listLayer->setVisible(false);
    }
    m_arrow = owner->getControlAs<CCZ4Sprite>(arrow);
    m_label = owner->getControlAs<CCZ4Font>(label);
    if (m_label)
        m_label->setText("");
    else
        log("NotFound %s Font", std::string(label).c_str());
}

// The items

void PopupListUI::LockUpdateItem() {
    if (m_listLayer)
        m_listLayer->lockUpdateItem();
}

PopupListItem* PopupListUI::AddItem(const char* file, const char* multiScene, Utf8View text) {
    // The index is the count before the item is appended, so it matches the item's place in the
    // list.
    PopupListItem* item = PopupListItem::CreateItem(file, multiScene, this, itemCount(), text);
    return append(item) ? item : nullptr;
}

int PopupListUI::itemCount() const {
    return m_listLayer && m_listLayer->getBody() ? m_listLayer->getBody()->getItemCount() : 0;
}

bool PopupListUI::append(PopupListItem* item) {
    return m_listLayer && m_listLayer->addItem(item) >= 0;
}

void PopupListUI::UnlockUpdateItem() {
    if (!m_listLayer)
        return;
    // The size is fitted while updates are still locked, after all items are in.
    m_listLayer->resizeWithScroll();
    m_listLayer->unlockUpdateItem();
}

void PopupListUI::RemoveAllItem() {
    m_selected = 0;
    if (m_listLayer)
        m_listLayer->RemoveAllItem();
}

void PopupListUI::Refill(int count, const std::function<Z4String(int index)>& textOf) {
    RemoveAllItem();
    LockUpdateItem();
    // AddItem with one argument is virtual, so a derived list fills itself with its own items.
    // With a count of 0 the label keeps its former text.
    for (int index = 0; index < count; ++index)
        AddItem(textOf(index));
    UnlockUpdateItem();
    UpdateTextUI();
}

// Opening and closing

void PopupListUI::OpenListScroll(bool open) {
    if (m_arrow)
        m_arrow->setVisible(!open);
    if (!m_listLayer)
        return;
    m_listLayer->setVisible(open);
    if (open)
        fitAboveScreenEdge();
}

void PopupListUI::ToggleListScroll() {
    if (m_listLayer && m_arrow)
        OpenListScroll(!isOpen());
}

bool PopupListUI::isOpen() const {
    return m_listLayer && m_listLayer->isVisible();
}

// Only an open list can do this: while a popup is built and filled, its place on the screen is not known.
void PopupListUI::fitAboveScreenEdge() {
    const CCZ4ScrollLayer* body = m_listLayer->getBody();
    if (!body)
        return;
    const Size window = Director::getInstance()->getWinSize();
    // The room runs from the top of the body down to the safe area's lower edge. With a top at
    // 400, an edge at 20 and the margin of 12 it is 368, and a window 640 high leaves that as the
    // limit.
    const float room = body->getWorldClippingRect().maxY() - cLayout::getSafeAreaRect().minY() - kScreenMargin;
    m_listLayer->setMaxLayerSize({window.width / 2, std::min(room, window.height)});
    m_listLayer->resizeWithScroll();
}

void PopupListUI::setEnable(bool enabled) {
    m_enabled = enabled;
    const Color3B tint = enabled ? kEnabledColor : kDisabledColor;
    if (m_arrow)
        m_arrow->setColor(tint);
    if (m_label) {
        m_label->setColor(tint);
        // The tint alone does not show on dark letters.
        m_label->setDimmed(!enabled);
    }
}

// The choice

void PopupListUI::OnSelectItem(int index) {
    OpenListScroll(false);
    // Choosing the current item again just closes the list, without a callback.
    if (index == m_selected)
        return;
    m_selected = static_cast<std::uint8_t>(index);
    UpdateTextUI();
    // The copy keeps the function alive if it destroys the list, and no member is used after the
    // call.
    if (const auto onChange = m_onChange)
        onChange();
}

void PopupListUI::UpdateData(bool toRecord) {
    if (!m_boundByte)
        return;
    if (toRecord) {
        *m_boundByte = m_selected;
    } else {
        // The byte is taken as it is, and the change callback is not called. A value beyond the
        // items leaves the label as it was.
        m_selected = *m_boundByte;
        UpdateTextUI();
    }
}

void PopupListUI::UpdateTextUI() {
    // An index below the count also proves that the list and its body exist, as itemCount gives 0
    // without them. kNothingChosen, 255, stops here with a list of 3 items.
    if (!m_label || m_selected >= itemCount())
        return;
    if (const auto* item = dynamic_cast<PopupListItem*>(m_listLayer->getBody()->getItemByIndex(m_selected)))
        m_label->setText(item->getText());
}
