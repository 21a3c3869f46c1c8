/*
 * Answers the two kinds of harness request as text. handleMessage maps a command to a query about
 * the running scene, while handleGameMessage calls the receivers registered under the message's
 * name. The tree queries take a fresh snapshot through getYrbUIObjects, so the two receiver tables
 * are the only state kept between requests.
 */
#include "testagent/YrbSDKMessageHandler.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/scene/Scene.h"
#include "testagent/YrbMessage.h"

using mirel2d::Director;

// A name may stand in both tables at once, since neither branch looks into the other's table.
void YrbSDKMessageHandler::registerReceiver(const std::string& name, ReceiverFunction function,
                                            bool isGameHandler) {
    if (isGameHandler)
        m_gameReceivers.emplace(name, function);
    else
        m_receivers[name] = function;
}

// Commands are compared letter by letter, so changing a spelling here, GetUIHierachy included,
// breaks a harness that sends it.
std::string YrbSDKMessageHandler::handleMessage(const YrbMessage& message) const {
    constexpr std::pair<std::string_view, Attribute> kSearches[] = {{"GetGameObjectListByName", kName},
                                                                    {"GetGameObjectListByText", kText},
                                                                    {"GetGameObjectListBySprite", kSprite},
                                                                    {"GetGameObjectListByPosition", kPosition}};
    const std::string& command = message.getMessage();
    if (command == "GetRegisteredReceiver")
        return getRegisteredReceiver();
    if (command == "GetScene")
        return getScene();
    if (command == "GetSceneList")
        return getSceneList();
    if (command == "GetUIHierachy")
        return getUIHierachy();
    // An area is needed even in a search by name, text or sprite: with fewer than four numbers
    // isContained turns down every node and the reply is [].
    for (const auto& [search, attribute] : kSearches) {
        if (command == search)
            return getGameObjectListByAttribute(attribute, message.getPosition(), message.getParameter());
    }
    return "Invalid message parameter, Can't execute sdk function";
}

std::string YrbSDKMessageHandler::handleGameMessage(const YrbMessage& message) const {
    // The reply is an array because both tables can hold the name. Then both functions run, the
    // one in m_receivers first; an unknown name gives [].
    YrbJsonArray results;
    for (const auto& [table, className] :
         {std::pair{&m_receivers, "UNKNOWN"}, {&m_gameReceivers, "YrbGameMessageHandler"}}) {
        if (const auto found = table->find(message.getMessage()); found != table->end()) {
            // The result is dereferenced without a check, so a receiver must not return null.
            const YrbResult::Handle result = found->second(message.getParameter());
            results.addToArray(
                YrbInvocationResult(className, message.getMessage(), result->getJsonObject()).getJsonObject());
        }
    }
    return results.getJsonString();
}

// A name in both tables is listed twice. The "async" list is written empty.
std::string YrbSDKMessageHandler::getRegisteredReceiver() const {
    std::vector<std::string> names;
    for (const auto* table : {&m_receivers, &m_gameReceivers}) {
        for (const auto& [name, function] : *table)
            names.push_back(name);
    }
    return YrbJsonObject().add("async", std::vector<std::string>()).add("sync", names).getJsonString();
}

std::string YrbSDKMessageHandler::getScene() {
    const mirel2d::Scene* scene = Director::getInstance()->getRunningScene();
    if (!scene)
        return {};
    return scene->getName().empty() ? scene->getDescription() : scene->getName();
}

std::string YrbSDKMessageHandler::getSceneList() {
    YrbJsonArray scenes;
    // The list has one entry at most, the running scene, and is [] without one.
    if (Director::getInstance()->getRunningScene())
        scenes.addToArray(getScene());
    return scenes.getJsonString();
}

std::vector<YrbUIObject::Handle> YrbSDKMessageHandler::getYrbUIObjects() {
    // The scene itself is left out and its children become the roots. Without a scene,
    // getObject(nullptr) gives an object that has no children, so the queries find nothing. The
    // handles are returned by value, because the snapshot's root is released here.
    return YrbUIObject::getObject(Director::getInstance()->getRunningScene())->getChildren();
}

std::string YrbSDKMessageHandler::getUIHierachy() {
    YrbJsonArray roots;
    for (const YrbUIObject::Handle& root : getYrbUIObjects())
        roots.addToArray(root->getJsonObject(true));
    return roots.getJsonString();
}

std::string YrbSDKMessageHandler::getGameObjectListByAttribute(Attribute attribute,
                                                               const YrbUIObject::Numbers& area,
                                                               const std::string& value) {
    YrbJsonArray matches;
    for (const YrbUIObject::Handle& root : getYrbUIObjects())
        getYrbUIObjectsByRecursive(attribute, value, area, *root, matches);
    return matches.getJsonString();
}

void YrbSDKMessageHandler::getYrbUIObjectsByRecursive(Attribute attribute, const std::string& value,
                                                      const YrbUIObject::Numbers& area, const YrbUIObject& object,
                                                      YrbJsonArray& matches) {
    // A position search also ends up with the sprite, but the test below does not look at it then.
    const std::string& own = attribute == kName   ? object.getName()
                             : attribute == kText ? object.getText()
                                                  : object.getSprite();
    // The value must match as a whole, so OK does not find OK!. A match is written without its
    // children, and the walk goes on below a node that fails, because a child's centre can lie in
    // an area that its parent's centre misses.
    if ((attribute == kPosition || own == value) && object.isContained(area))
        matches.addToArray(object.getJsonObject(false));
    for (const YrbUIObject::Handle& child : object.getChildren())
        getYrbUIObjectsByRecursive(attribute, value, area, *child, matches);
}
