/*
 * Receives the answers about the rating ranking for the derived popups, stores them in m_rating
 * and has the derived InitUI redraw. The constructor registers both handlers, so they are in place
 * before a derived CreateWin sends its first request.
 */
#include "ranking/monthly/RankingPopupBase.h"

#include "CommProtoMSG.pb.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "text/TableText.h"
#include "ui/layout/cLayout.h"

RankingPopupBase::RankingPopupBase() {
    m_listening.answer(&RankingPopupBase::PP_RES_RATING_GAME_RANK);
    m_listening.message(&RankingPopupBase::PP_RES_RATING_GAME_GET_REWARD);
}

void RankingPopupBase::PlaceAsScreen() {
    cLayout::setPositionByAnchor(this, m_verticalAnchor);
}

void RankingPopupBase::SetText(const char* label, Utf8View text) {
    GameSystemMgr::SetFontString(this, label, text);
}

void RankingPopupBase::ShowMonth(const RankingMonth& month) {
    GameSystemMgr::SetImgNumber(this, "<imgNum>month", month.month);
    SetText("<text>date", tableText("IDSM_FORMAT_YEAR_MONTH", month.year, month.month));
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>left", month.canStep(-1));
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>right", month.canStep(+1));
}

void RankingPopupBase::PP_RES_RATING_GAME_RANK(const ProtoMSG::RES_SV_RATING_GAME_RANK& answer) {
    // Ranks of other players arrive in the same message. Taking one would overwrite the player's
    // own ranking.
    if (!namesThisPlayer(answer.user_cn()))
        return;
    m_rating.take(answer);
    InitUI();
}

void RankingPopupBase::PP_RES_RATING_GAME_GET_REWARD(const ProtoMSG::RES_SV_RATING_GAME_GET_REWARD& answer) {
    MsgInterfaceMgr()->ShowWaittingPopup(false);
    m_rating.month.year = answer.year();
    m_rating.month.month = answer.month();
    // The flag is cleared before InitUI, so the redraw no longer offers the reward. After a
    // failure it stays set and the reward can be asked for again.
    if (answer.is_success()) {
        m_rating.hasReward = false;
        OnRatingReward(answer.reward_id());
    }
    InitUI();
}
