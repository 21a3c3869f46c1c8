#pragma once

#include "platform_common/records/CommunityRecords.h"
#include "platform_common/records/UserName.h"

#include <cstdint>
#include <string_view>
#include <vector>

class SerializeBuffer;

/// Of each kind, which has a box of its own.
inline constexpr int kMostNotesInABox = 100;

/// One note as it travels: ten items of a SerializeBuffer, in this order.
struct NoteData {
    int64_t id = 0;
    eCommunityNoteType box{};
    UserName senderId{};
    UserName senderText{};
    int32_t senderValue = 0;
    UserName senderNickname{};
    FixedUtf16<20> title{};
    FixedUtf16<205> text{};
    int64_t time = 0;  ///< seconds since 1970, UTC
    int32_t flags = 0; ///< bits of eCommunityNoteEtcFlag

    bool has(eCommunityNoteEtcFlag flag) const { return flags & static_cast<int32_t>(flag); }
};

void SetNoteDataStream(SerializeBuffer& stream, const NoteData& note);

/// Reads the next note. False when the stream ends early; what was not read stays as it was.
bool GetNoteDataStream(NoteData& note, SerializeBuffer& stream);

/// The notes of a list stream: a count, then the notes. Only those that are there whole.
std::vector<NoteData> readNoteList(std::string_view field);
