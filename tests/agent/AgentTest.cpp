/*
 * Tests the agent through which a test harness inspects and drives the game over a Unix socket.
 * The fixture plays the harness: it writes one JSON request per line and reads one line back. Game
 * and harness share a thread, so the helpers must run frames while they wait, or no answer would
 * ever come. The tests cover finding nodes, each kind of request, the result format, what
 * GetScreen lists, and broken input.
 */
#include "SingletonPack.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "java/AgentSocket.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/scene/Scene.h"
#include "room/board/BoardLayerExGibo.h"
#include "rules/KWBDRuleExMgr.h"
#include "testagent/YrbAndroidPlugin.h"
#include "testagent/YrbResult.h"
#include "testagent/YrbSDK.h"
#include "tests/support/Stage.h"
#include "ui/TextEntry.h"
#include "ui/layer/CCZ4UILayerEx.h"

#include <gmock/gmock.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

using testing::Contains;
using testing::ElementsAre;
using testing::HasSubstr;
using testing::IsEmpty;
using testing::IsSupersetOf;

namespace {

class Agent : public testing::Test {
protected:
    Agent() {
        screen = stage.show(CCZ4UILayerEx::simpleUI("spr/flawed.z4spr", "sound"));
        // The agent is a member and so already listens when this body connects to it.
        reconnect();
    }
    ~Agent() override { close(harness); }

    // Also serves the first connection: closing -1 then fails without effect.
    void reconnect() {
        close(harness);
        sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
        // copy() writes no terminator; the zeroed sun_path supplies it, so the path must be
        // shorter than that array.
        path.copy(address.sun_path, path.size());
        // Non-blocking, because a read that waited would also stop the frames in which the agent
        // answers.
        harness = socket(AF_UNIX, SOCK_STREAM | SOCK_NONBLOCK, 0);
        ASSERT_EQ(connect(harness, reinterpret_cast<sockaddr*>(&address), sizeof address), 0);
    }
    void tell(const std::string& text) { ASSERT_GT(write(harness, text.data(), text.size()), 0); }
    void frame() {
        agent->poll();
        stage.step();
    }
    rapidjson::Document ask(const std::string& line) {
        tell(line + '\n');
        return hear();
    }
    rapidjson::Document hear() {
        std::string answer;
        // Reads until the line is complete, for at most 100 frames. While nothing has arrived
        // read() returns -1, which max() turns into an append of 0 bytes.
        for (int frames = 0; frames < 100 && !answer.ends_with('\n'); ++frames) {
            frame();
            char bytes[65536];
            answer.append(bytes, std::max<ssize_t>(read(harness, bytes, sizeof bytes), 0));
        }
        rapidjson::Document document;
        document.Parse(answer.c_str());
        return document;
    }
    // Wraps the members in a request with a fixed id and checks that the answer carries it back.
    // Use it only where a reply is expected: an answer with "error" is read through ask().
    std::string replyTo(const std::string& members) {
        const rapidjson::Document answer = ask(R"({"id": 7, )" + members + '}');
        EXPECT_EQ(answer["id"].GetInt(), 7);
        return answer["reply"].GetString();
    }

    // The order of these members matters: the path lies in the folder and the agent opens the
    // path. Destruction runs backwards, so the agent closes before the folder goes.
    TempDir folder;
    std::string path = folder.path() + "/agent";
    std::unique_ptr<AgentSocket> agent = AgentSocket::open(path);
    Stage stage{{.width = 1080, .height = 2400}};
    CCZ4UILayerEx* screen;
    int harness = -1;
};

// Puts the same key twice on purpose: the expected reply further down shows that the first value
// stays.
YrbResult::Handle echo(const std::string& parameter) {
    return YrbResultBuilder::builder(parameter)->put("key", "first").put("key", "second").build();
}

} // namespace

TEST_F(Agent, FindsAButtonByItsCaptionWhereATapPressesIt) {
    rapidjson::Document found;
    found.Parse(replyTo(R"("type": 0, "name": "GetGameObjectListByText",)"
                        R"("arg": "{\"text\": \"Komi 6.5\", \"position\": [0, 0, 1, 1]}")")
                    .c_str());
    ASSERT_EQ(found.Size(), 1u);
    EXPECT_STREQ(found[0]["clazz"][0].GetString(), "CCZ4FontEx");
    for (const char* area : {"0, 0, 0.1, 1", "0, 0, 1, 0.1"})
        EXPECT_EQ(replyTo(R"("type": 0, "name": "GetGameObjectListByText", "arg": "Komi 6.5", "position": [)" +
                          std::string(area) + "]"),
                  "[]")
            << "it lies beyond the area's far edge";

    std::string pressed;
    screen->setCommandTarget([&](mirel2d::Node*, const char* command) { pressed = command; });
    // Positions are reported as fractions of the screen, so they are scaled by the stage's 1080 by
    // 2400 pixels before the tap.
    const mirel2d::Vec2 pixel{found[0]["position"][0].GetFloat() * 1080, found[0]["position"][1].GetFloat() * 2400};
    stage.tap(mirel2d::Director::getInstance()->deviceScreenToGL(pixel));
    EXPECT_EQ(pressed, "<btn>ok");
    EXPECT_THAT(replyTo(R"("type": 0, "name": "GetUIHierachy")"), HasSubstr(R"("type":["button"])"));
}

TEST_F(Agent, AnswersEachKindOfRequest) {
    stage.scene()->setName("Sample");
    YrbSDK::registerReceiver("Say", echo);
    // Among the odd cases: names are case-sensitive, a position of three numbers finds nothing,
    // and a receiver that nobody registered gives an empty list, not an error.
    const std::pair<const char*, const char*> cases[] = {
        {R"("type": 0, "name": "GetScene")", "Sample"},
        {R"("type": 0, "name": "GetSceneList")", R"(["Sample"])"},
        {R"("type": 0, "name": "getscene")", "Invalid message parameter, Can't execute sdk function"},
        {R"("type": 2, "name": "GetScene")", "There is no implementation"},
        {R"("type": 0, "name": "GetRegisteredReceiver")",
         R"({"async":[],"sync":["GetScreen","Say","SampleCheatMethod","SampleMethod"]})"},
        {R"("type": 0, "name": "GetGameObjectListByPosition", "position": [0, 0, 1])", "[]"},
        {R"("type": 0, "name": "GetGameObjectListByText", "arg": "All", "position": [0, 0.5, 1, 0.5])", "[]"},
        {R"("type": 1, "name": "Nobody")", "[]"},
        {R"("type": 1, "name": "Say", "arg": "[1]")",
         R"([{"className":"UNKNOWN","methodName":"Say","result":{"result":false,"message":"[1]","dict":{"key":"first"},"list":[]}}])"},
    };
    for (const auto& [request, reply] : cases)
        EXPECT_EQ(replyTo(request), reply) << request;
    // Once removed, the receiver must answer just like one that never existed.
    YrbSDK::unregisterReceiver("Say", echo);
    EXPECT_EQ(replyTo(R"("type": 1, "name": "Say")"), "[]");
    EXPECT_THAT(replyTo(R"("type": 1, "name": "SampleMethod")"), HasSubstr(R"("list":["test key"])"));
    EXPECT_THAT(replyTo(R"("type": 1, "name": "SampleCheatMethod")"),
                HasSubstr(R"("dict":{"TestCheatKey":"TestCheatValue"},"list":["Test"])"));
    // An empty key is dropped, NaN has no form in JSON and becomes 0.0, and 0.1f shows the digits
    // it has as a double.
    EXPECT_EQ(YrbJsonObject().add("", 1).add("rect", std::vector{0.1f, NAN}).add("part", 0.5).getJsonString(),
              R"({"rect":[0.10000000149011612,0.0],"part":0.5})");
    YrbAndroidPlugin::getInstance().androidSendAsyncMessage("The game is over");
    // No request came before this: the message is pushed to the harness, and hear() only waits for
    // it.
    EXPECT_STREQ(hear()["async"].GetString(), "The game is over");
}

TEST(AgentResult, IsWrittenWithAllItsMembers) {
    EXPECT_EQ(YrbResultBuilder::buildTrueResult()->getJsonString(),
              R"({"result":true,"message":"","dict":{},"list":[]})");
    // The setters replace what the constructor was given, and the empty dict and list are still
    // written out.
    const YrbResult::Handle result = YrbResultBuilder(true, "first").setResult(false).setMessage("second").build();
    EXPECT_EQ(YrbInvocationResult("Class", "method", result->getJsonObject()).getJsonString(),
              R"({"className":"Class","methodName":"method",)"
              R"("result":{"result":false,"message":"second","dict":{},"list":[]}})");
}

TEST_F(Agent, TellsWhatAPlayerCanSeeAndReach) {
    // Asks for the screen, checks the scene's name and returns each thing as "kind name". The
    // entries of the list are strings that hold JSON themselves, hence the second parse.
    const auto look = [this](const char* scene) {
        rapidjson::Document answer;
        answer.Parse(replyTo(R"("type": 1, "name": "GetScreen")").c_str());
        const rapidjson::Value& result = answer[0]["result"];
        EXPECT_STREQ(result["message"].GetString(), scene);
        std::vector<std::string> things;
        for (const rapidjson::Value& each : result["list"].GetArray()) {
            rapidjson::Document thing;
            thing.Parse(each.GetString());
            things.push_back(thing["kind"].GetString() + std::string(" ") + thing["name"].GetString());
        }
        return things;
    };
    EXPECT_THAT(look(""), IsEmpty()) << "this stage shows no screen of the game's";

    auto* lobby = cSceneBase::node<cSceneBase>();
    GetSceneMgr()->AddScene(SCENE_LOBBY, lobby);
    GetSceneMgr()->ChangeScene(SCENE_LOBBY);
    auto* form = CCZ4UILayerEx::simpleUI("spr/flawed.z4spr", "entry");
    lobby->getRoot()->addChild(form);
    TextEntry name = TextEntry::over(form, "<text>name", {});
    GetRuleMgr()->Open(RULEBOARD_GIBO);
    // Letters in SGF count from a = 0, so the black stone at [bc] is the "stone 1,2" expected
    // below, while 2,1 stays a free crossing.
    GetRuleMgr()->SetSgf(RULEBOARD_GIBO, "(;SZ[9]AB[bc])");
    GetRuleMgr()->Play(RULEBOARD_GIBO, 0);
    BoardLayerExGibo::create()->mountIn(lobby->getRoot());
    stage.step();
    EXPECT_THAT(look("cSceneBase"),
                IsSupersetOf({"button <btn>ok", "label OK", "field <input>name", "crossing 2,1", "stone 1,2"}));
    name.openKeyboard();
    EXPECT_THAT(look("cSceneBase"), Contains("typing <input>name"));

    // While the question is still opening, nothing can be reached, neither it nor the lobby
    // beneath. After a second only its own labels and buttons are listed.
    MsgInterfaceMgr()->ShowEndPopup();
    EXPECT_THAT(look("cSceneBase"), IsEmpty()) << "a question is there once it can be answered";
    stage.runFor(1);
    EXPECT_THAT(look("cSceneBase"),
                ElementsAre("label Quit the game?", "button <btn>yes", "label Yes", "button <btn>no", "label No"));
}

TEST_F(Agent, IsItsOwnersAloneAndOutlastsARudeHarness) {
    struct stat file {};
    stat(path.c_str(), &file);
    // No permission bit may be set for the group or for others, only for the owner.
    EXPECT_EQ(file.st_mode & 077, 0u);
    // An empty line, an array, a request without a type and a position that is no array each get
    // an error, and the connection must survive all four.
    for (const char* line :
         {"", "[1]", R"({"id": 1})", R"({"id": 1, "type": 0, "name": "GetScene", "position": 3})"})
        EXPECT_TRUE(ask(line).HasMember("error")) << line;

    // Sends 60 requests and reads none of the answers, so they pile up on the agent's side. It
    // must neither block nor end, and must serve the next connection.
    for (int unread = 0; unread < 60; ++unread) {
        tell(R"({"id": 1, "type": 0, "name": "GetUIHierachy"})"
             "\n");
        frame();
    }
    reconnect();
    EXPECT_EQ(replyTo(R"("type": 1, "name": "Nobody")"), "[]");
}
