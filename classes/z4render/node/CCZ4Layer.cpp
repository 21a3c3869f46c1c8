/*
 * Sets the layer's default GL program and queues a command at each draw, so that onDraw runs when
 * the renderer plays its queue and not during the visit.
 */
#include "z4render/node/CCZ4Layer.h"

#include "mirel2d/render/GLProgramCache.h"
#include "mirel2d/render/Renderer.h"

using namespace mirel2d;

bool CCZ4Layer::init() {
    setGLProgram(GLProgramCache::instance().getGLProgram(GLProgramCache::kPositionTextureColor));
    return Layer::init();
}

void CCZ4Layer::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    m_customCommand.init(getGlobalZOrder(), transform, flags);
    m_customCommand.func = [this] { onDraw(m_customCommand.getTransform(), m_customCommand.getFlags()); };
    renderer->addCommand(&m_customCommand);
}
