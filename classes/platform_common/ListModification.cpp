/*
 * Serializes, merges and applies changes to listed rooms, lobby users and room users, driven by
 * tables that tie bits of a change's mask to bytes of its record. Sending and receiving share one
 * path, in which the archive's mode picks the direction, so both have the same order: action,
 * mask, for a room user the slot, then the flagged members. Applying walks the same tables to copy
 * members into a list entry. A batch puts a count in front of its changes.
 */
#include "platform_common/ListModification.h"

#include "platform_common/PCArchive.h"

#include <cstddef>
#include <span>

namespace {

/// When a listed record takes a member over from a change.
enum class Applied { WhenFlagged, WithFullMaskOnly };
// Numbers travel as the raw bytes of the member, a text as a length prefix and its units, so a
// text takes a varying number of bytes and not the width of its member.
enum class Kind { Numbers, Text };

/// Members of one width that follow each other in the record and in the mask.
struct Run {
    // Bit firstBit + i stands for the member at offset + i * width. In the room run that starts at
    // playerId, bit 4 gives i = 2 and so the third name, two names behind the first.
    size_t firstBit;
    size_t bits;
    size_t offset;
    size_t width;
    Kind kind = Kind::Numbers;
    Applied applied = Applied::WhenFlagged;
};

constexpr size_t kName = sizeof(UserName);

// The order of the rows is the order in the stream, so both ends need the same one. Within a run
// the members must lie side by side without padding. Bit 39 has no row: it travels in the mask but
// moves no member.
constexpr Run kRoomRuns[] = {
    {0, 2, offsetof(ROOM_MOD_INFO, roomNum), 2},
    {2, 4, offsetof(ROOM_MOD_INFO, playerId), kName, Kind::Text},
    {6, 1, offsetof(ROOM_MOD_INFO, gameKind), 1, Kind::Numbers, Applied::WithFullMaskOnly},
    {7, 3, offsetof(ROOM_MOD_INFO, userCount), 2},
    {10, 6, offsetof(ROOM_MOD_INFO, unread171), 1},
    {16, 2, offsetof(ROOM_MOD_INFO, unread177), 4},
    {18, 4, offsetof(ROOM_MOD_INFO, nation), 1},
    {22, 8, offsetof(ROOM_MOD_INFO, bettingRoom), 1},
    {30, 1, offsetof(ROOM_MOD_INFO, unread201), 4},
    {31, 1, offsetof(ROOM_MOD_INFO, unread205), 8},
    {32, 1, offsetof(ROOM_MOD_INFO, title), sizeof(ROOM_MOD_INFO::title), Kind::Text},
    {33, 2, offsetof(ROOM_MOD_INFO, unread309), 4},
    {35, 2, offsetof(ROOM_MOD_INFO, unread317), 4, Kind::Numbers, Applied::WithFullMaskOnly},
    {37, 2, offsetof(ROOM_MOD_INFO, unread325), 4},
    {40, 1, offsetof(ROOM_MOD_INFO, is8DanBetting), 4},
};

// Bits 18, 19 and those from 28 up have no row and move no member. They still count when a change
// is tested for a full mask.
constexpr Run kUserRuns[] = {
    {0, 1, offsetof(SMALLUSERINFO, userNum), 2},
    {1, 2, offsetof(SMALLUSERINFO, unread2), 1},
    {3, 2, offsetof(SMALLUSERINFO, id), kName, Kind::Text},
    {5, 2, offsetof(SMALLUSERINFO, stateBits), 4},
    {7, 1, offsetof(SMALLUSERINFO, unread92), 2},
    {8, 7, offsetof(SMALLUSERINFO, unread94), 1},
    {15, 2, offsetof(SMALLUSERINFO, vip), 4},
    {17, 1, offsetof(SMALLUSERINFO, money), 8},
    {20, 1, offsetof(SMALLUSERINFO, siteNo), 1},
    {21, 5, offsetof(SMALLUSERINFO, unread121), 4},
    {26, 1, offsetof(SMALLUSERINFO, rating), sizeof(RatingGameInfo), Kind::Numbers, Applied::WithFullMaskOnly},
    {27, 1, offsetof(SMALLUSERINFO, ratingRecord), sizeof(RatingGameRecordBase), Kind::Numbers,
     Applied::WithFullMaskOnly},
};

constexpr Run kRoomUserRuns[] = {
    {0, 1, offsetof(ROOMUSERINFO_C, userNum), 2},
    {1, 2, offsetof(ROOMUSERINFO_C, unread2), 1},
    {3, 2, offsetof(ROOMUSERINFO_C, id), kName, Kind::Text},
    {5, 2, offsetof(ROOMUSERINFO_C, rankFlag), 1},
    {7, 2, offsetof(ROOMUSERINFO_C, unread87), 1},
    {9, 7, offsetof(ROOMUSERINFO_C, unread89), 4},
    {16, 1, offsetof(ROOMUSERINFO_C, chatExtras), sizeof(ChatExtras)},
    {17, 2, offsetof(ROOMUSERINFO_C, money), 8},
    {19, 3, offsetof(ROOMUSERINFO_C, unread185), 2},
    {22, 6, offsetof(ROOMUSERINFO_C, unread191), 1},
    {28, 3, offsetof(ROOMUSERINFO_C, vip), 4},
    {31, 1, offsetof(ROOMUSERINFO_C, rating), sizeof(RatingGameInfo)},
    {32, 1, offsetof(ROOMUSERINFO_C, ratingRecord), sizeof(RatingGameRecordBase)},
    {33, 1, offsetof(ROOMUSERINFO_C, goldRankPeriod), 8},
};

/// Calls `visit(run, offset)` for each flagged member, in the order of the stream.
template <size_t Bits, class Visit>
void forFlaggedMembers(std::span<const Run> runs, const std::bitset<Bits>& mask, Visit visit) {
    for (const Run& run : runs) {
        for (size_t i = 0; i < run.bits; ++i) {
            if (mask[run.firstBit + i])
                visit(run, run.offset + i * run.width);
        }
    }
}

template <class T>
void transfer(PCArchive& archive, T& value) {
    archive.IsLoading() ? archive >> value : archive << value;
}

template <class Change>
void transferHead(PCArchive& archive, Change& change) {
    // The head goes first because the mask decides which members the reader expects. A loading
    // archive fills this local copy; a storing one writes it out, and the change gets the same
    // bits back.
    uint64_t mask = change.mask.to_ullong();
    transfer(archive, change.action);
    transfer(archive, mask);
    change.mask = mask;
}

template <class Change>
void transferMembers(PCArchive& archive, Change& change, std::span<const Run> runs) {
    forFlaggedMembers(runs, change.mask, [&](const Run& run, size_t offset) {
        char* member = reinterpret_cast<char*>(&change.info) + offset;
        if (run.kind == Kind::Text && archive.IsLoading()) {
            writeUtf16Field(member, run.width, archive.ReadString());
        } else if (run.kind == Kind::Text) {
            archive << readUtf16Field(member, run.width).c_str();
        } else if (archive.IsLoading()) {
            archive.Read(member, run.width);
        } else {
            archive.Write(member, run.width);
        }
    });
}

template <class Change>
void apply(const Change& change, decltype(Change::info)& listed, std::span<const Run> runs) {
    forFlaggedMembers(runs, change.mask, [&](const Run& run, size_t offset) {
        // The test looks at every bit of the mask, with or without a row. A room change that flags
        // only bit 6 therefore leaves the listed gameKind alone, while one with all 41 bits set
        // replaces it.
        if (run.applied == Applied::WithFullMaskOnly && !change.mask.all())
            return;
        std::copy_n(reinterpret_cast<const char*>(&change.info) + offset, run.width,
                    reinterpret_cast<char*>(&listed) + offset);
    });
}

template <class Change>
void merge(Change& change, const Change* other) {
    if (!other)
        return;
    change.mask |= other->mask;
    change.info = other->info;
}

} // namespace

void ROOMMODINFO::Serialize(PCArchive& archive) {
    transferHead(archive, *this);
    transferMembers(archive, *this, kRoomRuns);
}

void ROOMMODINFO::Merge(const ROOMMODINFO* other) {
    merge(*this, other);
}

void ROOMMODINFO::ApplyTo(ROOM_MOD_INFO& listed) const {
    apply(*this, listed, kRoomRuns);
}

void USERMODINFO::Serialize(PCArchive& archive) {
    transferHead(archive, *this);
    transferMembers(archive, *this, kUserRuns);
}

void USERMODINFO::Merge(const USERMODINFO* other) {
    merge(*this, other);
}

void USERMODINFO::ApplyTo(SMALLUSERINFO& listed) const {
    apply(*this, listed, kUserRuns);
}

void ROOMUSERMODINFO::Serialize(PCArchive& archive) {
    transferHead(archive, *this);
    transfer(archive, slot);
    transferMembers(archive, *this, kRoomUserRuns);
}

template <ListModification T>
std::vector<T> readModifications(std::string_view field, int64_t totalSize) {
    PCArchiveMemory stream(sizedField(field, totalSize));
    PCArchive archive(&stream, PCArchive::load);
    int32_t count = 0;
    archive >> count;

    std::vector<T> changes;
    for (; count > 0 && !stream.AtEnd(); --count) {
        // A new object each round keeps members that are not flagged at zero instead of at the
        // values of the change before.
        T change;
        archive >> change;
        if constexpr (std::is_same_v<T, ROOMUSERMODINFO>) {
            // The change has been read to its end by now, so dropping it keeps the stream in step
            // for the next one.
            if (!isRoomUserIndex(change.slot))
                continue;
        }
        changes.push_back(change);
    }
    return changes;
}

template <ListModification T>
std::string modificationBytes(std::vector<T> changes) {
    // Twice the record leaves room for the prefixes of its texts.
    std::string bytes(sizeof(int32_t) + changes.size() * 2 * sizeof(T), '\0');
    PCArchiveMemory stream(bytes.data(), bytes.size());
    PCArchive archive(&stream, PCArchive::store);
    archive << static_cast<int32_t>(changes.size());
    for (T& change : changes)
        archive << change;
    // Cuts off the room that was not used. An empty batch leaves just the 4 bytes of its count.
    bytes.resize(stream.Position());
    return bytes;
}

// The templates are defined here and not in the header, so a further kind of change needs its own
// two lines or its callers fail to link.
template std::vector<ROOMMODINFO> readModifications(std::string_view, int64_t);
template std::vector<USERMODINFO> readModifications(std::string_view, int64_t);
template std::vector<ROOMUSERMODINFO> readModifications(std::string_view, int64_t);
template std::string modificationBytes(std::vector<ROOMMODINFO>);
template std::string modificationBytes(std::vector<USERMODINFO>);
template std::string modificationBytes(std::vector<ROOMUSERMODINFO>);
