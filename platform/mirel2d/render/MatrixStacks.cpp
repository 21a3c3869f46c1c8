/*
 * Holds the current matrices, one stack for each type. Popping and loading go through `change`,
 * which flushes the batch before the projection moves, because waiting quads are drawn with the
 * projection on top at the flush.
 */
#include "mirel2d/render/MatrixStacks.h"

#include "mirel2d/render/QuadBatch.h"

namespace mirel2d {

MatrixStacks& MatrixStacks::instance() {
    static MatrixStacks* const stacks = new MatrixStacks;
    return *stacks;
}

MatrixStacks::MatrixStacks() {
    m_stacks.fill({Mat4()});
}

std::vector<Mat4>& MatrixStacks::change(MatrixStackType type) {
    if (type == MatrixStackType::Projection)
        QuadBatch::instance().flush();
    return m_stacks[static_cast<size_t>(type)];
}

const Mat4& MatrixStacks::top(MatrixStackType type) const {
    return m_stacks[static_cast<size_t>(type)].back();
}

void MatrixStacks::push(MatrixStackType type) {
    // The new top equals the old one, so waiting quads are not affected and nothing needs
    // flushing.
    m_stacks[static_cast<size_t>(type)].push_back(top(type));
}

void MatrixStacks::pop(MatrixStackType type) {
    auto& stack = change(type);
    if (stack.size() > 1)
        stack.pop_back();
}

void MatrixStacks::loadIdentity(MatrixStackType type) {
    load(type, Mat4());
}

void MatrixStacks::load(MatrixStackType type, const Mat4& matrix) {
    change(type).back() = matrix;
}

void MatrixStacks::reset() {
    QuadBatch::instance().flush();
    m_stacks.fill({Mat4()});
}

} // namespace mirel2d
