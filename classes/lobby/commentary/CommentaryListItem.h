#pragma once

#include "ui/layer/CCZ4UILayerEx.h"

/// A remark of the commentary. It is as high as its text needs.
class CommentaryListItem : public CCZ4UILayerEx {
public:
    static CommentaryListItem* simpleUI(const mirel2d::Color4B& color, Utf8View text);
    void InitUI(const mirel2d::Color4B& color, Utf8View text);
};
