#include "tests/support/LogCapture.h"
#include "tests/support/Stage.h"
#include "ui/layer/CCZ4UILayerEx.h"
#include "ui/script/CLua.h"
#include "ui/script/CLuaEncodeFunc.h"
#include "ui/script/CLuaScriptedLayer.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/text/Base64.h"

#include <gtest/gtest.h>
#include <lua.hpp>

using namespace mirel2d;
using namespace std::string_literals;

namespace {

constexpr const char* kArt = "spr/layout_test.z4spr";
constexpr const char* kUIScript = "luaCommandFunc.lua";
constexpr const char* kWorkingScript = R"(
    runs = (runs or 0) + 1
    function onCommandHandlerByJSON(script, data) heard = script .. " " .. data end
    function onCommandTrackDataByJSON(data) heard = data end
)";

class Script : public testing::Test {
protected:
    void SetUp() override { Z4FileUtils::AddSearchPath(files.path()); }
    void TearDown() override {
        EXPECT_EQ(lua_gettop(lua().getLuaState()), 0);
        CLua::release();
        Z4FileUtils::RemoveSearchPath(files.path());
    }

    static CLua& lua() { return *CLua::sharedClass(); }

    /// The expression's value as Lua prints it.
    static std::string evaluate(const std::string& expression, const LuaValueArray& arguments = {}) {
        LuaValue result("failed"s);
        lua().executeString(("function evaluate(a, b) return tostring(" + expression + ") end").c_str());
        lua().executeFunction("evaluate", arguments, result);
        return *result.getIf<std::string>();
    }

    template <class Base>
    Base* showButtons() {
        struct Screen : Base {
            void onCommand(Ref*, const char* command) override { *heard += command; }
            std::string* heard = nullptr;
        };
        auto* screen = makeAutoreleased<Screen>();
        screen->heard = &native;
        screen->initWithMultiSceneOfFile(kArt, "scripted");
        stage.show(screen);
        stage.runFor(1, 0.25);
        return screen;
    }

    LogCapture log;
    TempDir files;
    Stage stage{{.launchGame = false}};
    std::string native; ///< the commands that went the native way
};

TEST_F(Script, TheUIScriptTakesOverButtonsThatCarryData) {
    files.write(kUIScript, kWorkingScript);
    showButtons<CCZ4UILayerEx>();
    stage.tap("<btn>handler");
    EXPECT_EQ(evaluate("heard"), R"(open {"page":"shop"})");
    EXPECT_EQ(evaluate("runs"), "2");
    stage.tap("<btn>data");
    EXPECT_EQ(evaluate("heard"), R"({"sound":"click"})");
    stage.tap("<btn>plain");
    EXPECT_EQ(native, "<btn>plain");

    lua().executeString("runs, heard = 0, nil");
    showButtons<CLuaScriptedLayer<CCZ4Popup>>();
    stage.tap("<btn>handler");
    EXPECT_EQ(evaluate("heard .. runs"), R"(open {"page":"shop"}1)");
    EXPECT_EQ(native, "<btn>plain");
}

TEST_F(Script, WithoutAScriptTheSameButtonsWorkNativelyAndQuietly) {
    showButtons<CCZ4UILayerEx>();
    log.clear();
    Z4FileUtils::SetIsPopupNotify(true);
    stage.tap("<btn>handler");
    stage.tap("<btn>data");
    EXPECT_EQ(native, "<btn>handler<btn>data");
    EXPECT_EQ(log.lines(), std::vector<std::string>());
    EXPECT_TRUE(Z4FileUtils::GetIsPopupNotify());
    Z4FileUtils::SetIsPopupNotify(false);
}

TEST_F(Script, ABrokenScriptGivesALogLineAndTheNativeWay) {
    const std::pair<const char*, const char*> cases[] = {
        {"function (", "luaCommandFunc.lua:1:"},
        {"error('out of order')", "luaCommandFunc.lua:1: out of order"},
        {"error({})", "no message"},
        {"setmetatable(_G, {__index = function() error('strict') end})", "onCommandHandlerByJSON is missing"},
        {"function onCommandHandlerByJSON() return nil + 1 end", "arithmetic"},
    };
    showButtons<CCZ4UILayerEx>();
    for (const auto& [script, complaint] : cases) {
        files.write(kUIScript, script);
        log.clear();
        native.clear();
        stage.tap("<btn>handler");
        EXPECT_EQ(native, "<btn>handler") << script;
        EXPECT_EQ(log.count(complaint), 1) << script;
    }
}

TEST_F(Script, ACommandTargetHearsLayerButtonAndCommand) {
    lua().executeString("function hear(...) layer, button, command = ... end");
    CCZ4UILayerEx* screen = showButtons<CCZ4UILayerEx>();
    screen->setLuaCommandTarget("hear");
    stage.tap("<btn>plain");
    EXPECT_EQ(native, "");
    EXPECT_EQ(evaluate("layer == a and button == b and command",
                       {LuaValue(screen, "Ref"), LuaValue(screen->getControl("<btn>plain"), "Node")}),
              "<btn>plain");
    lua().executeString("layer.mark = 7");
    EXPECT_EQ(evaluate("layer.mark .. tostring(button.mark)"), "7nil");

    screen->setLuaCommandTarget("");
    stage.tap("<btn>data");
    EXPECT_EQ(evaluate("command"), "<btn>plain");

    // The script keeps no object alive, and the bridge keeps nothing of one that has gone.
    lua().executeString("kept = setmetatable({layer, button}, {__mode = 'v'}); layer, button = nil");
    EXPECT_EQ(evaluate("#kept"), "2");
    stage.show(Node::create());
    EXPECT_EQ(evaluate("next(kept)"), "nil");
}

TEST_F(Script, ValuesCrossTheBridgeInBothDirections) {
    EXPECT_EQ(evaluate("a + b", {LuaValue(std::int64_t{1} << 40), LuaValue(0.5f)}), "1099511627776.5");
    EXPECT_EQ(evaluate("#a .. tostring(b)", {LuaValue("ab\0cd"s), LuaValue(nullptr, "Ref")}), "2nil");
    EXPECT_EQ(evaluate("a.list[2]",
                       {LuaValue(LuaValueDict{{"list", LuaValue(LuaValueArray{LuaValue(7), LuaValue(true)})}})}),
              "true");

    lua().executeString("function same(x) return x end; function huge() return 1e300 end");
    EXPECT_EQ(lua().executeFunction("same", {LuaValue(2.5)}), 2.5);
    EXPECT_EQ(lua().executeFunction("same", {LuaValue(true)}), 1);
    EXPECT_EQ(lua().executeFunction("unknown", {LuaValue(1)}), 0);
    EXPECT_EQ(ScriptEngineManager::getScriptEngine()->executeGlobalFunction("huge"), INT_MAX);
    LuaValue result(9);
    EXPECT_TRUE(lua().executeFunction("same", {}, result));
    EXPECT_EQ(result.getKind(), LuaValue::Kind::Int);

    lua_State* state = lua().getLuaState();
    lua_getfield(state, LUA_REGISTRYINDEX, CLua::kFunctionTable);
    lua_getglobal(state, "same");
    lua_rawseti(state, -2, 4);
    lua_pop(state, 1);
    EXPECT_EQ(lua().executeFunction(4, {LuaValue(3)}), 3);
    ScriptEngineManager::getScriptEngine()->removeScriptHandler(4);
    EXPECT_EQ(lua().executeFunction(4, {LuaValue(3)}), 0);
}

TEST_F(Script, TheEngineReachesTheBridgeThroughItsScriptEngine) {
    files.write("five.lua", "x = 5");
    lua();
    ScriptEngine* engine = ScriptEngineManager::getScriptEngine();
    EXPECT_EQ(engine->executeScriptFile("five.lua"), 0);
    EXPECT_EQ(engine->executeString("x = x + 1"), 0);
    EXPECT_EQ(evaluate("x"), "6");
    EXPECT_EQ(engine->executeString("("), 1);
    EXPECT_EQ(engine->reallocateScriptHandler(4), 0);
    for (const ScriptEngine* each : std::initializer_list<const ScriptEngine*>{engine, &lua()})
        EXPECT_EQ(each->getScriptType(), ScriptType::Lua);
}

TEST_F(Script, FilesArePlainOrCodedAndCompiledByTheirSize) {
    const std::string header = "\x80\0\0\0\1\0\0\0\0\0\0\0LUAC"s + std::string(112, '\0');
    const std::string mark = "\xEF\xBB\xBF";
    setenv("ZURIV_SCRIPT_KEY", "\1\2\3", 1);
    const CLuaEncodeFunc::HeaderInfo written = CLuaEncodeFunc::createHeaderInfo();
    EXPECT_EQ(std::string(reinterpret_cast<const char*>(&written), sizeof written), header);

    const struct {
        std::string file;
        int outcome;
        const char* x;
    } cases[] = {
        {mark + "x=1", 0, "1"},
        {"x=#'a\0b'"s, 0, "3"},
        {header + base64encode("y?73"), 0, "42"},
        {header + CLuaEncodeFunc::encode(mark + "x=5"), 0, "5"},
        {header + "!not base64!", CLua::kFileNotFound, "nil"},
        {header, CLua::kFileNotFound, "nil"},
        {"", CLua::kFileNotFound, "nil"},
        {mark, 1, "nil"},
        {header.substr(0, 127), 1, "nil"},
        {std::string(header).replace(4, 1, "\2") + base64encode("y?73"), 1, "nil"},
    };
    for (const auto& [file, outcome, x] : cases) {
        lua().executeString("x = nil");
        files.write("test.lua", file);
        EXPECT_EQ(lua().executeScriptFile("test.lua"), outcome) << file;
        EXPECT_EQ(evaluate("x"), x) << file;
    }
    unsetenv("ZURIV_SCRIPT_KEY");
}

TEST_F(Script, ModulesComeFromTheGamesFilesAndRunOnce) {
    files.write("counter.lua", "count = (count or 0) + 1; assert(count > 1)");
    for (int attempt = 0; attempt < 3; ++attempt)
        lua().require("counter");
    EXPECT_EQ(evaluate("count"), "2");

    files.write("module.lua", "return #'a\0b'"s);
    files.write("broken.lua", "(");
    EXPECT_EQ(evaluate("require 'module'"), "3");
    EXPECT_EQ(lua().executeString("require 'broken'"), 1);
    EXPECT_EQ(log.count("error loading module broken from file broken.lua"), 1);
    EXPECT_EQ(lua().executeString("require 'absent'"), 1);
    EXPECT_EQ(log.count("module 'absent' not found"), 1);
}

TEST_F(Script, ItReachesNoFilesProgramsOrCompiledCode) {
    const TempDir elsewhere;
    elsewhere.write("secret.lua", "return 'found'");
    const std::string outside = elsewhere.path() + "secret";
    for (const char* name : {"io", "debug", "os.execute", "os.remove", "os.getenv", "os.exit", "dofile", "loadfile",
                             "load", "package.loadlib", "package.loaded.io", "package.loaded.os.execute"})
        EXPECT_EQ(evaluate(name), "nil") << name;
    lua().executeString(("package.path = '" + elsewhere.path() + "?.lua'").c_str());
    for (const std::string& module : {"io"s, "secret"s, outside, "../../../../.." + outside})
        EXPECT_EQ(evaluate("pcall(require, '" + module + "')"), "false") << module;
    EXPECT_EQ(lua().executeScriptFile((outside + ".lua").c_str()), CLua::kFileNotFound);

    EXPECT_EQ(evaluate("loadstring('return 6 * 7')()"), "42");
    EXPECT_EQ(evaluate("loadstring(string.dump(function() end))"), "nil");
}

TEST_F(Script, OneThatRunsAwayEndsAsAnOrdinaryError) {
    const std::string tooLong = "takes too long";
    const std::string spin = "function() while true do end end";
    std::string compilesForAges = "x = a";
    for (int i = 0; i < 1'000'000; ++i)
        compilesForAges += " and a";
    const std::pair<std::string, std::string> cases[] = {
        {"while true do end", tooLong},
        {"while true do pcall(" + spin + ") end", tooLong},
        {"xpcall(" + spin + ", " + spin + ")", tooLong},
        {"coroutine.wrap(" + spin + ")()", tooLong},
        {"while true do coroutine.resume(coroutine.create(" + spin + ")) end", tooLong},
        {"kept()", tooLong},
        {"local t = {} for i = 1, 2e5 do t[i] = i end while true do table.remove(t, 1) end", tooLong},
        {compilesForAges, tooLong},
        {"local s = 'x' while true do s = s .. s end", "not enough memory"},
        {"('x'):rep(2^31 - 1)", "not enough memory"},
        {"local s = ('x'):rep(1e6) held = {} for i = 1, 1e9 do held[i] = s .. i end", "not enough memory"},
        {"held = nil; unpack({}, 0, 2^31 - 1)", "too many results"},
        {"unpack({}, 0/0, 2^31 - 1)", "too many results"},
        {"('a'):rep(3e5):match(('.?'):rep(3e5))", "pattern is too long"},
        {"('a'):rep(3e5):gmatch(('.?'):rep(3e5))()", "pattern is too long"},
        {"function f() coroutine.wrap(f)() end f()", "stack overflow"},
        {"function g() return (('x'):gsub('x', g)) end g()", "stack overflow"},
        {"function h() return 1 + h() end h()", "stack overflow"},
    };
    lua().executeString(
        ("kept = coroutine.wrap(function() coroutine.yield(); (" + spin + ")() end) kept()").c_str());
    for (const auto& [code, complaint] : cases) {
        log.clear();
        EXPECT_EQ(lua().executeString(code.c_str()), 1) << code.substr(0, 80);
        EXPECT_EQ(log.count(complaint), 1) << code.substr(0, 80);
    }
    EXPECT_EQ(evaluate("('a'):rep(500):match(('.?'):rep(500)):len()"), "500");
    EXPECT_EQ(evaluate("('b=1, a=2'):gsub('(%w)=(%w)', '%2%1', 1)"), "1b, a=2");
    EXPECT_EQ(evaluate("newproxy"), "nil");
    EXPECT_EQ(evaluate("getmetatable(a)", {LuaValue(Node::create(), "Node")}), "nil");
}

} // namespace
