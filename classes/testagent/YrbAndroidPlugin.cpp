/*
 * Carries requests from the Java side to the message handler, and the replies back.
 * androidInitialize has to succeed first, since it creates the handler and fills it with the
 * built-in receivers. From then on onMessage packs a request and posts it to the main thread,
 * where mirel2dTask gets the answer and sends it under the request's id.
 */
#include "testagent/YrbAndroidPlugin.h"

#include "java/JavaNatives.h"
#include "java/JavaSide.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "testagent/YrbGameMessageHandler.h"
#include "testagent/YrbMessage.h"

YrbAndroidPlugin& YrbAndroidPlugin::getInstance() {
    static YrbAndroidPlugin instance;
    return instance;
}

bool YrbAndroidPlugin::androidInitialize() {
    if (m_handler)
        return true;
    // A refusal leaves m_handler null, so the next call asks again.
    if (!javaSide().Yrb.initialize())
        return false;
    m_handler = std::make_unique<YrbSDKMessageHandler>();
    for (const auto& [name, function] : YrbGameMessageHandler::getReceivers())
        m_handler->registerReceiver(name, function, true);
    // This comes after the handler is made, because mirel2dTask uses m_handler without a null
    // check.
    javaNatives().YrbNativeBinder.onMessage.define(onMessage);
    return true;
}

void YrbAndroidPlugin::androidRegisterReceiver(const std::string& name, ReceiverFunction function) {
    if (m_handler && function)
        m_handler->registerReceiver(name, function, false);
}

void YrbAndroidPlugin::androidUnregisterReceiver(const std::string& name, ReceiverFunction function) {
    if (m_handler && function)
        m_handler->unregisterReceiver(name, function);
}

void YrbAndroidPlugin::androidSendMessage(std::int32_t messageId, const std::string& reply) const {
    javaSide().Yrb.sendMessage(messageId, reply);
}

void YrbAndroidPlugin::androidSendAsyncMessage(const std::string& text) const {
    javaSide().Yrb.sendAsyncMessage(text);
}

void YrbAndroidPlugin::onMessage(int type, const std::string& name, const YrbRequest& request) {
    // The task captures its own copy of the message, since it may run after this call has
    // returned.
    const YrbMessage message(request.messageId, type, name, request.strArg, 0, request.position);
    mirel2d::scheduler().runOnMainThread([message] { getInstance().mirel2dTask(message); });
}

void YrbAndroidPlugin::mirel2dTask(const YrbMessage& message) const {
    // A request of another type, such as 2, is still answered, with this text.
    std::string reply = "There is no implementation";
    if (message.getMessageType() == YrbMessage::kSDKCommand)
        reply = m_handler->handleMessage(message);
    else if (message.getMessageType() == YrbMessage::kGameMessage)
        reply = m_handler->handleGameMessage(message);
    androidSendMessage(message.getMessageId(), reply);
}
