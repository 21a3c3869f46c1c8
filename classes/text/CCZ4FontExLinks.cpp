// The styled label's links and touches.

#include "mirel2d/base/Director.h"
#include "mirel2d/input/EventDispatcher.h"
#include "text/CCZ4FontEx.h"
#include "z4render/drawing/CCZ4Clipping.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

using namespace mirel2d;

namespace {

/// A link can be touched this many font sizes below its letters.
constexpr float kReachBelow = 9.0f / 32;

/// The nearest one, or null.
CCZ4ScrollLayer* listAround(Node* node) {
    for (; node; node = node->getParent()) {
        if (auto* list = dynamic_cast<CCZ4ScrollLayer*>(node))
            return list;
    }
    return nullptr;
}

bool takesTouch(CCZ4ScrollLayer& list, const Touch* touch) {
    return list.getTouchEnable() && list.getClippingRect().contains(list.convertTouchToNodeSpace(touch));
}

} // namespace

// Only letter indexes are kept here. ParsingHyperLinkInfo turns them into rectangles once the
// letters have their places.
void CCZ4FontEx::ReserveHyperLinkInfo(int first, int last, std::string link, TooltipFunc action) {
    m_reservedHyperLinks.push_back({first, last, std::move(link), std::move(action)});
}

void CCZ4FontEx::ParsingHyperLinkInfo() {
    // The reserved links stay, so the rectangles can be rebuilt from them whenever the letters are
    // laid out again.
    m_hyperLinks.clear();
    for (const stHyperLinkReserveInfo& reserved : m_reservedHyperLinks)
        AddHyperLinkInfo(reserved.first, reserved.last, reserved.link, reserved.action);
}

void CCZ4FontEx::AddHyperLinkInfo(int first, int last, const std::string& link, const TooltipFunc& action) {
    const cLetterList& letters = m_styleFont.getLetters();
    // Both ends are inclusive. If either lies outside the letters, the whole link is left out
    // rather than shortened.
    if (!m_styleFont.isValid() || first > last || !letters.get(first) || !letters.get(last))
        return;
    // In right-to-left lines the link's letters have moved, and need not be neighbours any more.
    const auto isLinked = [&](const stLetterInfo& letter) { return letter.order >= first && letter.order <= last; };
    // The runs cover unlinked letters too, which the loop skips. For a link from 2 to 4 over
    // letters with the orders 5 4 3 2 1 0, the runs are 0 to 0, 1 to 3 and 4 to 5, and only the
    // middle one gets rectangles.
    const auto runs = m_styleFont.isRightToLeft() ? letters.runs(0, letters.size() - 1, isLinked)
                                                  : std::vector<cLetterList::Range>{{first, last}};
    for (const cLetterList::Range run : runs) {
        if (!isLinked(*letters.get(run.first)))
            continue;
        for (Rect rect : letters.GetLetterRect(run.first, run.last)) {
            // Moving the origin down and adding the same amount to the height leaves the top edge
            // in place. At font size 32 the rectangle reaches 9 units lower.
            rect.origin.y += m_styleFont.getVerticalOffset() - kReachBelow * m_fontSize;
            rect.size.height += kReachBelow * m_fontSize;
            m_hyperLinks.push_back({rect, link, action});
        }
    }
}

// A second call keeps the first listener. The handlers capture this, so they must not run once the
// label is gone.
void CCZ4FontEx::SetTouchEventListener() {
    if (m_touchListener)
        return;
    m_touchListener = TouchListener::create();
    m_touchListener->onTouchBegan = [this](Touch* touch, Event* event) { return onTouchBegan(touch, event); };
    m_touchListener->onTouchMoved = [this](Touch* touch, Event* event) { onTouchMoved(touch, event); };
    m_touchListener->onTouchEnded = [this](Touch* touch, Event* event) { onTouchEnded(touch, event); };
    m_touchListener->onTouchCancelled = [this](Touch* touch, Event* event) { onTouchCancelled(touch, event); };
    Director::getInstance()->getEventDispatcher()->addEventListenerWithSceneGraphPriority(m_touchListener, this);
}

void CCZ4FontEx::RemoveTouchEventListener() {
    if (m_touchListener)
        Director::getInstance()->getEventDispatcher()->removeEventListener(m_touchListener);
    m_touchListener = nullptr;
}

// This matters only when the parent is itself a CCZ4FontEx; any other parent sets no limit.
bool CCZ4FontEx::passesScrollText(const Touch* touch) const {
    const auto* box = dynamic_cast<const CCZ4FontEx*>(getParent());
    return !box || box->IsScrollRectInsideTouch(touch, 0) || box->IsScrollRectInsideTouch(touch, kTouchTolerance);
}

const CCZ4FontEx::stHyperLinkInfo* CCZ4FontEx::linkAt(Vec2 point, Vec2 tolerance, bool needsAction) const {
    // The exact point is tried on all links before the shifted one, so a link right under the
    // finger wins over a neighbor within the tolerance. The result points into m_hyperLinks and is
    // good only until that changes.
    for (const Vec2 tried : {point, point + tolerance}) {
        for (const stHyperLinkInfo& link : m_hyperLinks) {
            if (link.rect.contains(tried) && (link.action || !needsAction))
                return &link;
        }
    }
    return nullptr;
}

const CCZ4FontEx::stHyperLinkInfo* CCZ4FontEx::touchedLink(const Touch* touch, bool needsAction) const {
    if (m_hyperLinks.empty() || !ccz4TouchOfClippingArea(this, touch) || !passesScrollText(touch))
        return nullptr;
    return linkAt(convertTouchToNodeSpace(touch), {kTouchTolerance, 0}, needsAction);
}

bool CCZ4FontEx::onTouchBegan(Touch* touch, Event* /*event*/) {
    // A link without an action still accepts the touch here; only onTouchEnded asks for an action.
    const bool onLink = touchedLink(touch, false) && isVisibleInTree();
    CCZ4ScrollLayer* list = onLink ? listAround(this) : nullptr;
    if (m_touchListener)
        m_touchListener->setSwallowTouches(onLink && !list);
    if (!onLink || (list && !takesTouch(*list, touch)))
        return false;
    // Forgets the drag of the touch before, which would otherwise keep this link from opening.
    m_touchDraggedList = false;
    return true;
}

/// A link that moves with its list is still under the finger when that is lifted.
void CCZ4FontEx::noteListDrag() {
    // The flag is only ever raised here, so a drag once seen counts until the next touch begins,
    // even if the list has stopped by then.
    if (const CCZ4ScrollLayer* list = listAround(this); list && list->getIsDragging() && !list->getIsMoveCheck())
        m_touchDraggedList = true;
}

void CCZ4FontEx::onTouchEnded(Touch* touch, Event* /*event*/) {
    noteListDrag(); // the list may have heard of the last move after this label did
    // The link is looked up afresh, so the one under the lifted finger counts, not the one where
    // the touch began.
    if (const stHyperLinkInfo* found = m_touchDraggedList ? nullptr : touchedLink(touch, true)) {
        const stHyperLinkInfo link = *found; // the action may change the text
        link.action(this, this, link);
    }
}
