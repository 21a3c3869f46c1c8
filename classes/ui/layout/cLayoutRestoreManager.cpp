/*
 * Restores layout components in passes over the running scene, one pass per registered order
 * number, the lowest first. Names and orders are kept in two separate sets, so a pass looks up the
 * registered names on a node and the component's own order decides whether its turn has come.
 * ResetApply has to run before the first pass.
 */
#include "ui/layout/cLayoutRestoreManager.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/base/Log.h"
#include "mirel2d/scene/Scene.h"
#include "ui/layout/cLayoutComponents.h"

using namespace mirel2d;

void cLayoutRestoreProcess::RestoreLayoutOrder(int order, const Names& names) {
    debugLog("cLayoutRestoreProcess::RestoreLayoutOrder");
    if (const RefPtr<Scene> scene = Director::getInstance()->getRunningScene())
        restoreNode(scene, order, names);
}

void cLayoutRestoreProcess::restoreNode(Node* node, int order, const Names& names) {
    debugLog("cLayoutRestoreProcess::restoreNode");
    if (names.empty()) {
        debugLog("cLayoutRestoreProcess::restoreNode force return");
        return;
    }
    for (const std::string& name : names) {
        const RefPtr<cLayoutComponenttInterface> component =
            dynamic_cast<cLayoutComponenttInterface*>(node->getComponent(name));
        if (!component)
            continue;
        if (component->getOrder() == order) {
            debugLog("cLayoutRestoreProcess::restoreNode %s", name.c_str());
            component->RestoreLayout();
        } else {
            debugLog("cLayoutRestoreProcess::restoreNode continue : %d, %d, %s", component->getOrder(), order,
                     name.c_str());
        }
    }
    // The list is copied, so a RestoreLayout further down that adds or removes children of this
    // node does not upset the loop.
    for (const Node::Children children = node->getChildren(); Node * child : children)
        restoreNode(child, order, names);
}

void cLayoutRestoreManager::addRestoreComponentName(const std::string& name, int order) {
    // The order is stored even when the name is already known, so one name used with orders 1 and
    // 2 gets both passes.
    m_orders.insert(order);
    if (m_names.insert(name).second)
        debugLog("cLayoutRestoreManager::addRestoreComponentName : %s, %d", name.c_str(), order);
}

void cLayoutRestoreManager::LayoutRestore() {
    if (!m_process)
        return;
    cLayoutComponenttInterface::ResetApply();
    for (const int order : m_orders)
        m_process->RestoreLayoutOrder(order, m_names);
}
