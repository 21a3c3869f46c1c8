/*
 * Shows the tutorial as a row of pages in a scroll layer, with a row of marks that follows the
 * current page. createDefaultControl makes the layout's scroll control a TutorialScrollLayer,
 * which InitUI looks up and fills. Buttons reach it through turnPage and swipes through the two
 * touch callbacks, and both ways end in UpdateCurIdxUI. Destroying the popup stores that the
 * tutorial was seen.
 */
#include "ranking/tutorial/TutorialPopup.h"

#include "TextFormat.h"
#include "mirel2d/storage/UserDefault.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4/anim/XTrackData.h"
#include "z4render/scroll/CCZ4ScrollBar.h"

using namespace mirel2d;

namespace {

constexpr const char* kTutorialArt = "spr/tutorial.z4spr";
constexpr int kTutorialPages = 5;

} // namespace

TutorialPopup* TutorialPopup::createPopup() {
    return makePopup<TutorialPopup>(
        {.file = kTutorialArt, .multiScene = "scroll", .touchPriority = kUrgentTouchPriority},
        &TutorialPopup::InitUI);
}

TutorialPopup::~TutorialPopup() {
    UserDefault::getInstance()->setBool(kSeenKey, true);
}

Node* TutorialPopup::createDefaultControl(ControlProperty* property) {
    const XTrackData* track = property ? property->track() : nullptr;
    // The null track is tested first, so property is not read when it is null. A scroll control
    // without a script gets the base class's control.
    if (!track || property->type != CCZ4UIControl::eType::Scroll || !track->script)
        return CCZ4UILayer::createDefaultControl(property);
    // A script that starts with h gives a horizontal row; other text, even empty text, gives a
    // vertical one.
    const auto type =
        track->script->text.starts_with('h') ? eScrollLayerType::Horizontal : eScrollLayerType::Vertical;
    return TutorialScrollLayer::createScrollLayer(type, property->rect, nullptr, 0);
}

void TutorialPopup::InitUI() {
    m_pages = getControlAs<TutorialScrollLayer>("<scroll>1");
    if (!m_pages)
        return;
    m_pages->setTouchCallBack(this);
    m_pages->lockUpdateItem();
    // The scenes count from 1, tuto1 to tuto5, while the items they become count from 0.
    for (int page = 1; page <= kTutorialPages; ++page)
        m_pages->addItem(CCZ4UILayerEx::simpleUI(kTutorialArt, formatText("tuto%d", page).c_str()));
    m_pages->unlockUpdateItem();
    if (CCZ4ScrollBar* bar = m_pages->getScrollBar())
        bar->setVisible(false);
    UpdateCurIdxUI();
}

// Needs m_pages, so callers check it first. Item 0 belongs to the mark scroll1, and a page without
// a mark is passed over.
void TutorialPopup::UpdateCurIdxUI() {
    for (int page = 0; page < m_pages->getItemCount(); ++page) {
        if (Node* mark = getControl(formatText("<scene>scroll%d", page + 1)))
            mark->setVisible(page == m_pages->getCurrentIndex());
    }
}

void TutorialPopup::turnPage(int delta) {
    if (!m_pages)
        return;
    m_pages->MovePage(delta);
    UpdateCurIdxUI();
}

void TutorialPopup::onCommand(Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>left", [&] { turnPage(-1); }, Click::Silent},
                 {"<btn>right", [&] { turnPage(1); }, Click::Silent},
                 {kCloseCommand, [&] { closePopup(); }, Click::Silent}});
}

void TutorialPopup::CallBack_ScrollTouchBegan(Touch* touch, Event*) {
    m_touchStart = touch->getLocation();
}

// Called by m_pages itself, so it is not null here. A touch from x 200 to 120 goes forward; one
// that ends where it began counts as back, which leaves a resting page where it is.
void TutorialPopup::CallBack_ScrollTouchEnded(Touch* touch, Event*) {
    m_pages->UpdateTutorialItem(touch->getLocation().x >= m_touchStart.x);
    UpdateCurIdxUI();
}
