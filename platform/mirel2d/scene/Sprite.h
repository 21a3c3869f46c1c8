#pragma once

#include "mirel2d/render/CustomCommand.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/scene/Node.h"

#include <memory>

namespace mirel2d {

class Texture;

/// A texture, or a part of one, stretched over the node's content and tinted by its colour and opacity. It starts
/// with one unit for each pixel and its anchor in the middle.
class Sprite : public Node {
public:
    static Sprite* createWithTexture(std::shared_ptr<Texture> texture);

    bool initWithTexture(std::shared_ptr<Texture> texture);

    Texture* getTexture() const { return m_texture.get(); }
    /// Shows only these pixels, counted from the picture's top left corner, and takes their size.
    void setTextureRect(const Rect& pixels);

    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;

private:
    void onDraw() const;

    std::shared_ptr<Texture> m_texture;
    Rect m_texCoords;
    CustomCommand m_command;
    Mat4 m_drawTransform;
};

} // namespace mirel2d
