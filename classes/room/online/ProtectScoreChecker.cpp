/*
 * Puts a yes-or-no question over the board before a count, an agreement to count or a pass, and a
 * separate popup before a resignation. The three questions go through one template, whose handler
 * type decides what an answer does, and share one tag, by which the closing function finds the
 * open one. The resign popup has a tag of its own and is not closed here.
 */
#include "room/online/ProtectScoreChecker.h"

#include "facade/GameSystemMgr.h"
#include "facade/handlers/RoomHandlers.h"
#include "flow/cSceneManager.h"
#include "room/RoomBase.h"
#include "room/online/GiveUpPopup.h"

namespace {

/// A question that leaves the board in sight and closes by itself. Most need no answer to a no.
template <class Handler>
void askOverBoard(const char* textId, int roomNum) {
    Handler* handler = Handler::CreateHandler(roomNum);
    // Stays empty for a handler type without Handler_No, so that a no has nothing to call.
    BoxAnswer no;
    if constexpr (requires { &Handler::Handler_No; })
        no = {handler, &Handler::Handler_No};
    handler->SetPopup(GameSystem()->ShowMessageBoxC(GetSceneMgr()->getCurScene(), textId, kTagProtectScoreConfirm,
                                                    eCommonPopupKind::OverBoard, eCommonPopupBtn::YesNo,
                                                    {handler, &Handler::Handler_Yes}, no));
}

} // namespace

void ProtectScoreChecker::ShowProtectScorePopup(ProtectScoreCheckType action, int roomNum) {
    if (!GameSystem()->FindActiveRoom(roomNum))
        return;
    switch (action) {
    case ProtectScoreCheckType::AskToCount:
        return askOverBoard<CountHouseCheckHandler>("IDSM_MSG_KYEGA_SEND", roomNum);
    case ProtectScoreCheckType::AgreeToCount:
        return askOverBoard<MsgZurivMakeDeadHandler>("IDSM_MSG_KYEGA_RECV", roomNum);
    case ProtectScoreCheckType::Pass:
        return askOverBoard<PassTurnHandler>("IDSM_MSG_PASS", roomNum);
    case ProtectScoreCheckType::Resign:
        GameSystem()->ShowPopup(GiveUpPopup::createPopup(roomNum), kTagResign);
    }
}

void ProtectScoreChecker::CloseProtectScorePopup() {
    // The cast also gives null for a popup of another type, which is then left alone.
    if (auto* question = dynamic_cast<BaseZ4Popup*>(GameSystem()->FindPopup(kTagProtectScoreConfirm)))
        question->AutoClose();
}
