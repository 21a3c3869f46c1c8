/*
 * Forwards the calls to the single YrbAndroidPlugin, so that callers need to include neither the
 * plugin's header nor the JSON types.
 */
#include "testagent/YrbSDK.h"

#include "testagent/YrbAndroidPlugin.h"

bool YrbSDK::initialize() {
    return YrbAndroidPlugin::getInstance().androidInitialize();
}

void YrbSDK::registerReceiver(const std::string& name, Receiver function) {
    YrbAndroidPlugin::getInstance().androidRegisterReceiver(name, function);
}

void YrbSDK::unregisterReceiver(const std::string& name, Receiver function) {
    YrbAndroidPlugin::getInstance().androidUnregisterReceiver(name, function);
}
