#pragma once

#include "mirel2d/input/IMEDispatcher.h"
#include "mirel2d/scene/LayerColor.h"
#include "mirel2d/scene/Scene.h"
#include "mirel2d/view/GLView.h"
#include "tests/support/Stage.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/popup/BaseZ4Popup.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

using Texts = std::vector<std::string>;

/// A phone: a screen of the game, a popup over it, and a soft keyboard.
class InputTest : public testing::Test {
protected:
    static constexpr const char* kFile = "spr/input_test.z4spr";
    static constexpr float kKeyboardHeight = 330;
    static constexpr mirel2d::Vec2 kMiddle{240, 440};
    static constexpr mirel2d::Vec2 kBesideEverything{5, 5};

    InputTest() {
        screen = stage.show(CCZ4UILayerEx::simpleUI(kFile, "search"));
        stage.view().setSoftKeyboardHeight(kKeyboardHeight);
    }

    /// Its commands go to `commands`, and so does the back key, as "back".
    void openPopup(const char* name) {
        popup = BaseZ4Popup::simplePopup(kFile, name, true, ePopupActionType::None, BaseZ4Popup::kDimAlpha);
        popup->CreateBaseWin();
        const auto note = [this](mirel2d::Node*, const char* command) { commands.push_back(command); };
        popup->setCommandTarget(note);
        popup->SetkeyBackClicked_CloseBtn(note, "back");
        stage.add(popup);
        settle();
    }

    /// Long enough for a move, or for the keyboard to change hands.
    void settle() { stage.runFor(0.8, 0.1); }
    void tapAndSettle(Stage::Spot spot) {
        stage.tap(spot);
        settle();
    }
    void paste(const std::string& text) {
        stage.view().handleText(text);
        stage.step();
    }
    /// What a phone's edit box reports.
    void replaceText(const std::string& text) {
        mirel2d::IMEDispatcher::getInstance()->dispatchSetText(text);
        stage.step();
    }
    bool keyboardIsOpen() const { return stage.view().isIMEKeyboardOpen(); }
    testing::AssertionResult popupIsAt(mirel2d::Vec2 place) const {
        const mirel2d::Vec2 found = popup->getUINode()->getPosition();
        return testing::AssertionResult((found - place).length() < 0.1f)
               << "it is at " << found.x << ", " << found.y;
    }

    /// The stage's keyboard is only a height, so a plain one is drawn where it lies.
    void savePicture(const std::string& name) {
        using mirel2d::LayerColor;
        auto* keys = LayerColor::create({44, 50, 54, 255}, 480, kKeyboardHeight);
        for (int index = 0; index < 40; ++index) {
            auto* key = LayerColor::create({84, 92, 98, 255}, 41, 66);
            key->setPosition(8 + index % 10 * 47.f, 15 + index / 10 * 78.f);
            keys->addChild(key);
        }
        keys->setVisible(keyboardIsOpen());
        stage.scene()->addChild(keys, 1'000'000);
        stage.picture().save(name);
        keys->removeFromParent();
    }

    Texts commands;
    Stage stage;
    CCZ4UILayerEx* screen = nullptr;
    BaseZ4Popup* popup = nullptr;
};
