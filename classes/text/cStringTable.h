#pragma once

#include "Z4String.h"
#include "cSingleton.h"
#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "z4/res/Z4ResObj.h"
#include "z4/text/TextView.h"

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <iosfwd>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace mirel2d {
class CCZ4Font;
}
class CCZ4FontEx;
enum eFontAutoSizeType : std::int32_t;

enum StringTableColorStyle { kStringTableTextColor = 1, kStringTableOutline, kStringTableShadow };

/// An outline or a shadow is in use when its colour is not transparent.
struct _StringTableStyle {
    mirel2d::Color4B outlineColor{0, 0, 0, 0};
    float outlineWidth = 0;
    mirel2d::Color4B shadowColor{0, 0, 0, 0};
    mirel2d::Vec2 shadowOffset;

    bool isUsing(StringTableColorStyle kind) const {
        return (kind == kStringTableOutline && outlineColor.a != 0) ||
               (kind == kStringTableShadow && shadowColor.a != 0);
    }
    bool operator==(const _StringTableStyle&) const = default;
    bool compare(const _StringTableStyle& other) const { return *this == other; }
    /// As the extended format of the table's file has it.
    void writeTo(std::ostream& file) const;
};

/// A text and how it is drawn.
struct _stringTableData {
    std::string text;
    std::string fontFile; ///< with its folder, "font/"
    std::uint16_t fontSize = 0;
    std::uint8_t horizontalAlignment = 0; ///< 0 left, 1 centre, 2 right
    std::uint8_t verticalAlignment = 0;   ///< 4 top, 5 centre, 6 bottom
    mirel2d::Color4B color;
    _StringTableStyle style;

    bool isUsing(StringTableColorStyle kind) const { return kind == kStringTableTextColor || style.isUsing(kind); }
    /// Keeps only the colour's red, green and blue.
    void clear() {
        const auto transparent = mirel2d::Color4B::from(color.rgb(), 0);
        *this = {};
        color = transparent;
    }
};

/// Every text that the player sees, by id. The texts are written in assets/texts/. The fonts that the table names
/// stay loaded for as long as it does.
class cStringTable : public cSingleton<cStringTable> {
public:
    using Entries = std::map<std::string, _stringTableData, std::less<>>;

    cStringTable();
    virtual ~cStringTable();

    /// Replaces the table. A missing or broken file gives false, one line in the log and a table that is not
    /// loaded.
    bool load(Utf8View file) { return loadFiles({file}); }
    /// The same from two files, of which the first wins.
    bool load(Utf8View first, Utf8View second) { return loadFiles({first, second}); }
    /// Whether loading reports repeated ids and ids with a space.
    void setKeyCheck(bool on) { m_checksKeys = on; }
    /// Back to not loaded, without the key check.
    void Init();
    void clear();
    /// Adds a text that looks like the table's first, unless the id is taken or the text or the table is empty.
    void appendString(Utf8View id, Utf8View text, const _StringTableStyle* style = nullptr);

    /// The id itself when it is missing; "Not initialized!" while the table is not loaded.
    Z4String getText(Utf8View id) const;
    /// Null when the id is missing.
    const _stringTableData* getTableData(Utf8View id) const;

    /// An autoreleased label with the entry's text and look, laid out in the box if there is one. A missing id is
    /// shown itself, in the default font. Null for a null id, and when no font loads.
    CCZ4FontEx* getFont(Utf8View id, const mirel2d::Size* box, eFontAutoSizeType autoSize,
                        float lineSpacing = 1) const;
    /// Gives a label the entry's size, colour, outline and shadow.
    void cloneFontProperty(Utf8View id, mirel2d::CCZ4Font* label) const;
    /// Opaque white for a missing id.
    mirel2d::Color4B getFontColor(Utf8View id) const;
    mirel2d::Color3B getFontColor3B(Utf8View id) const { return getFontColor(id).rgb(); }

    bool isFontExist(std::string_view fontFile) const { return m_fontFiles.contains(fontFile); }
    /// Whether a loaded font, named by its file and size ("font/Gothic.ttf_24"), is of one of the table's files.
    bool isFontUsingStringTable(std::string_view resourceName) const;
    /// Lets go of the fonts that the table no longer names, or of all.
    void releaseNotUsingZ4Font(bool all);

private:
    bool loadFiles(std::initializer_list<Utf8View> files);
    void Callback_FontLoad(Z4ResObj* resource, const char* name, Z4ResKind kind);

    bool m_loaded = false;
    bool m_checksKeys = false;
    Entries m_entries;
    std::set<std::string, std::less<>> m_fontFiles;
    std::vector<Z4Ptr<Z4ResObj>> m_heldFonts;
};
