/*
 * Holds the client's and the server's handling of frames against fixed bytes and against each
 * other. A frame is a 16-byte header and a body; it is built plain, possibly compressed, then
 * scrambled with a key, and reading takes these steps back. The later tests cover the way there:
 * the cutter that finds frames in a stream, and the buffers in which bytes wait. Decoding works in
 * the caller's memory, so the state of a buffer matters between calls. The compression settings
 * are static and shared by the client's messages, which is why the test that changes the reserved
 * type puts it back.
 */
#include "CommProtoMSG.pb.h"
#include "net/CCommProto.h"
#include "net/FrameCutter.h"
#include "net/RingBuffer.h"
#include "net/StreamBuffer.h"
#include "platform_common/RecordReader.h"
#include "platform_common/records/LoginRecords.h"
#include "tests/net/Wire.h"

#include <gtest/gtest.h>

#include <cstring>
#include <random>

using namespace ProtoMSG;
using server::Frame;
using server::int32Bytes;
using server::Packing;
using server::wireBytes;
using namespace std::string_literals;

namespace {

// The bytes in these examples are the protocol: servers depend on them.

TEST(Frames, BothSidesCodeTheKnownExamples) {
    MSG_MS_CHECKVERSION version;
    version.set_ver(829);
    version.set_linkver(829);
    REQ_MS_DESTSERVERINFO request;
    // Setting a zero has an effect: the field then travels, as 08 00 10 00 18 00 in the example
    // shows.
    request.set_group(0);
    request.set_nation(0);
    request.set_chan(0);
    request.set_is_mobile(true);
    PROTO_SV_NETWORK_CONDITION probe;
    probe.set_check_seq(1);
    PROTO_MSG_SHUTDOWN shutdown;
    shutdown.set_shutdown_second(60);

    // In the first example 829 is coded as BD 06: the low seven bits 3D with the continuation bit,
    // then 6. The third is a bundle: the count 2 and the length 24 (36) stand before two whole
    // plain frames of 18 bytes, which makes a body of 8 + 36 = 44, or 2C. The last has no body and
    // is a bare header.
    const struct {
        Frame frame;
        uint16_t key;
        std::string plain, wire;
    } examples[] = {
        {version, 1, "47 4F D0 07 06 00 00 00 01 00 00 00 00 00 00 00 08 BD 06 10 BD 06",
         "47 4F 11 08 06 00 00 00 02 00 01 00 F1 89 0C 00 BA 75 BC 82 75 BC"},
        {request, 1, "47 4F C4 09 08 00 00 00 01 00 00 00 00 00 00 00 08 00 10 00 18 00 20 01",
         "47 4F 05 0A 08 00 00 00 02 00 01 00 61 94 0C 00 BA B2 82 B2 8A B2 92 B1"},
        {Frame::bundle(std::vector<Frame>{probe, shutdown}), 2,
         "47 4F B9 00 2C 00 00 00 01 00 00 00 00 00 00 00 02 00 00 00 24 00 00 00 "
         "47 4F 42 4E 02 00 00 00 01 00 00 00 00 00 00 00 08 01 "
         "47 4F 53 4E 02 00 00 00 01 00 00 00 00 00 00 00 08 3C",
         "47 4F A1 00 2C 00 00 00 02 00 02 00 71 A6 06 00 "
         "F0 F2 F2 F2 AE F2 F2 F2 4D 45 B0 44 F0 F2 F2 F2 F3 F2 F2 F2 F2 F2 "
         "F2 F2 8A F3 4D 45 41 44 F0 F2 F2 F2 F3 F2 F2 F2 F2 F2 F2 F2 8A B6"},
        {Frame(105), 1, "47 4F 69 00 00 00 00 00 01 00 00 00 00 00 00 00",
         "47 4F AA 00 00 00 00 00 02 00 01 00 A1 F9 0B 00"},
    };
    for (const auto& [frame, key, plain, wire] : examples) {
        SCOPED_TRACE(frame.id);
        EXPECT_EQ(server::plainBytes(frame), hex(plain));
        EXPECT_EQ(wireBytes(frame, key), hex(wire));

        CCommMsg built;
        // The header comes first, since a message without one refuses data.
        ASSERT_TRUE(built.SetHeader(frame.id) && built.PushData(frame.body.data(), frame.body.size()));
        EXPECT_EQ(bytesOf(built), hex(plain));
        EXPECT_EQ(scrambled(bytesOf(built), key), hex(wire));
        EXPECT_EQ(readByClient(hex(wire)), frame);
    }
}

TEST(Frames, TheKnownCompressedExampleNamesAGameServer) {
    // The first four bytes, 3B 01 00 00, announce the inflated length of 315; the zlib stream
    // starts behind them at 78 9C.
    const std::string packed = hex("3B 01 00 00 78 9C E3 DA C1 C4 40 24 30 64 30 62 30 67 D0 63 30 80 62 43 62 35 "
                                   "0E 13 C0 11 C4 C0 C0 0E A4 19 A1 10 00 BA 5B 02 DF");
    std::string wire = hex("47 4F AE 09 2B 00 00 00 02 28 02 00 81 11 08 00 "
                           "B9 F3 F2 F2 7A 16 D1 D8 33 CE B2 AE A2 6E A2 50 A2 6D C2 51 A2 72 "
                           "50 B1 50 BF 84 81 32 83 CE 32 32 84 2E 9B 13 82 F2 38 59 F0 D5");
    EXPECT_EQ(server::scrambledBytes({2502, packed}, 2, Packing::Zlib), wire);

    int inflatedLength = 0;
    // Asked while the frame is still coded. The size includes the header, so it is what a buffer
    // for the inflated frame must hold.
    CCommMsg::CheckCompressSizeInfo(wire.data(), &inflatedLength);
    EXPECT_EQ(inflatedLength, 16 + 315);

    RES_MS_DESTSERVERINFO answer;
    ASSERT_TRUE(CCommProto().GetData(wire.data(), wire.size(), &answer));
    const auto server = readExactRecord<Ms_DestServerInfo>(answer.di()).value();
    EXPECT_EQ(server.address.utf8(), "127.0.0.1");
    EXPECT_EQ(int{server.port}, 21000);
    EXPECT_EQ(recordBytes(server.ticket), hex("07 00 00 00 01 00 01 00 01 00 01 00"));
}

TEST(Frames, ClientAndServerAgreeUnderEveryKey) {
    // The body contains each of the 256 byte values, so a key that mixed up two of them would be
    // noticed.
    Frame frame(20077);
    for (int byte = 0; byte < 256; ++byte)
        frame.body += static_cast<char>(byte);
    // One reader serves all the keys, so bytes left over from one frame would spoil the next.
    server::FrameReader reader;
    for (uint16_t key = 1; key < 600; ++key) {
        ASSERT_EQ(readByClient(wireBytes(frame, key)), frame) << key;
        reader.append(scrambled(server::plainBytes(frame), key));
        ASSERT_EQ(reader.next(), frame) << key << reader.fault();
    }
}

TEST(Frames, OnlyTheClientsPreambleMayGoAheadOfThem) {
    const Frame frame(20077, "a sign-in");
    // The line has to match to its end: the third case starts like the accepted one but goes on
    // before the line break.
    const std::pair<std::string, bool> cases[] = {
        {"tgw_17_forward\r\n", true}, {"POST / HTTP/1.1\r\n", false}, {"tgw_17_forward / HTTP/1.1\r\n", false}};
    for (const auto& [firstLine, isTaken] : cases) {
        SCOPED_TRACE(firstLine);
        server::FrameReader reader;
        std::optional<Frame> first;
        // The bytes arrive singly and next() is asked after each one. The variable keeps the last
        // answer, so the frame must come out exactly with its final byte.
        for (const char byte : firstLine + "Host: localhost: 20891\r\n\r\n" + wireBytes(frame, 1)) {
            reader.append({&byte, 1});
            first = reader.next();
        }
        EXPECT_EQ(first, isTaken ? std::optional(frame) : std::nullopt);
        EXPECT_EQ(reader.fault().empty(), isTaken);
    }
}

TEST(Frames, AFrameChangedInAnyOneByteIsRefusedWhereTheCheckWordReaches) {
    // Offsets within the 16-byte header.
    constexpr size_t kPacking = 9, kKey = 10;
    const Frame frame(1116, "a move, a move, a move, a move");
    for (const Packing packing : {Packing::None, Packing::Zlib}) {
        const std::string wire = wireBytes(frame, 7, packing);
        for (size_t at = 0; at < wire.size(); ++at) {
            // XOR with 1 to 255 gives each other value the byte can have and never the original.
            for (int flip = 1; flip < 256; ++flip) {
                std::string changed = wire;
                changed[at] ^= static_cast<char>(flip);
                const auto cut = FrameCutter(changed, 327'680).next();
                int id = 0, length = 0;
                // A change that stops the cutter from finding a frame, or the header from being
                // accepted, already counts as refused.
                if (!cut || CCommMsg::CheckInfo(cut->data(), &id, &length) != CCommMsg::kHeaderAccepted)
                    continue;
                const auto read = readByClient(*cut);
                // The check word covers neither the packing byte nor the key's upper half.
                const bool sound = !read || at == kPacking || (at == kKey + 1 && read == frame);
                ASSERT_TRUE(sound) << "byte " << at << " ^ " << flip;
            }
        }
    }
}

TEST(Frames, ARefusedFrameStaysUntouchedAndAnAcceptedOnePlain) {
    const Frame frame(100, "welcome");
    std::string wire = wireBytes(frame, 3);
    std::string damaged = wire;
    // The last byte belongs to the body, which the check word covers.
    ++damaged.back();
    const std::string before = damaged;
    // The check has to come before any decoding, or the refused bytes would be left half changed.
    EXPECT_FALSE(CCommMsg::DecodeAll(damaged.data()));
    EXPECT_EQ(damaged, before);

    // The first round turns the frame plain within its own memory. The second gets the same buffer
    // and must recognise this instead of unscrambling it again, so that several handlers can read
    // one frame.
    for (int handler = 0; handler < 2; ++handler) {
        CCommMsg message;
        ASSERT_TRUE(message.GetHeader(wire.data(), wire.size()));
        // "welcome" has seven bytes. Asking for eight takes nothing, so the next call still gets
        // them from the start.
        EXPECT_EQ(message.TakeData(8), std::nullopt);
        EXPECT_EQ(message.TakeData(7), frame.body);
        EXPECT_FALSE(message.Get(wire.data(), wire.size())) << "it knows no fields";
    }
    EXPECT_FALSE(readByClient(wire.substr(0, wire.size() - 1)));
    EXPECT_FALSE(readByClient(wire.substr(0, 15)));
}

TEST(Frames, ABodyOutgrowsItsBufferWithoutLoss) {
    const std::string block(3000, 'x');
    CCommMsg message;
    EXPECT_FALSE(message.PushData("abc", 3)) << "no frame yet";
    message.SetHeader(1);
    // A null pointer is accepted together with length 0, but not with a length that would have to
    // be read.
    EXPECT_TRUE(message.PushData(nullptr, 0));
    EXPECT_FALSE(message.PushData(nullptr, 1));
    // 3 + 3 * 3000 = 9003 bytes arrive in four parts, and the contents from before each growth
    // must still be there at the end.
    for (const std::string& part : {std::string("abc"), block, block, block})
        EXPECT_TRUE(message.PushData(part.data(), part.size()));
    EXPECT_EQ(bytesOf(message), server::plainBytes({1, "abc" + block + block + block}));
}

TEST(Compression, OnlyAWholeStreamOfTheAnnouncedLengthIsRead) {
    const std::string body(3000, 'z');
    // Cuts off the four bytes of the announced length, so that the tests below can put a different
    // one in front of the same stream.
    const std::string stream = server::compressedBody(body).substr(4);
    const auto claimingZlib = [](const std::string& packed) {
        return readByClient(server::scrambledBytes({9, packed}, 1, Packing::Zlib));
    };
    EXPECT_EQ(claimingZlib(int32Bytes(3000) + stream), Frame(9, body));
    // 3000 would be right. One less and one more are refused like the absurd values, so the length
    // has to match exactly.
    for (const int length : {-1, 0, 2999, 3001, INT32_MAX, INT32_MIN})
        EXPECT_FALSE(claimingZlib(int32Bytes(length) + stream)) << length;
    for (const std::string& packed : {""s, "abc"s, int32Bytes(0), int32Bytes(3000) + stream.substr(0, 10)})
        EXPECT_FALSE(claimingZlib(packed)) << packed.size();

    // With the 16 header bytes this makes 512,000, the largest frame accepted; one more byte is
    // too much.
    EXPECT_TRUE(readByClient(wireBytes({9, std::string(511'984, 'z')}, 1, Packing::Zlib)));
    EXPECT_FALSE(readByClient(wireBytes({9, std::string(511'985, 'z')}, 1, Packing::Zlib)));
    // With these two marks the body travels uncompressed and must be read as it is.
    for (const Packing plain : {Packing::Wanted, Packing::NoGain})
        EXPECT_EQ(readByClient(wireBytes({9, body}, 1, plain)), Frame(9, body));
}

TEST(Compression, WithAReservedTypeLongBodiesShrinkWhereTheyCan) {
    // The limit itself is not yet long enough: 1024 bytes stay as they are with type 0, 1025 are
    // compressed and get type 40. The noise is over the limit but would not shrink, so it is
    // marked -1 and sent plain.
    CCommMsg::SetCompressSizeLimit(1024);
    CCommMsg::SetCompressReservedType(FrameHeader::kZlibWanted);
    std::string noise(2000, 0);
    // A default-constructed mt19937 gives the same sequence in each run, so the result does not
    // vary.
    std::ranges::generate(noise, std::mt19937());
    const std::pair<std::string, int> cases[] = {
        {std::string(1024, 'z'), 0}, {std::string(1025, 'z'), 40}, {noise, -1}};
    for (const auto& [body, type] : cases) {
        CCommMsg message;
        message.SetHeader(9);
        message.PushData(body.data(), body.size());
        // Reserving comes after the body is complete and before the compression step that acts on
        // it.
        message.ReserveZipPress();
        message.SetZipPrePress();
        EXPECT_EQ(FrameHeader::of(message.GetFrame()).compression, type);
        EXPECT_EQ(readByClient(scrambled(bytesOf(message), 1)), Frame(9, body));
    }
    // The setting is static, so without this line messages in later tests would be compressed too.
    CCommMsg::SetCompressReservedType(FrameHeader::kUncompressed);
}

TEST(Cutter, FindsFramesAmongWhateverElseArrives) {
    const std::string a = wireBytes({1, "first"}, 1), b = wireBytes({2, "GO GO"}, 2);
    const std::string plain = server::plainBytes({3, "body"});
    // With a length of -16 the header and body add up to 0 bytes. A cutter that went by this sum
    // would stay on the spot, so it has to pass over the header.
    const std::string negative = std::string(a).replace(4, 4, int32Bytes(-16)).substr(0, 16);
    // An incomplete frame is left as the rest until more arrives. Of pure noise the last 15 bytes
    // are kept, one less than a header, because a header could begin there. A plain frame yields
    // its 16 header bytes, and its body is skipped like noise.
    const struct {
        std::string stream;
        std::vector<std::string> frames;
        std::string rest;
    } cases[] = {
        {a + b, {a, b}, ""},
        {a + b.substr(0, 18), {a}, b.substr(0, 18)},
        {"noise G" + a + "O more" + b, {a, b}, ""},
        {std::string(39, 'x') + "G", {}, std::string(14, 'x') + "G"},
        {plain + a, {plain.substr(0, 16), a}, ""},
        {negative + b, {b}, ""},
    };
    for (const auto& [stream, frames, rest] : cases) {
        FrameCutter cutter(stream, 100);
        std::vector<std::string> found;
        while (const auto frame = cutter.next())
            found.emplace_back(*frame);
        EXPECT_EQ(found, frames);
        EXPECT_EQ(cutter.rest(), rest);
        EXPECT_FALSE(cutter.foundOversizedFrame());
    }
}

TEST(Buffers, TheRingWrapsAndTakesWhatFits) {
    RingBuffer ring(8);
    std::string out(8, '.');
    EXPECT_EQ(ring.Write("abcdef", 6), 6);
    // Six of eight places are taken, so "gh" fits and the rest is turned away. The whole size is
    // usable, with no place kept free.
    EXPECT_EQ(ring.Write("ghijk", 5), 2);
    EXPECT_EQ(ring.Read(out.data(), 5), 5);
    // This write runs over the end of the memory and goes on at the start; reading must then join
    // "fgh" and "123" again.
    EXPECT_EQ(ring.Write("123", 3), 3);
    EXPECT_EQ(ring.Read(out.data(), 8), 6);
    EXPECT_EQ(out, "fgh123..");
    EXPECT_TRUE(ring.IsEmpty());
}

TEST(Buffers, TheStreamTakesAllOrNothing) {
    StreamBuffer stream;
    ASSERT_TRUE(stream.Init(8));
    EXPECT_EQ(stream.AddData("abcde", 5), 5);
    // 5 + 4 would exceed 8, so nothing is taken, unlike with the ring.
    EXPECT_EQ(stream.AddData("fghi", 4), 0);
    EXPECT_FALSE(stream.DelData(6));
    EXPECT_TRUE(stream.DelData(2));
    EXPECT_EQ(stream.AddDataEncode("fg", 2), 2);
    EXPECT_NE(stream.PeekData(), "cdefg");
    // After "cde" there are two coded bytes at offset 3. Decoding three would reach past the data
    // and is refused without touching them.
    EXPECT_FALSE(stream.DataDecode(3, 3));
    EXPECT_TRUE(stream.DataDecode(3, 2));
    EXPECT_EQ(stream.PeekData(), "cdefg");

    std::string out(6, '.');
    // Four places cannot hold the five bytes, so none are handed out and they stay for the next
    // call.
    EXPECT_EQ(stream.GetData(out.data(), 4), 0);
    EXPECT_EQ(stream.GetData(out.data(), 6), 5);
    EXPECT_EQ(out, "cdefg.");
    EXPECT_EQ(stream.PeekData(), "");
    // 12 bytes have now gone in altogether, more than the 8 of the buffer, so the space of data
    // already read must be used again.
    stream.AddData("hijkl", 5);
    EXPECT_EQ(stream.GetData(out.data(), 5), 5);
}

TEST(Buffers, AUnitKeepsWhatFitsItsNewSize) {
    BufferUnit unit;
    std::strcpy(unit.Prepare(4), "abc");
    unit.Resize(2);
    // The terminator fell away with the shrinking, so the string is built with the capacity as its
    // length.
    EXPECT_EQ(std::string(unit.Prepare(2), unit.Capacity()), "ab");
    unit.Destroy();
    EXPECT_EQ(unit.Capacity(), 0);
}

} // namespace
