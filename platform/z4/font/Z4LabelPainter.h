#pragma once

#include "mirel2d/render/LabelPainter.h"
#include "z4/font/Z4Font.h"
#include "z4/font/Z4TextMesh.h"

#include <memory>
#include <string>

/// Draws an engine label with a `Z4Font`.
class Z4LabelPainter : public mirel2d::LabelPainter {
public:
    /// Null when the font cannot be loaded.
    static std::unique_ptr<mirel2d::LabelPainter> create(const std::string& fontFile);

    explicit Z4LabelPainter(Z4Ptr<Z4Font> font);

    mirel2d::Size layOut(const mirel2d::LabelText& text) override;
    mirel2d::Rect endOfText() override;
    void draw(const mirel2d::Mat4& transform) override;

private:
    bool render(Z4FontRenderI& sink);
    void underline(Z4FontRenderI& sink) const;
    FTLayout::Text placedText() const;

    Z4Ptr<Z4Font> m_font;
    Z4TextMesh m_mesh;
    mirel2d::LabelText m_text;
    mirel2d::Size m_size;
    float m_lineLength = 0; ///< In glyph units.
    float m_baseline = 0;   ///< Of the first line.
};
