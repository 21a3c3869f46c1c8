#pragma once

#include "mirel2d/base/Ref.h"

#include <string>
#include <utility>

namespace mirel2d {

class Node;

/// Named state attached to a node, which enters and leaves the running scene with it.
class Component : public Ref {
public:
    virtual bool init() { return true; }
    /// Called with the owner's, and at once when added to or removed from a running owner.
    virtual void onEnter() {}
    virtual void onExit() {}

    const std::string& getName() const { return m_name; }
    void setName(std::string name) { m_name = std::move(name); }
    /// Null while the component is not attached.
    Node* getOwner() const { return m_owner; }

private:
    friend class Node;

    std::string m_name;
    Node* m_owner = nullptr;
};

} // namespace mirel2d
