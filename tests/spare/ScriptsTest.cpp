/*
 * Tests the Lua side on a stage: scripts that run as coroutines under cLuaManager, and Lua
 * functions that CLua schedules or runs through actions and commands. In the first part a script
 * gives up control by a C function that returns WaitFrames() or WaitTime(), and the manager's
 * Update() carries it on. In the second, functions are known by their number in a registry table,
 * and one Lua counter adds up their calls.
 */
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/scene/Scene.h"
#include "ranking/notices/NoticePopup.h"
#include "tests/support/Stage.h"
#include "ui/script/CLua.h"
#include "ui/script/CLuaActions.h"
#include "ui/script/cLuaManager.h"

#include <gmock/gmock.h>
#include <lua.hpp>

using namespace mirel2d;
using testing::StartsWith;

TEST(Coroutines, WaitWakeAndAreCalled) {
    Stage stage;
    lua_State* master = GetLuaManager()->GetMasterState();
    lua_register(master, "frames",
                 [](lua_State* state) { return cLuaScript::of(state)->WaitFrames(luaL_checkint(state, 1)); });
    lua_register(master, "time",
                 [](lua_State* state) { return cLuaScript::of(state)->WaitTime(luaL_checkint(state, 1)); });
    cLuaScript* console = GetLuaManager()->CreateScript();
    EXPECT_EQ(console->RunString("MM.LOG() MM.LOG('100%s') MM.REG('count.lua') MM.REG('') MM.REG('none') "
                                 "MM.REG('../Script/count.lua') MM.MSG('Hello') "
                                 "function step(a, b) return steps + (b or 0) end function word(a) return a end"),
              0);
    // The console and count.lua: the empty, unknown and outside paths start nothing, and raise no
    // error in the script either.
    EXPECT_EQ(GetLuaManager()->GetScriptCount(), 2u);
    EXPECT_EQ(NoticePopup::s_iProcessObjCnt, 1);
    for (const int step : {1, 2, 2, 3, 3}) {
        GetLuaManager()->Update(50);
        EXPECT_EQ(console->CallFn("step", 0), step);
    }
    EXPECT_EQ(console->CallFn("step", std::vector{0, 10}), 13);
    // A result that is no number reads as 0; a failed call gives -1 and sets the last error.
    EXPECT_EQ(console->CallFn("word", "no number"), 0);
    EXPECT_EQ(console->CallFn("none", 1.5f), -1);
    EXPECT_THAT(console->GetLastError(), StartsWith("Runtime Error: none Lua:"));
    // The second begins like a precompiled Lua chunk, which is refused just as broken source is.
    for (const char* refused : {"function (", "\033Lua"}) {
        EXPECT_EQ(console->RunString(refused), -1);
        EXPECT_THAT(console->GetLastError(), StartsWith("Syntax Error"));
    }
    cLuaManager::purgeSharedClass();
}

TEST(Coroutines, OneThatStartsItselfAtOnceIsStoppedAndOneThatWaitsGoesOn) {
    Stage stage;
    lua_State* master = GetLuaManager()->GetMasterState();
    lua_register(master, "pause", [](lua_State* state) {
        return lua_toboolean(state, 1) ? cLuaScript::of(state)->WaitFrames(1) : 0;
    });
    cLuaScript* console = GetLuaManager()->CreateScript();
    const auto starts = [&] { return console->CallFn("total", 0); };
    // waits is still unset here, so the script starts itself again without a pause and has to be
    // stopped before 200 starts.
    console->RunString("starts = 0 function total() return starts end MM.REG('again.lua')");
    EXPECT_LT(starts(), 200);

    console->RunString("starts, waits = 0, true MM.REG('again.lua')");
    for (int frame = 0; frame < 300; ++frame)
        GetLuaManager()->Update(1);
    // One start at once and one more in each of the 300 frames.
    EXPECT_EQ(starts(), 301);
    cLuaManager::purgeSharedClass();
}

TEST(ScriptFunctions, AreScheduledAndCalledByActionsAndCommands) {
    Stage stage;
    CLua* bridge = CLua::sharedClass();
    lua_State* state = bridge->getLuaState();
    bridge->executeString("calls = 0 function count(_, _, text) calls = calls + (text == 'ten' and 10 or 1) end "
                          "function total() return calls end");
    // Puts count() into the table under 1 and 2, the numbers passed to CLua below. Storing takes
    // the function off the stack and the final pop takes the table, so the stack ends as it began.
    lua_getfield(state, LUA_REGISTRYINDEX, LuaEngine::kFunctionTable);
    for (const int id : {1, 2}) {
        lua_getglobal(state, "count");
        lua_rawseti(state, -2, id);
    }
    lua_pop(state, 1);
    const auto calls = [&] { return bridge->executeGlobalFunction("total"); };

    Node* node = stage.show(makeAutoreleased<Node>());
    EXPECT_NE(CLua::schedule(1, node, 1), 0u);
    // The same function on the same node is not scheduled twice; 0 says so.
    EXPECT_EQ(CLua::schedule(1, node, 1), 0u);
    CLua::scheduleOnce(2, node, 1);
    // Three calls from the repeating schedule in 3.25 seconds and one from the single one.
    stage.runFor(3.25, 0.25);
    EXPECT_EQ(calls(), 4);

    CLuaSequence* list = CLuaSequence::create();
    list->addAction(DelayTime::create(0.25f));
    list->addAction(CLuaCallFunc::create(2));
    CLuaSpawn* together = CLuaSpawn::create();
    together->addAction(MoveBy::create(0.5f, {10, 0}));
    together->addAction(MoveBy::create(0.5f, {0, 20}));
    const Vec2 start = node->getPosition();
    CLua::runAction(node, list, false);
    CLua::runAction(node, together, false);
    EXPECT_FALSE(list->getActions());
    stage.runFor(0.5, 0.25);
    EXPECT_EQ(node->getPosition() - start, (Vec2{10, 20}));
    CLuaCommand command;
    command.setCommandTargetLua(2, node);
    command.OnCommand(node, "ten");
    // Four so far, one from the sequence after 0.25 seconds and ten for the command's text.
    EXPECT_EQ(calls(), 15);

    node->removeFromParent(); // its schedule ends with it
    stage.runFor(3, 0.25);
    EXPECT_EQ(calls(), 15);

    EXPECT_NE(CLua::schedule(2, stage.scene(), 1), 0u);
    bridge->unscheduleAll();
    stage.runFor(3, 0.25);
    EXPECT_EQ(calls(), 15);
    CLua::release();
}
