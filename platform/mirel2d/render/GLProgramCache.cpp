/*
 * Holds the shader sources of the built-in programs and makes one GLProgram from each row of a
 * table. The constructor wraps a row's statements in shared declarations and a main function.
 * Compiling is left to GLProgram, which does it at first use.
 */
#include "mirel2d/render/GLProgramCache.h"

#include "mirel2d/render/GLProgram.h"

namespace mirel2d {
namespace {

// One vertex shader serves all programs but the batch's; linking drops what a fragment shader does not read.
constexpr const char* kVertexShader = R"(
uniform mat4 u_mvpMatrix;
attribute vec4 a_position;
attribute vec4 a_color;
attribute vec2 a_texCoord;
varying vec4 v_color;
varying vec2 v_texCoord;
void main() {
    gl_Position = u_mvpMatrix * a_position;
    v_color = a_color;
    v_texCoord = a_texCoord;
})";

// The batch has transformed its vertices already; their third number is the divisor of a perspective.
constexpr const char* kBatchVertexShader = R"(
uniform mat4 u_mvpMatrix;
attribute vec3 a_position;
attribute vec4 a_color;
attribute vec2 a_texCoord;
attribute vec3 a_source;
varying vec4 v_color;
varying vec2 v_texCoord;
varying vec3 v_source;
void main() {
    gl_Position = u_mvpMatrix * vec4(a_position.xy, 0.0, a_position.z);
    v_color = a_color;
    v_texCoord = a_texCoord;
    v_source = a_source;
})";

// Medium precision cannot address the single pixels of a large atlas.
constexpr const char* kFragmentDeclarations = R"(
#ifdef GL_FRAGMENT_PRECISION_HIGH
precision highp float;
#else
precision mediump float;
#endif
uniform sampler2D u_texture0;
uniform sampler2D u_texture1;
uniform int u_alphaTexture;
uniform vec4 u_color;
uniform vec4 u_textColor;
varying vec4 v_color;
varying vec2 v_texCoord;
varying vec3 v_source;
)";

// The body is just the statements inside main and may use the names in kFragmentDeclarations.
struct ProgramSource {
    const char* key;
    const char* vertexShader;
    const char* fragmentBody;
};

// In the length program, step gives 1 up to a length of 1 and 0 beyond: the coordinate (0.6, 0.8)
// is drawn, (1, 1) is not. In the batch program, a_source weighs three sources: (1, 0, 0) gives
// the first texture, (0, 1, 0) the alpha of the second and (0, 0, 1) the plain vertex colour, each
// times the vertex colour. One program can thus draw all three kinds without a switch.
constexpr ProgramSource kPrograms[] = {
    {GLProgramCache::kPositionTextureColor, kVertexShader,
     "vec4 texel = texture2D(u_texture0, v_texCoord);"
     "if (u_alphaTexture == 1) texel.a = texture2D(u_texture1, v_texCoord).a;"
     "gl_FragColor = v_color * texel;"},
    {GLProgramCache::kPositionTextureTextColor, kVertexShader,
     "gl_FragColor = vec4(u_textColor.rgb, u_textColor.a * texture2D(u_texture0, v_texCoord).a);"},
    {GLProgramCache::kPositionTextureUniformColor, kVertexShader,
     "gl_FragColor = u_color * texture2D(u_texture0, v_texCoord);"},
    {GLProgramCache::kPositionColor, kVertexShader, "gl_FragColor = v_color;"},
    {GLProgramCache::kPositionUniformColor, kVertexShader, "gl_FragColor = u_color;"},
    {GLProgramCache::kPositionLengthTextureColor, kVertexShader,
     "gl_FragColor = vec4(v_color.rgb, 1.0) * v_color.a * step(length(v_texCoord), 1.0);"},
    {GLProgramCache::kQuadBatch, kBatchVertexShader,
     "vec4 art = texture2D(u_texture0, v_texCoord);"
     "float coverage = texture2D(u_texture1, v_texCoord).a;"
     "gl_FragColor = v_color * (art * v_source.x + (coverage * v_source.y + v_source.z));"},
};

} // namespace

GLProgramCache& GLProgramCache::instance() {
    // Never destroyed: at exit the GL driver may be gone first.
    static GLProgramCache* const cache = new GLProgramCache;
    return *cache;
}

GLProgramCache::GLProgramCache() {
    for (const ProgramSource& source : kPrograms) {
        // The declarations include v_source, which kVertexShader does not write. GLSL ES accepts
        // that as long as the body does not read it, so only a row with kBatchVertexShader may use
        // it.
        const std::string fragmentShader =
            std::string(kFragmentDeclarations) + "void main() {" + source.fragmentBody + "}";
        // The key doubles as the program's name, which is what the log shows when a shader fails.
        m_programs[source.key] = std::make_unique<GLProgram>(source.key, source.vertexShader, fragmentShader);
    }
}

// Defined here because the header only declares GLProgram, and unique_ptr needs the complete type
// to delete it.
GLProgramCache::~GLProgramCache() = default;

GLProgram* GLProgramCache::getGLProgram(std::string_view key) const {
    // The map's transparent std::less<> lets a string_view be looked up without building a string.
    const auto found = m_programs.find(key);
    return found == m_programs.end() ? nullptr : found->second.get();
}

} // namespace mirel2d
