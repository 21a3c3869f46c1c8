#include "mirel2d/render/GLProgram.h"
#include "mirel2d/render/GLProgramCache.h"
#include "mirel2d/render/MatrixStacks.h"
#include "tests/support/Stage.h"
#include "z4/font/Z4Font.h"
#include "z4/res/Z4ResManager.h"
#include "z4render/drawing/CCZ4Render.h"
#include "z4render/drawing/CZ4GLMirelV3.h"
#include "z4render/node/CCZ4RotateNode.h"

#include <gmock/gmock.h>

using namespace mirel2d;

namespace {

TEST(Resources, AreSharedByNameUntilTheLastRelease) {
    const Stage stage({.launchGame = false});
    Z4ResManager& manager = *Z4ResManager::Singleton();
    std::vector<std::string> loaded;
    manager.setListener(&loaded, [&](Z4ResObj*, const char* name, Z4ResKind) { loaded.emplace_back(name); });
    {
        const Z4Ptr<Z4Font> first(Z4Font::Font("font/NanumGothic.ttf", 24));
        const Z4Ptr<Z4Font> second(Z4Font::Font("font/NanumGothic.ttf", 24));
        const Z4Ptr<Z4Font> larger(Z4Font::Font("font/NanumGothic.ttf", 32));
        EXPECT_EQ(first, second);
    }
    manager.eraseListener(&loaded);
    EXPECT_THAT(loaded, testing::ElementsAre("font/NanumGothic.ttf_24", "font/NanumGothic.ttf_32"));
    EXPECT_EQ(manager.Find("font/NanumGothic.ttf_24", kZ4ResFont), nullptr);
}

TEST(GLFacade, ReachesTheEnginesMatricesOnlyWhileItHasAProgram) {
    const Stage stage({.launchGame = false});
    const auto top = [](MatrixStackType type) { return MatrixStacks::instance().top(type); };
    const Mat4 modelView = top(MatrixStackType::ModelView);
    const Mat4 projection = top(MatrixStackType::Projection);
    CZ4GL* const outside = CZ4GL::getInstance();
    {
        CZ4GLMirelV3 facade;
        facade.Translatef(5, 5, 0);
        EXPECT_FALSE(facade.Init(nullptr));
        EXPECT_EQ(top(MatrixStackType::ModelView), modelView);

        ASSERT_TRUE(
            facade.Init(GLProgramCache::instance().getGLProgram(GLProgramCache::kPositionTextureTextColor)));
        CZ4GL& gl = *CZ4GL::getInstance();
        gl.PushMatrix();
        gl.Translatef(10, 20, 0);
        gl.Scalef(2, 2, 1);
        gl.Color4ub(1, 2, 3, 4, "no such uniform");
        EXPECT_EQ(top(MatrixStackType::ModelView).transform(Vec2{1, 1}), modelView.transform(Vec2{12, 22}));
        gl.PopMatrix();
        EXPECT_EQ(top(MatrixStackType::ModelView), modelView);

        CCZ4RotateNode turned;
        turned.setRotate(0, 0, 90, 60);
        turned._onBeforeDraw(true);
        EXPECT_EQ(top(MatrixStackType::ModelView), turned.multipleParentTransform(modelView));
        turned._onAfterDraw(true);
        EXPECT_EQ(top(MatrixStackType::ModelView), modelView);

        gl.MatrixMode(CZ4GL::kProjection);
        gl.MatrixMode(7);
        gl.PushMatrix();
        gl.LoadIdentity();
        EXPECT_EQ(top(MatrixStackType::Projection), Mat4());
        gl.LoadMatrixf(Mat4::translation(3, 4).data());
        EXPECT_EQ(top(MatrixStackType::Projection), Mat4::translation(3, 4));
        gl.PopMatrix();
        EXPECT_EQ(top(MatrixStackType::Projection), projection);
    }
    EXPECT_EQ(CZ4GL::getInstance(), outside);
    Mat4 withoutHost = Mat4::translation(1, 1);
    outside->GetModelView(withoutHost.m.data());
    EXPECT_EQ(withoutHost, Mat4());
}

TEST(GLFacade, SetsTheUniformsOfItsTopProgramAndTheEnginesBlending) {
    const Stage stage({.launchGame = false});
    GLProgram program("uniforms", "void main() { gl_Position = vec4(0.0); }",
                      "precision mediump float; uniform float a[2]; uniform vec2 b[2]; uniform vec3 c[2];"
                      "uniform vec4 d[2]; void main() { gl_FragColor = vec4(a[0] + a[1], b[0] + b[1], 0.0) +"
                      "vec4(c[0] + c[1], 0.0) + d[0] + d[1]; }");
    CZ4GLMirelV3 facade(&program);
    const auto current = [] {
        GLint name = 0;
        glGetIntegerv(GL_CURRENT_PROGRAM, &name);
        return name;
    };
    const GLint own = current();
    facade.pushGLProgram(GLProgramCache::instance().getGLProgram(GLProgramCache::kPositionColor));
    EXPECT_NE(current(), own);
    facade.popGLProgram();
    EXPECT_EQ(current(), own);

    const float numbers[] = {1, 2, 3, 4, 5, 6, 7, 8};
    facade.setUniformLocationWith1fv("a", numbers, 2);
    facade.setUniformLocationWith2fv("b", numbers, 2);
    facade.setUniformLocationWith3fv("c", numbers, 2);
    facade.setUniformLocationWith4fv("d", numbers, 2);
    facade.setUniformLocationWith1f("a", 9);
    facade.setUniformLocationWith2f("b", 9, 8);
    facade.setUniformLocationWith3f("c", 9, 8, 7);
    facade.setUniformLocationWith4f("d", 9, 8, 7, 6);
    const std::pair<const char*, std::vector<float>> uniforms[] = {
        {"a[0]", {9}},       {"a[1]", {2}},       {"b[0]", {9, 8}},       {"b[1]", {3, 4}},
        {"c[0]", {9, 8, 7}}, {"c[1]", {4, 5, 6}}, {"d[0]", {9, 8, 7, 6}}, {"d[1]", {5, 6, 7, 8}}};
    for (const auto& [uniform, value] : uniforms) {
        std::vector<float> found(value.size());
        glGetUniformfv(own, program.getUniformLocation(uniform), found.data());
        EXPECT_EQ(found, value) << uniform;
    }

    CCZ4Render::sharedZ4Render()->init();
    CZ4GL::getInstance()->BlendFunc(GL_DST_COLOR, GL_ZERO);
    GLint source = 0;
    glGetIntegerv(GL_BLEND_SRC_RGB, &source);
    EXPECT_EQ(source, GL_DST_COLOR);
}

} // namespace
