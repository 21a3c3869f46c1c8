#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Geometry.h"
#include "mirel2d/render/Scissor.h"

#include <cstddef>
#include <vector>

namespace mirel2d {

class CustomCommand;
class Image;

/// Where drawing goes: the screen or a render texture.
struct RenderTarget {
    unsigned framebuffer = 0; ///< 0 is the screen
    Rect viewport;            ///< pixels, from the bottom left corner
    Rect world;               ///< the part of the world that fills the viewport

    /// Pixels for one unit of the world, across and upwards.
    Vec2 pixelsPerUnit() const;
    /// The corner of a pixel that is nearest to a point of the world.
    Vec2 snapped(Vec2 point) const;
};

/// Queues the commands that nodes add while they are visited, and plays them by global z-order; equal orders play
/// as they were added. A frame is `beginFrame`, the visit of the scene, `endFrame`. Without a GL context everything
/// runs but nothing is drawn.
class Renderer {
public:
    static Renderer& instance();

    /// Says which part of the world shows in which pixels of the screen, and loads the 2-D projection for it.
    void setScreen(const Rect& viewport, const Rect& world);

    /// Zeroes the counters, sets viewport and projection, switches the scissor off and clears the screen.
    void beginFrame();
    /// Plays the queue. The view then shows the picture.
    void endFrame();

    /// The command is not owned; its z-order is read now, its function when it plays.
    void addCommand(CustomCommand* command);
    /// Plays at once what is queued for the current target, and flushes the batch. Allowed in the middle of a
    /// visit and inside a command.
    void render();

    /// Until `popTarget`, drawing goes to `target`, with a queue, a projection and a scissor of its own and an
    /// identity model-view matrix. Targets nest.
    void pushTarget(const RenderTarget& target);
    /// Plays the target's queue and goes on where `pushTarget` interrupted.
    void popTarget();
    const RenderTarget& getTarget() const { return m_passes.back().target; }
    /// Pixels of the screen for one unit of the world: the scale at which art and glyphs are sharp.
    float getPixelScale() const;

    /// What has been drawn into the current target, whose whole size this is.
    Image readPixels(int width, int height);

    /// With false, frames are visited, played and counted as ever, but the screen's pixels are left alone.
    /// Render textures are still painted.
    void setScreenRasterised(bool rasterised);
    bool isScreenRasterised() const { return m_screenRasterised; }

    /// GL draw calls and vertices since `beginFrame`. The batch counts its own; raw GL drawing adds itself.
    int getDrawCalls() const { return m_drawCalls; }
    int getDrawnVertices() const { return m_drawnVertices; }
    void addDrawCalls(int count) { m_drawCalls += count; }
    void addDrawnVertices(int count) { m_drawnVertices += count; }

private:
    friend class CustomCommand;

    struct Entry {
        float order;
        CustomCommand* command; ///< null once played or destroyed
    };

    /// A target and its share of the queue.
    struct Pass {
        RenderTarget target;
        size_t firstEntry = 0;
        scissor::State scissorAtFirstEntry;
        scissor::State scissorOutside;
    };

    Renderer();
    void forget(const CustomCommand* command);
    void playFrom(size_t first);
    void applyTarget();
    void loadProjection();

    std::vector<Entry> m_queue;
    std::vector<Pass> m_passes; ///< the screen first
    bool m_screenRasterised = true;
    int m_drawCalls = 0;
    int m_drawnVertices = 0;
};

} // namespace mirel2d
