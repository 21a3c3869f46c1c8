#pragma once

#include <rapidjson/document.h>

#include <deque>
#include <map>
#include <string>
#include <string_view>
#include <vector>

class ArtSource;

/// Replaces parts, values, formulas, conditions and loops by what they stand for. The result is plain JSON of
/// bounded size and depth, whatever the file asks for.
class ArtExpander {
public:
    using Value = rapidjson::Value;

    explicit ArtExpander(const ArtSource& source) : m_source(source) {}

    /// The result lives as long as the expander. Throws `ArtError`, which calls the value `item`.
    const Value& expand(const Value& written, std::string_view item);

private:
    /// A name in force, and through `outer` all the others.
    struct Binding {
        std::string_view name;
        const Value* value;
        const Binding* outer;
    };
    using Scope = const Binding*;
    class Step;

    Value expand(const Value& written, Scope scope);
    Value expandObject(const Value& written, Scope scope);
    Value expandMembers(const Value& written, Scope scope);
    Value expandLoop(const Value& loop, Scope scope);
    Value expandPart(Value& call, Scope caller);
    Scope bindParameters(const Value& parameters, Value& call, Scope scope);
    Value expandText(std::string_view text, Scope scope);
    std::string interpolate(std::string_view text, Scope scope);

    const Value& lookUp(std::string_view path, Scope scope);
    const Value& lookUpName(std::string_view name, Scope scope);
    Scope bind(std::string_view name, const Value& value, Scope scope);
    const Value& keep(Value value);
    Value copy(const Value& value);
    Value newText(std::string_view text);
    void spend(size_t cost);
    [[noreturn]] void refuse(const std::string& reason) const;

    const ArtSource& m_source;
    rapidjson::MemoryPoolAllocator<> m_memory;
    std::deque<Value> m_kept;
    std::deque<Binding> m_bindings;
    std::map<const Value*, const Value*> m_expandedValues;
    std::string_view m_item;
    std::vector<std::string_view> m_parts; ///< Those being expanded, outermost first.
    size_t m_spent = 0;
    int m_depth = 0;
};
