#pragma once

#include "testagent/YrbSDKMessageHandler.h"

struct YrbRequest;

/// The agent's bridge to its Java side. Requests may arrive on any thread; they are answered on the engine's, in
/// their order. All else is for the engine's thread.
class YrbAndroidPlugin {
public:
    static YrbAndroidPlugin& getInstance();

    /// Asks the Java side, until it has once accepted the agent.
    bool androidInitialize();
    /// Both do nothing before that, or without a function.
    void androidRegisterReceiver(const std::string& name, ReceiverFunction function);
    void androidUnregisterReceiver(const std::string& name, ReceiverFunction function);

    void androidSendMessage(std::int32_t messageId, const std::string& reply) const;
    /// A text that answers no request.
    void androidSendAsyncMessage(const std::string& text) const;

private:
    static void onMessage(int type, const std::string& name, const YrbRequest& request);
    void mirel2dTask(const YrbMessage& message) const;

    std::unique_ptr<YrbSDKMessageHandler> m_handler; ///< Null until the agent is accepted.
};
