// Labels made from the table's entries, and the fonts that it keeps loaded.

#include "STRINGUTIL.h"
#include "text/CCZ4FontEx.h"
#include "text/cStringTable.h"
#include "z4/res/Z4ResManager.h"
#include "z4render/layer/CCZ4UILayer.h"

#include <algorithm>

using namespace mirel2d;

namespace {

constexpr int kOutlineSamples = 8;

CCZ4FontEx* labelShowingId(Utf8View id, const Size* box, float lineSpacing) {
    CCZ4FontEx* label = CCZ4FontEx::fontWithFile(CCZ4UILayer::s_defaultFontName, CCZ4UILayer::s_defaultFontSize,
                                                 CCZ4UILayer::s_defaultFontQuality);
    if (!label)
        return nullptr;
    if (box)
        label->setLayoutContent(*box, CCZ4Font::kAlignLeft, CCZ4Font::kVertCenter, lineSpacing);
    label->setText(id);
    return label;
}

} // namespace

// An entry whose font does not load is treated like a missing one, so the label then shows the id
// and not the entry's text.
CCZ4FontEx* cStringTable::getFont(Utf8View id, const Size* box, eFontAutoSizeType autoSize,
                                  float lineSpacing) const {
    if (!id.isGiven())
        return nullptr;
    const _stringTableData* entry = getTableData(id);
    CCZ4FontEx* label = entry ? CCZ4FontEx::fontWithFile(entry->fontFile, entry->fontSize) : nullptr;
    if (!label)
        return labelShowingId(id, box, lineSpacing);

    label->setText(entry->text);
    // The entry's numbers are cast as they are, so they must stay equal to the label's alignment
    // values.
    if (box)
        label->setLayoutContent(*box, static_cast<CCZ4Font::TextAlignment>(entry->horizontalAlignment),
                                static_cast<CCZ4Font::VertAlignment>(entry->verticalAlignment), lineSpacing);
    cloneFontProperty(id, label);
    label->setAutoSizeType(autoSize);
    return label;
}

// An outline or shadow that the entry does not use is not switched off: a label that already had
// one keeps it.
void cStringTable::cloneFontProperty(Utf8View id, CCZ4Font* label) const {
    const _stringTableData* entry = getTableData(id);
    if (!entry || !label)
        return;
    label->setFontSize(entry->fontSize);
    label->setTextColor(entry->color);
    if (entry->isUsing(kStringTableOutline))
        label->setOutline(entry->style.outlineColor, entry->style.outlineWidth, kOutlineSamples);
    if (entry->isUsing(kStringTableShadow))
        label->setShadow(entry->style.shadowColor, entry->style.shadowOffset);
}

Color4B cStringTable::getFontColor(Utf8View id) const {
    const _stringTableData* entry = getTableData(id);
    return entry ? entry->color : Color4B{255, 255, 255, 255};
}

// The callback is bound to this object, so the destructor has to take the listener out again.
cStringTable::cStringTable() {
    Z4ResManager::Singleton()->setListener(this, std::bind_front(&cStringTable::Callback_FontLoad, this));
}

cStringTable::~cStringTable() {
    Z4ResManager::Singleton()->eraseListener(this);
}

// Fonts are picked up only at the moment they load. One that loads before the table names its file
// is not held later.
void cStringTable::Callback_FontLoad(Z4ResObj* resource, const char* name, Z4ResKind kind) {
    if (kind != kZ4ResFont || !isFontUsingStringTable(name))
        return;
    resource->Share();
    m_heldFonts.emplace_back(resource);
}

// Cuts at the last character that is one of the four, not at a suffix. In "font/Gothic.ttf_24"
// only digits follow the underscore, so "font/Gothic.ttf" is left; the name must therefore carry
// its size. Case is ignored in the comparison.
bool cStringTable::isFontUsingStringTable(std::string_view resourceName) const {
    const std::string_view file = resourceName.substr(0, resourceName.find_last_of(".tf_"));
    return std::ranges::any_of(m_fontFiles, [&](const std::string& named) {
        return std::ranges::equal(named, file, {}, STRINGUTIL::_tolowercase, STRINGUTIL::_tolowercase);
    });
}

void cStringTable::releaseNotUsingZ4Font(bool all) {
    std::erase_if(m_heldFonts,
                  [&](const auto& font) { return all || !isFontUsingStringTable(font->GetResName()); });
}
