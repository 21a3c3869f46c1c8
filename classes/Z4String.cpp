/*
 * Cuts, searches and replaces by byte position, with int arguments checked before they reach the
 * standard string's unsigned ones.
 */
#include "Z4String.h"

Z4String Z4String::Mid(int start, int count) const {
    if (start < 0 || std::cmp_greater(start, size()) || (count <= 0 && count != kToEnd))
        return {};
    return substr(start, count == kToEnd ? npos : count);
}

int Z4String::FindString(Utf8View text, int start) const {
    const size_type position = start < 0 ? npos : find(text, start);
    return position == npos ? -1 : static_cast<int>(position);
}

int Z4String::Replace(Utf8View wanted, Utf8View replacement) {
    // An empty text is found everywhere without moving on, so the loop would not end.
    if (wanted.empty())
        return 0;
    std::string result;
    int count = 0;
    size_type done = 0;
    for (size_type found = find(wanted); found != npos; found = find(wanted, done)) {
        result.append(*this, done, found - done).append(replacement);
        done = found + wanted.size();
        ++count;
    }
    // Assigned only after the loop, since both arguments may be views into this string. "aaa" with
    // "aa" replaced by "b" gives "ba" and 1.
    if (count > 0)
        assign(std::move(result.append(*this, done)));
    return count;
}
