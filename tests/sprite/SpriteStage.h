/*
 * Gives sprite tests a stage without the game and one art file to take sprites from. Both loaders
 * hand their sprite to place, which positions it and adds it to the stage.
 */
#pragma once

#include "mirel2d/scene/Scene.h"
#include "tests/support/Colours.h"
#include "tests/support/Stage.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <gmock/gmock.h>

inline constexpr const char* kArt = "spr/sprite_test.z4spr";

/// The engine alone, and sprites of the test art on it.
struct SpriteStage : testing::Test {
    using Sprite = mirel2d::CCZ4Sprite;

    Sprite* scene(const char* name, mirel2d::Vec2 position = {}) {
        return place(Sprite::spriteSceneWithFile(kArt, name), position);
    }
    Sprite* multiScene(const char* name, mirel2d::Vec2 position = {}) {
        return place(Sprite::spriteMultiSceneWithFile(kArt, name, true), position);
    }
    // The sprite must not be null, since its position is set first.
    Sprite* place(Sprite* sprite, mirel2d::Vec2 position) {
        sprite->setPosition(position);
        return stage.add(sprite);
    }

    Stage stage{{.launchGame = false}};
};
