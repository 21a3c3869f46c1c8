#pragma once

#include "mirel2d/scene/Node.h"

namespace mirel2d {

/// The root of a tree that the director can run; as large as the world.
class Scene : public Node {
public:
    static Scene* create() { return makeInitialized<Scene>(&Scene::init); }
    Scene();
};

} // namespace mirel2d
