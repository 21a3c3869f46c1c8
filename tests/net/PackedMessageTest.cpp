/*
 * Builds message bodies byte by byte and holds the packed readers and writers to them. A body must
 * be as long as its fields need, and counts and text lengths must fit the bytes that are there.
 * reads() tells whether a body was accepted, while bodyOf() and bytesOf() give what is written, so
 * both directions are compared with the same layout.
 */
#include "net/CommunityPackets.h"
#include "net/RawMessages.h"
#include "tests/net/Wire.h"

#include <gtest/gtest.h>

using server::int32Bytes;

namespace {

std::string zeros(size_t count) {
    return std::string(count, '\0');
}

// The body is also tried one byte longer and one shorter; an empty one has no shorter form, so
// that check passes by itself.
template <class Message>
void expectExactBody(const std::string& body) {
    SCOPED_TRACE(Message::kId);
    Message message;
    EXPECT_TRUE(reads(message, body));
    EXPECT_FALSE(reads(message, body + '\0'));
    EXPECT_TRUE(body.empty() || !reads(message, body.substr(0, body.size() - 1)));
}

TEST(PackedMessages, ABodyMustBeUsedUpExactly) {
    expectExactBody<CSV_OTHER_LOGIN>("");
    expectExactBody<CSV_REFUSE_CREATEROOM>(zeros(4));
    expectExactBody<CSV_RES_GAME_CONTINUE>(zeros(48));
    expectExactBody<CRES_BETTING_RESULT_INFO>(zeros(269));
    expectExactBody<CRES_TO_SERVER_SEND_BETROOM_INFO>(zeros(236));
    expectExactBody<CRES_STOCKBET_RESULT_TO_USER>(zeros(324) + int32Bytes(3) + zeros(48));
    expectExactBody<CRES_LIVEMATCH_NC_ONEREFERENCEGUIDE>(zeros(268));
    expectExactBody<PacketCMAddBuddySuccess>(zeros(337));
    expectExactBody<PacketCMUpdateConfig>(zeros(133));
}

TEST(PackedMessages, CountsAreHeldAgainstWhatIsThere) {
    // 4 + 4 + 4 + 252 = 264 bytes, one record. The number at the front is the move, and the text
    // is UTF-16.
    const auto guide = [](int move) { return int32Bytes(move) + zeros(4) + hex("68 00 69 00") + zeros(252); };
    const std::string head = int32Bytes(77) + int32Bytes(1) + zeros(732);
    CRES_LIVEMATCH_NC_ALLREFERENCE all;
    ASSERT_TRUE(reads(all, head + int32Bytes(2) + guide(5) + guide(9)));
    EXPECT_EQ(all.roomNum(), 77);
    ASSERT_EQ(all.commentary().size(), 2u);
    EXPECT_EQ(int{all.commentary()[1].moveNum}, 9);
    EXPECT_EQ(all.commentary()[1].text.utf8(), "hi");

    // 2^29 records of 264 bytes are 0 bytes in 32 bits.
    for (const int count : {1 << 29, -1, 1, INT32_MAX, INT32_MIN})
        EXPECT_FALSE(reads(all, head + int32Bytes(count))) << count;
}

TEST(PackedMessages, TextsAreCutWhenSentAndCheckedWhenRead) {
    // The first 125 bytes belong to the first field and are skipped. The text follows behind its
    // length in bytes, closing zero included: "go" gives 6, and 22 characters are cut to 20, which
    // gives 42 or hex 2A. An empty text still takes 2.
    const auto bodyFor = [](std::u16string_view id) {
        PacketCMReqAddBuddy request;
        EXPECT_TRUE(request.Set({}, VSTRING(id), eCommunityBuddyType::Blocked));
        return bodyOf(request).substr(125);
    };
    EXPECT_EQ(bodyFor(u""), hex("02 00 00 00 02 00 00 00"));
    EXPECT_EQ(bodyFor(u"go"), hex("06 00 67 00 6F 00 00 00 02 00 00 00"));
    const std::u16string longest(20, u'x');
    EXPECT_EQ(bodyFor(longest + u"yz"), hex("2A 00") + textBytes(longest) + int32Bytes(2));

    PacketCMReqRemoveBuddy remove;
    ASSERT_TRUE(reads(remove, zeros(125) + hex("2A 00") + textBytes(longest)));
    EXPECT_EQ(remove.field<1>().text, longest);
    // In turn: no room for the closing zero, two odd lengths, a missing zero, two lengths beyond
    // what is there, and 44 bytes where the field takes 42.
    for (const std::string& text : {hex("00 00"), hex("01 00 00"), hex("03 00 67 00 00"), hex("02 00 67 00"),
                                    hex("FE FF 00 00"), hex("04 00 00 00"), hex("2C 00") + zeros(44)})
        EXPECT_FALSE(reads(remove, zeros(125) + text)) << testing::PrintToString(text);
}

TEST(PackedMessages, SizedFieldsCarryTheirLengthAndKeepTheirLimits) {
    PacketCMUpdateConfig config;
    ASSERT_TRUE(config.Set({}, eCommunityConfigType::ReceiveChat, 1));
    EXPECT_EQ(bytesOf(config), server::plainBytes({4845, zeros(125) + hex("01 0 0 0 04 0 0 0 01 0 0 0")}));

    PacketCMSendNote note;
    // Writing and reading keep the same limits, 32 bytes of title and 402 of text; one more in
    // either is refused, not cut.
    for (const auto& [title, text, fits] : {std::tuple(32, 402, true), {33, 402, false}, {32, 403, false}}) {
        EXPECT_EQ(note.Set({}, {}, {zeros(title)}, {zeros(text)}), fits);
        EXPECT_EQ(reads(note, zeros(129) + int32Bytes(title) + zeros(title) + int32Bytes(text) + zeros(text)),
                  fits);
    }
}

} // namespace
