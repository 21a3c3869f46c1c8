// Hostile clients, and a machine that does not give the server what it needs.

#include "platform_common/MessageCatalog.h"
#include "server/accounts/Accounts.h"
#include "tests/support/LogCapture.h"
#include "tests/support/WireGamer.h"

#include <gmock/gmock.h>

#include <fstream>

namespace server {
namespace {

using google::protobuf::FieldDescriptor;
using testing::HasSubstr;
using testing::ThrowsMessage;

/// Makes well-formed messages with values that no client would send.
struct Mischief {
    std::mt19937 chance{7};
    std::vector<int64_t> numbers{0, 1, 2, -1, 9, 19, 255, 10'000, INT32_MAX, INT32_MIN};
    std::vector<std::string> texts;

    template <class T>
    const T& anyOf(const std::vector<T>& values) {
        return values[chance() % values.size()];
    }

    std::string anyBytes() {
        if (chance() % 2)
            return anyOf(texts);
        std::string bytes(anyOf<size_t>({0, 1, 20, 104, 145, 156, 700}), '\0');
        std::ranges::generate(bytes, [&] { return static_cast<char>(chance() % 3 ? chance() % 3 : chance()); });
        return bytes;
    }

    Frame frameOf(const MessageCatalog::Entry& entry) {
        const auto* type = REQ_SV_LOGIN::descriptor()->file()->FindMessageTypeByName(std::string(entry.type));
        const std::unique_ptr<google::protobuf::Message> message(
            google::protobuf::MessageFactory::generated_factory()->GetPrototype(type)->New());
        const auto& fields = *message->GetReflection();
        for (int i = 0; i < type->field_count(); ++i) {
            const FieldDescriptor* field = type->field(i);
            if (field->is_repeated())
                continue;
            if (field->type() == FieldDescriptor::TYPE_INT32)
                fields.SetInt32(message.get(), field, static_cast<int32_t>(anyOf(numbers)));
            else if (field->type() == FieldDescriptor::TYPE_INT64)
                fields.SetInt64(message.get(), field, anyOf(numbers));
            else if (field->type() == FieldDescriptor::TYPE_BOOL)
                fields.SetBool(message.get(), field, chance() % 2);
            else if (field->type() == FieldDescriptor::TYPE_BYTES)
                fields.SetString(message.get(), field, anyBytes());
        }
        return completeFrame(entry.id, *message);
    }
};

TEST(HostileClient, NoMessageTouchesOtherPlayersGameOrMoney) {
    TestServer server;
    WireGamer black(server, "Mirae"), white(server, "Haneul"), villain(server, "Villain");
    const Game& game = WireGamer::startGame(black, white, WireGamer::friendlyGame(STONE_BLACK));
    Mischief mischief;
    mischief.numbers.insert(mischief.numbers.end(), {game.room().number, black.account().userNum});
    mischief.texts = {wireText(black.account().id), wireText(black.account().code), wireText("Bot Acorn"),
                      wireText(villain.account().code), wireText("'; DROP TABLE accounts; --%s%n")};

    const LogCapture log;
    constexpr int kEndsTheVisit[] = {MsgId::REQ_SV_LOGOUT, MsgId::REQ_SV_ENTERCHAN,
                                     MsgId::PROTO_REQ_MOBILE_WITHDRAWAL};
    for (int round = 0; round < 12; ++round) {
        for (const MessageCatalog::Entry& entry : MessageCatalog::entries()) {
            if (std::ranges::count(kEndsTheVisit, entry.id) == 0)
                villain.send(mischief.frameOf(entry));
        }
        for (const int id : {MsgId::SV_ASK_AIGAME, MsgId::CM_REQ_ADD_BUDDY, MsgId::CM_UPDATE_CONFIG})
            villain.send(Frame(id, mischief.anyBytes()));
        server.runFor(2);
        ASSERT_FALSE(villain.isCutOff()) << testing::PrintToString(log.lines());
        villain.clear();
    }

    EXPECT_EQ(game.moveCount(), 0);
    EXPECT_EQ(black.account().money(), Accounts::kStartingMoney);
    EXPECT_EQ(black.account().nickname, "Mirae");
    black.play(3, 3);
    white.expect<REQ_SV_ZURIV_MOVE>();
}

TEST(HostileClient, GarbageFloodsAndDeafnessCostOnlyThatConnection) {
    TestServer server;
    WirePlayer honest(server, "Mirae"), stranger(server), babbler(server), deaf(server, "Deaf");
    stranger.send(REQ_SV_ALLCHANINFO());
    EXPECT_FALSE(stranger.receives<RES_SV_ALLCHANINFO>());
    babbler.connection().sendBytes(std::string(1000, 'G'));
    EXPECT_TRUE(server.runUntil([&] { return babbler.isCutOff(); }));

    REQ_SV_ALLROOMINFO rooms;
    rooms.set_count(INT32_MAX);
    for (int i = 0; i < 5000; ++i)
        deaf.send(rooms);
    honest.send(REQ_SV_ALLCHANINFO());
    server.step();
    EXPECT_TRUE(honest.take<RES_SV_ALLCHANINFO>());
    EXPECT_TRUE(server.runUntil([&] { return !deaf.account().isOnline(); }));
}

TEST(Start, APortInUseOrADamagedDatabaseIsOneClearLine) {
    TestServer server;
    server.stop();
    for (const uint16_t port : {20890, 20880, 32002}) {
        const Listener other(server.address(), port);
        EXPECT_THAT([&] { server.start(); },
                    ThrowsMessage<std::exception>(HasSubstr(std::to_string(port) + ": Address already in use")));
        server.stop();
    }
    EXPECT_THROW(Server({.address = "0.0.0.0"}, nullptr), std::invalid_argument);

    std::string damaged = readFile(server.databasePath());
    ASSERT_GT(damaged.size(), 9000u);
    damaged.replace(4096, 4096, 4096, '\x55');
    std::ofstream(server.databasePath(), std::ios::binary) << damaged;
    EXPECT_THAT([&] { server.start(); }, ThrowsMessage<StoreError>(HasSubstr(server.databasePath())));
    EXPECT_TRUE(readFile(server.databasePath()) == damaged);
}

} // namespace
} // namespace server
