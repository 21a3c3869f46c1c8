#include "cUtil.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"

#include <map>
#include <utility>

namespace {

std::map<std::string, mirel2d::RefPtr<mirel2d::CustomListener>> s_listenersByKey;

mirel2d::EventDispatcher& dispatcher() {
    return *mirel2d::Director::getInstance()->getEventDispatcher();
}

} // namespace

bool cUtil::AddDirectorCustomEventListener(const std::string& eventName, const std::string& key, bool once,
                                           std::function<void()> callback) {
    auto& listener = s_listenersByKey[key];
    if (listener && listener->isRegistered()) // the end of a run removes them all
        return false;
    listener = dispatcher().addCustomEventListener(
        eventName, [key, once, callback = std::move(callback)](mirel2d::CustomEvent*) {
            if (once)
                dispatcher().removeEventListener(s_listenersByKey.extract(key).mapped());
            if (callback)
                callback();
        });
    return true;
}
