#pragma once

#include "mirel2d/base/Mat4.h"

#include <cstdint>
#include <functional>

namespace mirel2d {

/// A piece of drawing that a node keeps as a member and adds to the renderer in each `draw`:
///
///     m_command.init(getGlobalZOrder());
///     m_command.func = [this, transform] { QuadBatch::instance().addRect(transform, m_rect, m_color); };
///     renderer->addCommand(&m_command);
///
/// A command that is destroyed while it waits leaves the queue.
class CustomCommand {
public:
    /// The visit flag that marks a command as drawn in three dimensions.
    static constexpr uint32_t kFlagRenderAs3D = 0x10;

    CustomCommand() = default;
    ~CustomCommand();
    CustomCommand(const CustomCommand&) = delete;
    CustomCommand& operator=(const CustomCommand&) = delete;

    void init(float globalZOrder) { init(globalZOrder, Mat4(), 0); }
    /// The world is flat, so a 3-D command takes its turn like any other; its transform brings the perspective.
    void init(float globalZOrder, const Mat4& transform, uint32_t flags) {
        m_globalZOrder = globalZOrder;
        m_transform = transform;
        m_flags = flags;
    }

    float getGlobalOrder() const { return m_globalZOrder; }
    /// What `init` was given. A function that captured these instead would allocate in every frame.
    const Mat4& getTransform() const { return m_transform; }
    uint32_t getFlags() const { return m_flags; }

    void execute() const {
        if (func)
            func();
    }

    std::function<void()> func;

private:
    friend class Renderer;

    float m_globalZOrder = 0;
    Mat4 m_transform;
    uint32_t m_flags = 0;
    int m_timesQueued = 0;
};

} // namespace mirel2d
