// Every message of the protocol, filled with nonsense. The sanitizers judge.

#include "tests/flow/ScriptedRoad.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Missing.h"
#include "net/CCommProto.h"
#include "platform_common/MessageCatalog.h"
#include "platform_common/RecordReader.h"
#include "ui/popup/BaseZ4Popup.h"

#include <climits>

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

// One filling for a whole message: the number goes into its int32, int64 and bool fields and the
// bytes into its bytes fields, at any depth of nesting.
struct Nonsense {
    int number;
    std::string bytes;
};

/// Room and player are those of the test wherever a message names them, so that it gets past those checks.
void fill(Message& message, const Nonsense& with, int roomNum) {
    const auto& access = *message.GetReflection();
    for (int index = 0; index < message.GetDescriptor()->field_count(); ++index) {
        const FieldDescriptor* field = message.GetDescriptor()->field(index);
        const auto type = field->cpp_type();
        // A message field is filled by recursion, a repeated one with a single element, so a
        // message type that contained itself would never end. Other repeated fields stay empty. An
        // int64 gets the number in its upper half: 1 becomes 4294967296, and INT_MIN becomes the
        // least int64 without an overflow.
        if (type == FieldDescriptor::CPPTYPE_MESSAGE)
            fill(field->is_repeated() ? *access.AddMessage(&message, field)
                                      : *access.MutableMessage(&message, field),
                 with, roomNum);
        else if (field->is_repeated())
            continue;
        else if (type == FieldDescriptor::CPPTYPE_INT32)
            access.SetInt32(&message, field, field->name() == "room_num" ? roomNum : with.number);
        else if (type == FieldDescriptor::CPPTYPE_INT64)
            access.SetInt64(&message, field, with.number * (std::int64_t{1} << 32));
        else if (type == FieldDescriptor::CPPTYPE_BOOL)
            access.SetBool(&message, field, with.number != 0);
        else if (field->type() == FieldDescriptor::TYPE_BYTES)
            access.SetString(&message, field, field->name() == "user_cn" ? textBytes(u"me") : with.bytes);
    }
}

class HostileServer : public ScriptedRoad {
protected:
    // takePlace runs before each single message, because the one before may have moved the game
    // out of the place under test.
    void sendEverything(const std::function<void()>& takePlace) {
        const mirel2d::MayBeMissing textsOfUnknownCodes;
        // The room number comes first so that the bytes can pass for a record of this room. The
        // filler behind it, read as 32-bit integers, is hugely negative for 0x80, hugely positive
        // for 0x7F and -1 for 0xFF.
        const auto forThisRoom = [](char filler) {
            return recordBytes(int32_t{kRoom}) + std::string(1400, filler);
        };
        const Nonsense kinds[] = {{0, ""},
                                  {1, "abc"},
                                  {INT_MIN, forThisRoom('\x80')},
                                  {INT_MAX, forThisRoom('\x7F')},
                                  {2, forThisRoom('\xFF')}};
        for (const auto& [id, type] : MessageCatalog::entries()) {
            // These end the program, or lead to whatever address they name.
            if (id == MsgId::RES_SV_LOGOUT_ACCEPT || id == MsgId::RES_MS_DESTSERVERINFO ||
                id == MsgId::MSG_SV_DESTCHANNELINFO)
                continue;
            // FindMessageTypeByName gives null for an unknown name, so each entry that gets here
            // must name a message of the same proto file as REQ_SV_LOGIN.
            const auto* descriptor =
                ProtoMSG::REQ_SV_LOGIN::descriptor()->file()->FindMessageTypeByName(std::string(type));
            for (const Nonsense& nonsense : kinds) {
                takePlace();
                const std::unique_ptr<Message> message(
                    google::protobuf::MessageFactory::generated_factory()->GetPrototype(descriptor)->New());
                fill(*message, nonsense, kRoom);
                CCommProto frame;
                ASSERT_TRUE(frame.SetData(id, *message));
                GetPacketProcessMan()->ProcessPacket(id, frame.GetFrame(), frame.GetTotalSize());
            }
            game.runFor(0.1, 0.1);
            BaseZ4Popup::RemoveAllPopup();
        }
    }

    /// At once, and without the socket.
    void repeatAnswerTo(int request) {
        for (const server::Frame& answer : answers[request]) {
            CCommMsg frame;
            frame.SetHeader(answer.id);
            frame.PushData(answer.body.data(), static_cast<int>(answer.body.size()));
            GetPacketProcessMan()->ProcessPacket(answer.id, frame.GetFrame(), frame.GetTotalSize());
        }
    }
};

TEST_F(HostileServer, TheLobbyOutlivesIt) {
    start();
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    // Without scripted answers, what the game asks for on its way back to the lobby brings no
    // regular messages in between.
    answers.clear();
    sendEverything([] { GetSceneMgr()->ZeviGameMoveLobby(); });
}

TEST_F(HostileServer, AGameOutlivesIt) {
    start();
    ASSERT_TRUE(game.reach(SCENE_LOBBY));
    // The room is entered anew only if the game is no longer in it. The old rooms go first, then
    // the scripted answer to the enter request is replayed, which is why the answers are kept
    // here, unlike in the lobby test.
    sendEverything([&] {
        if (GameSystem()->GetActiveRoomNum() == kRoom)
            return;
        GameSystem()->RemoveAllRoom();
        repeatAnswerTo(MsgId::REQ_SV_ENTERROOM);
    });
}

} // namespace
