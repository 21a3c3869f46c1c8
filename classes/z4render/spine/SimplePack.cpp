/*
 * Parses the table of a pack into entries that are views of the caller's bytes, and inflates
 * single files on demand. Opening walks the table from front to back, each read shortening the
 * remaining view, and checks every range before an entry is kept. Lookup and unpacking can
 * therefore use the views without checking them again. A failure is logged with its reason and
 * comes back as an empty optional.
 */
#include "z4render/spine/SimplePack.h"

#include "STRINGUTIL.h"
#include "mirel2d/base/Log.h"
#include "platform_common/RecordReader.h"

#include <zlib.h>

#include <algorithm>
#include <cstdint>

namespace {

constexpr std::string_view kMagic = "SPINE PACK";
constexpr std::size_t kCountOffset = 16;
constexpr const char* kInvalidData = "invalid pack data";

/// In any case.
bool isSameLetter(char a, char b) {
    return STRINGUTIL::_tolowercase(a) == STRINGUTIL::_tolowercase(b);
}

// The result converts to an empty optional of whatever type the caller returns, so one function
// serves both opening and unpacking.
std::nullopt_t refuse(const char* reason) {
    mirel2d::log("SimplePack::ErrorMessage:: %s", reason);
    return std::nullopt;
}

/// Takes a little-endian number off the front. A negative one comes out too large for any check.
template <class T>
bool take(std::string_view& rest, T& number) {
    // On a short read neither the view nor the number changes. The type of the output variable
    // decides how many bytes are taken.
    const std::optional<T> read = readRecord<T>(rest);
    if (!read)
        return false;
    number = *read;
    rest.remove_prefix(sizeof(T));
    return true;
}

std::optional<SimplePack::Entry> takeEntry(std::string_view& table, std::string_view pack) {
    std::uint16_t nameLength = 0;
    // The length must be checked against what is left, because remove_prefix beyond the end of a
    // view is undefined.
    if (!take(table, nameLength) || nameLength > table.size())
        return {};
    const std::string_view name = table.substr(0, nameLength);
    table.remove_prefix(nameLength);

    std::uint32_t size = 0, storedSize = 0, offset = 0;
    if (!take(table, size) || !take(table, storedSize) || !take(table, offset))
        return {};
    // A stored size of 0 marks a plain file, which takes up its full size in the pack.
    const std::size_t length = storedSize != 0 ? storedSize : size;
    // The offset is checked first so that the subtraction cannot wrap. In a pack of 100 bytes,
    // offset 90 leaves 10, so a length of 20 is refused. The size limit also bounds the buffer
    // that unpacking allocates.
    if (size > SimplePack::kMaxFileSize || offset > pack.size() || length > pack.size() - offset)
        return {};
    return SimplePack::Entry{name, pack.substr(offset, length), size, storedSize != 0};
}

} // namespace

std::optional<SimplePack> SimplePack::open(std::string_view bytes) {
    if (bytes.empty())
        return refuse(kInvalidData);
    if (!bytes.starts_with(kMagic))
        return refuse("invalid file id");

    // substr throws when it starts beyond the end. A file of 12 bytes gives an empty table
    // instead, and reading the count then fails.
    std::string_view table = bytes.substr(std::min(kCountOffset, bytes.size()));
    std::uint32_t count = 0;
    if (!take(table, count))
        return refuse(kInvalidData);
    SimplePack pack;
    // No space is reserved from the count, which is as yet unproven. A count that is too large
    // ends at the first entry that does not fit.
    while (pack.m_entries.size() < count) {
        const std::optional<Entry> entry = takeEntry(table, bytes);
        if (!entry)
            return refuse(kInvalidData);
        pack.m_entries.push_back(*entry);
    }
    return pack;
}

const SimplePack::Entry* SimplePack::findContaining(std::string_view part) const {
    // An empty part would otherwise match the first entry that has a name.
    const auto found = std::ranges::find_if(m_entries, [&](const Entry& entry) {
        const std::string_view name = entry.name;
        return !part.empty() &&
               std::search(name.begin(), name.end(), part.begin(), part.end(), isSameLetter) != name.end();
    });
    return found == m_entries.end() ? nullptr : &*found;
}

const SimplePack::Entry* SimplePack::find(std::string_view name) const {
    // Lengths must agree too, so unlike findContaining this does not accept a longer name.
    const auto found = std::ranges::find_if(
        m_entries, [&](const Entry& entry) { return std::ranges::equal(entry.name, name, isSameLetter); });
    return found == m_entries.end() ? nullptr : &*found;
}

// The result points into the pack or into the buffer, so both must stay alive and unchanged while
// it is used.
std::optional<std::string_view> SimplePack::unpack(const Entry& entry, std::string& buffer) {
    if (!entry.compressed)
        return entry.stored;
    // One byte to spare tells a stream that is longer than stated from a broken one.
    buffer.resize(entry.size + 1);
    // Holds the room available on the way in and the number of bytes written on the way out.
    uLongf size = buffer.size();
    const int result = uncompress(reinterpret_cast<Bytef*>(buffer.data()), &size,
                                  reinterpret_cast<const Bytef*>(entry.stored.data()), entry.stored.size());
    // With 10 bytes stated the buffer has 11. A longer stream fills all 11 and falls through to
    // the size check below; a failure with 10 or fewer is a broken stream.
    if (result != Z_OK && size <= entry.size)
        return refuse("uncompress failed");
    // Also catches a stream that inflates without error but ends short of the stated size.
    if (size != entry.size)
        return refuse(kInvalidData);
    // Drops the spare byte, so that the view returned covers just the file.
    buffer.resize(size);
    return buffer;
}
