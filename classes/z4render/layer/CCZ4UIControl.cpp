/*
 * Reads a control's type from the tag in its track name, resolves the file that a script track
 * links to, and scales linked art to fit its control's rectangle. Names pass through
 * getControlType into a shared dictionary of tag words. The two adjustNativeScaleWithBoundRect
 * overloads differ in what they measure, the button's content size or the sprite's bound, and both
 * record the applied scale in the property.
 */
#include "z4render/layer/CCZ4UIControl.h"

#include "z4/anim/FileLinkUtil.h"
#include "z4/anim/XSceneData.h"
#include "z4/anim/XTrackData.h"
#include "z4/text/Z4StringUtil.h"
#include "z4render/layer/CCZ4ControlProperty.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <optional>

using namespace mirel2d;

namespace {

/// Nothing when the art fits as it is.
std::optional<Vec2> fittingScale(Size wanted, Size actual) {
    Vec2 scale{1, 1};
    // Both sides are worked out before they are combined, since a short-circuit would skip the
    // height. Wanted 200 x 50 over actual 100 x 50 gives (2, 1).
    const bool wider = CCZ4UIControl::_calcBoundScale(wanted.width, actual.width, scale.x);
    const bool higher = CCZ4UIControl::_calcBoundScale(wanted.height, actual.height, scale.y);
    return wider || higher ? std::optional(scale) : std::nullopt;
}

/// The rectangle that the artist marked in what the sprite shows; the zero rectangle without a mark.
Rect markedBound(const CCZ4Sprite& sprite) {
    // A marked layer takes precedence over a marked track.
    if (const XLayerData* layer = sprite.aniGetLayer(kZ4BoundName))
        return layer->GetBoundingRect(0).ToRect();
    const XTrackData* track = sprite.aniGetTrack(kZ4BoundName);
    return track && track->script ? track->script->rect.ToRect() : Rect();
}

} // namespace

bool CCZ4UIControl::CTypeDictionary::compNocase::operator()(std::string_view a, std::string_view b) const {
    // Ignoring case in the order makes "BTN" and "btn" the same key.
    return z4stricmp(a, b) < 0;
}

CCZ4UIControl::CTypeDictionary::CTypeDictionary()
    : m_types{{"btn", eType::Button},    {"scene", eType::Scene},     {"loopscene", eType::LoopScene},
              {"text", eType::Text},     {"scroll", eType::Scroll},   {"webview", eType::WebView},
              {"custom", eType::Custom}, {"bound", eType::Bound},     {"meta", eType::Meta},
              {"layer", eType::Layer},   {"handler", eType::Handler}, {"clip", eType::Clip},
              {"spine", eType::Spine}} {}

const CCZ4UIControl::CTypeDictionary& CCZ4UIControl::CTypeDictionary::getInstance() {
    static const CTypeDictionary dictionary;
    return dictionary;
}

CCZ4UIControl::eType CCZ4UIControl::CTypeDictionary::getTokenType(Utf8View word) const {
    const auto found = m_types.find(word);
    return found != m_types.end() ? found->second : eType::None;
}

CCZ4UIControl::eType CCZ4UIControl::CTypeDictionary::getTokenTypeFromControlName(Utf8View text) const {
    // Only the word before '>' counts: "btn>ok" gives Button. Without '>' the type is None.
    const std::size_t end = text.find('>');
    return end != Utf8View::npos ? getTokenType(text.substr(0, end)) : eType::None;
}

bool CCZ4UIControl::getControlType(Utf8View name, eType& type, bool& isChild) {
    // A name that is not given leaves both outputs untouched, whereas an empty one succeeds with
    // None and no child.
    if (!name.isGiven())
        return false;
    const bool tagged = !name.empty() && isTagStart(name[0]);
    isChild = tagged && name.size() > 1 && isTagIndent(name[1]);
    // Skips the tag's start character and, for a child, the indent after it. An unknown word gives
    // None, but isChild can still be true.
    type = tagged ? CTypeDictionary::getInstance().getTokenTypeFromControlName(name.substr(isChild ? 2 : 1))
                  : eType::None;
    return true;
}

CCZ4UIControl::eType CCZ4UIControl::getControlType(Utf8View name) {
    eType type = eType::None;
    bool isChild = false;
    getControlType(name, type, isChild);
    return type;
}

bool CCZ4UIControl::isScriptTrack(const XTrackData* track) {
    return track && track->kind == XTrackData::kScript;
}

bool CCZ4UIControl::isMetaTrack(const XTrackData* track) {
    return isScriptTrack(track) && getControlType(track->name) == eType::Meta;
}

// Combines three sources: the script text gives the folder, the free text the link, and uiFile the
// base path. The result replaces link.path. When this returns false, link may already have been
// changed by parsing.
bool CCZ4UIControl::getFileLinkInfo(const XTrackData* track, const char* uiFile, FileLinkUtil::CUrlParser& link) {
    if (!isScriptTrack(track) || !track->script)
        return false;
    FileLinkUtil::CMetaParser meta;
    if (!meta.parse(track->script->text.c_str()) || !link.parse(track->freeText.c_str()))
        return false;
    FileLinkUtil::CPathParser base;
    FileLinkUtil::CPathParser linked;
    if (!base.init(uiFile) || !linked.init(link.path.c_str()))
        return false;
    // A folder named in the script text overrides that of the link.
    if (!meta.folder.empty())
        linked.folder = meta.folder;
    return FileLinkUtil::CPathParser::combine(base, linked, link.path, '/');
}

bool CCZ4UIControl::_calcBoundScale(float wanted, float actual, float& scale) {
    // A zero side would divide by zero or make the art vanish, so it counts as fitting. On false,
    // scale keeps the caller's value; wanted 100 over actual 50 gives 2.
    if (wanted == 0 || actual == 0 || wanted == actual)
        return false;
    scale = wanted / actual;
    return true;
}

bool CCZ4UIControl::adjustNativeScaleWithBoundRect(CCZ4MenuItemSprite* button, CCZ4ControlProperty* property) {
    if (!button || !property)
        return false;
    // Art that fits already keeps its native scale and the property's value, and the call still
    // returns true.
    if (const auto scale = fittingScale(property->rect.size, button->getContentSize())) {
        button->setNativeScale(*scale);
        property->scale = *scale;
    }
    return true;
}

bool CCZ4UIControl::adjustNativeScaleWithBoundRect(CCZ4Sprite* sprite, CCZ4ControlProperty* property) {
    if (!sprite || !property)
        return false;
    Rect bound = markedBound(*sprite);
    // A zero rectangle means no mark, so what the sprite shows is measured instead; without that
    // there is nothing to fit and the call fails.
    if (bound == Rect() && !sprite->aniGetBoundingRect(&bound, true))
        return false;
    if (const auto scale = fittingScale(property->rect.size, bound.size)) {
        sprite->setNativeScale(*scale);
        property->scale = *scale;
    }
    return true;
}
