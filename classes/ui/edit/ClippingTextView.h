#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Ref.h"
#include "z4/text/TextView.h"

#include <string>

namespace mirel2d {
class CCZ4Font;
}
class CCZ4ClippingLayer;
class CCZ4UILayerEx;

/// One line of typed text, seen through the rectangle of a template label. Of a longer one it shows the end.
class ClippingTextView : public mirel2d::Ref {
public:
    ClippingTextView();
    ~ClippingTextView() override;

    /// Puts `layer`, whose label `controlName` shows the text, behind a window beside the template in its parent.
    void InitClippingTextView(mirel2d::CCZ4Font* templateLabel, CCZ4UILayerEx* layer, Utf8View controlName);
    void SetText(Utf8View text, bool caret);
    void SetTextColour(const mirel2d::Color4B& colour);
    void SetUITouchPriority(int priority);

private:
    mirel2d::RefPtr<CCZ4ClippingLayer> m_clippingLayer;
    mirel2d::RefPtr<mirel2d::CCZ4Font> m_label;
};
