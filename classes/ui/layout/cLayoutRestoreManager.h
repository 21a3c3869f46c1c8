#pragma once

#include "cSingleton.h"

#include <memory>
#include <set>
#include <string>
#include <utility>

namespace mirel2d {
class Node;
}

/// The walk that restores the layout components of the running scene.
class cLayoutRestoreProcess {
public:
    using Names = std::set<std::string>;

    virtual ~cLayoutRestoreProcess() = default;

    /// One pass: restores the components of those names whose order this is.
    virtual void RestoreLayoutOrder(int order, const Names& names);
    /// Parents before their children, and the components of one node in the order of their names.
    virtual void restoreNode(mirel2d::Node* node, int order, const Names& names);
};

/// Lays the screens out again when the device's screen has changed.
class cLayoutRestoreManager : public cSingleton<cLayoutRestoreManager> {
public:
    virtual ~cLayoutRestoreManager() = default;

    /// Until then nothing is restored.
    void init(std::unique_ptr<cLayoutRestoreProcess> process) { m_process = std::move(process); }
    /// Every layout component announces its kind here.
    void addRestoreComponentName(const std::string& name, int order);
    /// The running scene is laid out at once, any other node when it is next shown.
    virtual void LayoutRestore();

private:
    std::unique_ptr<cLayoutRestoreProcess> m_process;
    std::set<int> m_orders;
    cLayoutRestoreProcess::Names m_names;
};
