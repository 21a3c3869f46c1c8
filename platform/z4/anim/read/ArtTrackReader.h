#pragma once

#include "z4/anim/XMSceneData.h"

#include <string>

class ArtNode;
class ArtSceneReader;

/// Reads a multi-scene with its tracks. Tracks that bring art of their own add scenes to `scenes`.
XMSceneData artReadMultiScene(const std::string& name, const ArtNode& node, ArtSceneReader& scenes);
