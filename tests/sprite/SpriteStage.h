#pragma once

#include "mirel2d/scene/Scene.h"
#include "tests/support/Stage.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <gmock/gmock.h>

inline constexpr const char* kArt = "spr/sprite_test.z4spr";
inline constexpr mirel2d::Color4B kBlack{0, 0, 0, 255};
inline constexpr mirel2d::Color4B kWhite{255, 255, 255, 255};
inline constexpr mirel2d::Color4B kRed{255, 0, 0, 255};
inline constexpr mirel2d::Color4B kGreen{0, 255, 0, 255};
inline constexpr mirel2d::Color4B kBlue{0, 0, 255, 255};

/// The engine alone, and sprites of the test art on it.
struct SpriteStage : testing::Test {
    using Sprite = mirel2d::CCZ4Sprite;

    Sprite* scene(const char* name, mirel2d::Vec2 position = {}) {
        return place(Sprite::spriteSceneWithFile(kArt, name), position);
    }
    Sprite* multiScene(const char* name, mirel2d::Vec2 position = {}) {
        return place(Sprite::spriteMultiSceneWithFile(kArt, name, true), position);
    }
    Sprite* place(Sprite* sprite, mirel2d::Vec2 position) {
        sprite->setPosition(position);
        return stage.add(sprite);
    }

    Stage stage{{.launchGame = false}};
};
