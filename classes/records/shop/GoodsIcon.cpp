/*
 * Puts a sprite in the middle of a layer control; if the control or the sprite is missing, it
 * returns before clearing, so the old content stays.
 */
#include "records/shop/GoodsIcon.h"

#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

void showGoodsIcon(CCZ4UILayer* screen, Utf8View layerName, const std::string& file, const std::string& scene) {
    mirel2d::Node* place = screen->getControl(layerName);
    auto* icon = mirel2d::CCZ4Sprite::spriteSceneWithFile(file.c_str(), scene.c_str());
    if (!place || !icon)
        return;
    place->removeAllChildren();
    icon->setPosition(place->getContentSize().width / 2, place->getContentSize().height / 2);
    place->addChild(icon);
}
