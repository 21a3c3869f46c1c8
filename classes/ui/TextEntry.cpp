/*
 * Builds an edit label and its controller over a label of the screen, which lends its place, size
 * and colours and is then blanked. One shared closure cuts the text to the limit and updates the
 * counter. It runs once at creation, after each input, and after a text set from code.
 */
#include "ui/TextEntry.h"

#include "TextFormat.h"
#include "mirel2d/base/Missing.h"
#include "text/cStringTable.h"
#include "z4/text/Z4StringConvert.h"
#include "z4render/layer/CCZ4UILayer.h"

using namespace mirel2d;

namespace {

constexpr char kEntryFont[] = "font/NanumGothicBold.ttf";
constexpr std::uint8_t kPlaceHolderAlpha = 170;

CTextFieldTTFExt* makeEntryLabel(const CCZ4Font& model, const TextEntryOptions& options) {
    auto* label = CTextFieldTTFExt::textFieldWithPlaceHolder(options.placeHolder, model.getContentSize(),
                                                             options.alignment, kEntryFont, model.getFontSize());
    if (!label)
        return nullptr;
    label->setAnchorPoint({0.5f, 0.5f});
    // The centre of the bounding box, with the anchor in the middle, matches the model's place
    // whatever anchor the model has.
    label->setPosition(model.getBoundingBox().center());
    label->setTextColor(model.getTextColor());
    label->setColorSpaceHolder(Color4B::from(model.getTextColor().rgb(), kPlaceHolderAlpha));
    label->setInputLimit(options.limit);
    label->setDetachOnSend(!options.keepsKeyboardOnEnter);
    return label;
}

// Copies place and size from the label, so the label must be positioned before this runs.
void tieController(CTextField& controller, CTextFieldTTFExt& label, const TextEntryOptions& options) {
    controller.setTrackNode(&label);
    controller.setPosition(label.getPosition());
    controller.setContentSize(label.getContentSize());
    controller.setCustomIMEDelegate(options.imeDelegate);
    controller.UpdateInputLimit(options.limit);
    controller.setParentPosMove(false);
    controller.setExtendArea(0);
    controller.setIsAdjustPositionY(false);
    const cStringTable* texts = cStringTable::sharedClass();
    controller.setTextFieldAboveKeyBoard(true, false, options.limit, texts->getText("IDSM_INPUT"),
                                         texts->getText("IDSM_CANCEL"));
    label.setDelegate(&controller);
}

/// Messages carry UTF-16, in which an emoji takes the room of two characters. Returns the length there.
int cutToMessage(CTextFieldTTFExt& label, int limit) {
    // Counted in UTF-16 units: four letters and one emoji make 6, which is over a limit of 5. The
    // label is rewritten only when something was cut.
    const std::u16string text = Z4StringConvert::Utf8ToUtf16(label.getString());
    const auto fitting = Z4StringConvert::WholeCharacters(text, limit);
    if (fitting.size() < text.size())
        label.setString(Z4StringConvert::Utf16ToUtf8(fitting));
    return static_cast<int>(fitting.size());
}

} // namespace

TextEntry TextEntry::over(CCZ4UILayer* screen, const char* labelName, const TextEntryOptions& options) {
    auto* model = screen->getControlAs<CCZ4Font>(labelName);
    // A control that exists but is no label is reported; one that is absent just gives an empty
    // entry.
    if (!model && screen->hasControl(labelName))
        reportMissing("label", std::string(labelName) + " of " + screen->getMultiSceneName());
    CTextFieldTTFExt* label = model ? makeEntryLabel(*model, options) : nullptr;
    if (!label)
        return {};
    model->setText("");

    TextEntry entry;
    entry.m_label = label;
    entry.m_controller = options.controller ? options.controller : makeAutoreleased<CTextField>();
    tieController(*entry.m_controller, *label, options);

    const RefPtr<CCZ4Font> counter = options.counter ? screen->getControlAs<CCZ4Font>(options.counter) : nullptr;
    // The label is captured as a plain pointer because it stores a copy of this closure in its own
    // input callback, where a counted reference would keep it alive for good. The entry's copy is
    // covered by m_label. The counter is held by reference count, so it lasts as long as the
    // closure.
    entry.m_fitAndCount = [label, counter, limit = options.limit] {
        const int length = cutToMessage(*label, limit);
        if (counter)
            counter->setText(formatText("%d/%d", length, limit));
    };
    // Gives the counter its first value, in place of whatever text the layout had there.
    entry.m_fitAndCount();
    label->setOnInputCallback([fitAndCount = entry.m_fitAndCount, onChange = options.onChange] {
        // The cut comes first, so that onChange reads a text already within the limit.
        fitAndCount();
        if (onChange)
            onChange();
    });
    label->setSendChatCallback(options.onEnter);
    // onEnter reads the text after Enter, so sending must not clear it.
    label->setKeepsTextOnSend(true);

    // Tests and the test agent find it as "<input>NAME".
    label->setName("<input>" + CCZ4UILayer::nameTokenFromString(labelName));
    // The label's position was taken in the coordinates of the model's parent, so it has to be
    // added to that same parent.
    model->getParent()->addChild(label, model->getLocalZOrder());
    model->getParent()->addChild(entry.m_controller, model->getLocalZOrder());
    return entry;
}

void TextEntry::setText(std::string_view text) {
    // `over` sets m_fitAndCount whenever it sets the label, so this one check covers both.
    if (!m_label)
        return;
    m_label->setString(text);
    m_fitAndCount();
}

void TextEntry::openKeyboard() {
    // With the keyboard already up, a second call does nothing.
    if (m_controller && !m_controller->getShowKeyboard())
        m_controller->onClickTrackMode(true);
}

void TextEntry::closeKeyboard() {
    if (m_controller)
        m_controller->onClickTrackMode(false);
}
