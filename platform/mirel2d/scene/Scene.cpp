/*
 * Gives a scene the window's size, placed by its lower left corner but scaled and rotated about
 * its middle.
 */
#include "mirel2d/scene/Scene.h"

#include "mirel2d/base/Director.h"

namespace mirel2d {

Scene::Scene() {
    setIgnoreAnchorPointForPosition(true);
    Node::setAnchorPoint({0.5f, 0.5f});
    Node::setContentSize(Director::getInstance()->getWinSize());
}

} // namespace mirel2d
