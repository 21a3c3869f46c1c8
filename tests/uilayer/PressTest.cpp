/*
 * Follows a press from the touch to the command it causes. The tests put fingers on buttons,
 * compare the art shown with plain colours, and read in `heard` which commands arrived. Some look
 * at what stops a touch: disabled buttons, hidden or ignored screens, layers on top. Others look
 * at the way of a command through handlers, scripts and hooks, some of which are static and have
 * to be cleared again by the test that sets them. The last tests check how a button gets its faces
 * and what happens if they are missing.
 */
#include "UITest.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/script/ScriptEngine.h"
#include "tests/support/LogCapture.h"
#include "z4/anim/XTrackData.h"
#include "z4render/menu/CCZ4Menu.h"
#include "z4render/node/CCZ4NodeTree.h"

using namespace mirel2d;

namespace {

using Press = UITest;

constexpr Color4B kNormal{0, 0, 255, 255};
constexpr Color4B kPressed{0, 255, 0, 255};
// The centre of the button, whose art covers 90 to 190 across and 180 to 220 upwards.
constexpr Vec2 kOk{140, 200};

TEST_F(Press, ShowsThePressedArtAndCountsOnlyWhenItEndsOnTheButton) {
    showListening("commands");
    stage.press(kOk);
    EXPECT_EQ(stage.picture().at(kOk), kPressed);
    // Sliding onto another button lets go of the first and does not press the second, so the
    // release counts for neither.
    stage.moveTo("<btn>plain");
    EXPECT_EQ(stage.picture().at(kOk), kNormal);
    stage.release();
    EXPECT_EQ(heard, Log{});

    stage.press(kOk);
    stage.moveTo({10, 10});
    // The finger may leave the button as long as it is back when it lifts.
    stage.moveTo(kOk);
    stage.release();
    EXPECT_EQ(heard, Log{"<btn>ok"});
}

TEST_F(Press, AButtonWithoutPressedArtSwellsAndNeverKeepsGrowing) {
    show("commands");
    const Node* plain = stage.find("<btn>plain");
    for (int i = 0; i < 3; ++i) {
        stage.press(plain);
        stage.runFor(i < 2 ? 0.1 : 0.7);
        // The next press comes before the button has had time to shrink. If it swelled from its
        // present scale, the second would reach about 1.05 * 1.05 = 1.10, outside the tolerance.
        EXPECT_NEAR(plain->getScale(), 1.05f, 0.02f);
        stage.moveTo({10, 10});
        stage.release();
    }
    stage.runFor(0.2);
    EXPECT_FLOAT_EQ(plain->getScale(), 1);

    button("<btn>plain")->setSelectedAction(RotateTo::create(0.1f, 30));
    stage.press(plain);
    stage.runFor(0.2);
    // An action of its own replaces the swelling, so the scale stays at 1; letting go undoes the
    // rotation.
    EXPECT_EQ(std::pair(plain->getRotation(), plain->getScale()), std::pair(30.f, 1.f));
    stage.release();
    stage.runFor(0.2);
    EXPECT_EQ(plain->getRotation(), 0);
}

TEST_F(Press, DisabledHiddenAndIgnoredButtonsAreDeaf) {
    CCZ4UILayer* ui = showListening("commands");
    button("<btn>ok")->setEnabled(false);
    button("<btn>plain")->setEnabled(false);
    // The first button turns grey, while the second only shows its own blue darkened from 255 to
    // 190.
    EXPECT_EQ(stage.picture().at(kOk), (Color4B{136, 136, 136, 255}));
    EXPECT_EQ(stage.picture().at({340, 200}), (Color4B{0, 0, 190, 255}));
    stage.tap(kOk);
    button("<btn>ok")->setEnabled(true);
    button("<btn>plain")->setEnabled(true);
    EXPECT_EQ(stage.picture().at({340, 200}), kNormal);

    ui->setVisible(false);
    stage.tap(kOk);
    ui->setVisible(true);
    ccz4RecursiveSetCCZ4MenuTouchIgnore(ui, true);
    stage.tap(kOk);
    ccz4RecursiveSetCCZ4MenuTouchIgnore(ui, false);
    CCZ4Menu* ownMenu = CCZ4Menu::create();
    ui->addControl(ownMenu, "menu", nullptr);
    // Reaches only menus that were added as controls. It stays on to the end, so the last tap also
    // proves that the buttons still work.
    ui->setTouchIgnoreForControl(true);
    EXPECT_TRUE(ownMenu->getIsTouchIgnore()) << "and the menus around the buttons go on";
    ui->enableUI(false);
    stage.tap(kOk);
    // True means that the button was found, not that its command ran: nothing is heard while the
    // UI is off.
    EXPECT_TRUE(ui->sendCommand("<btn>ok"));
    EXPECT_EQ(heard, Log{});

    ui->enableUI(true);
    stage.tap(kOk);
    EXPECT_FALSE(ui->sendCommand("<btn>absent"));
    EXPECT_EQ(heard, Log{"<btn>ok"});
}

TEST_F(Press, ALayerKeepsTouchesInItsRectangleFromThoseBelow) {
    showListening("commands");
    CCZ4UILayer* cover = stage.add(CCZ4UILayer::simpleUI(kFile, "decoration"));
    cover->setTouchEnabled(true);
    // Covers the left half only: the first button at x = 140 lies under it, the second at x = 340
    // does not.
    cover->updateUIRect({0, 0, 240, 880}, false);
    stage.tap(kOk);
    stage.tap("<btn>plain");
    cover->setClaimTouchesInside(false);
    stage.tap(kOk);
    EXPECT_EQ(heard, (Log{"<btn>plain", "<btn>ok"}));
}

TEST_F(Press, ACallbackMayDestroyItsOwnScreen) {
    show("decoration");
    // Counted before the screen is made, so that the comparison at the end shows whether all of it
    // was freed.
    const int objects = Ref::livingCount();
    CCZ4UILayer* ui = stage.add(CCZ4UILayer::simpleUI(kFile, "commands"));
    ui->setOnDestroyTarget([this](Node* layer) {
        heard.push_back("destroyed");
        layer->removeFromParent();
    });
    ui->setCommandTarget([this, ui](Node*, const char* command) {
        // Destroys the screen from within its own command. The callback and the command's text
        // still have to be usable for the line after it.
        ui->destroyUI();
        heard.push_back(command);
    });
    stage.press("<btn>plain", 1);
    stage.tap(kOk);
    // The button under this finger is gone by now, so the release must cause no command.
    stage.release(1);
    EXPECT_EQ(heard, (Log{"destroyed", "<btn>ok"}));
    EXPECT_EQ(Ref::livingCount(), objects);
}

TEST_F(Press, DestroyingALayerWithoutAParentLeavesItToItsOwner) {
    CCZ4UILayer* ui = CCZ4UILayer::simpleUI(kFile, "commands");
    ui->setOnDestroyTarget([this](Node*) { heard.push_back("destroyed"); });
    ui->destroyUI();
    // Without a parent there is nothing to remove it from: the target is told, and the one
    // reference stays.
    EXPECT_EQ(ui->getReferenceCount(), 1);
    EXPECT_EQ(heard, Log{"destroyed"});
}

/// Notes every station of a press; the one named `taker` says that it has handled it.
struct Stations : CCZ4UILayer {
    // Notes the station even if it takes the command, so `passed` ends with the taker. An empty
    // `taker` matches none, and the command goes all the way.
    bool pass(const std::string& station) {
        passed += station + " ";
        return station == taker;
    }
    void onCommandHandler(Ref*, const char*, XTrackData* track, bool& handled) override {
        handled = pass(nameTokenFromString(track->name));
    }
    void onCommandScript(Ref*, const char*, XTrackData* track, bool& handled) override {
        handled = pass(track->freeText);
    }
    // Has no way to report that it took the command, so "late" still follows it.
    void onCommand(Ref*, const char* command) override { pass(command); }

    std::string passed;
    std::string taker;
};

TEST_F(Press, PassesItsStationsInOrderUntilOneTakesIt) {
    auto ui = makeRef<Stations>();
    ASSERT_TRUE(ui->initWithMultiSceneOfFile(kFile, "commands"));
    // The static hooks refer to locals of this test. They are set after the assertion, which could
    // return early, and cleared at the end, or later tests would call into dead objects.
    CCZ4UILayer::s_funcOnCommandCommon = [&](Node*, const char*) { return ui->pass("common"); };
    CCZ4UILayer::s_funcOnCommandScript = [&](const std::string&, bool afterScript, bool beforeCommand) {
        // The flags tell three calls apart: before the script, between script and command, and
        // after the command.
        return ui->pass(!afterScript ? "early" : beforeCommand ? "middle" : "late");
    };
    const struct {
        const char* button;
        bool handlers;
        const char* taker;
        const char* passed;
    } cases[] = {
        {"<btn>ok", true, "", "first second early script middle common <btn>ok late "},
        {"<btn>ok", true, "first", "first "},
        {"<btn>ok", false, "early", "early middle common <btn>ok late "},
        {"<btn>ok", false, "script", "early script "},
        {"<btn>ok", false, "middle", "early script middle "},
        {"<btn>ok", false, "common", "early script middle common "},
        {"<btn>plain", true, "", "common <btn>plain "},
    };
    // With handlers switched off "first" and "second" drop out, and the rest keeps its order. The
    // second button has no such stations, so it passes only the common hook and the command.
    for (const auto& c : cases) {
        ui->passed.clear();
        ui->taker = c.taker;
        ui->enableCommandHandler(c.handlers);
        ui->sendCommand(c.button);
        EXPECT_EQ(ui->passed, c.passed);
    }
    CCZ4UILayer::s_funcOnCommandCommon = {};
    CCZ4UILayer::s_funcOnCommandScript = {};
}

TEST_F(Press, AScriptFileCommandGoesToTheScriptEngineWhenThereIsOne) {
    struct Engine : ScriptEngine {
        explicit Engine(Log& log) : log(log) {}
        ScriptType getScriptType() const override { return ScriptType::Lua; }
        int executeString(const char*) override { return 0; }
        int executeGlobalFunction(const char*) override { return 0; }
        int executeScriptFile(const char* file) override {
            log.push_back(std::string("ran ") + file);
            return 0;
        }
        // Refers to the test's own log, so the engine has to be removed before the test ends.
        Log& log;
    };
    showListening("commands");
    // Without an engine this is a command like others and goes to the target; with one, the file
    // is run and the target hears nothing.
    stage.tap("<btn>run.lua");
    ScriptEngineManager::setScriptEngine(std::make_unique<Engine>(heard));
    stage.tap("<btn>run.lua");
    stage.tap(kOk);
    ScriptEngineManager::removeScriptEngine();
    EXPECT_EQ(heard, (Log{"<btn>run.lua", "ran <btn>run.lua", "<btn>ok"}));
}

TEST_F(Press, AButtonIsMadeOfSpritesMultiScenesOrSheets) {
    using Button = CCZ4MenuItemSprite;
    const auto art = [](const char* scene) { return CCZ4Sprite::spriteSceneWithFile(kFile, scene); };
    // The art is 100 by 40 and centred on `kOk`, so either face has to fill exactly this
    // rectangle.
    const auto expectFaces = [&](Button* button, const Color4B& normal, const Color4B& pressed) {
        button->setPosition(kOk);
        EXPECT_EQ(stage.picture().boundsOf(normal), Rect(90, 180, 100, 40));
        button->selected();
        EXPECT_EQ(stage.picture().boundsOf(pressed), Rect(90, 180, 100, 40));
        button->unselected();
    };
    Button* button = stage.show(Button::itemWithSprite(art("states"), art("states_s"), nullptr, {}));
    expectFaces(button, kNormal, kPressed);
    // Names the faces the other way round, so the colours swap only if the new art really replaces
    // the old.
    button->setMultiSceneOfFile(kFile, "face_s", "face", nullptr);
    expectFaces(button, kPressed, kNormal);
    button->setSheetOfFile(kFile, 0, 1, -1);
    expectFaces(button, kNormal, kPressed);
    expectFaces(stage.show(Button::itemWithMultiSceneOfFile(kFile, "face", nullptr, nullptr, {}, true)), kNormal,
                kPressed);
    expectFaces(stage.show(Button::itemWithSheetOfFile(kFile, 1, 0, -1, {})), kPressed, kNormal);
}

TEST_F(Press, AButtonSurvivesMissingArtAndKeepsItsLayoutWithNewArt) {
    const LogCapture log;
    // A missing scene still gives a usable item and one entry in the log, whereas a negative index
    // for the normal face gives none at all.
    auto* blank = CCZ4MenuItemSprite::itemWithSceneOfFile(kFile, "absent", nullptr, nullptr, {}, true);
    ASSERT_TRUE(blank);
    EXPECT_EQ(log.count("function:initWithSceneOfFile"), 1);
    EXPECT_FALSE(CCZ4MenuItemSprite::itemWithSheetOfFile(kFile, -1, 0, 0, {}));

    show("commands");
    button("<btn>ok")->setSceneOfFile(kFile, "states_s", nullptr, nullptr);
    EXPECT_EQ(stage.picture().boundsOf(kPressed), Rect(90, 180, 100, 40));
    // The new art must appear at the place and in the size of the old one.
    EXPECT_PRED2(coincide, Stage::boundsOf(button("<btn>ok")), Rect(90, 180, 100, 40));
    // There is still a disabled face, although the call above named none.
    EXPECT_TRUE(button("<btn>ok")->getDisabledSprite());
}

} // namespace
