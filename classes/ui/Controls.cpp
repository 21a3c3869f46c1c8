/*
 * Changes controls that a screen finds by name. Showing and hiding runs through one helper, which
 * adds the prefixes and treats sprite and label alike; a switch calls it twice with opposite
 * values.
 */
#include "ui/Controls.h"

#include "TextFormat.h"
#include "text/CCZ4FontEx.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/sprite/CCZ4Sprite.h"

namespace {

void showSpriteAndLabel(CCZ4UILayer* screen, Utf8View spriteName, Utf8View labelName, bool show) {
    for (const std::string& name : {formatText("<scene>%s", spriteName), formatText("<text>%s", labelName)}) {
        // Each control is looked up by itself, so a missing sprite does not keep the label from
        // changing.
        if (mirel2d::Node* control = screen ? screen->getControl(name) : nullptr)
            control->setVisible(show);
    }
}

} // namespace

void setSpriteScene(CCZ4UILayer* screen, Utf8View spriteName, const std::string& scene) {
    if (auto* sprite = screen->getControlAs<mirel2d::CCZ4Sprite>(spriteName))
        sprite->setSceneWithName(scene.c_str(), false);
}

CCZ4FontEx* setTextWithoutLinks(CCZ4UILayer* screen, Utf8View labelName, Utf8View text) {
    auto* label = screen->getControlAs<CCZ4FontEx>(labelName);
    if (label) {
        // The style font reads this flag while parsing, so it is set before the text.
        label->setIgnoreTooltip(true);
        label->setText(text);
    }
    return label;
}

void showSwitch(CCZ4UILayer* screen, Utf8View spriteName, Utf8View labelName, bool on) {
    // For "sound" switched on, "<scene>sound_on" and "<text>sound_on" appear and both "_off"
    // controls hide.
    showSpriteAndLabel(screen, formatText("%s_on", spriteName), formatText("%s_on", labelName), on);
    showSpriteAndLabel(screen, formatText("%s_off", spriteName), formatText("%s_off", labelName), !on);
}

void showEmptyListSign(CCZ4UILayer* screen, Utf8View name, bool empty) {
    showSpriteAndLabel(screen, name, name, empty);
}
