#include "facade/MessageInterfaceManager.h"

#include "flow/cSceneManager.h"
#include "mirel2d/base/Log.h"
#include "ranking/BadNetworkPopups.h"

#include <string>

void MessageInterfaceManager::ShowAlarmPopup(eAlarmType, Utf8View text, bool) {
    mirel2d::log("alarm: %s", std::string(text).c_str());
}

BadNetworkNotifyPopup* MessageInterfaceManager::ShowBadNetworkNotifyPopup() {
    cSceneBase* scene = GetSceneMgr()->getCurScene();
    if (scene && !BadNetworkNotifyPopup::s_instance)
        scene->addChild(mirel2d::makeRef<BadNetworkNotifyPopup>());
    return BadNetworkNotifyPopup::s_instance;
}
