#pragma once

// The running scene as somebody sees it who knows nothing of the game.

#include "mirel2d/base/Geometry.h"

#include <string>
#include <vector>

/// Something that invites a tap: a button or a text field.
struct Control {
    std::string name; ///< as "<btn>ok"
    std::string key;  ///< the same wherever and whenever this control of this piece of art shows up
    mirel2d::Vec2 place;
};

/// The class of the current scene.
std::string sceneClass();
/// The classes of all visible popups.
std::vector<std::string> popupClasses();
/// The popup on top, or the scene when none covers it.
std::string screenName();
/// Whether a popup keeps the touches from the scene.
bool isSceneCovered();

/// The enabled ones that no modal popup covers and no list has scrolled away.
std::vector<Control> offeredControls();
/// The windows of the lists that no modal popup covers.
std::vector<mirel2d::Rect> offeredLists();
/// The crossings of the board; none when there is no board, or it is covered.
std::vector<mirel2d::Vec2> offeredCrossings();
/// The part of the world that a finger reaches.
mirel2d::Rect touchableWorld();
