/*
 * Queues one fixed rectangle in the shared quad batch under the given transform.
 */
#include "z4render/node/CCZ4TestNode.h"

#include "mirel2d/render/QuadBatch.h"

using namespace mirel2d;

void CCZ4TestNode::onDraw(const Mat4& transform, std::uint32_t) {
    QuadBatch::instance().addRect(transform, Rect::fromEdges(200, 200, 400, 400), kZ4White);
}
