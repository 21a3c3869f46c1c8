#pragma once

#include "z4render/node/CCZ4Node.h"

namespace mirel2d {
class CCZ4Sprite;
}

/// Covers its area with stretched art, but for one rectangle: dims everything but one control.
class CCZ4PunchedNode : public CCZ4Node {
public:
    /// Autoreleased; null when the file is missing. A sheet or scene that it lacks shows nothing.
    static CCZ4PunchedNode* nodeWithFile(const char* path);
    static CCZ4PunchedNode* nodeWithSheet(const char* path, int sheetNo);
    static CCZ4PunchedNode* nodeWithScene(const char* path, int sceneNo);
    static CCZ4PunchedNode* nodeWithSceneName(const char* path, const char* name);
    /// False the second time.
    bool initWithFile(const char* path);

    /// Stretches the art to it.
    void setContentSize(const mirel2d::Size& size) override;
    /// The hole, in this node's space.
    void setPunchedRect(const mirel2d::Rect& hole);
    /// The hole follows that node, and the art takes its colour and opacity.
    void setPunchedRectWithNode(mirel2d::Node* node) { m_punchedNode = node; }

    void draw(mirel2d::Renderer* renderer, const mirel2d::Mat4& transform, std::uint32_t flags) override;
    void onDraw(const mirel2d::Mat4& transform, std::uint32_t flags) override;

private:
    template <class Select>
    static CCZ4PunchedNode* showing(const char* path, Select select);
    void updatePunchedRect();

    mirel2d::CCZ4Sprite* m_cover = nullptr; ///< a hidden child, drawn once for each strip around the hole
    mirel2d::Rect m_hole;
    mirel2d::RefPtr<mirel2d::Node> m_punchedNode;
};
