// From the track and the script of a text control to its label.

#include "LeadingNumber.h"
#include "STRINGUTIL.h"
#include "mirel2d/base/Missing.h"
#include "text/CCScrollText.h"
#include "text/SCRIPTPARSINGUTIL.h"
#include "text/cStringTable.h"
#include "z4/anim/XTrackData.h"
#include "z4render/layer/CCZ4UILayer.h"

#include <numbers>

using namespace mirel2d;

namespace {

using Option = CCScrollText::Option;
using Entries = std::map<std::string, std::string>;

// Makes a label from a text control's track, its script or both. Create picks the inputs out of
// the property's track, and whatever yields a label there ends in CreateWithTextTrackAndScript.
// From there createLabel has ParseParam turn the script into an Option and chooses between a
// scrolling CCScrollText and a plain label; a script without entries is taken as a string-table
// key instead. Position and relative scale are set last, whichever label came out.
constexpr std::string_view kSpecialFormKey = "spform@";
constexpr std::string_view kFitMark = ";slink";

std::string trimmed(std::string text) {
    STRINGUTIL::trim(text, " ");
    return text;
}

/// Nothing when the key is missing.
std::optional<std::string> lowerCaseValue(const Entries& entries, const char* key) {
    const auto found = entries.find(key);
    if (found == entries.end())
        return std::nullopt;
    std::string value = found->second;
    STRINGUTIL::make_lower(value);
    return value;
}

void readNumbersAndSwitches(const Entries& entries, Option& option) {
    // Keys that the script lacks leave the field as the caller had it, so the defaults of Option
    // stay in force.
    const std::pair<const char*, float*> numbers[] = {
        {"speed", &option.speed},
        {"delay", &option.startDelay},
        {"offset", &option.startOffset},
        {"ScrollOffsetWeight", &option.dragWeight},
        {"rotateAngleX", &option.rotation.x},
        {"rotateAngleY", &option.rotation.y},
        {"rotateAngleZ", &option.rotation.z},
    };
    for (const auto& [key, number] : numbers) {
        if (const auto value = lowerCaseValue(entries, key))
            *number = leadingFloat(*value);
    }
    const std::pair<const char*, bool*> switches[] = {
        {"AutoScrollLoop", &option.loop},
        {"ignoreTooltip", &option.ignoreTooltip},
        {"hidescrollbar", &option.hideScrollBar},
    };
    for (const auto& [key, on] : switches) {
        // Only the word false, in upper or lower case, switches off; 0 or an empty value switches
        // on.
        if (const auto value = lowerCaseValue(entries, key))
            *on = *value != "false";
    }
}

// Turns one look with many ids into a map from id to look: the key spform@gold with the value a*b
// gives gold for a and gold for b. An id listed under two looks keeps the one whose key sorts
// last, as the entries are walked in key order.
void readSpecialForms(const Entries& entries, Option& option) {
    for (const auto& [key, ids] : entries) {
        const size_t mark = key.find(kSpecialFormKey);
        const std::string look = mark == key.npos ? "" : trimmed(key.substr(mark + kSpecialFormKey.size()));
        if (look.empty())
            continue;
        for (const std::string& id : STRINGUTIL::Split(ids, "*"))
            option.specialStringForms[trimmed(id)] = look;
    }
}

void applyOptions(CCZ4FontEx& label, const Option& option) {
    label.setRadian(option.rotation * (std::numbers::pi_v<float> / 180));
    label.setSpecialStringForms(option.specialStringForms);
    label.setIgnoreTooltip(option.ignoreTooltip);
}

/// A track holds the id of a text, or a few words or digits that are shown as they are.
std::string textOfTrack(Utf8View idOrWords) {
    // An underscore and no space reads as an id, such as item_name. Anything else, such as Level
    // 5, is looked up while a MayBeMissing object is alive, so it must last until getText has
    // returned.
    std::optional<MayBeMissing> words;
    if (idOrWords.find('_') == idOrWords.npos || idOrWords.find(' ') != idOrWords.npos)
        words.emplace();
    return cStringTable::sharedClass()->getText(idOrWords);
}

void centreAt(Node& label, const Vec2& position) {
    label.setAnchorPoint({0.5f, 0.5f});
    label.setPosition(position);
}

/// Look and text come from the track if there is one, else from the string table.
CCZ4FontEx* createLabel(const XTRACK_TEXT* track, Utf8View fontFile, Utf8View stringId, Utf8View script,
                        const Rect& rect) {
    // With a track the key plays no part: the text comes from stringId and the font from fontFile.
    // The position is left at zero because CreateWithTextTrackAndScript sets it afterwards.
    const auto createPlain = [&](const std::string& key, eFontAutoSizeType autoSize) {
        return track ? CCScrollText::CreateWithTextTrack(track, fontFile, stringId, rect, {}, autoSize)
                     : cStringTable::sharedClass()->getFont(key, &rect.size, autoSize);
    };

    Option option;
    bool scrolls = false;
    if (!CCScrollText::ParseParam(script, option, scrolls)) {
        std::string key(script);
        STRINGUTIL::replace(key, kFitMark, "");
        // A key that got shorter had the mark: title;slink becomes title, and the label shrinks on
        // both sides.
        return createPlain(key, key.size() < script.size() ? kAutoSizeBoth : kAutoSizeOff);
    }
    CCZ4FontEx* label =
        scrolls ? makeInitialized<CCScrollText>(&CCScrollText::Setup, rect, option, track, fontFile, stringId)
                : createPlain(option.font, kAutoSizeOff);
    // The scrolling label was handed the whole option in Setup; the plain one was made with
    // shrinking off and gets its type here.
    if (label && !scrolls)
        label->setAutoSizeType(option.autoSize);
    if (label)
        applyOptions(*label, option);
    return label;
}

} // namespace

// False only when the script yields no entries. Fields without a key keep their values, and
// scrollRequested is set to true but never to false, so the caller must start both with defaults.
bool CCScrollText::ParseParam(Utf8View script, Option& option, bool& scrollRequested) {
    Entries entries;
    SCRIPTPARSINGUTIL::getTextParsingData(script, entries);
    if (entries.empty())
        return false;

    if (entries.contains("font"))
        option.font = entries["font"];
    // A missing key gives an empty optional, which equals none of the words, so an absent or
    // unknown scroll type leaves the label plain.
    if (const auto type = lowerCaseValue(entries, "scrolltype");
        type == "auto" || type == "user" || type == "auto_user") {
        option.autoScroll = type != "user";
        option.userScroll = type != "auto";
        scrollRequested = true;
    }
    if (const auto way = lowerCaseValue(entries, "dir")) {
        using enum ScrollDirection;
        option.direction = way == "r" ? Right : way == "u" ? Up : way == "d" ? Down : Left;
        option.mode = way == "u" || way == "d" ? eScrollLayerType::Vertical : eScrollLayerType::Horizontal;
    }
    // An unknown value switches shrinking off, even if the option came in with another type.
    if (const auto fit = lowerCaseValue(entries, "slink"))
        option.autoSize = fit == "all" ? kAutoSizeBoth
                          : fit == "w" ? kAutoSizeWidth
                          : fit == "h" ? kAutoSizeHeight
                                       : kAutoSizeOff;
    readNumbersAndSwitches(entries, option);
    readSpecialForms(entries, option);
    return true;
}

CCZ4FontEx* CCScrollText::Create(const CCZ4ControlProperty* property) {
    const XTrackData* track = property ? property->track() : nullptr;
    if (!track)
        return nullptr;
    // A script stands alone, while a text track brings a font file, a string id and its script in
    // freeText.
    if (const XTRACK_SCRIPT* script = track->GetDataAsScript())
        return CreateWithScript(script->text, property->rect, property->center);
    const XTRACK_TEXT* text = track->GetDataAsText();
    if (!text)
        return nullptr;
    return CreateWithTextTrackAndScript(text, track->fontFile, track->labelText, track->freeText, property->rect,
                                        property->center);
}

CCZ4FontEx* CCScrollText::CreateWithScript(Utf8View script, const Rect& rect, const Vec2& position) {
    return CreateWithTextTrackAndScript(nullptr, {}, {}, script, rect, position);
}

CCZ4FontEx* CCScrollText::CreateWithTextTrackAndScript(const XTRACK_TEXT* track, Utf8View fontFile,
                                                       Utf8View stringId, Utf8View script, const Rect& rect,
                                                       const Vec2& position) {
    CCZ4FontEx* label = createLabel(track, fontFile, stringId, script, rect);
    if (label) {
        centreAt(*label, position);
        label->setRelativeScale(CCZ4UILayer::scriptHaveRelativeScale(script));
    }
    return label;
}

CCZ4FontEx* CCScrollText::CreateWithTextTrack(const XTRACK_TEXT* track, Utf8View fontFile, Utf8View stringId,
                                              const Rect& rect, const Vec2& position, eFontAutoSizeType autoSize) {
    CCZ4FontEx* label = track ? fontWithFile("font/" + std::string(fontFile), track->fontSize) : nullptr;
    if (!label)
        return nullptr;
    label->setText(textOfTrack(stringId));
    ccz4ApplyTextTrack(*label, *track, rect.size);
    // Set after the track's look, so that the caller's type is the one that stays.
    label->setAutoSizeType(autoSize);
    centreAt(*label, position);
    return label;
}
