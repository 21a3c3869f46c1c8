#pragma once

#include "Z4String.h"
#include "z4/text/TextView.h"

#include <cstdint>
#include <functional>
#include <string>
#include <utility>

class CCZ4UILayer;
class PopupListItem;
class ResizeScrollLayer;
namespace mirel2d {
class CCZ4Font;
class CCZ4Sprite;
} // namespace mirel2d

/// A drop-down list of a popup: a button, an arrow and a label of the popup show the choice, and the items open
/// under them. The popup keeps this object for its whole life, and passes the button's command on:
///
///     if (m_komi.CheckListBtn(command))
///         m_komi.ToggleListScroll();
///
/// A step that needs a control which the art lacks is skipped.
class PopupListUI {
public:
    static constexpr std::uint8_t kNothingChosen = 255;

    PopupListUI() = default;
    virtual ~PopupListUI() = default;
    PopupListUI(const PopupListUI&) = delete;
    PopupListUI& operator=(const PopupListUI&) = delete;

    /// Makes the closed list from a multi-scene (see ResizeScrollLayer) and puts it at the anchor's position. The
    /// four names are full control names of the owner.
    void Initialize(CCZ4UILayer* owner, const char* file, const char* multiScene, Utf8View anchor, Utf8View arrow,
                    Utf8View button, Utf8View label, int zOrder);
    ResizeScrollLayer* getListLayer() const { return m_listLayer; }

    // The items. Add them between the lock and the unlock, which fits the list to them.

    void LockUpdateItem();
    /// Null without a list or without that multi-scene.
    PopupListItem* AddItem(const char* file, const char* multiScene, Utf8View text);
    void UnlockUpdateItem();
    /// The first of the items to come is then the chosen one.
    void RemoveAllItem();

    /// Replaces all items, in the art that has been set. The first is then the chosen one.
    void Refill(int count, const std::function<Z4String(int index)>& textOf);
    void SetItemArt(const char* file, const char* multiScene) { m_itemArt = {file, multiScene}; }
    virtual PopupListItem* AddItem(Utf8View text) { return AddItem(m_itemArt.first, m_itemArt.second, text); }

    // Opening and closing

    bool CheckListBtn(Utf8View command) const { return command == m_buttonName; }
    /// A list that would reach below the screen ends above its edge, and scrolls.
    void OpenListScroll(bool open);
    void ToggleListScroll();
    bool isOpen() const;
    /// Greys the arrow and the label. It is for the owner not to open a disabled list.
    void setEnable(bool enabled);
    bool isEnabled() const { return m_enabled; }

    // The choice

    std::uint8_t getSelectedIndex() const { return m_selected; }
    /// Closes the list and chooses the item, as a tap on it does.
    void OnSelectItem(int index);
    /// Called when another item has been chosen; it may destroy the list.
    void SetChangeCallback(std::function<void()> callback) { m_onChange = std::move(callback); }
    /// The byte of the owner's settings that `UpdateData` writes the choice to, or else reads it from.
    void SetBoundByte(std::uint8_t* byte) { m_boundByte = byte; }
    void UpdateData(bool toRecord);
    /// Shows the chosen item's text in the label.
    virtual void UpdateTextUI();

protected:
    explicit PopupListUI(std::uint8_t selected) : m_selected(selected) {}
    int itemCount() const;
    /// Whether the item is in the list now.
    bool append(PopupListItem* item);

private:
    void fitAboveScreenEdge();

    // These three live in the owner's node tree.
    ResizeScrollLayer* m_listLayer = nullptr;
    mirel2d::CCZ4Font* m_label = nullptr;
    mirel2d::CCZ4Sprite* m_arrow = nullptr;

    std::pair<const char*, const char*> m_itemArt;
    std::string m_buttonName;
    bool m_enabled = true;
    std::uint8_t m_selected = kNothingChosen;
    std::uint8_t* m_boundByte = nullptr;
    std::function<void()> m_onChange;
};
