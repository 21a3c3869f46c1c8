/*
 * Queues a command at each draw that calls onDraw once the renderer plays its queue. The command
 * is a member and captures the node, so the node must live until then.
 */
#include "z4render/node/CCZ4Node.h"

#include "mirel2d/render/GLProgramCache.h"
#include "mirel2d/render/Renderer.h"

using namespace mirel2d;

CCZ4Node* CCZ4Node::node() {
    return makeAutoreleased<CCZ4Node>();
}

CCZ4Node::CCZ4Node() {
    setGLProgram(GLProgramCache::instance().getGLProgram(GLProgramCache::kPositionTextureColor));
}

void CCZ4Node::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    m_customCommand.init(getGlobalZOrder(), transform, flags);
    m_customCommand.func = [this] { onDraw(m_customCommand.getTransform(), m_customCommand.getFlags()); };
    renderer->addCommand(&m_customCommand);
}
