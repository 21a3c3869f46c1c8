#pragma once

#include "mirel2d/base/Mat4.h"

#include <array>
#include <vector>

namespace mirel2d {

enum class MatrixStackType { ModelView = 0, Projection = 1, Texture = 2 };

/// The three matrix stacks. None is ever empty. A change of the projection flushes the quad batch.
class MatrixStacks {
public:
    static MatrixStacks& instance();

    const Mat4& top(MatrixStackType type) const;
    /// Pushes a copy of the top.
    void push(MatrixStackType type);
    /// The last matrix stays.
    void pop(MatrixStackType type);
    void loadIdentity(MatrixStackType type);
    void load(MatrixStackType type, const Mat4& matrix);
    /// Back to one identity matrix on each stack.
    void reset();

private:
    MatrixStacks();
    std::vector<Mat4>& change(MatrixStackType type);

    std::array<std::vector<Mat4>, 3> m_stacks;
};

} // namespace mirel2d
