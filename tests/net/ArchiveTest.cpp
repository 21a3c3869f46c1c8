/*
 * Pins down the byte layouts of archived texts, change lists and notes, and how their readers
 * behave when data is cut short or announces a wrong length. Small helpers build the expected
 * bytes by hand, and the tests compare them with what the writers produce and the readers return.
 * Change lists are checked member by member: a layout string says which mask bit puts which bytes
 * at which offset of the record. The note tests nest two kinds of length, one for an item and one
 * for the whole stream. Reading past the end has to leave the target as it was or report a
 * failure.
 */
#include "MFlexibilityBuffer.h"
#include "net/ByteStreamReader.h"
#include "platform_common/ListModification.h"
#include "platform_common/NoteStream.h"
#include "platform_common/PCArchive.h"
#include "platform_common/SerializeBuffer.h"
#include "tests/net/Wire.h"

#include <gtest/gtest.h>

using server::int32Bytes;

namespace {

// Runs the writer on a zeroed block of 64 bytes and returns the part up to the stream's position,
// so a writer here may produce 64 bytes at most.
std::string stored(const std::function<void(PCArchive&)>& write) {
    std::string block(64, '\0');
    PCArchiveMemory stream(block.data(), block.size());
    PCArchive archive(&stream, PCArchive::store);
    write(archive);
    return block.substr(0, stream.Position());
}

TEST(Archive, LengthsTakeTheShortestPrefix) {
    // A length below 255 takes one byte. FF announces a 16-bit length, FF FF FF a 32-bit one, and
    // four further FF a 64-bit one, low byte first: 255 becomes FF and then FF 00. 65534 must skip
    // the 16-bit form, because FF FE FF is the mark of a text with two-byte characters. UINT32_MAX
    // skips the 32-bit form, because there it is itself the sign for going on.
    const std::pair<uint32_t, std::string> cases[] = {
        {0, "00"},
        {254, "FE"},
        {255, "FF FF 00"},
        {65533, "FF FD FF"},
        {65534, "FF FF FF FE FF 00 00"},
        {65535, "FF FF FF FF FF 00 00"},
        {UINT32_MAX, "FF FF FF FF FF FF FF FF FF FF FF 00 00 00 00"},
    };
    for (const auto& [length, prefix] : cases) {
        for (const bool unicode : {false, true}) {
            const std::string bytes = hex(unicode ? "FF FE FF " + prefix : prefix);
            EXPECT_EQ(
                stored([&, length = length](PCArchive& archive) { archive.WriteStringLength(length, unicode); }),
                bytes);
            PCArchiveMemory stream(bytes);
            int charSize = 0;
            EXPECT_EQ(PCArchive(&stream, PCArchive::load).ReadStringLength(charSize), length);
            EXPECT_EQ(charSize, unicode ? 2 : 1);
        }
    }
}

TEST(Archive, ALongTextIsCutAndTheStreamStaysInStep) {
    FixedUtf16<8> written{};
    written.set(u"abc");
    // The text is marked FF FE FF and counted in characters, so 03 stands before six bytes. FE FF
    // is the short -2 and 00 00 80 3F is 1.0f.
    const std::string bytes = stored([&](PCArchive& archive) { archive << written << short{-2} << 1.0f << u""; });
    EXPECT_EQ(bytes, hex("FF FE FF 03 61 00 62 00 63 00 FE FF 00 00 80 3F FF FE FF 00"));

    PCArchiveMemory stream(bytes);
    PCArchive archive(&stream, PCArchive::load);
    // Three places hold two characters and the terminator, so "abc" arrives as "ab". The reader
    // still has to consume the third character, or the number after it would be read from the
    // wrong place.
    FixedUtf16<3> text, empty;
    short number = 0;
    float fraction = 0;
    // Nothing is left for this value, so it must keep its 7.
    int pastTheEnd = 7;
    archive >> text >> number >> fraction >> empty >> pastTheEnd;
    EXPECT_EQ(std::tuple(text.utf8(), number, fraction, empty.utf8(), pastTheEnd),
              std::tuple("ab", -2, 1.0f, "", 7));
}

/// What a mask bit carries, as "bit:offset:width"; the width of a text is written "text".
template <class Change>
void expectMembers(const std::string& layout, const std::string& slot = "") {
    // The entry "1:2:2" becomes bit 1 with offset 2 and width 2. The width stays a string because
    // it may be "text".
    std::map<size_t, std::pair<size_t, std::string>> members;
    std::istringstream in(layout);
    char colon;
    for (size_t bit, offset; in >> bit >> colon >> offset >> colon;) {
        members[bit].first = offset;
        in >> members[bit].second;
    }
    // Bits without an entry are tried too: they must carry no bytes and leave the record zero.
    for (size_t bit = 0; bit < 64; ++bit) {
        std::string travelling, record(sizeof(Change::info), '\0');
        if (members.contains(bit)) {
            const auto& [offset, width] = members[bit];
            const std::string value = width == "text" ? hex("41 00") : std::string(std::stoi(width), '\x7F');
            // On the way a text has its mark and a count of one, while in the record just the
            // characters stand, here "A" as 41 00.
            travelling = (width == "text" ? hex("FF FE FF 01") : "") + value;
            record.replace(offset, value.size(), value);
        }
        const std::string one = hex("02") + recordBytes(uint64_t{1} << bit) + slot + travelling;
        // One change is the action byte, the eight-byte mask, a slot where the type has one, and
        // the member. Two equal changes follow each other, because the second reads correctly only
        // if the first used up exactly its own bytes.
        const std::string batch = int32Bytes(2) + one + one;
        const auto changes = readModifications<Change>(batch, batch.size());
        ASSERT_EQ(changes.size(), 2u) << "bit " << bit;
        EXPECT_EQ(changes[1].action, eListModAction::Modify) << "bit " << bit;
        EXPECT_EQ(recordBytes(changes[1].info), record) << "bit " << bit;
        // A bit beyond the size of the mask cannot be kept in it, so writing back is compared just
        // for the bits it holds.
        if (bit < changes[0].mask.size()) {
            EXPECT_EQ(modificationBytes(changes), batch) << "bit " << bit;
        }
    }
}

TEST(ListChanges, EachMaskBitCarriesItsMember) {
    // The order of the bits is not the order in memory: bit 40 lies at offset 189, between bits 21
    // and 22. Bit 39 has no member.
    expectMembers<ROOMMODINFO>(
        "0:0:2 1:2:2 2:4:text 3:44:text 4:84:text 5:124:text 6:164:1 7:165:2 8:167:2 9:169:2 10:171:1 11:172:1 "
        "12:173:1 13:174:1 14:175:1 15:176:1 16:177:4 17:181:4 18:185:1 19:186:1 20:187:1 21:188:1 22:193:1 "
        "23:194:1 24:195:1 25:196:1 26:197:1 27:198:1 28:199:1 29:200:1 30:201:4 31:205:8 32:213:text 33:309:4 "
        "34:313:4 35:317:4 36:321:4 37:325:4 38:329:4 40:189:4");
    expectMembers<USERMODINFO>(
        "0:0:2 1:2:1 2:3:1 3:4:text 4:44:text 5:84:4 6:88:4 7:92:2 8:94:1 9:95:1 10:96:1 11:97:1 12:98:1 13:99:1 "
        "14:100:1 15:101:4 16:105:4 17:109:8 20:120:1 21:121:4 22:125:4 23:129:4 24:133:4 25:137:4 26:141:36 "
        "27:177:20");
    // This type also names a slot. 519 is the highest one accepted, as the next test turns 520
    // away.
    expectMembers<ROOMUSERMODINFO>(
        "0:0:2 1:2:1 2:3:1 3:4:text 4:44:text 5:84:1 6:85:1 7:87:1 8:88:1 9:89:4 10:93:4 11:97:4 12:101:4 13:105:4 "
        "14:109:4 15:113:4 16:117:52 17:169:8 18:177:8 19:185:2 20:187:2 21:189:2 22:191:1 23:192:1 24:193:1 "
        "25:194:1 26:195:1 27:196:1 28:197:4 29:201:4 30:205:4 31:209:36 32:245:20 33:265:8",
        int32Bytes(519));
}

TEST(ListChanges, ABatchEndsWithItsDataAndNamesOnlyRealSlots) {
    const auto leaves = [](int slot) { return hex("01") + std::string(8, '\0') + int32Bytes(slot); };
    // The count claims far more changes than there are, so reading has to stop where the data
    // does. Slots 520 and -1 are left out, while 0 and 3 remain.
    const std::string batch = int32Bytes(INT32_MAX) + leaves(0) + leaves(520) + leaves(-1) + leaves(3);
    const auto changes = readModifications<ROOMUSERMODINFO>(batch, INT32_MAX);
    ASSERT_EQ(changes.size(), 2u);
    EXPECT_EQ(changes[1].slot, 3);
    // The limit covers the four-byte count and one change of 1 + 8 + 4 = 13 bytes.
    EXPECT_EQ(readModifications<ROOMUSERMODINFO>(batch, 4 + 13).size(), 1u);
    EXPECT_EQ(readModifications<ROOMUSERMODINFO>(batch, -1).size(), 0u);
}

TEST(ListChanges, AListedRecordTakesOverOnlyWhatItShould) {
    // Makes a record that consists of one repeated character, so that the origin of a byte can be
    // seen after copying. The first argument merely names the type.
    const auto filled = []<class T>(T, char byte) { return *readRecord<T>(std::string(sizeof(T), byte)); };
    USERMODINFO user{eListModAction::Add, ~0ull, filled(SMALLUSERINFO{}, 'n')};
    SMALLUSERINFO listedUser = filled(SMALLUSERINFO{}, 'o');
    user.ApplyTo(listedUser);
    // Even with a full mask, bytes 117 to 119 and 197 to 204 keep the listed user's values; they
    // are the ranges to which the layout above gives no bit.
    EXPECT_EQ(recordBytes(listedUser), std::string(205, 'n').replace(117, 3, "ooo").replace(197, 8, "oooooooo"));

    ROOMMODINFO room{eListModAction::Modify, 1ull << 6 | 1ull << 7 | 3ull << 35 | 1ull << 39,
                     filled(ROOM_MOD_INFO{}, 'n')};
    ROOM_MOD_INFO listedRoom = filled(ROOM_MOD_INFO{}, 'o');
    room.ApplyTo(listedRoom);
    // Of the chosen bits just bit 7 takes effect, with its two bytes at offset 165. Bits 6, 35 and
    // 36 have members too, but a partial change leaves those alone; the full mask below takes over
    // the whole record.
    EXPECT_EQ(recordBytes(listedRoom), std::string(333, 'o').replace(165, 2, "nn"));
    room.mask.set();
    room.ApplyTo(listedRoom);
    EXPECT_EQ(recordBytes(listedRoom), std::string(333, 'n'));

    const auto expectMerged = [&]<class Change>(Change change) {
        change = {eListModAction::Modify, 0b0011, filled(change.info, 'n')};
        const Change later{eListModAction::Delete, 0b0110, filled(change.info, 'l')};
        // The masks unite, 0011 and 0110 giving 0111, and the record comes entirely from the later
        // change. The action stays that of the earlier one, and merging a null pointer changes
        // nothing.
        change.Merge(&later);
        change.Merge(nullptr);
        EXPECT_EQ(change.action, eListModAction::Modify);
        EXPECT_EQ(change.mask.to_ullong(), 0b0111u);
        EXPECT_EQ(recordBytes(change.info), recordBytes(later.info));
    };
    expectMerged(room);
    expectMerged(user);
}

std::string item(const std::string& bytes) {
    return int32Bytes(bytes.size()) + bytes;
}

// The total counts its own four bytes as well: an item of 7 bytes gives a stream length of 11.
std::string streamOf(const std::string& items) {
    return int32Bytes(items.size() + 4) + items;
}

// A note has ten items without names, so their order is the format and must match what the reader
// and SetNoteDataStream use.
std::string noteItems(const std::u16string& title) {
    return item(recordBytes(int64_t{42})) + item(int32Bytes(1)) + item(textBytes(u"id")) + item(textBytes(u"")) +
           item(int32Bytes(5)) + item(textBytes(u"Mirae")) + item(textBytes(title)) +
           item(textBytes(u"Good game")) + item(recordBytes(int64_t{1'700'000'000})) + item(int32Bytes(1));
}

TEST(Notes, AListGivesTheNotesThatAreThereWhole) {
    const std::string first = noteItems(u"Hello");
    // The list announces 1000 notes but holds two whole ones and the first 50 bytes of a third,
    // which is dropped.
    const auto notes = readNoteList(
        streamOf(item(int32Bytes(1000)) + first + noteItems(std::u16string(300, u'x')) + first.substr(0, 50)));
    ASSERT_EQ(notes.size(), 2u);
    EXPECT_EQ(notes[0].id, 42);
    EXPECT_EQ(notes[0].senderNickname.utf8(), "Mirae");
    // The title of 300 characters is cut to 19, and the text behind it still reads correctly.
    EXPECT_EQ(notes[1].title.utf8(), std::string(19, 'x'));
    EXPECT_EQ(notes[1].text.utf8(), "Good game");

    SerializeBuffer written;
    SetNoteDataStream(written, notes[0]);
    EXPECT_EQ(written.GetDataStream(), streamOf(first));
}

TEST(Notes, AStreamThatLiesAboutALengthGivesNothing) {
    SerializeBuffer stream;
    char byte = 0;
    // The stream really has 8 bytes with its length. 3 is less than the length field itself, and 9
    // is more than there is.
    for (const int size : {-1, 3, 9})
        EXPECT_FALSE(stream.SetDataStream(int32Bytes(size) + "abcd")) << size;
    EXPECT_EQ(stream.TakeData(&byte, 1), -1);

    ASSERT_TRUE(stream.SetDataStream(streamOf(item("xyz") + int32Bytes(2) + "a") + "beyond the stream"));
    // The result is the item's true size of 3, although the buffer had room for one byte and got
    // just the "x".
    EXPECT_EQ(stream.TakeData(&byte, 1), 3);
    EXPECT_EQ(byte, 'x');
    // The next item claims two bytes where the stream has one. The bytes beyond the stream must
    // not be used to fill it up.
    EXPECT_EQ(stream.TakeData(&byte, 1), -1);
}

TEST(ByteStream, ReadsOnlyWhatIsLeft) {
    const std::string memory = std::string(200, 'a') + "bc";
    ByteStreamReader reader;
    reader.SetStream(memory);
    MFlexibilityBuffer buffer;
    ASSERT_TRUE(reader.ReadByteStream(buffer, 200));
    // After 200 of 202 bytes, neither a request for 3 nor one for -1 may move the position, or
    // "bc" could not be read next.
    EXPECT_FALSE(reader.ReadByteStream(buffer, 3));
    EXPECT_FALSE(reader.ReadByteStream(buffer, -1));
    ASSERT_TRUE(reader.ReadByteStream(buffer, 2));
    EXPECT_STREQ(buffer.c_str(), "bc");
}

} // namespace
