// Script functions on the scheduler.

#include "mirel2d/base/Director.h"
#include "mirel2d/base/Scheduler.h"
#include "ui/script/CLua.h"

#include <climits>
#include <cmath>

using namespace mirel2d;

CScheduleData::CScheduleData(int functionId, Ref* target, float interval, bool once)
    : m_functionId(functionId), m_target(target), m_once(once) {
    scheduler().schedule(this, &CScheduleData::tick, interval);
}

void CScheduleData::stop() {
    scheduler().unscheduleAllForTarget(this);
    m_target = nullptr;
}

void CScheduleData::tick(float elapsed) {
    if (ScriptEngine* engine = ScriptEngineManager::getScriptEngine())
        engine->sendEvent({m_functionId, elapsed});
}

unsigned CLua::addSchedule(int functionId, Ref* target, float interval, bool once) {
    if (!s_pSharedClass || s_pSharedClass->m_schedules.contains(functionId))
        return 0;
    const auto entry = makeRef<CScheduleData>(functionId, target, interval, once);
    s_pSharedClass->m_schedules[functionId] = entry;
    return entry->getIdEntry();
}

void CLua::unscheduleSelector(const Ref* target) {
    if (!s_pSharedClass)
        return;
    for (const auto& [functionId, entry] : s_pSharedClass->m_schedules) {
        if (entry->getTargetObject() == target)
            entry->stop();
    }
}

void CLua::unscheduleAll() {
    for (const auto& [functionId, entry] : m_schedules)
        entry->stop();
}

int CLua::executeSchedule(int functionId, float elapsed) {
    const auto found = m_schedules.find(functionId);
    const RefPtr<CScheduleData> entry = found != m_schedules.end() ? found->second : nullptr;
    const LuaValueArray arguments{LuaValue(entry ? entry->getTargetObject() : nullptr, "Ref"), LuaValue(elapsed),
                                  LuaValue(entry ? static_cast<int>(entry->getIdEntry()) : 0)};
    if (entry && entry->getIsOnce()) {
        entry->stop();
        m_schedules.erase(found);
    }
    return static_cast<int>(std::fmin(std::fmax(executeFunction(functionId, arguments), INT_MIN), INT_MAX));
}

void CLua::removeScriptObjectByObject(Ref* object) {
    unscheduleSelector(object);
    LuaEngine::removeScriptObjectByObject(object);
}
