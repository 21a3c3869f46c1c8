/*
 * Sorts the list of messages twice at compile time, by id and by type name, so that lookups in
 * either direction are binary searches.
 */
#include "platform_common/MessageCatalog.h"

#include <algorithm>
#include <array>

namespace MessageCatalog {
namespace {

consteval auto entriesBy(auto key) {
    auto entries = std::to_array<Entry>({
#define MESSAGE(type, id) {id, #type},
#define ONE_OF_TWO(type, name, id) {id, #type},
#include "platform_common/MessageIds.inc"
    });
    std::ranges::sort(entries, {}, key);
    return entries;
}

constexpr auto kById = entriesBy(&Entry::id);
// The id breaks ties between equal types, so the search for a type lands on the lower of its two
// ids.
constexpr auto kByType = entriesBy([](const Entry& entry) { return std::pair(entry.type, entry.id); });

} // namespace

std::span<const Entry> entries() {
    return kById;
}

std::string_view typeOf(int id) {
    const auto found = std::ranges::lower_bound(kById, id, {}, &Entry::id);
    // For an absent id the search stops at the next higher one or at the end, so both are checked.
    return found != kById.end() && found->id == id ? found->type : std::string_view();
}

std::optional<int> idOf(std::string_view type) {
    const auto found = std::ranges::lower_bound(kByType, type, {}, &Entry::type);
    return found != kByType.end() && found->type == type ? std::optional(found->id) : std::nullopt;
}

} // namespace MessageCatalog
