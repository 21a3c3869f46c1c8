#pragma once

#include <optional>
#include <span>
#include <string_view>

/// Which protobuf message travels under which id.
namespace MessageCatalog {

struct Entry {
    int id;
    std::string_view type; ///< the message's name in the schema, without the package
};

/// Every id with a protobuf body, ascending. A few types have two ids.
std::span<const Entry> entries();

/// The type of an id's body; empty for a packed body or an unknown id.
std::string_view typeOf(int id);

/// The id of a type; the lower one where it has two.
std::optional<int> idOf(std::string_view type);

} // namespace MessageCatalog
