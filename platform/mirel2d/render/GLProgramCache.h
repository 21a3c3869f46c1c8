#pragma once

#include <map>
#include <memory>
#include <string>
#include <string_view>

namespace mirel2d {

class GLProgram;

/// The engine's programs by key. They live as long as the process, so a plain pointer to one stays good.
class GLProgramCache {
public:
    /// Texture x vertex colour. With the int uniform `kUniformAlphaTexture` at 1, alpha comes from texture unit 1.
    static constexpr const char* kPositionTextureColor = "Q9ShaderPositionTextureColor";
    /// The rgb of the uniform u_textColor, with its alpha x the texture's alpha.
    static constexpr const char* kPositionTextureTextColor = "Q9ShaderPositionTexture_uTextColor";
    /// Texture x `kUniformColor`.
    static constexpr const char* kPositionTextureUniformColor = "ShaderPositionTexture_uColor";
    static constexpr const char* kPositionColor = "ShaderPositionColor";
    static constexpr const char* kPositionUniformColor = "ShaderPosition_uColor";
    /// Vertex colour, premultiplied, cut off where the texture coordinate is longer than 1: dots and round caps.
    static constexpr const char* kPositionLengthTextureColor = "ShaderPositionLengthTextureColor";
    /// The quad batch's own.
    static constexpr const char* kQuadBatch = "ShaderQuadBatch";

    static constexpr const char* kUniformColor = "u_color";
    static constexpr const char* kUniformAlphaTexture = "u_alphaTexture";

    static GLProgramCache& instance();

    /// Null for an unknown key. Needs no context.
    GLProgram* getGLProgram(std::string_view key) const;

private:
    GLProgramCache();
    ~GLProgramCache();

    std::map<std::string, std::unique_ptr<GLProgram>, std::less<>> m_programs;
};

} // namespace mirel2d
