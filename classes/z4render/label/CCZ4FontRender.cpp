/*
 * Records a text node's glyphs once and draws the recording again until it is invalidated, either
 * as a queued command or at once. While batching is off, addRenderQueue returns false and the node
 * has to call drawImmediately from its own command.
 */
#include "z4render/label/CCZ4FontRender.h"

#include "mirel2d/render/Renderer.h"

#include <utility>

using namespace mirel2d;

CCZ4FontRender::CCZ4FontRenderCommand::CCZ4FontRenderCommand(Source source) : Z4TextMesh(std::move(source)) {
    m_command.func = [this] { draw(m_transform); };
}

void CCZ4FontRender::CCZ4FontRenderCommand::apply(Renderer* renderer, float globalZOrder, const Mat4& transform) {
    if (!renderer || quadCount() == 0)
        return;
    m_transform = transform;
    m_command.init(globalZOrder);
    renderer->addCommand(&m_command);
}

CCZ4FontRender::CCZ4FontRender()
    : m_recorder([this](Z4FontRenderI& sink) { return OnUpdateZ4FontRender(m_batching ? &sink : nullptr); }) {}

bool CCZ4FontRender::addRenderQueue(Renderer* renderer, float globalZOrder, const Mat4& transform) {
    // Both ways of drawing share one recorder and m_batching picks its sink, so when the switch
    // flips the old recording must go before the next update.
    if (std::exchange(m_batching, s_bUseZ4FontRender) != s_bUseZ4FontRender) {
        if (m_batching)
            setDirtyZ4FontRenderState();
        else
            m_recorder.clear();
    }
    if (!m_batching)
        return false;
    m_recorder.update(transform);
    m_recorder.apply(renderer, globalZOrder, transform);
    return true;
}

void CCZ4FontRender::drawImmediately(const Mat4& transform) {
    m_recorder.update(transform);
    m_recorder.draw(transform);
}
