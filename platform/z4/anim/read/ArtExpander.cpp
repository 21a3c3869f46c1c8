/*
 * Turns a value written with conditions, loops, parts, references and formulas into plain JSON.
 * `expand` calls itself down the value and sends texts to expandText and objects to expandObject,
 * which picks a loop, a part or plain members. Names are looked up through a chain of bindings,
 * innermost first, and then among the file's own values. Bindings point to values, so a value has
 * to be kept before it is bound. Work is paid for from one budget, and a fault leaves through
 * `refuse` as an ArtError.
 */
#include "z4/anim/read/ArtExpander.h"

#include "z4/anim/read/ArtArithmetic.h"
#include "z4/anim/read/ArtError.h"
#include "z4/anim/read/ArtNode.h"
#include "z4/anim/read/ArtSource.h"

#include <algorithm>
#include <charconv>
#include <cmath>

using rapidjson::Value;

namespace {

/// Each value costs one; the largest screens take some ten thousand.
constexpr size_t kBudget = 1'000'000;
// A text of 100 bytes adds 6 to the cost.
constexpr size_t kBytesForOne = 16;
// Counts the calls under way, through lists, parts and named values alike, so it also ends a part
// that uses itself.
constexpr int kDeepest = 64;
// Holds for counts; a loop over a list is held back by the budget alone.
constexpr int kMostPasses = 1000;
// The order matters: `bind` takes all four for a "rect" and the last two for a "size".
constexpr std::string_view kFrameNames[] = {"x", "y", "w", "h"};

// Gives null for anything but an object, so callers can ask without testing the type first.
const Value* memberOf(const Value& object, std::string_view name) {
    if (!object.IsObject())
        return nullptr;
    for (const auto& member : object.GetObject()) {
        if (artTextOf(member.name) == name)
            return &member.value;
    }
    return nullptr;
}

const Value* itemOf(const Value& list, std::string_view digits) {
    // Starts out of range, so that an empty text, which from_chars leaves unread, finds no item.
    unsigned index = list.Size();
    const char* end = digits.data() + digits.size();
    return std::from_chars(digits.data(), end, index).ptr == end && index < list.Size() ? &list[index] : nullptr;
}

// No are 0, an empty text, an empty list, false and null. An object is a yes even when empty.
bool isYes(const Value& value) {
    if (value.IsNumber())
        return value.GetDouble() != 0;
    if (value.IsString())
        return value.GetStringLength() > 0;
    return value.IsArray() ? !value.Empty() : value.IsObject() || value.IsTrue();
}

/// Whole numbers stay whole, so that they print without a fraction.
Value numberValue(double number) {
    constexpr double kLargestWhole = 1e9;
    // This also lets a formula serve as a loop's count: "=2*3" gives the whole number 6, which
    // passes IsUint.
    return number == std::floor(number) && std::abs(number) < kLargestWhole ? Value(static_cast<int>(number))
                                                                            : Value(number);
}

// Searches lists within lists, since loops and skipped objects leave such lists behind.
Value* firstObjectIn(Value& items) {
    if (!items.IsArray())
        return items.IsObject() ? &items : nullptr;
    for (Value& item : items.GetArray()) {
        if (Value* object = firstObjectIn(item))
            return object;
    }
    return nullptr;
}

} // namespace

/// Pays for one value and one level of depth.
class ArtExpander::Step {
public:
    // Held for as long as a value is being expanded or copied, so m_depth is the number of such
    // calls within each other.
    explicit Step(ArtExpander& expander) : m_expander(expander) {
        expander.spend(1);
        if (++expander.m_depth > kDeepest)
            expander.refuse("is nested too deeply, or stands for itself");
    }
    ~Step() { --m_expander.m_depth; }

private:
    ArtExpander& m_expander;
};

const Value& ArtExpander::expand(const Value& written, std::string_view item) {
    m_item = item;
    // Kept, so that the reference outlives this call. The empty scope means that just the file's
    // own values can be seen.
    return keep(expand(written, Scope()));
}

Value ArtExpander::expand(const Value& written, Scope scope) {
    const Step step(*this);
    if (written.IsString())
        return expandText(artTextOf(written), scope);
    if (written.IsObject())
        return expandObject(written, scope);
    if (!written.IsArray())
        return Value(written, m_memory);
    Value list(rapidjson::kArrayType);
    list.Reserve(written.Size(), m_memory);
    for (const Value& item : written.GetArray())
        list.PushBack(expand(item, scope), m_memory);
    return list;
}

// Conditions come first, so a skipped object may hold names that do not exist. It becomes an empty
// list, which stays in its place in a surrounding list. A loop is recognised before its members
// are expanded, because its body needs a new scope for each pass.
Value ArtExpander::expandObject(const Value& written, Scope scope) {
    const Value* needed = memberOf(written, "if");
    const Value* barred = memberOf(written, "unless");
    if ((needed && !isYes(expand(*needed, scope))) || (barred && isYes(expand(*barred, scope))))
        return Value(rapidjson::kArrayType);
    if (memberOf(written, "for"))
        return expandLoop(written, scope);
    Value object = expandMembers(written, scope);
    // The members are expanded by now, so a part receives finished values, worked out with the
    // caller's names.
    if (memberOf(object, "part"))
        return expandPart(object, scope);
    return object;
}

Value ArtExpander::expandMembers(const Value& written, Scope scope) {
    // The frame comes first, wherever it is written: the other members are measured by it.
    const char* frameName = memberOf(written, "rect") ? "rect" : "size";
    const Value* frame = memberOf(written, frameName);
    // The scope will point into the frame, so it has to be kept. The object below gets a copy,
    // which saves expanding it twice.
    const Value* expandedFrame = frame ? &keep(expand(*frame, scope)) : nullptr;
    if (frame)
        scope = bind(frameName, *expandedFrame, scope);

    Value object(rapidjson::kObjectType);
    for (const auto& member : written.GetObject()) {
        const std::string_view name = artTextOf(member.name);
        if (name != "if" && name != "unless")
            object.AddMember(newText(name),
                             &member.value == frame ? copy(*expandedFrame) : expand(member.value, scope), m_memory);
    }
    return object;
}

Value ArtExpander::expandLoop(const Value& loop, Scope scope) {
    const Value* variable = memberOf(loop, "for");
    const Value* body = memberOf(loop, "is");
    const Value* written = memberOf(loop, "in");
    if (!variable->IsString() || !body || !written)
        refuse(R"(a loop needs a name under "for", and "in" and "is")");
    // The range is worked out once, before the first pass. A count of 3 runs with 0, 1 and 2; a
    // count of 0 or an empty list gives an empty list.
    const Value& range = keep(expand(*written, scope));
    if (!range.IsArray() && !(range.IsUint() && range.GetUint() <= kMostPasses))
        refuse("a loop runs over a list, or a count of at most " + std::to_string(kMostPasses));

    Value list(rapidjson::kArrayType);
    for (unsigned i = 0; i < (range.IsArray() ? range.Size() : range.GetUint()); ++i) {
        const Value& index = keep(Value(i));
        // "index" is bound further out than the loop's own variable, so a variable of that name
        // hides it.
        const Scope pass =
            bind(artTextOf(*variable), range.IsArray() ? range[i] : index, bind("index", index, scope));
        list.PushBack(expand(*body, pass), m_memory);
    }
    return list;
}

Value ArtExpander::expandPart(Value& call, Scope caller) {
    // The name is still read after its member is gone, so it is kept. The member has to go, or it
    // would be laid over the result with the others below.
    const Value& name = keep(std::move(call["part"]));
    call.EraseMember("part");
    const Value* part = name.IsString() ? m_source.findPart(artTextOf(name)) : nullptr;
    if (!part)
        refuse("there is no part " + ArtNode(name, "").json());
    // Until the matching pop, a refusal names this part too.
    m_parts.push_back(artTextOf(name));
    const Value* body = memberOf(*part, "is");
    const Value* parameters = memberOf(*part, "params");
    if (!body || (parameters && !parameters->IsObject()))
        refuse(R"(a part needs "is", and its "params" must be an object)");

    // Of the caller's names a part sees only the frame.
    Scope scope = nullptr;
    // Takes the nearest x, y, w and h by walking up the caller's chain, and builds a new chain
    // from them. A name the caller lacks stays unbound. The file's own values remain in reach, as
    // lookUpName turns to them last.
    for (const std::string_view frameName : kFrameNames) {
        Scope found = caller;
        while (found && found->name != frameName)
            found = found->outer;
        scope = found ? bind(frameName, *found->value, scope) : scope;
    }
    Value result = expand(*body, parameters ? bindParameters(*parameters, call, scope) : scope);

    // What is left in the call was no parameter and replaces the members of the same name in the
    // first object of the result. A "rect" in the call thus moves the part. Without any object in
    // the result, these members are dropped.
    if (Value* first = firstObjectIn(result)) {
        for (auto& [member, value] : call.GetObject()) {
            // Erasing searches through the members, so it is paid for by their number.
            spend(first->MemberCount());
            first->EraseMember(member);
            first->AddMember(member, value, m_memory);
        }
    }
    m_parts.pop_back();
    return result;
}

/// Takes the parameters out of the call.
ArtExpander::Scope ArtExpander::bindParameters(const Value& parameters, Value& call, Scope scope) {
    // Defaults are expanded in the scope built so far, so a default can use the parameters before
    // it. A default of null marks a parameter that must be given.
    for (const auto& [name, fallback] : parameters.GetObject()) {
        spend(call.MemberCount());
        const auto given = call.FindMember(name);
        if (given == call.MemberEnd() && fallback.IsNull())
            refuse('"' + std::string(artTextOf(name)) + "\" must be given");
        // A given value was expanded in the caller's scope already and is moved out as it is.
        // Erasing it from the call then leaves just the overrides for expandPart.
        scope = bind(artTextOf(name),
                     keep(given == call.MemberEnd() ? expand(fallback, scope) : std::move(given->value)), scope);
        call.EraseMember(name);
    }
    return scope;
}

Value ArtExpander::expandText(std::string_view text, Scope scope) {
    // A doubled sign stands for itself and has to be tested first: "$$5" gives "$5", and "==a"
    // gives "=a". Nothing else in such a text is replaced.
    if (text.starts_with("$$") || text.starts_with("=="))
        return newText(text.substr(1));
    if (text.starts_with('=')) {
        const auto result = artEvaluate(text.substr(1), [&](std::string_view path) {
            const Value& value = lookUp(path, scope);
            // A name that holds something other than a number spoils the formula, which is then
            // refused.
            return value.IsNumber() ? value.GetDouble() : NAN;
        });
        if (!result)
            refuse('"' + std::string(text) + "\" gives no number");
        return numberValue(*result);
    }
    // A reference gives the whole value with its type, so a list stays a list. Its path may hold
    // names itself: with index 2, "$cards.${index}" looks up "cards.2". A text that starts with
    // "${" is joined as text below, even when it names a number.
    if (text.starts_with('$') && !text.starts_with("${"))
        return copy(lookUp(interpolate(text.substr(1), scope), scope));
    return newText(interpolate(text, scope));
}

std::string ArtExpander::interpolate(std::string_view text, Scope scope) {
    std::string result;
    // With index 3, "tab${index}" becomes "tab3". Search and replacement move forward through
    // `text`, so a "${" inside an inserted value is left as it is.
    for (size_t open = text.find("${"); open != text.npos; open = text.find("${")) {
        const size_t close = text.find('}', open);
        if (close == text.npos)
            refuse("a \"${\" is not closed");
        const Value& value = lookUp(text.substr(open + 2, close - open - 2), scope);
        if (!value.IsString() && !value.IsNumber())
            refuse('"' + std::string(text) + "\": only texts and numbers go into a text");
        const std::string piece = value.IsString() ? std::string(artTextOf(value)) : ArtNode(value, "").json();
        // Charged before the piece is added, so a text that grows from many long values stops at
        // the budget.
        spend(1 + piece.size() / kBytesForOne);
        result.append(text.substr(0, open)).append(piece);
        text.remove_prefix(close + 1);
    }
    return result.append(text);
}

const Value& ArtExpander::lookUp(std::string_view path, Scope scope) {
    size_t dot = path.find('.');
    // Without a dot, npos makes substr take the whole path. Otherwise the first name is followed
    // by keys: "cards.2.title" goes to an item of a list and then to a member.
    const Value* value = &lookUpName(path.substr(0, dot), scope);
    while (dot != path.npos) {
        const size_t first = dot + 1;
        dot = path.find('.', first);
        const std::string_view key = path.substr(first, dot - first);
        if (value->IsArray())
            value = key == "count" ? &keep(Value(value->Size())) : itemOf(*value, key);
        else
            value = memberOf(*value, key);
        if (!value)
            refuse("there is no value \"" + std::string(path) + '"');
    }
    return *value;
}

const Value& ArtExpander::lookUpName(std::string_view name, Scope scope) {
    for (; scope; scope = scope->outer) {
        if (scope->name == name)
            return *scope->value;
    }
    const Value* written = m_source.findValue(name);
    if (!written)
        refuse("there is no value \"" + std::string(name) + '"');
    // This reference is held while `expand` may add further entries, so the map must not move its
    // entries as it grows. A value that refers to itself finds no result here and goes round until
    // kDeepest stops it.
    const Value*& expanded = m_expandedValues[written];
    // Expanded without the asker's scope, so the result is the same for everyone and can be
    // shared.
    if (!expanded)
        expanded = &keep(expand(*written, Scope()));
    return *expanded;
}

/// A "rect" also binds x, y, w and h; a "size" w and h.
ArtExpander::Scope ArtExpander::bind(std::string_view name, const Value& value, Scope scope) {
    const unsigned count = name == "rect" ? 4 : name == "size" ? 2 : 0;
    // A "rect" of [10, 20, 30, 40] binds x to 10 and h to 40. A frame that is no list of the right
    // length binds just its own name. The inner calls have a count of 0 and so go no deeper.
    for (unsigned i = 0; value.IsArray() && value.Size() == count && i < count; ++i)
        scope = bind(kFrameNames[std::size(kFrameNames) - count + i], value[i], scope);
    // Scopes point at these entries and at kept values, so neither container may move its elements
    // as it grows.
    return &m_bindings.emplace_back(Binding{name, &value, scope});
}

const Value& ArtExpander::keep(Value value) {
    return m_kept.emplace_back(std::move(value));
}

// Copies by hand instead of leaving it to rapidjson, so that each value and text is paid for: a
// large value that is referred to many times uses up the budget each time.
Value ArtExpander::copy(const Value& value) {
    const Step step(*this);
    if (value.IsString())
        return newText(artTextOf(value));
    if (value.IsArray()) {
        Value list(rapidjson::kArrayType);
        list.Reserve(value.Size(), m_memory);
        for (const Value& item : value.GetArray())
            list.PushBack(copy(item), m_memory);
        return list;
    }
    if (value.IsObject()) {
        Value object(rapidjson::kObjectType);
        for (const auto& member : value.GetObject())
            object.AddMember(copy(member.name), copy(member.value), m_memory);
        return object;
    }
    return Value(value, m_memory);
}

Value ArtExpander::newText(std::string_view text) {
    spend(text.size() / kBytesForOne);
    // Given the allocator, rapidjson copies the characters, so the source may go away afterwards.
    return Value(text.data(), static_cast<rapidjson::SizeType>(text.size()), m_memory);
}

void ArtExpander::spend(size_t cost) {
    // The sum is not reset between items, so they share one budget.
    m_spent += cost;
    if (m_spent > kBudget)
        refuse("the file stands for too much");
}

// Callers go on as if their check had passed, so this must not return.
void ArtExpander::refuse(const std::string& reason) const {
    constexpr size_t kMostNamed = 4;
    std::string item(m_item);
    // Names the outermost parts and stops at four, as a part that calls itself would fill the
    // message.
    for (size_t i = 0; i < std::min(m_parts.size(), kMostNamed); ++i)
        item.append(", part ").append(m_parts[i]);
    throw ArtError{item, reason};
}
