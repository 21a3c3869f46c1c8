#pragma once

#include "mirel2d/render/CustomCommand.h"
#include "mirel2d/scene/Layer.h"

namespace mirel2d {

/// A layer that fills its content with its colour; its opacity is the colour's alpha.
class LayerColor : public Layer {
public:
    /// As large as the world.
    static LayerColor* create(const Color4B& color);
    static LayerColor* create(const Color4B& color, float width, float height);

    bool initWithColor(const Color4B& color);
    bool initWithColor(const Color4B& color, float width, float height);

    void draw(Renderer* renderer, const Mat4& transform, uint32_t flags) override;

protected:
    /// Runs when the renderer plays the layer's command.
    virtual void onDraw(const Mat4& transform, uint32_t flags);

private:
    CustomCommand m_command;
};

} // namespace mirel2d
