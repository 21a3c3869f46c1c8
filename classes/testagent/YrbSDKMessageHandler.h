#pragma once

#include "testagent/YrbResult.h"
#include "testagent/YrbUIObject.h"

class YrbMessage;

/// Answers a harness: its questions about the screen, and its calls of receivers. Every operation gives the reply.
class YrbSDKMessageHandler {
public:
    enum Attribute : std::int32_t { kName, kText, kSprite, kPosition };

    /// Of a built-in receiver the first registration stays, of any other the latest.
    void registerReceiver(const std::string& name, ReceiverFunction function, bool isGameHandler);
    /// Built-in receivers stay. The function is not compared.
    void unregisterReceiver(const std::string& name, ReceiverFunction) { m_receivers.erase(name); }

    std::string handleMessage(const YrbMessage& message) const;
    std::string handleGameMessage(const YrbMessage& message) const;

    std::string getRegisteredReceiver() const;
    /// Empty without a running scene.
    static std::string getScene();
    static std::string getSceneList();
    static std::string getUIHierachy();
    /// The nodes in the area whose attribute has that value, each parent before its children.
    static std::string getGameObjectListByAttribute(Attribute attribute, const YrbUIObject::Numbers& area,
                                                    const std::string& value);

private:
    static std::vector<YrbUIObject::Handle> getYrbUIObjects();
    static void getYrbUIObjectsByRecursive(Attribute attribute, const std::string& value,
                                           const YrbUIObject::Numbers& area, const YrbUIObject& object,
                                           YrbJsonArray& matches);

    std::map<std::string, ReceiverFunction> m_receivers;
    std::map<std::string, ReceiverFunction> m_gameReceivers;
};
