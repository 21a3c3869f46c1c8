#pragma once

#include "mirel2d/render/CustomCommand.h"
#include "mirel2d/render/GLState.h"
#include "mirel2d/scene/Node.h"

#include <memory>
#include <string>

namespace mirel2d {

class Texture;

/// A texture, or a part of one, stretched over the node's content and tinted by its colour and opacity. It starts
/// with one unit for each pixel and its anchor in the middle.
class Sprite : public Node {
public:
    /// From a PNG file, found like any other of the game's files; sprites of one file share its texture.
    /// A missing or broken file gives null and one log line.
    static Sprite* create(const std::string& fileName);
    static Sprite* createWithTexture(std::shared_ptr<Texture> texture);

    bool initWithFile(const std::string& fileName);
    bool initWithTexture(std::shared_ptr<Texture> texture);

    /// Empty unless the sprite was made from a file.
    const std::string& getFileName() const { return m_fileName; }
    Texture* getTexture() const { return m_texture.get(); }
    /// Shows only these pixels, counted from the picture's top left corner, and takes their size.
    void setTextureRect(const Rect& pixels);

    /// Textures are premultiplied already, so straight-alpha blending is carried out as its premultiplied equal.
    void setBlendFunc(BlendFunc blend) { m_blend = blend; }
    BlendFunc getBlendFunc() const { return m_blend; }

    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;

private:
    void onDraw() const;

    std::shared_ptr<Texture> m_texture;
    std::string m_fileName;
    Rect m_texCoords;
    BlendFunc m_blend = kBlendPremultiplied;
    CustomCommand m_command;
    Mat4 m_drawTransform;
};

} // namespace mirel2d
