#pragma once

#include "mirel2d/render/CustomCommand.h"
#include "mirel2d/render/LabelPainter.h"
#include "mirel2d/scene/Node.h"

#include <memory>
#include <string>
#include <string_view>

namespace mirel2d {

/// A UTF-8 text in one font and colour, anchored at its centre. Its content size is its dimensions, or the size of
/// the text where they are 0.
class Label : public Node {
public:
    /// False when the font cannot be loaded.
    bool initWithTTF(std::string_view text, const std::string& fontFile, float fontSize, Size dimensions = {},
                     TextHAlignment horizontal = TextHAlignment::Left,
                     TextVAlignment vertical = TextVAlignment::Top);

    virtual void setString(std::string_view text) { setDisplayedString(text); }
    virtual const std::string& getString() const { return getDisplayedString(); }
    /// What is on the screen. It is the string, except in a text field.
    void setDisplayedString(std::string_view text);
    const std::string& getDisplayedString() const { return m_shown.text; }

    /// Tinted by the node's colour and opacity.
    virtual void setTextColor(const Color4B& color) { m_textColor = color; }
    const Color4B& getTextColor() const { return m_textColor; }
    float getFontSize() const { return m_shown.fontSize; }
    void setDimensions(Size dimensions);
    const Size& getDimensions() const { return m_shown.dimensions; }

    /// Whether a font is loaded.
    bool hasFontAtlas() const { return m_painter != nullptr; }
    /// In the world: where the displayed string would go on. Without width.
    Rect endOfText() const;
    /// Lays the text out and sets the content size; every setter does so. False without
    /// a font.
    virtual bool alignText();

    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) override;

protected:
    /// The colour to draw in, before the node's tint.
    virtual Color4B getDisplayedTextColor() const { return m_textColor; }
    /// See `LabelText::underlined`.
    virtual std::array<size_t, 2> getUnderlined() const { return {}; }
    /// Whether the text, wrapped, would be higher than the dimensions. A single line
    /// never is.
    bool wouldOverflow(std::string_view text);

private:
    std::unique_ptr<LabelPainter> m_painter;
    LabelText m_shown;
    Color4B m_textColor;
    CustomCommand m_command;
    Mat4 m_drawTransform;
};

} // namespace mirel2d
