#pragma once

#include "mirel2d/render/CustomCommand.h"
#include "mirel2d/scene/Layer.h"

#include <cstdint>

/// The base of the framework's layers: it draws through a command of its own and keeps a touch priority.
class CCZ4Layer : public mirel2d::Layer {
public:
    bool init() override;

    virtual void setIsTouchEnabled(bool enabled) { setTouchEnabled(enabled); }

    /// The priority is a rank that layers compare among themselves, the smaller first. The order in which
    /// touches arrive is that of the scene graph, so all three only store the value, for this layer alone.
    void setTouchPriority(int priority) { m_touchPriority = priority; }
    void recursiveChangeTouchPriority(int priority) { m_touchPriority = priority; }
    virtual void onChangedTouchPriority(int priority) { m_touchPriority = priority; }
    int getTouchPriority() const { return m_touchPriority; }

    /// As in CCZ4Node.
    void draw(mirel2d::Renderer* renderer, const mirel2d::Mat4& transform, std::uint32_t flags) override;
    virtual void onDraw(const mirel2d::Mat4& /*transform*/, std::uint32_t /*flags*/) {}

protected:
    mirel2d::CustomCommand m_customCommand;

private:
    int m_touchPriority = 0;
};
