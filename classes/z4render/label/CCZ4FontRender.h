#pragma once

#include "mirel2d/base/Mat4.h"
#include "mirel2d/render/CustomCommand.h"
#include "z4/font/Z4TextMesh.h"

namespace mirel2d {
class Renderer;
}

/// Mixed into every text node: keeps its glyphs recorded, so that an unchanged text is not laid out again.
///
/// The recording is drawn in one of two ways. With `s_bUseZ4FontRender` on, `addRenderQueue` records while the tree
/// is visited and queues a command of its own. With it off, the node queues its own command and calls
/// `drawImmediately` from there.
class CCZ4FontRender {
public:
    /// A recording with the command that draws it.
    class CCZ4FontRenderCommand : public Z4TextMesh {
    public:
        explicit CCZ4FontRenderCommand(Source source);
        /// Queues the command, if there is a renderer and something to draw.
        void apply(mirel2d::Renderer* renderer, float globalZOrder, const mirel2d::Mat4& transform);

    private:
        mirel2d::CustomCommand m_command;
        mirel2d::Mat4 m_transform;
    };

    static inline bool s_bUseZ4FontRender = false;

    CCZ4FontRender();
    virtual ~CCZ4FontRender() = default;

    /// Renders the node's text; false discards what was rendered. The sink is null when the node draws immediately:
    /// it then renders into `recorder()`.
    virtual bool OnUpdateZ4FontRender(Z4FontRenderI* sink) = 0;
    /// To be called whenever what the node shows changes.
    virtual void setDirtyZ4FontRenderState() { m_recorder.invalidate(); }

    /// True when the text is taken care of; false when the node has to draw immediately.
    bool addRenderQueue(mirel2d::Renderer* renderer, float globalZOrder, const mirel2d::Mat4& transform);
    /// Draws now, inside a draw command, after recording again if need be.
    void drawImmediately(const mirel2d::Mat4& transform);

    CCZ4FontRenderCommand& recorder() { return m_recorder; }

private:
    bool m_batching = false; ///< The switch as `addRenderQueue` last saw it.
    CCZ4FontRenderCommand m_recorder;
};
