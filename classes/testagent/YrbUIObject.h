#pragma once

#include "mirel2d/base/ClassName.h"
#include "testagent/YrbJson.h"

namespace mirel2d {
class Node;
}

/// The description of a node and all below it, hidden ones too. Places are fractions of the device's frame, from
/// its top left corner.
class YrbUIObject {
public:
    using Handle = std::shared_ptr<YrbUIObject>;
    using Numbers = std::vector<float>;

    static Handle getObject(const mirel2d::Node* node);
    /// Null leaves the description empty.
    void setObject(const mirel2d::Node* node);
    YrbJsonObject::Handle getJsonObject(bool withChildren) const;

    /// Whether the middle lies strictly inside x, y, width, height. False for fewer numbers.
    bool isContained(const Numbers& area) const;

    const std::string& getName() const { return m_name; }
    const std::string& getText() const { return m_text; }
    const std::string& getSprite() const { return m_sprite; }
    const Numbers& getPosition() const { return m_position; }
    const std::vector<Handle>& getChildren() const { return m_children; }

    static std::string demangleClass(const char* typeName) { return mirel2d::classNameOf(typeName); }
    /// Left, top, width, height.
    static Numbers getObjectRect(const mirel2d::Node* node);
    static Numbers getObjectPosition(const Numbers& rect);

private:
    void recognise(const mirel2d::Node& node);

    std::vector<std::string> m_clazz;
    std::vector<std::string> m_type;
    std::string m_name;
    Numbers m_position;
    Numbers m_rect;
    std::string m_text;
    std::string m_sprite;
    std::int32_t m_instanceId = 0;
    std::vector<Handle> m_children;
};
