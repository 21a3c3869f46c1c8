/*
 * Fills each top-level message of the generated schema by reflection, sends it through CCommProto,
 * the client's scrambling and the server's FrameReader, then back through wireBytes into a second
 * message, and compares the two as text. The other tests hold the ids of MessageCatalog against
 * the same schema and pin down how CCommProto treats a body that is incomplete, cut short or
 * damaged.
 */
#include "CommProtoMSG.pb.h"
#include "net/CCommProto.h"
#include "platform_common/MessageCatalog.h"
#include "tests/net/Wire.h"

#include <gtest/gtest.h>

namespace {

using google::protobuf::FieldDescriptor;
using google::protobuf::Message;

// Any one message leads to the descriptor of the file that declares it, so the choice of type here
// carries no meaning.
const google::protobuf::FileDescriptor& schema() {
    return *ProtoMSG::REQ_SV_LOGIN::descriptor()->file();
}

/// Gives every field a value of its own, and tells how many fields there are, those of nested messages included.
int fill(Message& message) {
    const auto& type = *message.GetDescriptor();
    const auto& access = *message.GetReflection();
    int fields = type.field_count();
    for (int i = 0; i < type.field_count(); ++i) {
        const FieldDescriptor* field = type.field(i);
        const bool many = field->is_repeated();
        switch (field->cpp_type()) {
        case FieldDescriptor::CPPTYPE_INT32:
            // The value depends on the field's index, so two swapped fields show up: index 0 gets
            // -2, index 1 gets -3. Only this case and nested messages handle repeated fields;
            // reflection aborts when a Set function meets one.
            many ? access.AddInt32(&message, field, -2 - i) : access.SetInt32(&message, field, -2 - i);
            break;
        case FieldDescriptor::CPPTYPE_UINT32:
            access.SetUInt32(&message, field, UINT32_MAX - i);
            break;
        case FieldDescriptor::CPPTYPE_INT64:
            access.SetInt64(&message, field, INT64_MAX - i);
            break;
        case FieldDescriptor::CPPTYPE_DOUBLE:
            access.SetDouble(&message, field, i + 0.25);
            break;
        case FieldDescriptor::CPPTYPE_BOOL:
            access.SetBool(&message, field, true);
            break;
        case FieldDescriptor::CPPTYPE_STRING:
            // The trailing zero byte is lost wherever a string is handled as a C string, and
            // DebugString prints it, so the comparison notices.
            access.SetString(&message, field, field->full_name() + '\0');
            break;
        default:
            // Recursion ends only because no message contains itself. Enum and float fields would
            // land here too, and they have no message to fill.
            fields += fill(many ? *access.AddMessage(&message, field) : *access.MutableMessage(&message, field));
        }
    }
    return fields;
}

/// So that none comes or goes unnoticed. Whoever adds a message or a field raises these.
constexpr int kMessages = 376;
// Nested fields count again wherever their message is embedded: a message of two fields, one of
// them a message of three, adds five.
constexpr int kFields = 1244;

TEST(Schema, EveryMessageSurvivesTheWayToTheServerAndBack) {
    ASSERT_EQ(schema().message_type_count(), kMessages);
    server::FrameReader server;
    int fields = 0;
    for (int i = 0; i < schema().message_type_count(); ++i) {
        const auto* type = schema().message_type(i);
        SCOPED_TRACE(type->name());
        const Message* prototype = google::protobuf::MessageFactory::generated_factory()->GetPrototype(type);
        const std::unique_ptr<Message> sent(prototype->New()), received(prototype->New());
        fields += fill(*sent);

        CCommProto out;
        ASSERT_TRUE(out.SetData(MessageCatalog::idOf(type->name()).value_or(1), *sent));
        // One reader serves the whole loop, so the keys must run on from 1 without a gap.
        server.append(scrambled(bytesOf(out), i + 1));
        std::string echo =
            wireBytes(server.next().value(), i, i % 2 ? server::Packing::Zlib : server::Packing::None);

        CCommProto in;
        ASSERT_TRUE(in.GetData(echo.data(), echo.size(), received.get()));
        EXPECT_TRUE(in.IsComplete());
        EXPECT_EQ(received->DebugString(), sent->DebugString());
    }
    EXPECT_EQ(fields, kFields);
}

TEST(Schema, EveryIdNamesAMessageOfTheSchema) {
    for (const auto& [id, type] : MessageCatalog::entries()) {
        EXPECT_TRUE(schema().FindMessageTypeByName(std::string(type))) << type;
        // Should an id occur twice, the lookup can give only one of the types, and the other entry
        // fails here.
        EXPECT_EQ(MessageCatalog::typeOf(id), type) << "two types under " << id;
    }
    EXPECT_EQ(MessageCatalog::typeOf(105), "");
}

TEST(Schema, IncompleteMessagesTravelAndSaySo) {
    ProtoMSG::MSG_MS_CHECKVERSION version;
    version.set_ver(829);
    CCommProto out;
    ASSERT_TRUE(out.SetData(2000, version)) << "LinkVer is missing";
    // 08 is field 1 as a varint. 829 is 6 * 128 + 61, so the low seven bits go first as 3D with
    // the continuation bit set, BD, and then 06.
    EXPECT_EQ(bodyOf(out), hex("08 BD 06"));

    // The second body breaks off inside field 2: BD promises another byte that never comes. What
    // was read before it is kept.
    for (const char* body : {"08 BD 06", "08 BD 06 10 BD"}) {
        std::string wire = server::wireBytes({2000, hex(body)}, 1);
        ProtoMSG::MSG_MS_CHECKVERSION read;
        CCommProto in;
        EXPECT_TRUE(in.GetData(wire.data(), wire.size(), &read));
        EXPECT_FALSE(in.IsComplete());
        EXPECT_EQ(read.ver(), 829);
    }

    std::string damaged = server::wireBytes(version, 1);
    ++damaged[13];
    ProtoMSG::MSG_MS_CHECKVERSION untouched;
    EXPECT_FALSE(CCommProto().GetData(damaged.data(), damaged.size(), &untouched));
    EXPECT_FALSE(untouched.has_ver());
}

} // namespace
