#pragma once

#include "mirel2d/base/Ref.h"

#include <cstdint>
#include <map>
#include <string>
#include <utility>
#include <variant>
#include <vector>

namespace mirel2d {

class LuaValue;
using LuaValueArray = std::vector<LuaValue>;
using LuaValueDict = std::map<std::string, LuaValue>;

/// An argument or a result of a script function. A new one is the integer 0.
class LuaValue {
public:
    /// In the order of the payload's alternatives.
    enum class Kind { Int, Int64, Float, Double, Boolean, String, Dict, Array, Object };

    /// An engine object, which may be null, and the type that scripts see it as.
    struct Object {
        RefPtr<Ref> object;
        std::string typeName;
    };
    using Payload =
        std::variant<int, std::int64_t, float, double, bool, std::string, LuaValueDict, LuaValueArray, Object>;

    LuaValue() = default;
    explicit LuaValue(Payload payload) : m_payload(std::move(payload)) {}
    LuaValue(Ref* object, std::string typeName) : m_payload(Object{object, std::move(typeName)}) {}

    Kind getKind() const { return static_cast<Kind>(m_payload.index()); }
    const Payload& getPayload() const { return m_payload; }
    /// Null for a value of another kind.
    template <class T>
    const T* getIf() const {
        return std::get_if<T>(&m_payload);
    }

private:
    Payload m_payload;
};

} // namespace mirel2d
