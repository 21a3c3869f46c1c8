/*
 * Holds the records to their exact layout and their readers to the bounds of counts, indexes and
 * texts. Input is written by byte offset with laidOut() and read with recordWith(); the record's
 * own methods then read, convert or fill it. Where a record is produced, all its bytes are
 * compared, so a member that has moved or a byte touched by mistake shows up. Distinctive letters
 * in place of real values tell which source member ended up where.
 */
#include "platform_common/GameTerms.h"
#include "platform_common/Paging.h"
#include "platform_common/RecordReader.h"
#include "platform_common/records/BettingRecords.h"
#include "platform_common/records/CommunityRecords.h"
#include "platform_common/records/GameRecords.h"
#include "platform_common/records/LoginRecords.h"
#include "platform_common/records/MyosuRecords.h"
#include "tests/net/Wire.h"

#include <gmock/gmock.h>

using server::int32Bytes;
using testing::ElementsAre;
using testing::IsEmpty;

namespace {

/// A record's bytes, written down by offset; the rest is zero.
template <class Record>
std::string laidOut(const std::map<size_t, std::string>& members) {
    std::string bytes(sizeof(Record), '\0');
    // A value must end inside the record, as replace() would otherwise make the string longer than
    // the record.
    for (const auto& [offset, value] : members)
        bytes.replace(offset, value.size(), value);
    return bytes;
}

template <class Record>
Record recordWith(const std::map<size_t, std::string>& members) {
    return *readRecord<Record>(laidOut<Record>(members));
}

TEST(RecordReader, NeverReadsMoreThanTheFieldHolds) {
    // Seven bytes: three whole int16_t and one byte over. That is too short for an int64_t and too
    // long for an exact int16_t.
    const std::string field = hex("01 00 02 00 03 00 04");
    EXPECT_EQ(readRecord<int16_t>(field), 1);
    EXPECT_EQ(readRecord<int64_t>(field), std::nullopt);
    EXPECT_EQ(readExactRecord<int16_t>(field), std::nullopt);

    EXPECT_THAT(readRecords<int16_t>(field, 2), ElementsAre(1, 2));
    // The count is limited to the whole records there are: 7 / 2 gives 3. A negative count gives
    // none.
    EXPECT_THAT(readRecords<int16_t>(field, INT32_MAX), ElementsAre(1, 2, 3));
    EXPECT_THAT(readRecords<int16_t>(field, -1), IsEmpty());
    // A whole stride must be there: the 04 at offset 6 would do for an int8_t but not for a step
    // of 2, so three are left. Strides shorter than the record or longer than the field yield
    // nothing.
    EXPECT_THAT(readRecords<int8_t>(field, 9, 2), ElementsAre(1, 2, 3));
    for (const int stride : {-2, 0, 1, INT32_MAX})
        EXPECT_THAT(readRecords<int16_t>(field, 3, stride), IsEmpty()) << stride;

    EXPECT_EQ(sizedField(field, 100), field);
    EXPECT_EQ(sizedField(field, -1), "");
    EXPECT_EQ(readText(hex("61 00 62 00 63")), u"ab");
    EXPECT_EQ(readText(hex("61 00 00 00 63 00")), u"a");
    EXPECT_EQ(textBytes(u""), hex("00 00"));
}

TEST(Records, AMoveNamesAPointOfTheBoardOrNone) {
    BDSENDTURN move{};
    // Points count from 0 in the program and from 1 in the record, while the third value does the
    // opposite and is stored first: {3, 15, 1} becomes 00 04 10. Comparing the whole record shows
    // that nothing else is written.
    move.setStone({3, 15, 1});
    EXPECT_EQ(recordBytes(move), laidOut<BDSENDTURN>({{98, hex("00 04 10")}}));
    EXPECT_EQ(recordWith<BDSENDTURN>({{98, hex("01 13 01")}}).stone(), (BDSENDTURN::Stone{18, 0, 2}));
    // Refused are a coordinate of 0 or of 20 (hex 14), and a first byte of 2.
    for (const char* stone : {"00 00 01", "00 01 00", "00 14 01", "00 01 14", "02 01 01"})
        EXPECT_FALSE(recordWith<BDSENDTURN>({{98, hex(stone)}}).stone()) << stone;
}

TEST(Records, AResultTellsWinnerMarginAndTerritory) {
    // The territory has one signed byte per point in rows of 19: owner[1][6] is byte 25, and 9C
    // reads as -100. The margin is the difference 3650 - 3585 = 65.
    const auto end = recordWith<BDENDGAME>({{4, int32Bytes(2)},
                                            {68, textBytes(u"white")},
                                            {178 + 25, hex("9C")},
                                            {539, int32Bytes(3585)},
                                            {543, int32Bytes(3650)}});
    EXPECT_EQ(end.winnerId().utf8(), "white");
    EXPECT_EQ(end.marginTenths(), 65);
    EXPECT_EQ(end.territory.owner[1][6], -100);
}

TEST(Records, NoticesChooseTheirTexts) {
    EXPECT_STREQ((SPECIALMESS{{}, 41, 0}.textKey()), "IDSM_ZURIV_GAMEDLG_111");
    EXPECT_STREQ((SPECIALMESS{{}, 42, 1}.textKey()), "IDSM_ZURIV_GAMEDLG_113");
    EXPECT_STREQ((SPECIALMESS{{}, 42, 2}.textKey()), nullptr);
    EXPECT_STREQ(recordWith<BDPASS>({}).timeLimitTextKey(), nullptr);
    EXPECT_STREQ(recordWith<BDPASS>({{92, int32Bytes(1)}}).timeLimitTextKey(), "IDS_ZURIV_GAMEDLG_87");
    EXPECT_STREQ(ENTERCHANINFO{0}.errorTextKey(), nullptr);
    // Several results share a text. One that is not in this list, such as -99, still gets a text,
    // while 0 has none.
    for (const auto& [result, textKey] : {std::pair(-1, "IDSM_SERVER_FULL"),
                                          {-11, "IDSM_SERVER_FULL"},
                                          {-5, "IDS_ZURIV_MAINSTR_28"},
                                          {-15, "IDS_ZURIV_MAINSTR_28"}})
        EXPECT_STREQ(ENTERCHANINFO{result}.errorTextKey(), textKey) << result;
    EXPECT_STREQ(ENTERCHANINFO{-99}.errorTextKey(), "IDS_ZURIV_MAINSTR_32");
}

TEST(Records, SignInRequestsEchoTheMastersTicket) {
    const std::string ticket = hex("07 00 00 00 01 00 02 00 03 00 04 00");
    // The 12 ticket bytes are copied unchanged. The id of 30 is cut to 19 characters, which with
    // the closing zero fill the 40 bytes before the password.
    const auto server = recordWith<Ms_DestServerInfo>({{300, ticket}});
    EXPECT_EQ(recordBytes(ASK_LOGININFO::signIn(std::u16string(30, u'i'), u"secret", server)),
              laidOut<ASK_LOGININFO>({{0, textBytes(std::u16string(19, u'i'))},
                                      {40, textBytes(u"secret")},
                                      {172, hex("14 00 01")},
                                      {176, ticket}}));
    EXPECT_EQ(recordBytes(ASK_LOGININFO::pushOutOtherConnection(u"me")),
              laidOut<ASK_LOGININFO>({{0, textBytes(u"me")}, {168, hex("01 00 00 00 01 00 01")}}));
    for (const auto& [kind, site] : {std::pair(1, "14"), {2, "15"}, {3, "17"}})
        EXPECT_EQ(recordBytes(ASK_LOGININFO_MOBILE::signIn(kind, server)),
                  laidOut<ASK_LOGININFO_MOBILE>({{76, hex(site)}, {78, ticket}}));
}

TEST(Records, WhatThePlayerSendsComesFromTheProfile) {
    const std::string id = textBytes(u"id"), nickname = textBytes(u"Mirae");
    // 19 characters and a zero fill 40 bytes; the shorter field of COMMUNITY_GAME_SERVER_USER_INFO
    // takes 15 and a zero in 32.
    const std::u16string code(19, u'c');
    const auto me = recordWith<USERINFO_C>({{0, "UN"},
                                            {3, "R"},
                                            {4, id},
                                            {44, nickname},
                                            {85, "L"},
                                            {89, "VALU"},
                                            {105, "WINSLOSS"},
                                            {117, "X"},
                                            {169, "MONEY..."},
                                            {205, "SITE"},
                                            {225, "winsloss"},
                                            {237, "ENER"},
                                            {349, textBytes(code)},
                                            {559, "COMM"}});

    // The profile holds two sets of games and the board chooses: capitals for kMatchNineteen,
    // small letters for kMatchNine.
    for (const auto& [board, games] : {std::pair(kMatchNineteen, "WINSLOSS"), {kMatchNine, "winsloss"}})
        EXPECT_EQ(
            recordBytes(USERINFO_C_INVITE::from(me, board)),
            laidOut<USERINFO_C_INVITE>(
                {{0, "UNR"}, {4, id}, {44, nickname}, {84, "VALU"}, {88, games}, {96, "MONEY..."}, {108, "ENER"}}));
    EXPECT_EQ(recordBytes(USERKEYINFO::from(me)), laidOut<USERKEYINFO>({{0, "UN"}, {4, textBytes(code)}}));
    EXPECT_EQ(recordBytes(COMMUNITY_GAME_SERVER_USER_INFO::from(me)),
              laidOut<COMMUNITY_GAME_SERVER_USER_INFO>(
                  {{0, id}, {40, textBytes(code.substr(0, 15))}, {72, nickname}, {112, "SITECOMMUN"}, {124, "L"}}));
    EXPECT_EQ(recordBytes(COMMUNITY_CHATTING_USER_ETC_DATA::from(me)),
              laidOut<COMMUNITY_CHATTING_USER_ETC_DATA>({{0, "X"}, {52, "R"}, {56, "MONEY..."}}));
}

TEST(Records, AFriendIsReportedBackInShorterForms) {
    const std::string id = textBytes(u"id"), code = textBytes(u"code"), nickname = textBytes(u"Mirae");
    const auto buddy = recordWith<COMMUNITY_BUDDY_INFO>(
        {{0, id}, {40, code}, {72, nickname}, {120, "USER"}, {125, "NUMBCODE"}, {135, "TYPE"}});
    EXPECT_EQ(recordBytes(COMMUNITY_ADD_BUDDY_DATA::from(buddy)),
              laidOut<COMMUNITY_ADD_BUDDY_DATA>({{0, id}, {40, code}, {80, nickname}, {120, "TYPE"}}));

    COMMUNITY_CHATTING_USER_INFO participant{};
    ConvertCommunityUserInfo(participant, buddy);
    // NUMB and CODE change places on the way.
    EXPECT_EQ(recordBytes(participant),
              laidOut<COMMUNITY_CHATTING_USER_INFO>({{0, "USER"}, {4, code}, {44, "CODENUMB"}}));
}

TEST(Records, IndexesFromTheWireAreChecked) {
    // Group byte 2 gives index 1; 4 would give 3, past the three groups shown. Group 0 at location
    // 1 gives 0, while group 1 at location 0 and a state of 2 give none.
    const auto position = [](const char* groupAndLocation, int state = 1) {
        return recordWith<COMMUNITY_BUDDY_INFO>({{133, hex(groupAndLocation)}, {203, int32Bytes(state)}})
            .shownGroupIndex(3);
    };
    EXPECT_EQ(position("02 00"), 1u);
    EXPECT_EQ(position("00 01"), 0u);
    EXPECT_FALSE(position("01 00") || position("04 00") || position("02 00", 2));

    const auto chat = recordWith<COMMUNITY_CHATTING_START_USER_DATA>({{197 + 72, textBytes(u"Mirae")}});
    // The partner of user 0 is the record at 197, whose nickname lies 72 bytes in.
    EXPECT_EQ(chat.partnerOf(0)->user.nickname.utf8(), "Mirae");
    EXPECT_FALSE(chat.partnerOf(2) || chat.partnerOf(-1));

    const auto usable = [](int index, const char* userNum, const char16_t* id) {
        return recordWith<RoomUserEntry>({{0, int32Bytes(index)}, {4, userNum}, {8, textBytes(id)}}).isUsable();
    };
    // 519 is the last index accepted. An empty user number or an id of one character also makes an
    // entry unusable.
    EXPECT_TRUE(usable(519, "U", u"ab"));
    EXPECT_FALSE(usable(520, "U", u"ab") || usable(-1, "U", u"ab") || usable(0, "", u"ab") || usable(0, "U", u"a"));
}

TEST(Records, ARoomsKomiAndBoardStayInsideTheirTables) {
    // Indexes outside the tables fall back to 19 lines and to a compensation of 0, and a line
    // count of 15 gives index 2.
    for (const auto& [index, lines] : {std::pair(-1, 19), {0, 9}, {1, 13}, {3, 19}})
        EXPECT_EQ(BoardLineInfo::GetBoardLineNumByIndex(index), lines) << index;
    for (const auto& [index, komi] : {std::pair(-1, 0.0f), {1, 6.5f}, {13, 50.5f}, {14, 0.0f}})
        EXPECT_EQ(ZurivHandyInfo::GetHandyInfoByIndex(index).compensation, komi) << index;
    EXPECT_EQ(BoardLineInfo::GetBoardLineIndexByNum(9), 0);
    EXPECT_EQ(BoardLineInfo::GetBoardLineIndexByNum(15), 2);
    EXPECT_EQ(ZurivHandyInfo::GetCompensationIndexByStyle(25), 3);
    EXPECT_EQ(ZurivHandyInfo::GetCompensationIndexByStyle(70), 1);
}

TEST(Records, PagingGoesOnFromTheLastRecordWhileThereIsOne) {
    const std::vector users{SMALLUSERINFO{}, recordWith<SMALLUSERINFO>({{0, hex("09")}})};
    const std::vector rooms{recordWith<ROOM_MOD_INFO>({{0, hex("05")}})};
    std::vector entries{RoomUserEntry{329, {}}};
    // The next page starts from the key of the last record, here 9 and not the 0 before it. A
    // second argument of 1, an empty page, or a last key of 0 for a user or -1 for an entry ends
    // the paging.
    EXPECT_EQ(nextPage(users, 0), (PageRequest{9, 400}));
    EXPECT_EQ(nextPage(rooms, 0), (PageRequest{5, 400}));
    EXPECT_EQ(nextPage(entries, 0), (PageRequest{329, 330}));
    EXPECT_FALSE(nextPage(users, 1) || nextPage(rooms, 1) || nextPage(entries, 1));
    EXPECT_FALSE(nextPage(std::span(users).first(1), 0) || nextPage(std::span(rooms).first(0), 0) ||
                 nextPage(std::span(entries).first(0), 0));
    entries[0].index = -1;
    EXPECT_FALSE(nextPage(entries, 0));
}

TEST(Records, BettingSettingsReachOnlyTheirRoom) {
    auto room = recordWith<ROOMINFO>({{0, "A"}});
    EXPECT_FALSE(room.applyBetting(recordWith<BETROOM_INFO>({{4, "B"}, {224, "xx"}})));
    // Of VVo..flsk the f, l and s land in reverse order as slf, followed by a byte of 1 that the
    // source does not hold and then the o. The dots are not copied.
    EXPECT_TRUE(room.applyBetting(recordWith<BETROOM_INFO>({{4, "A"}, {224, "VVo..flsk"}})));
    EXPECT_EQ(recordBytes(room), laidOut<ROOMINFO>({{0, "A"}, {194, "slf\x01o"}, {200, "k"}, {343, "VV"}}));
}

TEST(Records, ProblemProgressKeepsTheFirstWholeRecordOfEachGroup) {
    const auto group = [](int id, int stage) {
        return laidOut<USER_MYOSU_GROUP_INFO>({{0, int32Bytes(id)}, {4, int32Bytes(stage)}});
    };
    // Group 1 comes twice and keeps stage 10, not 30. The last record is cut to 19 bytes and no
    // longer whole, so group 3 is left out.
    const auto progress =
        readMyosuProgress(group(1, 10) + group(2, 20) + group(1, 30) + group(3, 40).substr(0, 19));
    ASSERT_EQ(progress.size(), 2u);
    EXPECT_EQ(int{progress.at(1).currentStage}, 10);
}

} // namespace
