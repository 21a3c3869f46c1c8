#pragma once

#include <cstddef>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

/// Reads a pack: several files in one, each stored plainly or with zlib. What is wrong with it is logged.
///
///     "SPINE PACK", 2 bytes, int32 (unused), int32 count; all little-endian
///     count x { uint16 length, name, int32 size, int32 stored size (0: plain), int32 offset }
class SimplePack {
public:
    /// No file in a pack unpacks to more than this.
    static constexpr std::size_t kMaxFileSize = 64 << 20;

    struct Entry {
        std::string_view name;
        std::string_view stored;
        std::size_t size = 0; ///< Once unpacked.
        bool compressed = false;
    };

    /// Nothing unless the table and all entries lie inside `bytes`, which must outlive the result.
    static std::optional<SimplePack> open(std::string_view bytes);

    /// The first entry whose name holds `part`, or is `name`, in any letter case; null when there is none.
    const Entry* findContaining(std::string_view part) const;
    const Entry* find(std::string_view name) const;

    /// The entry's file: in place when it is stored plainly, else inflated into `buffer`.
    static std::optional<std::string_view> unpack(const Entry& entry, std::string& buffer);

private:
    std::vector<Entry> m_entries;
};
