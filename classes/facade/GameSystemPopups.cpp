/*
 * Stacks popups over a screen, finds and closes them by tag, builds the message boxes, and
 * converts text between EUC-KR and UTF-8. InitTagKind has to run before a popup is shown: it fills
 * m_tagKindMap, and HAddChild refuses a tag that has no entry there. The message box methods
 * narrow down to two builders, ShowMessageBoxText for a plain box and ShowMessageBoxCText for one
 * with answers, and both pass the box to HAddChild. The tag set there is what FindPopupOn and
 * ClosePopups compare later, so one key serves for level, lookup and closing.
 */
#include "facade/GameSystemMgr.h"
#include "flow/cSceneManager.h"
#include "mirel2d/base/Log.h"
#include "ranking/notices/CommonPopup.h"
#include "text/TableText.h"
#include "z4/text/Z4StringConvert.h"
#include "z4render/popup/CCZ4Popup.h"

using namespace mirel2d;

namespace {

struct PopupLevel {
    // Higher values lie above lower ones: a message box at 1000 covers the shop at 112 and is
    // itself covered by an alarm at 2000.
    int zOrder;
    std::vector<int> keys;
};

/// From the lowest to the highest. The bare numbers are kinds that no popup has.
const PopupLevel kPopupLevels[] = {
    {0, {10000, 10007}},
    {10, {kTagGauge}},
    {101, {kTagChannel, kTagMailBox}},
    {102, {kTagUserList, kTagUserInfo, kTagPlayMenu}},
    {103, {5008, 5047, 10006}},
    {105, {kTagNoabogi, kTagNoabogiMyosu, kTagGameCommand, kTagGameCommand2, 5019}},
    {106, {kTagCalcPower, kTagPlayBetting, kTagBettingInfo}},
    {110, {kTagSetting, kTagAIPlaySetting, kTagCommunity}},
    {111,
     {kTagCommunityNote, kTagChat, kTagRoomReport, kTagBetRecord, kTagLottoRecord, kTagNewsSelect, kTagGiboSelect,
      kTagStoreSelect, kTagUserInfoDetail, kTagMoneyRecord, kTagRanking, kTagResign}},
    {112, {kTagShop, 5037}},
    {120,
     {kTagChallenge, 5003, kTagTutorial, kTagGameResult, kTagUserInfoSetting, 5039, kTagAIPlayStart, kTagStrokeItem,
      kTagStrokeDiamond}},
    {121,
     {kTagRoomDisconnect, kTagRankingDetail1, kTagRankingDetail2, 5043, 5044, kTagRankingDetail3,
      kTagRankingDetail4, kTagNotice, kTagOppUserNegotiate, kTagRequestPlay, kTagBadNetworkNotify, kTagGameStart,
      kTagFreeCharge, 10008, kTagLobbyStart, kTagRoomListData}},
    {122,
     {kTagLowMessageBox, kTagBadNetworkReconnect, kTagGameGrade, kTagPremiumInfo, kTagPremiumExpire,
      kTagWithPlaySend, kTagWithPlayRecv, kTagBetJoin}},
    {123, {kTagBetLimit, kTagWithDrawal}},
    {130, {kTagServerCheckTime}},
    {1000, {kTagMessageBox, kTagAcceptConfirm, kTagProtectScoreConfirm, kTagGameBox, kTagTakeOver}},
    {2000, {kTagAlarm, kTagGameNews}},
    {2001, {kTagPolicyAlarm}},
};

/// A popup may be about several things.
const std::map<PopupSubject, std::vector<int>> kPopupsAbout{
    {PopupSubject::Game,
     {kTagGameBox, kTagGameNews, kTagGameStart, kTagProtectScoreConfirm, kTagResign, kTagRoomDisconnect,
      kTagStrokeItem, kTagStrokeDiamond, kTagPlayBetting, kTagBettingInfo, kTagBetJoin, kTagBetLimit}},
    {PopupSubject::NextGame, {kTagChallenge, kTagAcceptConfirm, kTagOppUserNegotiate}},
    {PopupSubject::Connection,
     {kTagTakeOver, kTagProtectScoreConfirm, kTagRoomDisconnect, kTagWithPlaySend, kTagWithPlayRecv}},
};

constexpr const char* kKoreanCodePage = "euc-kr";
// Limits the result of a conversion, not its input. The EUC-KR side counts it in bytes.
constexpr size_t kLongestConvertedText = 2047;

} // namespace

void GameSystemMgr::InitTagKind() {
    for (const PopupLevel& level : kPopupLevels) {
        for (const int key : level.keys)
            SetTagKind(key, level.zOrder);
    }
}

// A key outside 1 to kLastPopupTag is dropped without a word, and HAddChild will then refuse it.
// Setting a key twice keeps the later level.
void GameSystemMgr::SetTagKind(int key, int zOrder) {
    if (key >= 1 && key <= kLastPopupTag)
        m_tagKindMap[key] = {key, zOrder};
}

// Returns false and adds nothing if either node is null or the tag has no level. The tag is looked
// up first, so an unknown one is logged even when a node is null as well.
bool GameSystemMgr::HAddChild(Node* parent, Node* child, int key) const {
    const auto kind = m_tagKindMap.find(key);
    if (kind == m_tagKindMap.end())
        log("there is no level for popups with the tag %d, so this one is not shown", key);
    if (!parent || !child || kind == m_tagKindMap.end())
        return false;
    parent->addChild(child, kind->second.zOrder, kind->second.tag);
    return true;
}

Node* GameSystemMgr::CurrentScene() {
    return GetSceneMgr()->getCurScene();
}

// A popup that is already closing counts as gone, so a new one with the same tag can be told apart
// from it. A child that is no CCZ4Popup is matched by its tag alone.
Node* GameSystemMgr::FindPopupOn(const Node* screen, int key) {
    if (!screen)
        return nullptr;
    const Node::Children& children = screen->getChildren();
    const auto found = std::ranges::find_if(children, [key](const Node* child) {
        const auto* popup = dynamic_cast<const CCZ4Popup*>(child);
        return child->getTag() == key && !(popup && popup->isClosing());
    });
    return found == children.end() ? nullptr : found->get();
}

// Takes the popup off its parent at once, without the closePopup call that ClosePopups makes.
void GameSystemMgr::RemovePopup(int key) const {
    if (Node* popup = FindPopup(key))
        popup->removeFromParent();
}

// Closes all open popups with this tag on the current scene, not just the first. The result is
// true if at least one was told to close; those already closing are left alone and do not count.
bool GameSystemMgr::ClosePopups(int key) {
    bool closed = false;
    const Node* scene = CurrentScene();
    // A copy, since a popup that closes may leave the scene's own list at once.
    const Node::Children children = scene ? scene->getChildren() : Node::Children();
    // The copied RefPtrs also keep each child alive until the loop ends, even if closing one popup
    // removes another.
    for (const RefPtr<Node>& child : children) {
        auto* popup = dynamic_cast<CCZ4Popup*>(child.get());
        if (popup && popup->getTag() == key && !popup->isClosing()) {
            popup->closePopup();
            closed = true;
        }
    }
    return closed;
}

bool GameSystemMgr::ClosePopupsAbout(PopupSubject subject) {
    // Counting runs through the whole list, where a search would stop at the first tag that closed
    // something and leave the rest open. The subject must have an entry in kPopupsAbout, or at()
    // throws.
    return std::ranges::count_if(kPopupsAbout.at(subject), ClosePopups) > 0;
}

// Without a text id the box is still shown, with an empty text.
CommonPopup* GameSystemMgr::ShowMessageBox(Node* parent, Utf8View textId, int key) {
    return ShowMessageBoxText(parent, textId.isGiven() ? tableText(textId) : Z4String(), key);
}

// Without a parent no box is created and the result is null, so callers have to check it.
CommonPopup* GameSystemMgr::ShowMessageBoxText(Node* parent, Utf8View text, int key) {
    CommonPopup* box =
        parent ? CommonPopup::createPopup(eCommonPopupKind::Basic, eCommonPopupBtn::Confirm, ePopupActionType::Fade)
               : nullptr;
    if (!box)
        return nullptr;
    box->SetTextByString(text);
    HAddChild(parent, box, key);
    return box;
}

CommonPopup* GameSystemMgr::ShowMessageBoxC(Node* parent, Utf8View textId, int key, eCommonPopupKind kind,
                                            eCommonPopupBtn buttons, BoxAnswer ok, BoxAnswer no) {
    return ShowMessageBoxCText(parent, tableText(textId), key, kind, buttons, std::move(ok), std::move(no));
}

// Takes text that is ready to show, while ShowMessageBoxC looks it up by id first. Text, priority
// and answers are all set before the box joins the parent.
CommonPopup* GameSystemMgr::ShowMessageBoxCText(Node* parent, Utf8View text, int key, eCommonPopupKind kind,
                                                eCommonPopupBtn buttons, BoxAnswer ok, BoxAnswer no) {
    CommonPopup* box = CommonPopup::createPopup(kind, buttons, ePopupActionType::Slide);
    if (!box)
        return nullptr;
    box->SetTextByString(text);
    box->changeTouchPriority(BaseZ4Popup::kUrgentTouchPriority);
    box->SetOkBtnNotice(std::move(ok));
    box->SetNoBtnNotice(std::move(no));
    HAddChild(parent, box, key);
    return box;
}

// The question goes on the current scene, so it does not depend on the node that asked.
CommonPopup* GameSystemMgr::AskYesNo(Utf8View text, int key, BoxAnswer yes, BoxAnswer no) {
    return ShowMessageBoxCText(CurrentScene(), text, key, eCommonPopupKind::Basic, eCommonPopupBtn::YesNo,
                               std::move(yes), std::move(no));
}

CommonPopup* GameSystemMgr::Tell(Utf8View text, int key) {
    return ShowMessageBoxCText(CurrentScene(), text, key, eCommonPopupKind::Basic, eCommonPopupBtn::Confirm);
}

// Replaces the text in place. False means only that there was no text object to work on.
bool GameSystemMgr::EasyEucKrToUtf8(Z4String* text) {
    if (!text)
        return false;
    const std::string converted = Z4StringConvert::MbsToUtf8(kKoreanCodePage, *text);
    text->assign(Z4StringConvert::WholeCharacters(converted, kLongestConvertedText));
    return true;
}

bool GameSystemMgr::EasyUtf8ToEucKr(Z4String* text) {
    if (!text)
        return false;
    const std::string converted = Z4StringConvert::Utf8ToMbs(kKoreanCodePage, *text);
    // A byte above 127 starts a character of two.
    size_t length = 0;
    // Steps from one character start to the next and keeps the last start that is within the limit
    // as the length to cut at. With 1024 characters of two bytes, the steps reach 2046, the next
    // would be 2048, and so 1023 characters stay. A lone first byte at the end is dropped the same
    // way. Reading at size() is allowed and gives zero, which ends the loop.
    for (size_t next = 0; next <= std::min(converted.size(), kLongestConvertedText);
         next += static_cast<signed char>(converted[next]) < 0 ? 2 : 1)
        length = next;
    text->assign(converted, 0, length);
    return true;
}
