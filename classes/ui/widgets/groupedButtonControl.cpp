/*
 * Widens buttons into the empty room noted for their neighbours in a row. Entries are owned in one
 * list and found by name, while the order string, split at line breaks, decides who stands beside
 * whom. Each resize links the entries afresh, then widens the button of each enabled entry by the
 * room its neighbours have on the side towards it.
 */
#include "ui/widgets/groupedButtonControl.h"

#include "STRINGUTIL.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"

using namespace mirel2d;

namespace {

// With a width of 100, 10 to the left and 30 to the right, the scale grows by 140/100 and the
// position moves by (30 - 10) / 2 = 10, so a button placed by its middle gains just those amounts
// at its edges.
void widen(CCZ4MenuItemSprite& button, float toLeft, float toRight) {
    const float growth = toLeft + toRight;
    const float width = button.getContentSize().width;
    if (growth <= 0 || width <= 0 || !button.getNormalSprite())
        return;
    const Vec2 position = button.getPosition();
    const Vec2 scale = button.getNormalSprite()->getNativeScale();
    button.setNativeScale({scale.x * (width + growth) / width, scale.y});
    cLayout::moveChildPositionByResize(&button, growth);
    button.setPosition(position + Vec2{(toRight - toLeft) / 2, 0});
}

} // namespace

void groupedButtonControl::insert(std::unique_ptr<Entry> entry) {
    if (!entry)
        return;
    // Frees the old entry, so a pointer that get gave for this name ends here.
    std::erase_if(m_entries, [&](const auto& old) { return old->name == entry->name; });
    m_entries.push_back(std::move(entry));
}

groupedButtonControl::Entry* groupedButtonControl::get(Utf8View name) const {
    const auto found = std::ranges::find_if(m_entries, [name](const auto& entry) { return entry->name == name; });
    return found != m_entries.end() ? found->get() : nullptr;
}

void groupedButtonControl::linkRow() {
    for (const auto& entry : m_entries)
        entry->previous = entry->next = nullptr; // they may have been replaced since
    Entry* left = nullptr;
    for (const std::string& name : STRINGUTIL::Split(m_order, "\n")) {
        Entry* entry = get(name);
        if (entry && left) {
            entry->previous = left;
            left->next = entry;
        }
        left = entry;
    }
}

void groupedButtonControl::updateButtonResize(CCZ4UILayer* layer) {
    if (!layer || m_order.empty())
        return;
    linkRow();
    for (const auto& entry : m_entries) {
        auto* button = layer->getControlAs<CCZ4MenuItemSprite>(entry->name);
        if (button && entry->enabled)
            widen(*button, entry->previous ? std::max(entry->previous->rightSpace, 0.f) : 0,
                  entry->next ? std::max(entry->next->leftSpace, 0.f) : 0);
    }
}
