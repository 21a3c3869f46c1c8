/*
 * Edits one line of UTF-8 text and decides which string the label draws. Keyboard input comes in
 * through insertText, setText and deleteBackward, which ask the delegate and then hand the result
 * to setString, where the limit is applied and the label refreshed. Text still being composed is
 * kept apart from the input text and joined to it just for display.
 */
#include "mirel2d/input/TextField.h"

#include "mirel2d/input/IMEDispatcher.h"

#include <algorithm>

namespace mirel2d {

namespace {

// In UTF-8 the bytes after a character's first have the form 10xxxxxx. The two bytes C3 A9
// therefore count as one character.
bool startsCharacter(char byte) {
    return (static_cast<unsigned char>(byte) & 0xC0) != 0x80;
}

/// All of the text for a negative count.
std::string_view firstCharacters(std::string_view text, int count) {
    if (count < 0)
        return text;
    // The cut falls just before the first byte beyond the count, so no character is split. With a
    // count of 2, the bytes 61 C3 A9 62 are cut at index 3, which keeps two characters in three
    // bytes.
    for (size_t i = 0; i < text.size(); ++i) {
        if (startsCharacter(text[i]) && count-- == 0)
            return text.substr(0, i);
    }
    return text;
}

} // namespace

bool TextField::initWithPlaceHolder(std::string_view placeHolder, Size dimensions, TextHAlignment alignment,
                                    const std::string& fontFile, float fontSize) {
    m_placeHolder = placeHolder;
    return initWithTTF(placeHolder, fontFile, fontSize, dimensions, alignment, TextVAlignment::Center);
}

void TextField::setString(std::string_view text) {
    m_inputText = firstCharacters(text, m_inputLimit);
    updateContent();
}

int TextField::getCharCount() const {
    return static_cast<int>(std::ranges::count_if(m_inputText, startsCharacter));
}

void TextField::updateContent() {
    setDisplayedString(isEmpty() ? m_placeHolder : m_inputText + m_composition);
}

void TextField::setPlaceHolder(std::string_view text) {
    m_placeHolder = text;
    if (isEmpty())
        updateContent();
}

Color4B TextField::getDisplayedTextColor() const {
    return isEmpty() && !m_placeHolder.empty() ? m_placeHolderColor : getTextColor();
}

bool TextField::canAttachWithIME() {
    return !m_delegate || !m_delegate->onTextFieldAttachWithIME(this);
}

bool TextField::canDetachWithIME() {
    return !m_delegate || !m_delegate->onTextFieldDetachWithIME(this);
}

void TextField::didAttachWithIME() {
    const std::string& preset = m_keyboardOptions.extraUIText;
    if (m_keyboardOptions.extraUI)
        IMEDispatcher::getInstance()->setEditLineText(preset.empty() ? m_inputText : preset);
}

// The three changes hold the field, since its delegate may remove it from the scene.

void TextField::insertText(std::string_view text) {
    const RefPtr<TextField> held(this);
    // Without a line feed, find gives npos and the whole text is taken. "ab\ncd" inserts "ab" and
    // presses Enter; "cd" is dropped. A delegate that refuses the characters also stops the Enter
    // that came with them.
    const std::string line(text.substr(0, text.find('\n')));
    if (!line.empty()) {
        if (m_delegate && m_delegate->onTextFieldInsertText(this, line))
            return;
        setString(m_inputText + line);
    }
    if (line.size() < text.size())
        pressEnter();
}

void TextField::setText(std::string_view text) {
    const RefPtr<TextField> held(this);
    const std::string line(text.substr(0, text.find('\n')));
    if (m_delegate && m_delegate->onTextFieldSetText(this, line))
        return;
    // Unlike in insertText, an empty line goes through, since it clears the field.
    setString(line);
    if (line.size() < text.size())
        pressEnter();
}

void TextField::deleteBackward() {
    if (m_inputText.empty())
        return;
    const RefPtr<TextField> held(this);
    // Both the kept and the deleted part are views into this copy, so they stay valid if the
    // delegate changes the field's text while it is asked.
    const std::string before = m_inputText;
    const std::string_view kept = firstCharacters(before, std::max(getCharCount() - 1, 0));
    if (!m_delegate || !m_delegate->onTextFieldDeleteBackward(this, std::string_view(before).substr(kept.size())))
        setString(kept);
}

void TextField::setComposition(std::string_view text) {
    // The count can exceed the limit, because lowering the limit does not cut the present text.
    const bool isFull = m_inputLimit >= 0 && getCharCount() >= m_inputLimit;
    m_composition = isFull ? "" : text;
    updateContent();
}

std::array<size_t, 2> TextField::getUnderlined() const {
    // The search runs from the end because the same letters may stand earlier: with input "na" and
    // composition "na" the range is 2 to 4. If the composition is not in the displayed string, the
    // range is empty.
    const size_t start = m_composition.empty() ? std::string::npos : getDisplayedString().rfind(m_composition);
    return start == std::string::npos ? std::array<size_t, 2>{} : std::array{start, start + m_composition.size()};
}

void TextField::pressEnter() {
    if (!m_delegate || !m_delegate->onTextFieldInsertText(this, "\n"))
        detachWithIME();
}

} // namespace mirel2d
