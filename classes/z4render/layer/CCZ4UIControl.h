#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/text/TextView.h"

#include <cstdint>
#include <map>
#include <string_view>

namespace mirel2d {
class CCZ4MenuItemSprite;
class CCZ4Sprite;
} // namespace mirel2d
namespace FileLinkUtil {
class CUrlParser;
}
struct CCZ4ControlProperty;
struct XTrackData;

/// Reads the tags that make tracks into controls. A control's name is '<', an optional child mark '_', a type word
/// in any letter case, '>' and its own name: "<btn>ok", "<_text>title".
class CCZ4UIControl {
public:
    enum class eType : std::int32_t {
        None, ///< Not in the dictionary; derived layers may give the word a meaning.
        Button,
        Scene,
        LoopScene,
        Text,
        Scroll,
        WebView,
        Custom,
        Bound, ///< No control: marks a bounding rectangle.
        Meta,  ///< No control: its text is the UI's meta information.
        Layer,
        Handler, ///< No node: hears the presses of the button it is a child of.
        Clip,
        Spine,
    };

    class CTypeDictionary {
    public:
        static const CTypeDictionary& getInstance();

        eType getTokenType(Utf8View word) const;
        /// The type of the word before the first '>' of a text that begins behind '<' and the child mark.
        eType getTokenTypeFromControlName(Utf8View text) const;

    private:
        struct compNocase {
            bool operator()(std::string_view a, std::string_view b) const;
        };

        CTypeDictionary();

        std::map<std::string_view, eType, compNocase> m_types;
    };

    /// False, with the outputs untouched, only for a null name.
    static bool getControlType(Utf8View name, eType& type, bool& isChild);
    static eType getControlType(Utf8View name);
    static bool isTagStart(char c) { return c == '<'; }
    static bool isTagIndent(char c) { return c == '_'; }
    static bool isScriptTrack(const XTrackData* track);
    static bool isMetaTrack(const XTrackData* track);

    /// Whether the track stands for art in another file; `link` then names it, resolved against `uiFile`.
    static bool getFileLinkInfo(const XTrackData* track, const char* uiFile, FileLinkUtil::CUrlParser& link);

    /// Sets `scale` to wanted / actual; false, and no change, when they are equal or either is 0.
    static bool _calcBoundScale(float wanted, float actual, float& scale);
    /// Stretch the art to the control's rectangle and note the scale in its record. False for a null argument
    /// and for a sprite without bounds.
    static bool adjustNativeScaleWithBoundRect(mirel2d::CCZ4MenuItemSprite* button, CCZ4ControlProperty* property);
    static bool adjustNativeScaleWithBoundRect(mirel2d::CCZ4Sprite* sprite, CCZ4ControlProperty* property);
};
