#pragma once

// Changes to the lobby's rooms, the lobby's users and the users of one room. A change names an action and, by a
// mask, the members of the record that travel; the others stay zero.

#include "platform_common/records/RoomRecords.h"
#include "platform_common/records/UserRecords.h"

#include <bitset>
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

class PCArchive;

enum class eListModAction : uint8_t { Add = 0, Delete = 1, Modify = 2 };

struct ROOMMODINFO {
    eListModAction action{};
    std::bitset<41> mask;
    ROOM_MOD_INFO info{};

    /// Writes or reads, as the archive's mode says.
    void Serialize(PCArchive& archive);
    /// Adds the other's mask to this one and takes over its whole record.
    void Merge(const ROOMMODINFO* other);
    /// Brings a listed room up to date: all of it for a full mask, else the flagged members that the list follows.
    void ApplyTo(ROOM_MOD_INFO& listed) const;
};

struct USERMODINFO {
    eListModAction action{};
    std::bitset<64> mask;
    SMALLUSERINFO info{};

    void Serialize(PCArchive& archive);
    void Merge(const USERMODINFO* other);
    /// Brings a listed user up to date. The premium code and type never travel in a change, so they are kept even
    /// under a full mask.
    void ApplyTo(SMALLUSERINFO& listed) const;
};

struct ROOMUSERMODINFO {
    eListModAction action{};
    std::bitset<64> mask;
    int32_t slot = 0;
    ROOMUSERINFO_C info{};

    void Serialize(PCArchive& archive);
};

template <class T>
concept ListModification = requires(T change, PCArchive& archive) {
    change.Serialize(archive);
};

template <ListModification T>
PCArchive& operator<<(PCArchive& archive, T& change) {
    change.Serialize(archive);
    return archive;
}

template <ListModification T>
PCArchive& operator>>(PCArchive& archive, T& change) {
    change.Serialize(archive);
    return archive;
}

/// The changes in a message's field, given with the size stated beside it. Reading ends with the data, whatever the
/// count says; a change for a slot that no room has is left out.
template <ListModification T>
std::vector<T> readModifications(std::string_view field, int64_t totalSize);

/// The field for a batch of changes.
template <ListModification T>
std::string modificationBytes(std::vector<T> changes);
