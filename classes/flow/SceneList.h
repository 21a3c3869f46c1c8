#pragma once

#include "flow/cSceneBase.h"

/// A new layer of the class that is the scene with this id, autoreleased; null when it cannot be made.
cSceneBase* createSceneLayer(SCENE id);
