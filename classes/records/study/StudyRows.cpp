/*
 * Builds the list rows for problem groups, problems, courses and lessons, which share one pattern:
 * art, a tag and an action that the button runs. Each simpleUI gets its row from StudyRow::make,
 * gives up if that is null, and then fills in the texts. What a press does is fixed when the row
 * is made: open a list, play, or ask to buy. Only problem rows listen for changes later, so that
 * solving a problem updates their button and check mark.
 */
#include "records/study/StudyRows.h"

#include "dispatch/Notifications.h"
#include "facade/GameSystemMgr.h"
#include "facade/handlers/ShopHandlers.h"
#include "platform_common/money/ZurivPremium.h"
#include "records/shop/GoodsIcon.h"
#include "state/MyosuManager.h"
#include "state/PlayerMgr.h"
#include "state/SpecMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

namespace {

// All three must hold: the course has a price, it has not been bought, and the player's premium
// benefits do not include free problems.
bool isCourseForSale(const StudyListInfo& course) {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    return course.price != 0 && !MyosuMgr()->studyBuyInfo().CheckBuyInfo(course.id) &&
           !ZurivPremium::benefitsOf(me).freeProblems;
}

void askToBuyCourse(int courseId, int price) {
    // The diamonds are read at the press, not when the row was made. Having exactly the price is
    // enough: with a price of 30, 30 diamonds lead to the purchase question and 29 to the notice
    // of lacking diamonds.
    if (GetPlayerMgr()->diamonds < price) {
        GameSystem()->AskYesNo(tableText("IDSM_BUY_NOTICE_LACK_DIAMOND"), kTagMessageBox,
                               BuyStudyLackMoneyPopupHandler::CreateHandler()->yes());
    } else {
        GameSystem()->AskYesNo(tableText("IDSM_STUDY_BUY_POPUP", NumToStringByComma(price)), kTagMessageBox,
                               BuyStudyPopupHandler::CreateHandler(courseId)->yes());
    }
}

} // namespace

// Defined here rather than in the header, so it can only be instantiated in this file. The lambda
// takes the row as a StudyRow, which is what gives it access to the private action.
template <class Row>
Row* StudyRow::make(const char* multiScene, int tag, Action action) {
    return makeRow<Row>({kStudyArt, multiScene}, [&](StudyRow& row) {
        row.setTag(tag);
        row.m_action = std::move(action);
    });
}

void StudyRow::showTexts(std::initializer_list<std::pair<const char*, std::string>> textIdsByLabel) {
    for (const auto& [label, textId] : textIdsByLabel)
        GameSystemMgr::SetFontString(this, label, tableText(textId));
}

// Takes groups and courses alike, as both kinds of listing carry the same four fields for name,
// description and icon.
void StudyRow::showHeading(const auto& listing) {
    showTexts({{"<text>name", listing.nameId}, {"<text>info", listing.descriptionId}});
    showGoodsIcon(this, "<layer>icon", listing.iconFile, listing.iconScene);
}

void StudyRow::onCommand(mirel2d::Ref*, const char* command) {
    // The arts name their button differently; whichever of the three names arrives runs the same
    // action.
    pressButton(this, command, {{"<btn>btn_go|<btn>btn_cry|<btn>see", m_action}});
}

MyosuClassItem* MyosuClassItem::simpleUI(const MyosuListInfo& group, Action open) {
    auto* row = make<MyosuClassItem>("list1", group.id, std::move(open));
    if (row)
        row->showHeading(group);
    return row;
}

MyosuClassSubItem* MyosuClassSubItem::simpleUI(const MyosuInfo& problem) {
    // Copied into locals because the action runs long after this call, when the reference to the
    // problem may no longer be valid.
    const int group = problem.groupId, stage = problem.number;
    auto* row = make<MyosuClassSubItem>("list2", stage, [=] { MyosuMgr()->PlayMyosuService(group, stage, false); });
    if (!row)
        return nullptr;
    row->showTexts({{"<text>num", problem.numberId}, {"<text>name", problem.info1Id}});
    // Must be set before showProgress, which looks up the problem by this group and the row's tag.
    row->m_group = group;
    row->showProgress();
    // Solving one problem can open another, so each problem row listens, not just the one that was
    // played.
    row->m_listening.notification(Notification::kProblemSolved, &MyosuClassSubItem::showProgress);
    return row;
}

void MyosuClassSubItem::showProgress(mirel2d::Ref*) {
    const UserMyosuPlayInfo& progress = MyosuMgr()->playInfo();
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>see", progress.CheckPlayable(m_group, getTag()));
    GameSystemMgr::ShowZ4Sprite(this, "<scene>check", progress.CheckClearStage(m_group, getTag()));
}

StudyClassItem* StudyClassItem::simpleUI(const StudyListInfo& course, Action open) {
    // Decided once per row: art, action and price label all follow from this value, and a row
    // already on screen does not change after a purchase. For a course on sale, the open action is
    // dropped.
    const bool forSale = isCourseForSale(course);
    auto* row =
        forSale ? make<StudyClassItem>("list5", course.id, std::bind_front(askToBuyCourse, course.id, course.price))
                : make<StudyClassItem>("list1", course.id, std::move(open));
    if (!row)
        return nullptr;
    row->showHeading(course);
    if (forSale)
        GameSystemMgr::SetFontString(row, "<text>price", NumToStringByComma(course.price));
    return row;
}

StudyClassSubItem* StudyClassSubItem::simpleUI(const StudyInfo& lesson) {
    const int course = lesson.courseId, number = lesson.number;
    auto* row = make<StudyClassSubItem>("list4", number, [=] { MyosuMgr()->PlayStudy(course, number); });
    if (row)
        row->showTexts({{"<text>num", lesson.numberId}, {"<text>name", lesson.nameId}});
    return row;
}
