#pragma once

#include <memory>
#include <string>

class YrbResult;

/// The agent that answers a test harness's questions about the screen.
class YrbSDK {
public:
    using Receiver = std::shared_ptr<YrbResult> (*)(const std::string& parameter);

    /// False when there is no harness, as in every ordinary run.
    static bool initialize();
    /// Lets the harness call a function by name. Ignored while the agent is off.
    static void registerReceiver(const std::string& name, Receiver function);
    static void unregisterReceiver(const std::string& name, Receiver function);
};
