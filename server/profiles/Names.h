#pragma once

#include <string>
#include <string_view>

namespace server {

/// Which nicknames people may choose: letters and digits of any script. Names are compared as they look, so nobody
/// can be taken for somebody else.
namespace Names {

/// Letters, digits, and the marks that many scripts put on them. That keeps out the space and the "$" of the names
/// that the server gives, what cannot be seen, and what would be mark-up on another player's screen.
bool isWellFormed(std::u16string_view name);

/// Whether one can be mistaken for the other, whatever their case, accents, script and spaces.
bool areAlike(std::u16string_view one, std::u16string_view other);

/// Whether it reads like one of the house players' names or the service's own, or is an insult.
bool isReserved(std::u16string_view name);

/// With one character for a letter and its accent, as most keyboards type it. The others take a name in this form.
std::u16string composed(std::u16string_view name);

} // namespace Names

} // namespace server
