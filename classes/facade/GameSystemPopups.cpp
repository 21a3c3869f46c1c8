#include "facade/GameSystemMgr.h"

#include "flow/cSceneManager.h"

using namespace mirel2d;

namespace {

struct PopupLevel {
    int zOrder;
    std::vector<int> keys;
};

/// From the lowest to the highest. The bare numbers are kinds that no popup has.
const PopupLevel kPopupLevels[] = {
    {0, {10000, 10007}},
    {10, {kTagSceneLayer}},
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
      kTagFreeCharge, 10008, kTagLobbyStart}},
    {122,
     {kTagLowMessageBox, kTagBadNetworkReconnect, kTagGameGrade, kTagPremiumInfo, kTagPremiumExpire,
      kTagWithPlaySend, kTagWithPlayRecv, kTagBetJoin}},
    {123, {kTagBetLimit, kTagWithDrawal}},
    {130, {kTagServerCheckTime}},
    {1000, {kTagMessageBox, kTagAcceptConfirm, kTagProtectScoreConfirm}},
    {1900, {kTagRoomListData}},
    {2000, {kTagAlarm}},
    {2001, {kTagPolicyAlarm}},
};

} // namespace

void GameSystemMgr::InitTagKind() {
    for (const PopupLevel& level : kPopupLevels) {
        for (const int key : level.keys)
            SetTagKind(key, level.zOrder);
    }
}

void GameSystemMgr::SetTagKind(int key, int zOrder) {
    if (key >= 1 && key <= kLastPopupTag)
        m_tagKindMap[key] = {key, zOrder};
}

bool GameSystemMgr::HAddChild(Node* parent, Node* child, int key) const {
    const auto kind = m_tagKindMap.find(key);
    if (!parent || !child || kind == m_tagKindMap.end())
        return false;
    parent->addChild(child, kind->second.zOrder, kind->second.tag);
    return true;
}

Node* GameSystemMgr::CurrentScene() {
    return GetSceneMgr()->getCurScene();
}

Node* GameSystemMgr::FindPopup(int key) const {
    Node* scene = CurrentScene();
    return scene ? scene->getChildByTag(key) : nullptr;
}

void GameSystemMgr::RemovePopup(int key) const {
    if (Node* popup = FindPopup(key))
        popup->removeFromParent();
}
