#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "mirel2d/base/Mat4.h"

#include <array>
#include <functional>
#include <memory>
#include <string>

namespace mirel2d {

enum class TextHAlignment { Left = 0, Center = 1, Right = 2 };
enum class TextVAlignment { Top = 0, Center = 1, Bottom = 2 };

/// All that decides how a label looks.
struct LabelText {
    std::string text;
    float fontSize = 0;
    Size dimensions; ///< The box to wrap and align in; a side of 0 follows the text.
    TextHAlignment horizontal = TextHAlignment::Left;
    TextVAlignment vertical = TextVAlignment::Top;
    Color4B color;
    /// The bytes of the text from the first up to the second are underlined.
    std::array<size_t, 2> underlined{};

    bool operator==(const LabelText&) const = default;
};

/// Measures and draws one label in one font. The engine has no fonts of its own: a font library fills the slot.
class LabelPainter {
public:
    /// Gives null when the font cannot be loaded.
    using Factory = std::function<std::unique_ptr<LabelPainter>(const std::string& fontFile)>;

    static void setFactory(Factory factory) { s_factory = std::move(factory); }
    /// Null too while the slot is empty.
    static std::unique_ptr<LabelPainter> create(const std::string& fontFile) {
        return s_factory ? s_factory(fontFile) : nullptr;
    }

    virtual ~LabelPainter() = default;

    /// Takes what to draw from now on; gives the size of its box, whose lower left corner is the origin.
    virtual Size layOut(const LabelText& text) = 0;
    /// The place, without width, that the next character of the last line would get in that box.
    virtual Rect endOfText() = 0;
    /// For use inside a draw command.
    virtual void draw(const Mat4& transform) = 0;

private:
    static inline Factory s_factory;
};

} // namespace mirel2d
