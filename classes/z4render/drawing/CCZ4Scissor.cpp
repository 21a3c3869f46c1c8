/*
 * Queues one scissor command before and one after the visited content, so `end` must follow its
 * `begin` before the next `begin` overwrites both.
 */
#include "z4render/drawing/CCZ4Scissor.h"

#include "mirel2d/render/Renderer.h"
#include "z4render/drawing/CCZ4Clipping.h"

using namespace mirel2d;

void CCZ4Scissor::begin(Renderer* renderer, float globalZOrder, const Rect& worldRect) {
    m_begin.init(globalZOrder);
    m_end.init(globalZOrder);
    ccz4MakeScissorRenderCommand(m_begin, m_end, [&] { return worldRect; });
    m_begin.execute();
    renderer->addCommand(&m_begin);
}

void CCZ4Scissor::end(Renderer* renderer) {
    m_end.execute();
    renderer->addCommand(&m_end);
}
