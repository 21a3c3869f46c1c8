#pragma once

#include "mirel2d/scene/Node.h"

#include <functional>
#include <utility>

namespace mirel2d {

/// Something to press in a Menu. Its content is what can be touched; its anchor is its middle.
class MenuItem : public Node {
public:
    /// Receives the item.
    using Callback = std::function<void(Ref* sender)>;

    MenuItem();

    void setCallback(Callback callback) { m_callback = std::move(callback); }
    const Callback& getCallback() const { return m_callback; }

    /// A finger came onto the item.
    virtual void selected() { m_selected = true; }
    /// The finger left it or was lifted; comes before activate().
    virtual void unselected() { m_selected = false; }
    bool isSelected() const { return m_selected; }
    /// Calls the callback if the item is enabled. The callback may replace itself or remove the item.
    virtual void activate();

    /// Disabling also ends the selection.
    virtual void setEnabled(bool enabled);
    virtual void setIsEnabled(bool enabled) { setEnabled(enabled); }
    bool isEnabled() const { return m_enabled; }

private:
    Callback m_callback;
    bool m_selected = false;
    bool m_enabled = true;
};

} // namespace mirel2d
