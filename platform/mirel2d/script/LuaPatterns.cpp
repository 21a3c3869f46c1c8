/*
 * Puts pattern functions into Lua's string table that count their steps and look at the clock, so
 * that a search can run out of time in its middle. find, match, gmatch and gsub check their
 * arguments and go through the text; at each place they ask a Matcher, which walks the pattern and
 * calls itself where it may have to come back. Its captures last until the next matchAt(), so they
 * are pushed before that. Texts and patterns are views into Lua strings, which have to stay on the
 * stack or in upvalues meanwhile.
 */
#include "mirel2d/script/LuaPatterns.h"

#include "mirel2d/script/LuaLimits.h"

#include <lua.hpp>

#include <algorithm>
#include <cctype>
#include <cstring>
#include <string_view>
#include <utility>

// Lua's errors jump past destructors, so nothing here has one.

namespace mirel2d {
namespace {

// Counts the levels of match() inside one another, which bounds the room taken on the native
// stack. Plain characters take no level; a capture or a repetition does.
constexpr int kDeepestMatch = 200;
constexpr int kStepsPerLook = 4096;
constexpr char kEscape = '%';
// Without one of these, find() compares plain text. The closing bracket is not among them, so
// string.find looks for ")" as it is, while string.match raises an error for it.
constexpr const char* kSpecialCharacters = "^$*+?.([%-";

int byteOf(char c) {
    return static_cast<unsigned char>(c);
}

constexpr std::pair<char, int (*)(int)> kClasses[] = {{'a', ::isalpha},  {'c', ::iscntrl},
                                                      {'d', ::isdigit},  {'l', ::islower},
                                                      {'p', ::ispunct},  {'s', ::isspace},
                                                      {'u', ::isupper},  {'w', ::isalnum},
                                                      {'x', ::isxdigit}, {'z', [](int c) { return int{c == 0}; }}};

/// An upper-case letter stands for all that its class does not hold, and what names no class for itself.
bool isInClass(char c, char letter) {
    // With %D and 'x', the class d does not hold 'x' and the letter is not the lower-case name:
    // false equals false, so 'x' fits. %. names no class and fits just the dot.
    for (const auto& [name, holds] : kClasses) {
        if (std::tolower(byteOf(letter)) == name)
            return (holds(byteOf(c)) != 0) == (letter == name);
    }
    return c == letter;
}

/// One pattern at work on one text. A pattern ends at its first zero byte.
class Matcher {
public:
    Matcher(lua_State* state, std::string_view text, const char* pattern)
        : m_state(state), m_text(text.data()), m_textEnd(text.data() + text.size()), m_pattern(pattern) {}

    /// The end of a match that begins at `from`; null for none.
    const char* matchAt(const char* from) {
        // Captures of the last attempt are dropped here. m_steps goes on counting, or many short
        // attempts might never reach a look at the clock.
        m_captureCount = 0;
        m_depth = 0;
        return match(from, m_pattern);
    }

    /// Pushes all captures; without any, the whole match if that is wanted. Gives their number.
    int pushCaptures(const char* from, const char* to, bool orWhole) const {
        if (m_captureCount == 0 && orWhole)
            return pushWhole(from, to);
        luaL_checkstack(m_state, m_captureCount, "too many captures");
        for (int index = 0; index < m_captureCount; ++index)
            pushCapture(index);
        return m_captureCount;
    }

    /// By its number in a replacement; 1 is the whole match too when there are no captures.
    void pushNumbered(int number, const char* from, const char* to) const {
        if (number == 0 || (number == 1 && m_captureCount == 0))
            pushWhole(from, to);
        else
            pushCapture(number - 1);
    }

private:
    struct Capture {
        enum Kind { Open, Closed, Position };
        const char* begin;
        const char* end;
        Kind kind;
    };

    int pushWhole(const char* from, const char* to) const {
        lua_pushlstring(m_state, from, to - from);
        return 1;
    }

    void pushCapture(int index) const {
        if (index >= m_captureCount)
            luaL_error(m_state, "invalid capture index");
        const auto& [begin, end, kind] = m_captures[index];
        // The pattern "(a" gets through matching without its closing bracket and is found out
        // here.
        if (kind == Capture::Open)
            luaL_error(m_state, "unfinished capture");
        if (kind == Capture::Position)
            lua_pushinteger(m_state, begin - m_text + 1);
        else
            lua_pushlstring(m_state, begin, end - begin);
    }

    void countStep() {
        if (++m_steps % kStepsPerLook == 0)
            LuaLimits::checkTime(m_state);
    }

    /// Where the single-character part that begins here ends.
    const char* partEnd(const char* part) {
        if (*part == kEscape) {
            if (part[1] == '\0')
                luaL_error(m_state, "malformed pattern (ends with " LUA_QL("%%") ")");
            return part + 2;
        }
        if (*part++ != '[')
            return part;
        // In "[]a]" the first closing bracket is stepped over before any test for it, and the part
        // is all four characters. An escape takes the next character with it, so "[%]]" also ends
        // at its last bracket.
        part += *part == '^';
        do { // a bracket in the first place stands for itself
            countStep();
            if (*part == '\0' || (*part == kEscape && *++part == '\0'))
                luaL_error(m_state, "malformed pattern (missing " LUA_QL("]") ")");
        } while (*++part != ']');
        return part + 1;
    }

    /// `set` is what stands between the brackets.
    bool isInSet(char c, std::string_view set) {
        // For the set ^0-9 `wanted` is false: '5' lies in the range and gives false, 'x' reaches
        // the end of the set and gives true.
        const bool wanted = !set.starts_with('^');
        set.remove_prefix(wanted ? 0 : 1);
        while (!set.empty()) {
            countStep();
            if (set[0] == kEscape && set.size() > 1) {
                if (isInClass(c, set[1]))
                    return wanted;
                set.remove_prefix(2);
            } else if (set.size() > 2 && set[1] == '-') {
                if (byteOf(set[0]) <= byteOf(c) && byteOf(c) <= byteOf(set[2]))
                    return wanted;
                set.remove_prefix(3);
            } else if (set[0] == c) {
                return wanted;
            } else {
                set.remove_prefix(1);
            }
        }
        return !wanted;
    }

    bool fits(char c, const char* part, const char* end) {
        countStep();
        switch (*part) {
        case '.':
            return true;
        case kEscape:
            return isInClass(c, part[1]);
        case '[':
            return isInSet(c, {part + 1, end - 1});
        default:
            return c == *part;
        }
    }

    bool fitsAt(const char* at, const char* part, const char* end) {
        return at < m_textEnd && fits(*at, part, end);
    }

    const char* match(const char* at, const char* pattern) {
        if (++m_depth > kDeepestMatch)
            luaL_error(m_state, "the pattern is too complex");
        const char* end = matchOn(at, pattern);
        --m_depth;
        return end;
    }

    /// Goes on through the pattern, and deeper only where it may have to come back and try something else.
    const char* matchOn(const char* at, const char* pattern) {
        while (at && *pattern != '\0') {
            countStep();
            // The rest of the pattern is matched inside these calls, so that they can undo the
            // capture when it fails.
            if (*pattern == '(')
                return pattern[1] == ')' ? matchInCapture(at, pattern + 2, Capture::Position)
                                         : matchInCapture(at, pattern + 1, Capture::Open);
            if (*pattern == ')')
                return matchAfterCapture(at, pattern + 1);
            if (*pattern == '$' && pattern[1] == '\0')
                return at == m_textEnd ? at : nullptr;
            if (*pattern == kEscape && pattern[1] == 'b') {
                at = balancedEnd(at, pattern[2], pattern[2] != '\0' ? pattern[3] : '\0');
                pattern += 4;
            } else if (*pattern == kEscape && pattern[1] == 'f') {
                pattern += 2;
                if (*pattern != '[')
                    luaL_error(m_state, "missing " LUA_QL("[") " after " LUA_QL("%%f") " in pattern");
                const char* end = partEnd(pattern);
                // Before the text and after it a zero byte is assumed. With "%f[%w]" on " the",
                // the place before the t holds: the blank is outside the set and the t is in it.
                // Nothing of the text is used up.
                const char before = at == m_text ? '\0' : at[-1];
                if (fits(before, pattern, end) || !fits(at < m_textEnd ? *at : '\0', pattern, end))
                    return nullptr;
                pattern = end;
            } else if (*pattern == kEscape && std::isdigit(byteOf(pattern[1]))) {
                // %1 gives index 0, and %0 gives -1, which repeatedEnd() refuses.
                at = repeatedEnd(at, pattern[1] - '1');
                pattern += 2;
            } else {
                const char* end = partEnd(pattern);
                if (*end == '*' || *end == '+')
                    return matchMost(at, pattern, end);
                if (*end == '-')
                    return matchFewest(at, pattern, end);
                const bool isThere = fitsAt(at, pattern, end);
                if (*end == '?') {
                    // The character is taken first, one level deeper; if the rest then fails, the
                    // loop goes on without it from the same place.
                    if (const char* found = isThere ? match(at + 1, end + 1) : nullptr)
                        return found;
                    pattern = end + 1;
                } else {
                    at = isThere ? at + 1 : nullptr;
                    pattern = end;
                }
            }
        }
        return at;
    }

    // Takes as many as fit and gives them back one by one until the rest matches. For "a+ab" on
    // "aaab" three are taken; "ab" fails after three and matches after two, so the match ends at
    // offset 4. With + the second loop stops at one character, and does not run when none fits.
    const char* matchMost(const char* at, const char* part, const char* end) {
        const char* last = at;
        while (fitsAt(last, part, end))
            ++last;
        for (const char* first = at + (*end == '+'); last >= first; --last) {
            if (const char* found = match(last, end + 1))
                return found;
        }
        return nullptr;
    }

    // Tries the rest first and takes one more character only when that fails: "<.->" on "<a><b>"
    // ends after the first ">".
    const char* matchFewest(const char* at, const char* part, const char* end) {
        for (;; ++at) {
            if (const char* found = match(at, end + 1))
                return found;
            if (!fitsAt(at, part, end))
                return nullptr;
        }
    }

    const char* matchInCapture(const char* at, const char* pattern, Capture::Kind kind) {
        if (m_captureCount == LUA_MAXCAPTURES)
            luaL_error(m_state, "too many captures");
        // Captures are numbered by their opening brackets. Deeper calls take back their own when
        // they fail, so lowering the count by one removes just this capture.
        m_captures[m_captureCount++] = {at, at, kind};
        const char* found = match(at, pattern);
        if (!found)
            --m_captureCount;
        return found;
    }

    const char* matchAfterCapture(const char* at, const char* pattern) {
        // A closing bracket belongs to the last capture still open: in "((a)b)" the first one
        // finds index 1, the second finds 0.
        int index = m_captureCount - 1;
        while (index >= 0 && m_captures[index].kind != Capture::Open)
            --index;
        if (index < 0)
            luaL_error(m_state, "invalid pattern capture");
        m_captures[index].end = at;
        m_captures[index].kind = Capture::Closed;
        const char* found = match(at, pattern);
        // A repetition further up may try again and close the capture elsewhere. With "(a*)ab" on
        // "aab" it is closed after two characters, opened again, and closed after one, where "ab"
        // matches.
        if (!found)
            m_captures[index].kind = Capture::Open;
        return found;
    }

    /// After the text that begins with `open` and ends where as many `close` have come.
    const char* balancedEnd(const char* at, char open, char close) {
        if (close == '\0')
            luaL_error(m_state, "unbalanced pattern");
        if (at == m_textEnd || *at != open)
            return nullptr;
        for (int level = 1; ++at < m_textEnd;) {
            countStep();
            // `close` is looked at first, so that with two equal characters, as in "%b''", the
            // second one ends the match. For "(a(b)c)" the level goes 1, 2, 1, 0.
            if (*at == close) {
                if (--level == 0)
                    return at + 1;
            } else if (*at == open) {
                ++level;
            }
        }
        return nullptr;
    }

    /// After another copy of what was captured.
    const char* repeatedEnd(const char* at, int index) {
        if (index < 0 || index >= m_captureCount || m_captures[index].kind == Capture::Open)
            luaL_error(m_state, "invalid capture index");
        LuaLimits::checkTime(m_state); // a capture may be megabytes long
        const auto& [begin, end, kind] = m_captures[index];
        // A position capture has no text to repeat and matches nothing. With "(%a)%1" on "hello",
        // the first l is captured and the second compared with it.
        const bool isThere = kind == Capture::Closed && std::string_view(at, m_textEnd).starts_with({begin, end});
        return isThere ? at + (end - begin) : nullptr;
    }

    lua_State* m_state;
    const char* m_text;
    const char* m_textEnd;
    const char* m_pattern;
    Capture m_captures[LUA_MAXCAPTURES];
    int m_captureCount = 0;
    int m_depth = 0;
    unsigned m_steps = 0;
};

std::string_view checkText(lua_State* state, int argument) {
    std::size_t size = 0;
    // A number is turned into a string in its place. Lua puts a zero byte after each string, which
    // is where Matcher and strpbrk() stop in a pattern.
    const char* text = luaL_checklstring(state, argument, &size);
    return {text, size};
}

/// Where a search begins by the third argument, which counts from 1, or from the end when it is negative.
std::size_t startOffset(lua_State* state, std::size_t size) {
    const std::ptrdiff_t given = luaL_optinteger(state, 3, 1);
    // With five characters, -2 gives offset 3, 0 gives -1 and so 0, and 10 gives 9 and so 5, the
    // empty place after the text.
    const std::ptrdiff_t place = given < 0 ? given + static_cast<std::ptrdiff_t>(size) : given - 1;
    return std::clamp<std::ptrdiff_t>(place, 0, size);
}

int search(lua_State* state, bool wantsPlace) {
    const std::string_view text = checkText(state, 1);
    const std::string_view pattern = checkText(state, 2);
    const std::size_t start = startOffset(state, text.size());

    if (wantsPlace && (lua_toboolean(state, 4) || !std::strpbrk(pattern.data(), kSpecialCharacters))) {
        const void* found = memmem(text.data() + start, text.size() - start, pattern.data(), pattern.size());
        if (!found)
            return 0;
        const std::ptrdiff_t place = static_cast<const char*>(found) - text.data();
        lua_pushinteger(state, place + 1);
        lua_pushinteger(state, place + static_cast<std::ptrdiff_t>(pattern.size()));
        return 2;
    }

    const bool anchored = pattern.starts_with('^');
    Matcher matcher(state, text, pattern.data() + anchored);
    const char* from = text.data() + start;
    // The place after the last character is tried too, since an empty match or "$" may succeed
    // there. An anchored pattern gets one try.
    do {
        if (const char* to = matcher.matchAt(from)) {
            if (!wantsPlace)
                return matcher.pushCaptures(from, to, true);
            // Lua counts from 1 and includes the last character: for "l+" in "hello" offsets 2 and
            // 4 become 3 and 4.
            lua_pushinteger(state, from - text.data() + 1);
            lua_pushinteger(state, to - text.data());
            return matcher.pushCaptures(from, to, false) + 2;
        }
    } while (from++ < text.data() + text.size() && !anchored);
    return 0;
}

int find(lua_State* state) {
    const int count = search(state, true);
    return count > 0 ? count : (lua_pushnil(state), 1);
}

int match(lua_State* state) {
    const int count = search(state, false);
    return count > 0 ? count : (lua_pushnil(state), 1);
}

/// Its upvalues are the text, the pattern and where to go on.
int nextMatch(lua_State* state) {
    const std::string_view text = checkText(state, lua_upvalueindex(1));
    // A leading ^ is not taken off here, so it stands for itself.
    Matcher matcher(state, text, lua_tostring(state, lua_upvalueindex(2)));
    for (std::size_t start = lua_tointeger(state, lua_upvalueindex(3)); start <= text.size(); ++start) {
        const char* from = text.data() + start;
        if (const char* to = matcher.matchAt(from)) {
            // With "a*" on "ba" the matches begin at 0, 1 and 2, the first and last of them empty;
            // the offset then becomes 3, past the size, and the next call finds nothing.
            lua_pushinteger(state, to - text.data() + (to == from)); // an empty match is found only once
            lua_replace(state, lua_upvalueindex(3));
            return matcher.pushCaptures(from, to, true);
        }
    }
    return 0;
}

int gmatch(lua_State* state) {
    checkText(state, 1);
    checkText(state, 2);
    // Further arguments are dropped, so that the closure takes exactly the text, the pattern and
    // offset 0.
    lua_settop(state, 2);
    lua_pushinteger(state, 0);
    lua_pushcclosure(state, nextMatch, 3);
    return 1;
}

void addReplacementText(lua_State* state, luaL_Buffer& result, const Matcher& matcher, const char* from,
                        const char* to) {
    const std::string_view replacement = checkText(state, 3);
    for (std::size_t i = 0; i < replacement.size(); ++i) {
        const bool escaped = replacement[i] == kEscape;
        const char c = replacement.data()[i += escaped]; // the zero byte after the text, if it ends in an escape
        if (escaped && std::isdigit(byteOf(c))) {
            LuaLimits::checkTime(state); // a million of them may add nothing, match after match
            matcher.pushNumbered(c - '0', from, to);
            // This takes the pushed value off the stack. The buffer may keep pieces of its own
            // there, so nothing else may stay on top of them.
            luaL_addvalue(&result);
        } else {
            luaL_addchar(&result, c);
        }
    }
}

void addReplacement(lua_State* state, luaL_Buffer& result, const Matcher& matcher, const char* from,
                    const char* to) {
    if (lua_isstring(state, 3))
        return addReplacementText(state, result, matcher, from, to);
    if (lua_isfunction(state, 3)) {
        lua_pushvalue(state, 3);
        lua_call(state, matcher.pushCaptures(from, to, true), 1);
    } else {
        matcher.pushNumbered(1, from, to);
        lua_gettable(state, 3);
    }
    // Nil or false keeps the matched text as it was.
    if (!lua_toboolean(state, -1)) {
        lua_pop(state, 1);
        lua_pushlstring(state, from, to - from);
    } else if (!lua_isstring(state, -1)) {
        luaL_error(state, "invalid replacement value (a %s)", luaL_typename(state, -1));
    }
    luaL_addvalue(&result);
}

int gsub(lua_State* state) {
    const std::string_view text = checkText(state, 1);
    const std::string_view pattern = checkText(state, 2);
    luaL_argcheck(state, lua_isstring(state, 3) || lua_istable(state, 3) || lua_isfunction(state, 3), 3,
                  "string/function/table expected");
    // One match for each character and one at the end is the most there can be.
    const std::ptrdiff_t most = luaL_optinteger(state, 4, static_cast<std::ptrdiff_t>(text.size()) + 1);

    const bool anchored = pattern.starts_with('^');
    Matcher matcher(state, text, pattern.data() + anchored);
    luaL_Buffer result;
    luaL_buffinit(state, &result);
    const char* from = text.data();
    const char* const textEnd = from + text.size();
    std::ptrdiff_t count = 0;
    while (count < most) {
        const char* to = matcher.matchAt(from);
        if (to) {
            ++count;
            addReplacement(state, result, matcher, from, to);
        }
        // An empty match must not stay at its place, so one character is copied and passed. For ""
        // in "abc" replaced by "-", this gives "-a-b-c-" and 4.
        if (to && to > from)
            from = to;
        else if (from < textEnd)
            luaL_addchar(&result, *from++);
        else
            break;
        if (anchored)
            break;
    }
    // What is left after the limit, or after an anchored pattern's one try, goes over unchanged.
    luaL_addlstring(&result, from, textEnd - from);
    luaL_pushresult(&result);
    lua_pushinteger(state, count);
    return 2;
}

} // namespace

void openLuaPatterns(lua_State* state) {
    const luaL_Reg functions[] = {{"find", find},    {"match", match}, {"gmatch", gmatch},
                                  {"gfind", gmatch}, {"gsub", gsub},   {nullptr, nullptr}};
    // The table that is already there gets these entries and keeps its others. The string library
    // has to be opened earlier, for opening it later would put its own functions back.
    luaL_register(state, LUA_STRLIBNAME, functions);
    lua_pop(state, 1);
}

} // namespace mirel2d
