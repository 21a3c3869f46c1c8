#include "mirel2d/render/GLProgramCache.h"
#include "mirel2d/render/MatrixStacks.h"
#include "tests/support/Stage.h"
#include "z4/font/Z4Font.h"
#include "z4/res/Z4ResManager.h"
#include "z4render/drawing/CZ4GLMirelV3.h"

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

        gl.MatrixMode(CZ4GL::kProjection);
        gl.MatrixMode(7);
        gl.PushMatrix();
        gl.LoadIdentity();
        EXPECT_EQ(top(MatrixStackType::Projection), Mat4());
        gl.PopMatrix();
        EXPECT_EQ(top(MatrixStackType::Projection), projection);
    }
    EXPECT_EQ(CZ4GL::getInstance(), outside);
}

} // namespace
