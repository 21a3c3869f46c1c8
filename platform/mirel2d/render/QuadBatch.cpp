/*
 * Gathers vertices, moved to world coordinates on the CPU, and sends them with 16-bit indices in
 * one indexed draw. An addition first calls `prepare`, which flushes if the waiting content cannot
 * share a draw with the new, then pushes indices and last lets `append` push the vertices. `flush`
 * draws, or only counts while discarding, and then empties the batch and forgets its textures. The
 * textures are held as bare pointers, so one that is changed or destroyed must call `flushIfUsing`
 * first.
 */
#include "mirel2d/render/QuadBatch.h"

#include "mirel2d/render/FramePrint.h"
#include "mirel2d/render/GLProgram.h"
#include "mirel2d/render/GLProgramCache.h"
#include "mirel2d/render/MatrixStacks.h"
#include "mirel2d/render/Renderer.h"
#include "mirel2d/render/Texture.h"

#include <algorithm>

namespace mirel2d {
namespace {

/// What 16-bit indices can reach, in whole triangles.
constexpr size_t kMaxVertices = 65535;

bool isCoverage(const Texture* texture) {
    return texture && texture->format() == Texture::Format::Coverage;
}

void bindOrClear(const Texture* texture, int unit) {
    if (texture)
        texture->bind(unit);
    else
        gl::bindTexture2D(0, unit);
}

} // namespace

QuadBatch& QuadBatch::instance() {
    // Never destroyed: textures in other statics still ask for it at exit.
    static QuadBatch* const batch = new QuadBatch;
    return *batch;
}

void QuadBatch::addRect(const Texture* texture, const Mat4& transform, const Rect& rect, const Rect& texRect,
                        Color4B color, BlendFunc blend) {
    const float left = rect.origin.x, right = left + rect.size.width;
    const float bottom = rect.origin.y, top = bottom + rect.size.height;
    const float u0 = texRect.origin.x, u1 = u0 + texRect.size.width;
    const float v0 = texRect.origin.y, v1 = v0 + texRect.size.height;
    // The top corners get `v0` because texture rows start at the top while y points upwards.
    addQuad(texture, transform,
            {{{{left, top}, {u0, v0}, color},
              {{right, top}, {u1, v0}, color},
              {{right, bottom}, {u1, v1}, color},
              {{left, bottom}, {u0, v1}, color}}},
            blend);
}

void QuadBatch::addRect(const Mat4& transform, const Rect& rect, Color4B color) {
    // Without a texture the weights pick plain white, so the empty texture rectangle has no
    // effect.
    addRect(nullptr, transform, rect, Rect(), color);
}

void QuadBatch::addQuad(const Texture* texture, const Mat4& transform, const std::array<Vertex, 4>& corners,
                        BlendFunc blend) {
    prepare(texture, blend, corners.size());
    // Read after `prepare`, whose flush may have emptied the batch. With 8 vertices waiting, the
    // two triangles are 8, 9, 10 and 8, 10, 11.
    const size_t first = m_vertices.size();
    for (size_t corner : {0, 1, 2, 0, 2, 3})
        m_indices.push_back(static_cast<uint16_t>(first + corner));
    append(texture, transform, corners);
}

void QuadBatch::addTriangles(const Texture* texture, const Mat4& transform, std::span<const Vertex> vertices,
                             BlendFunc blend) {
    while (vertices.size() >= 3) {
        // Rounds down to whole triangles and caps at one full batch. Of 70000 vertices the first
        // round takes 65535, the second 4464, and the last one is dropped.
        const size_t count = std::min(vertices.size() / 3 * 3, kMaxVertices);
        prepare(texture, blend, count);
        // The vertices are appended after this loop, so the size stays the base of every index in
        // it.
        for (size_t i = 0; i < count; ++i)
            m_indices.push_back(static_cast<uint16_t>(m_vertices.size() + i));
        append(texture, transform, vertices.first(count));
        vertices = vertices.subspan(count);
    }
}

void QuadBatch::prepare(const Texture* texture, BlendFunc blend, size_t vertexCount) {
    // A reference, so after a flush it shows the cleared slot and the new texture can go in. Plain
    // colour takes neither slot and never forces a flush by its texture.
    const Texture*& slot = isCoverage(texture) ? m_coverageTexture : m_colorTexture;
    const bool slotTaken = texture && slot && slot != texture;
    // 16383 quads hold 65532 vertices; four more would pass 65535, so the next quad starts a new
    // batch.
    if (slotTaken || blend != m_blend || m_vertices.size() + vertexCount > kMaxVertices)
        flush();
    if (texture)
        slot = texture;
    m_blend = blend;
}

void QuadBatch::append(const Texture* texture, const Mat4& transform, std::span<const Vertex> vertices) {
    std::array<uint8_t, 4> source{};
    // One weight is full and the others are zero; the attribute is normalised, so 255 reaches the
    // shader as 1.
    source[!texture ? 2 : isCoverage(texture) ? 1 : 0] = 255;

    const auto& m = transform.m;
    for (const Vertex& vertex : vertices) {
        const auto [x, y] = vertex.position;
        // The matrix is stored by columns. The z row is left out, but w is kept, so perspective
        // transforms still work after the GPU's division.
        m_vertices.push_back({m[0] * x + m[4] * y + m[12], m[1] * x + m[5] * y + m[13], m[3] * x + m[7] * y + m[15],
                              vertex.texCoord.x, vertex.texCoord.y, vertex.color.premultiplied(), source});
    }
}

void QuadBatch::flush() {
    // Drawing sets cached state, and every setter asks for a flush.
    if (m_vertices.empty() || m_flushing)
        return;
    m_flushing = true;
    if (!m_discarding)
        draw();
    else if (FramePrint::isBeingTaken())
        addToFramePrint();
    // Counted in discarded frames too, and before the vertices are cleared.
    Renderer::instance().addDrawCalls(1);
    Renderer::instance().addDrawnVertices(static_cast<int>(m_vertices.size()));
    m_vertices.clear();
    m_indices.clear();
    m_colorTexture = m_coverageTexture = nullptr;
    m_flushing = false;
}

void QuadBatch::flushIfUsing(const Texture& texture) {
    if (&texture == m_colorTexture || &texture == m_coverageTexture)
        flush();
}

// What waits was added under the old setting, so it is flushed before the switch.
void QuadBatch::setDiscarding(bool discarding) {
    flush();
    m_discarding = discarding;
}

void QuadBatch::addToFramePrint() const {
    const scissor::State clip = scissor::state();
    // A scissor that is off and one that covers the whole viewport give the same print.
    const Rect window = clip.enabled ? clip.rect : scissor::screenRect();
    const Texture* const textures[] = {m_colorTexture, m_coverageTexture};
    FramePrint::add(m_vertices.data(), m_vertices.size() * sizeof(Packed));
    FramePrint::add(textures, sizeof textures);
    FramePrint::add(&m_blend, sizeof m_blend);
    FramePrint::add(&window, sizeof window);
    FramePrint::add(&MatrixStacks::instance().top(MatrixStackType::Projection), sizeof(Mat4));
}

void QuadBatch::draw() {
    GLProgram* program = GLProgramCache::instance().getGLProgram(GLProgramCache::kQuadBatch);
    if (!program->use())
        return;
    // The vertices are already in world coordinates, so the model-view matrix is the identity.
    program->setUniformsForBuiltins(Mat4());
    // Binding may create and fill the texture at this point; the flushes it asks for return at
    // once because `m_flushing` is set.
    bindOrClear(m_coverageTexture, 1);
    bindOrClear(m_colorTexture, 0);
    gl::blendFunc(m_blend.src, m_blend.dst);
    gl::enableVertexAttribs(gl::kFlagPosition | gl::kFlagColor | gl::kFlagTexCoord | gl::kFlagSource);

    const Packed& first = m_vertices.front();
    // With a buffer object bound, GL would read the pointers below as offsets into it instead of
    // addresses in memory.
    glBindBuffer(GL_ARRAY_BUFFER, 0);
    glBindBuffer(GL_ELEMENT_ARRAY_BUFFER, 0);
    glVertexAttribPointer(gl::kAttribPosition, 3, GL_FLOAT, GL_FALSE, sizeof(Packed), &first.x);
    glVertexAttribPointer(gl::kAttribTexCoord, 2, GL_FLOAT, GL_FALSE, sizeof(Packed), &first.u);
    glVertexAttribPointer(gl::kAttribColor, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Packed), &first.color);
    glVertexAttribPointer(gl::kAttribSource, 4, GL_UNSIGNED_BYTE, GL_TRUE, sizeof(Packed), first.source.data());
    glDrawElements(GL_TRIANGLES, static_cast<GLsizei>(m_indices.size()), GL_UNSIGNED_SHORT, m_indices.data());
}

} // namespace mirel2d
