#include "java/AgentSocket.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/scene/Scene.h"
#include "testagent/YrbResult.h"
#include "testagent/YrbSDK.h"
#include "tests/support/Stage.h"
#include "ui/layer/CCZ4UILayerEx.h"

#include <gmock/gmock.h>
#include <sys/socket.h>
#include <sys/stat.h>
#include <sys/un.h>
#include <unistd.h>

using testing::HasSubstr;

namespace {

class Agent : public testing::Test {
protected:
    Agent() {
        screen = stage.show(CCZ4UILayerEx::simpleUI("spr/flawed.z4spr", "sound"));
        reconnect();
    }
    ~Agent() override { close(harness); }

    void reconnect() {
        close(harness);
        sockaddr_un address{.sun_family = AF_UNIX, .sun_path = {}};
        path.copy(address.sun_path, path.size());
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
        std::string answer;
        for (int frames = 0; frames < 100 && !answer.ends_with('\n'); ++frames) {
            frame();
            char bytes[65536];
            answer.append(bytes, std::max<ssize_t>(read(harness, bytes, sizeof bytes), 0));
        }
        rapidjson::Document document;
        document.Parse(answer.c_str());
        return document;
    }
    std::string replyTo(const std::string& members) {
        const rapidjson::Document answer = ask(R"({"id": 7, )" + members + '}');
        EXPECT_EQ(answer["id"].GetInt(), 7);
        return answer["reply"].GetString();
    }

    TempDir folder;
    std::string path = folder.path() + "/agent";
    std::unique_ptr<AgentSocket> agent = AgentSocket::open(path);
    Stage stage{{.width = 1080, .height = 2400}};
    CCZ4UILayerEx* screen;
    int harness = -1;
};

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

    std::string pressed;
    screen->setCommandTarget([&](mirel2d::Node*, const char* command) { pressed = command; });
    const mirel2d::Vec2 pixel{found[0]["position"][0].GetFloat() * 1080, found[0]["position"][1].GetFloat() * 2400};
    stage.tap(mirel2d::Director::getInstance()->deviceScreenToGL(pixel));
    EXPECT_EQ(pressed, "<btn>ok");
    EXPECT_THAT(replyTo(R"("type": 0, "name": "GetUIHierachy")"), HasSubstr(R"("type":["button"])"));
}

TEST_F(Agent, AnswersEachKindOfRequest) {
    stage.scene()->setName("Sample");
    YrbSDK::registerReceiver("Say", echo);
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
    YrbSDK::unregisterReceiver("Say", echo);
    EXPECT_EQ(replyTo(R"("type": 1, "name": "Say")"), "[]");
    EXPECT_THAT(replyTo(R"("type": 1, "name": "SampleMethod")"), HasSubstr(R"("list":["test key"])"));
    EXPECT_EQ(YrbJsonObject().add("", 1).add("rect", std::vector{0.1f, NAN}).getJsonString(),
              R"({"rect":[0.10000000149011612,0.0]})");
}

TEST_F(Agent, IsItsOwnersAloneAndOutlastsARudeHarness) {
    struct stat file {};
    stat(path.c_str(), &file);
    EXPECT_EQ(file.st_mode & 077, 0u);
    for (const char* line :
         {"", "[1]", R"({"id": 1})", R"({"id": 1, "type": 0, "name": "GetScene", "position": 3})"})
        EXPECT_TRUE(ask(line).HasMember("error")) << line;

    for (int unread = 0; unread < 60; ++unread) {
        tell(R"({"id": 1, "type": 0, "name": "GetUIHierachy"})"
             "\n");
        frame();
    }
    reconnect();
    EXPECT_EQ(replyTo(R"("type": 1, "name": "Nobody")"), "[]");
}
