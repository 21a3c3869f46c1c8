/*
 * Shows one list at a time, chosen by m_curTab and m_curGroup: the day's problem, the groups or
 * courses, or the content of one of them. Each change goes through ChangeTab, which stores both
 * values and fills the same scroll list again. Back first clears the group and only then leaves
 * for the lobby. After a problem or lesson, ReturnFromPlay sets m_returning, and StartScene then
 * opens the list that MyosuMgr remembers.
 */
#include "records/study/MyosuLobbyScene.h"

#include "dispatch/Notifications.h"
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"
#include "records/shop/MoneyBar.h"
#include "records/shop/ShopScene.h"
#include "records/study/MyosuTodayItem.h"
#include "records/study/StudyRows.h"
#include "state/MyosuManager.h"
#include "state/SpecMgr.h"
#include "ui/ButtonTable.h"
#include "ui/FillList.h"

using namespace mirel2d;

namespace {

constexpr char kStudyList[] = "<scroll>1";

} // namespace

void MyosuLobbyScene::ReturnFromPlay() {
    // The flag has to be set before the change of scene, since StartScene reads it.
    if (auto* lobby = dynamic_cast<MyosuLobbyScene*>(GetSceneMgr()->GetSceneBase(SCENE_MYOSU_LOBBY)))
        lobby->m_returning = true;
    GetSceneMgr()->ChangeScene(SCENE_MYOSU_LOBBY);
}

bool MyosuLobbyScene::init() {
    if (!cSceneBase::init())
        return false;
    setBG(addScreenLayer(kStudyArt, "bg"));
    m_moneyBar = addScreenLayer(kStudyArt, "bg_bot");
    return true;
}

void MyosuLobbyScene::StartScene() {
    neededControl(kStudyList);
    // EndScene takes this entry out again, so the two calls must stay paired.
    GameSystem()->AddInterruptMatingObj(this);
    m_listening.notification(Notification::kMoneyChanged, &MyosuLobbyScene::RefreshMoneyData);
    // Whichever list is open, this notification switches to the list of courses.
    m_listening.notification(Notification::kCoursesChanged, &MyosuLobbyScene::RefreshMyosuList);
    RefreshMoneyData();
    // The cast relies on Tab having the same numbers as the play modes.
    const auto playedFrom = static_cast<Tab>(MyosuMgr()->GetPlayMode());
    // The exchange stands first so that the flag is cleared in any case, also after the day's
    // problem. Coming back from a lesson of course 12, the mode is 3, which is above kToday, so
    // the courses tab opens with the lessons of course 12.
    if (std::exchange(m_returning, false) && playedFrom > kToday)
        ChangeTab(playedFrom, MyosuMgr()->GetCurrentGroup());
    else
        ChangeTab(kToday);
}

void MyosuLobbyScene::EndScene() {
    m_listening.clear();
    GameSystem()->RemoveInterruptMatingObj(this);
}

void MyosuLobbyScene::ChangeTab(Tab tab, std::optional<int> group) {
    m_curTab = tab;
    // A call without a group clears the old one, which is how Back and the tab buttons return to
    // the top list.
    m_curGroup = group;
    // "Back" leads farther from now on, and other buttons lie where those of the last list were.
    Director::getInstance()->getEventDispatcher()->expectSecondTap();
    for (const Tab each : {kToday, kClasses, kCourses})
        GameSystemMgr::ShowZ4Sprite(getBG(), formatText("<scene>tab%d_on", each), each == tab);
    if (tab == kToday)
        RefreshTodayUI();
    else if (tab == kClasses)
        RefreshClassUI();
    else
        RefreshStudyUI();
}

/// The row is made each time, since the day may have changed.
void MyosuLobbyScene::RefreshTodayUI() {
    // fillList expects a range, so the single row is wrapped in an array and passed through
    // unchanged.
    fillList(getBG(), kStudyList, std::array{MyosuTodayItem::simpleUI()}, std::identity());
}

void MyosuLobbyScene::RefreshClassUI() {
    // An id that the tables do not know leads to the list of groups, just as no id does.
    const MyosuListInfo* group = m_curGroup ? Spec()->GetMyosuListSpec(*m_curGroup) : nullptr;
    if (!group) {
        fillList(getBG(), kStudyList, Spec()->myosuGroups(), [&](const auto& entry) {
            // The id is captured by value, since the row runs this when it is pressed, long after
            // the loop has gone on.
            const auto open = [this, id = entry.first] { ChangeTab(kClasses, id); };
            return entry.second.shown ? MyosuClassItem::simpleUI(entry.second, open) : nullptr;
        });
    } else if (CCZ4ScrollLayer* list =
                   fillList(getBG(), kStudyList, group->problems, MyosuClassSubItem::simpleUI)) {
        // Once all are solved, the next would be the row after the last one.
        const int next = MyosuMgr()->playInfo().GetCurrentStage(group->id);
        list->scrollToItemByIndexAndEnsureRange(std::min(next, list->getItemCount() - 1), 0);
    }
}

void MyosuLobbyScene::RefreshStudyUI() {
    // As with the groups, a known course lists its lessons, and otherwise all courses marked as
    // shown get a row.
    if (const StudyListInfo* course = m_curGroup ? Spec()->GetStudyListSpec(*m_curGroup) : nullptr) {
        fillList(getBG(), kStudyList, course->lessons, StudyClassSubItem::simpleUI);
        return;
    }
    fillList(getBG(), kStudyList, Spec()->courses(), [&](const auto& entry) {
        const auto open = [this, id = entry.first] { ChangeTab(kCourses, id); };
        return entry.second.shown ? StudyClassItem::simpleUI(entry.second, open) : nullptr;
    });
}

void MyosuLobbyScene::RefreshMoneyData(Ref*) {
    showMoneyInBar(m_moneyBar);
}

void MyosuLobbyScene::BackKeyLogic() {
    // From the problems of a group, the first Back shows the groups of the same tab, and the
    // second goes to the lobby.
    if (m_curGroup)
        ChangeTab(m_curTab);
    else
        GetSceneMgr()->ChangeScene(SCENE_LOBBY);
}

void MyosuLobbyScene::OnCommand(Node*, const char* command) {
    // The three tab buttons are handled together; only a command that is none of them goes on to
    // the table below.
    if (pressNumberedButton(this, command, "<btn>tab", kToday, kCourses, [&](int tab) { ChangeTab(Tab{tab}); }))
        return;
    pressButton(this, command,
                {{"<btn>back", [&] { BackKeyLogic(); }},
                 {"<btn>setting", [] { GameSystem()->ShowSettingPopup(); }},
                 {"<btn>cry_charge", [] { ShopScene::Open(SHOPITEM_CASH); }},
                 {"<btn>gold_charge", [] { ShopScene::Open(SHOPITEM_BOARD); }}});
}

void MyosuLobbyScene::onKeyReleased(KeyCode key, Event*) {
    if (isOwnBackKey(key))
        BackKeyLogic();
}
