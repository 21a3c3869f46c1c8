/*
 * Finds named controls on a UI layer and changes them, and fits text into labels. The functions
 * that take a name all go through one lookup, which changes nothing and gives null when the layer
 * is null or the control is not found. The rest work on a label that the caller already holds. One
 * searches for a font size; two share fitLine to find where a line ends, and the caller passes the
 * returned position back in until it gets -1.
 */
#include "facade/GameSystemMgr.h"
#include "mirel2d/base/Log.h"
#include "text/CCZ4FontEx.h"
#include "text/MoneyText.h"
#include "text/cLetterList.h"
#include "ui/widgets/CCZ4MenuItemSpriteEx.h"
#include "ui/widgets/cImgNumber.h"
#include "z4/font/Z4Font.h"
#include "z4/text/Z4StringConvert.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

// The change runs at most once and before the return, so lambdas may capture the caller's locals
// by reference.
template <class Control>
Control* withControl(CCZ4UILayer* layer, Utf8View name, auto change) {
    Control* control = layer ? layer->getControlAs<Control>(name) : nullptr;
    if (control)
        change(*control);
    return control;
}

template <class Control>
Control* showControl(CCZ4UILayer* layer, Utf8View name, bool show) {
    return withControl<Control>(layer, name, [&](Control& control) { control.setVisible(show); });
}

cImgNumber* setDigits(CCZ4UILayer* layer, Utf8View name, const Z4String& digits) {
    return withControl<cImgNumber>(layer, name, [&](cImgNumber& number) { number.SetText(digits, true); });
}

// The text's width is scaled by the label's font scale before the comparison. With a label 200
// wide, a scaled width of 180 fits and 181 does not, because the margin of 20 is held back.
bool fitsOneLine(const CCZ4Font& label, const std::string& text) {
    constexpr float kMargin = 20;
    const float width = label.getZ4Font()->GetTextBound(text).upper.x * label.getFontScale();
    return width + kMargin <= label.getContentSize().width;
}

// `used` can be larger than the number of characters in `text`, because a line break is consumed
// but not shown. If the width suffices, "ab\r\ncd" gives the text "ab" and `used` 4.
struct FittedLine {
    std::string text;
    size_t used = 0; ///< Characters, with those of a line break.
};

/// The first line of the text. It takes at least one character, so that a caller's loop ends.
FittedLine fitLine(const CCZ4Font& label, std::u32string_view characters) {
    FittedLine line;
    for (; line.used < characters.size(); ++line.used) {
        const std::u32string_view rest = characters.substr(line.used);
        // A '\r' that is the last character is no break and is added to the line like any other.
        // Before another character it counts as a break, together with a '\n' that follows it.
        if (rest[0] == U'\n' || (rest[0] == U'\r' && rest.size() > 1)) {
            line.used += rest.starts_with(U"\r\n") ? 2 : 1;
            break;
        }
        std::string longer = line.text;
        Z4StringConvert::AppendCharacter(longer, rest[0]);
        // The character is tried on a copy, so one that does not fit leaves the line untouched and
        // opens the next one. The first character skips the measuring.
        if (line.used > 0 && !fitsOneLine(label, longer))
            break;
        line.text = std::move(longer);
    }
    return line;
}

} // namespace

cImgNumber* GameSystemMgr::ShowNode(CCZ4UILayer* layer, Utf8View name, bool show) {
    return showControl<cImgNumber>(layer, name, show);
}

CCZ4Layer* GameSystemMgr::ShowZ4Layer(CCZ4UILayer* layer, Utf8View name, bool show) {
    return showControl<CCZ4Layer>(layer, name, show);
}

CCZ4Sprite* GameSystemMgr::ShowZ4Sprite(CCZ4UILayer* layer, Utf8View name, bool show) {
    return showControl<CCZ4Sprite>(layer, name, show);
}

CCZ4Font* GameSystemMgr::ShowZ4Font(CCZ4UILayer* layer, Utf8View name, bool show) {
    return showControl<CCZ4Font>(layer, name, show);
}

CCZ4MenuItemSprite* GameSystemMgr::ShowZ4MenuItem(CCZ4UILayer* layer, Utf8View name, bool show) {
    return showControl<CCZ4MenuItemSprite>(layer, name, show);
}

CCZ4MenuItemSprite* GameSystemMgr::EnableZ4MenuItem(CCZ4UILayer* layer, Utf8View name, bool enable) {
    return withControl<CCZ4MenuItemSprite>(layer, name, [&](auto& button) { button.setEnabled(enable); });
}

// The second lookup runs only when the first has found the button, so null means that neither
// state was touched.
CCZ4MenuItemSprite* GameSystemMgr::ShowEnableZ4MenuItem(CCZ4UILayer* layer, Utf8View name, bool show, bool enable) {
    return ShowZ4MenuItem(layer, name, show) ? EnableZ4MenuItem(layer, name, enable) : nullptr;
}

CCZ4MenuItemSprite* GameSystemMgr::NormalSpriteMenuItem(CCZ4UILayer* layer, Utf8View name, const char* file,
                                                        const char* scene) {
    return withControl<CCZ4MenuItemSprite>(layer, name, [&](CCZ4MenuItemSprite& button) {
        // Without a sprite the button keeps its present picture and is still returned.
        if (CCZ4Sprite* sprite = CCZ4Sprite::spriteSceneWithFile(file, scene)) {
            button.setNormalSprite(sprite);
            // The sprite's middle goes on the button's middle: on a button of 100 by 40 it stands
            // at (50, 20).
            sprite->setAnchorPoint({0.5f, 0.5f});
            sprite->setPosition(button.getContentSize().width / 2, button.getContentSize().height / 2);
        }
    });
}

CCZ4MenuItemSprite* GameSystemMgr::DisableSpriteMenuItem(CCZ4UILayer* layer, Utf8View name, const char* file,
                                                         const char* scene) {
    // A button with a disabled image is not greyed.
    return withControl<CCZ4MenuItemSprite>(layer, name, [&](CCZ4MenuItemSprite& button) {
        if (CCZ4Sprite* sprite = CCZ4Sprite::spriteSceneWithFile(file, scene))
            button.setDisabledSprite(sprite);
    });
}

cImgNumber* GameSystemMgr::SetImgNumber(CCZ4UILayer* layer, Utf8View name, int value) {
    return setDigits(layer, name, NumToString(value));
}

cImgNumber* GameSystemMgr::SetImgNumberToAString(CCZ4UILayer* layer, Utf8View name, int value, bool plainDigits) {
    Z4String digits = NumToString(value);
    // Each digit becomes the letter at the same distance from 'a', and a minus stays: 120 turns
    // into "bca" and -5 into "-f".
    for (char& digit : digits) {
        if (!plainDigits && digit != '-')
            digit = static_cast<char>('a' + (digit - '0'));
    }
    return setDigits(layer, name, digits);
}

cImgNumber* GameSystemMgr::SetImgNumberMoneyToKorAccount(CCZ4UILayer* layer, Utf8View name, int64_t amount,
                                                         bool shortForm) {
    return setDigits(layer, name, shortForm ? NumToStringEx(amount, true, false) : MoneyToString(amount, true));
}

CCZ4Font* GameSystemMgr::SetFontString(CCZ4UILayer* layer, Utf8View name, Utf8View text) {
    CCZ4Font* label = withControl<CCZ4Font>(layer, name, [&](CCZ4Font& found) { found.setText(text); });
    // The name is copied because %s needs a terminated string, which a view does not promise.
    if (!label)
        log("NotFound %s Font", std::string(name).c_str());
    return label;
}

CCZ4MenuItemSpriteEx* GameSystemMgr::ApplyButtonText(CCZ4UILayer* layer, Utf8View name, Utf8View normalLabel,
                                                     Utf8View selectLabel) {
    return withControl<CCZ4MenuItemSpriteEx>(layer, name, [&](CCZ4MenuItemSpriteEx& button) {
        // Each label is optional; when one is not found, the button's text for that state is left
        // as it was. The select label is hidden at once so that the two do not show together.
        withControl<CCZ4Font>(layer, normalLabel, [&](CCZ4Font& label) { button.setNormalText(&label); });
        withControl<CCZ4Font>(layer, selectLabel, [&](CCZ4Font& label) {
            button.setSelectText(&label);
            label.setVisible(false);
        });
    });
}

bool GameSystemMgr::Z4FontSetAutoSize(CCZ4Font* label, int largest, int smallest) {
    if (!label)
        return false;
    const bool laidOut = label->isLayoutEnabled();
    // Box and old size are read before the layout is switched off and other sizes are tried, so
    // that the trials cannot influence them.
    const Size box = label->getContentSize();
    const float oldSize = label->getFontSize();
    label->enableLayout(false);
    bool fits = false;
    // Counts down and stops at the first fit, which is therefore the largest. The box height only
    // caps the start, while the fit itself is judged by width: with a height of 30, `largest` 40
    // and `smallest` 12, the trials run from 30 down to 12. When the start is already below
    // `smallest`, nothing is tried and the result is false.
    for (int size = std::min(largest, static_cast<int>(box.height)); size >= smallest && !fits; --size) {
        label->setFontSize(static_cast<float>(size));
        fits = label->getTextBounding().size.width <= box.width;
    }
    label->enableLayout(laidOut);
    // After a failed search the label would keep the last size tried. The old one returns without
    // its fraction, so 18.5 becomes 18.
    if (!fits)
        label->setFontSize(std::trunc(oldSize));
    return fits;
}

// Positions are bytes outside and characters inside. Decoding the rest first keeps a break from
// falling inside a multi-byte character, so `start` must be the first byte of a character, as each
// returned position is. For "é\nab" from 0, two characters are used and the next line starts at
// byte 3.
int GameSystemMgr::Z4FontSetLineText(CCZ4Font* label, Utf8View text, int start) {
    if (!label || !label->getZ4Font() || start < 0 || start >= std::ssize(text))
        return -1;
    const Utf8View rest = text.substr(start);
    const std::u32string characters = Z4StringConvert::Utf8ToUtf32(rest);
    const FittedLine line = fitLine(*label, characters);
    // A text that ends in a line break has been used up as well, so it gives -1 and no empty last
    // line follows.
    const int next = line.used < characters.size()
                         ? start + Z4StringConvert::Utf8CharIndex(rest, static_cast<int>(line.used))
                         : -1;
    label->setText(line.text); // Last, for the text may be the label's own.
    return next;
}

int GameSystemMgr::Z4FontSetLineTextEx(CCZ4FontEx* label, const cLetterList& letters, int start) {
    if (!label || !label->getZ4Font() || start < 0 || start >= letters.size())
        return -1;
    std::u32string characters;
    for (const stLetterInfo& letter : letters.range(start, letters.size() - 1))
        characters += letter.code;
    // One code stands for one letter, so the count can be added to `start` without conversion.
    const size_t used = fitLine(*label, characters).used;
    return used < characters.size() ? start + static_cast<int>(used) : -1;
}
