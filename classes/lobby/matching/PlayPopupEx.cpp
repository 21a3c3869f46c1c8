/*
 * Runs the talks over a game's terms between two players in a room. CreatePopup copies the offer
 * and the opponent in, and InitUI then binds the lists straight to m_playInfo, the one record that
 * the controls edit and showTerms puts back on the screen. The challenger starts from a default
 * kind of game; the other player starts from the received record, turned to their own side, with a
 * countdown running. Requests, acceptances and denials all pass through closeToAnswer, which
 * closes the popup and yields the room before a packet goes out.
 */
#include "lobby/matching/PlayPopupEx.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/GameTerms.h"
#include "platform_common/RecordReader.h"
#include "platform_common/money/CBetRangeTable.h"
#include "platform_common/records/GameRecords.h"
#include "room/RoomBase.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/Making.h"
#include "ui/ShownName.h"
#include "ui/popup/PlayPopupListUIEx.h"
#include "ui/widgets/CUi_Gage.h"

using namespace mirel2d;
using List = PlayPopupListUIExType;

namespace {

constexpr const char* kTermsArt = "spr/waiting_list.z4spr";
constexpr int kSecondsToAnswer = 20;

void tell(Utf8View text, float seconds) {
    MsgInterfaceMgr()->ShowNoticeSmallPopup(text, seconds);
}

} // namespace

PlayPopupEx* PlayPopupEx::CreatePopup(bool isChallenger, bool /*roomFlag*/, const ROOMUSERINFO_C& opponent,
                                      const BDPLAY& terms, int roomNum) {
    return makePopup<PlayPopupEx>({.file = kTermsArt,
                                   .multiScene = isChallenger ? "negotiation" : "negotiation_new",
                                   .takesKeyboard = false,
                                   .asks = true},
                                  [&](PlayPopupEx& popup) {
                                      popup.m_isChallenger = isChallenger;
                                      popup.m_opponent = opponent;
                                      popup.m_playInfo = terms;
                                      popup.m_roomNum = roomNum;
                                      // Derives the rule's clock indices from playTimeIndex before
                                      // InitUI, because InitLogic copies the rule into
                                      // m_offerTerms. Derived after that copy, they could make an
                                      // untouched offer look changed.
                                      popup.OnSelectPlayItemItem();
                                      popup.InitUI();
                                  });
}

void PlayPopupEx::InitUI() {
    if (m_isChallenger)
        GameSystemMgr::ApplyButtonText(this, "<btn>accept", "<_text>enable", "<_text>disable");
    InitCommonUI();
    InitListUI();
    // Takes `auto`, as the two users come in different record types. Long names are cut to fit,
    // with ".." at the end.
    const auto showPlayer = [this](const std::string& label, const auto& user) {
        setFittedText(this, label, shownName(user.nickname), "..");
        GameSystemMgr::SetFontString(this, label + "_score_win",
                                     tableText("IDS_ZURIV_USERINFO_4", +user.wins, +user.losses));
    };
    showPlayer("<text>player1", GetPlayerMgr()->GetUserInfo());
    showPlayer("<text>player2", m_opponent);
    InitLogic();
}

void PlayPopupEx::InitListUI() {
    CreateListUI();
    // The list keeps the address of the record's own byte. UpdateData(true) runs before onChange,
    // since the handlers read the new choice from the record, and showTerms runs last, so that a
    // choice the handler has put back is also shown put back.
    const auto bind = [this](List type, std::uint8_t& choice, void (PlayPopupEx::*onChange)()) {
        getList(type)->SetBoundByte(&choice);
        getList(type)->SetChangeCallback([this, onChange] {
            UpdateData(true);
            if (onChange)
                (this->*onChange)();
            showTerms();
        });
    };
    bind(List::Colour, m_playInfo.rule.colourChoice, nullptr);
    bind(List::DumHandicap, m_playInfo.rule.handicapIndex, &PlayPopupEx::OnSelectHandicapListItem);
    bind(List::PlayTime, m_playInfo.playTimeIndex, &PlayPopupEx::OnSelectPlayItemItem);
    bind(List::BetMoney, m_playInfo.rule.stakeIndex, nullptr);
    // Counted for the same server type that OnSelectPlayItemItem uses for its lookup, so that a
    // line of the list and playTimeIndex mean the same clock.
    getList(List::PlayTime)
        ->Refill(std::ssize(PlaySettingInfo::GetPlayTimeInfoVec(GetClientChannelMgr()->GetServerType())),
                 GameSystemMgr::PlayTimeIndexString);
}

void PlayPopupEx::InitLogic() {
    // choosePlayType fills the dependent lists and shows the terms itself, so nothing else is
    // needed here. The challenger gets no countdown.
    if (m_isChallenger)
        return choosePlayType(playersAreEqual() ? rankedPlayType() : kFriendlyGame);

    // A record speaks from its sender's side.
    BD_RULE& rule = m_playInfo.rule;
    // Taking the value from the sum of both swaps them: kSenderBlack gives kSenderWhite and the
    // reverse. Other choices stay as they are.
    if (rule.colourChoice == kSenderBlack || rule.colourChoice == kSenderWhite)
        rule.colourChoice = kSenderBlack + kSenderWhite - rule.colourChoice;
    UpdateColourControlByPlayType(true);
    UpdateMoneyControl();
    // Taken once the colour is settled, so turning it round does not count as a change. The
    // handicap is clamped afterwards: if that alters handicapIndex, OnClickAccept finds different
    // terms and sends them as a new offer.
    m_offerTerms = rule;
    UpdateHandicapAndDumControl(true);
    showTerms();
    startCountdown();
}

void PlayPopupEx::startCountdown() {
    m_gauge = CUi_Gage::NewObj();
    m_gauge->initMultiSceneWithFile(kTermsArt, "negotiation_gauge");
    m_gauge->CreateObj(0);
    // The countdown does not depend on its gauge: if it can't be attached, the pointer is cleared
    // and OnSecondTimer goes on counting without it.
    if (!GameSystem()->HAddChild(getControl("<layer>gauge"), m_gauge, kTagGauge))
        m_gauge = nullptr;
    schedule(&PlayPopupEx::OnSecondTimer, 1);
}

void PlayPopupEx::OnSecondTimer(float) {
    // Tick 10 sets the gauge to 10 / 20 = 0.5 and tick 20 fills it; tick 21 is the first above the
    // limit and denies the challenge. The cast keeps the division from being done in integers,
    // which would give 0 until the last tick.
    if (++m_tickCount > kSecondsToAnswer) {
        // The handicap question may still be open, and its buttons call back into this popup, so
        // it is closed before the denial.
        if (auto* question = dynamic_cast<BaseZ4Popup*>(GameSystem()->FindPopup(kTagAcceptConfirm)))
            question->CloseForce();
        ChallengeDenyLogic(kDenialNoAnswer);
    } else if (m_gauge) {
        m_gauge->SetGageValue(static_cast<float>(m_tickCount) / kSecondsToAnswer, 0);
    }
}

void PlayPopupEx::onCommand(Ref*, const char* command) {
    BD_RULE& rule = m_playInfo.rule;
    const auto toggle = [this](std::uint8_t& flag) {
        flag = !flag;
        UpdateBottomCheckBox();
    };
    // A ranked game needs a handicap of 0 between the two. Otherwise a notice appears and the
    // terms stay as they were.
    const auto chooseRanked = [this] {
        if (playersAreEqual())
            choosePlayType(rankedPlayType());
        else
            tell(tableText("terms_unequal"), 2);
    };
    // A command taken by a list ends here, before CloseAllListUI. Any other command first folds
    // the open lists, then acts.
    if (CheckListClick(command))
        return;
    CloseAllListUI();
    // "ask_again" sends the terms as an offer even when they are unchanged, while "accept" leaves
    // it to OnClickAccept to decide between an offer and an acceptance.
    pressButton(this, command,
                {{"<btn>accept", [&] { OnClickAccept(); }},
                 {"<btn>ask_again", [&] { ChallengeRequestLogic(); }},
                 {"<btn>close|<btn>refuse", [&] { ChallengeDenyLogic(kDenialDeclined); }},
                 {"<btn>grade", chooseRanked},
                 {"<btn>closeness", [&] { choosePlayType(kFriendlyGame); }},
                 {"<btn>dot1", [&] { chooseBoard(kNineLines); }},
                 {"<btn>dot2", [] { tell(tableText("IDS_PLEASEWAIT"), 1); }},
                 {"<btn>dot3", [&] { chooseBoard(kMaxBoardLines); }},
                 {"<btn>prohibit_tip_empty", [&] { toggle(rule.forbidsHints); }},
                 {"<btn>prohibit_judgment_empty", [&] { toggle(rule.forbidsEstimates); }}});
}

void PlayPopupEx::onTouchEnded(Touch* touch, Event* event) {
    PlayPopupBaseEx::onTouchEnded(touch, event);
    CloseAllListUI();
}

// The form

bool PlayPopupEx::playersAreEqual() const {
    return GameSystemMgr::GetHandicap(GetPlayerMgr()->GetUserInfo().rank, m_opponent.rank) == 0;
}

eBDPlayType PlayPopupEx::rankedPlayType() const {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    // All three must hold for a bet: both rank flags set, the lower of the two ranks at
    // kLowestBettingLevel or above, and exact grades less than 2 apart. A gap of 1 passes; a gap
    // of 2 makes it a graded game.
    const bool mayBeBetOn = me.rankFlag && m_opponent.rankFlag &&
                            std::min(me.rank, m_opponent.rank) >= kLowestBettingLevel &&
                            std::abs(exactGradeOf(me.rank) - exactGradeOf(m_opponent.rank)) < 2;
    return mayBeBetOn ? kBettingGame : kGradedGame;
}

void PlayPopupEx::choosePlayType(eBDPlayType type) {
    BD_RULE& rule = m_playInfo.rule;
    // Set first, because both updates below read gameKind. Passing false drops the earlier colour
    // and handicap.
    rule.gameKind = type;
    UpdateColourControlByPlayType(false);
    UpdateHandicapAndDumControl(false);
    GetPlayerMgr()->GetBetMoneyTableInfoByTargetUser(rule.betRangeIndex, rule.stakeIndex, type, false,
                                                     m_opponent.premiumCode, m_opponent.premiumType,
                                                     m_opponent.money);
    // Must follow the lookup above, which is handed betRangeIndex and stakeIndex: the list of
    // stakes is built from that range.
    UpdateMoneyControl();
    showTerms();
}

void PlayPopupEx::chooseBoard(int lines) {
    m_playInfo.rule.boardLineIndex = BoardLineInfo::GetBoardLineIndexByNum(lines);
    // The number of handicaps depends on the board, so the list is rebuilt after the board index
    // changes. A friendly game keeps its handicap as far as the new list reaches.
    UpdateHandicapAndDumControl(true);
    showTerms();
}

void PlayPopupEx::showTerms() {
    const BD_RULE& rule = m_playInfo.rule;
    // Graded and betting games share one tab; the friendly game has the other.
    setSpriteScene(this, "<scene>tab", rule.gameKind == kFriendlyGame ? "tab2_negotiation" : "tab1_negotiation");
    const int lines = BoardLineInfo::GetBoardLineNumByIndex(rule.boardLineIndex);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>dot1", lines == kNineLines);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>dot3", lines == kMaxBoardLines);
    UpdateMyPlayMoneyInfo();
    UpdateBottomCheckBox();
    UpdateStoneColourUI();
    UpdateData(false);
}

void PlayPopupEx::UpdateColourControlByPlayType(bool keep) {
    const bool mayChoose = m_playInfo.rule.gameKind == kFriendlyGame;
    getList(List::Colour)->Refill(mayChoose ? kColourChoices : 1, GameSystemMgr::ColourSetIndexToString);
    // Outside friendly games the list has one line and the colour is forced open, whatever `keep`
    // says.
    if (!mayChoose || !keep)
        m_playInfo.rule.colourChoice = kColourOpen;
}

void PlayPopupEx::UpdateHandicapAndDumControl(bool keep) {
    BD_RULE& rule = m_playInfo.rule;
    // Ten choices are indices 0 to 9, six are 0 to 5. A friendly handicap index of 8, kept while
    // moving to a smaller board, becomes min(8, 5) = 5. In other kinds of game it becomes 0.
    const int choices = BoardLineInfo::GetBoardLineNumByIndex(rule.boardLineIndex) == kMaxBoardLines ? 10 : 6;
    getList(List::DumHandicap)->Refill(choices, GameSystemMgr::HandicapDumIndexToString);
    rule.handicapIndex =
        keep && rule.gameKind == kFriendlyGame ? std::min<int>(rule.handicapIndex, choices - 1) : 0;
    // Goes with the index 0 just set: OnSelectHandicapListItem likewise ties komi to index 0.
    if (!keep)
        rule.hasKomi = true;
}

void PlayPopupEx::UpdateMoneyControl() {
    const int range = m_playInfo.rule.betRangeIndex;
    // `range` is captured by value, so the labels belong to the range of this call and a new
    // betRangeIndex needs another call. A stake of 0 or less is shown as a text instead of an
    // amount.
    getList(List::BetMoney)->Refill(GetArraySizeFromBetRangeTable(range), [range](int step) {
        const std::int64_t stake = GetMoneyFromBetRangeTable(range, step);
        return stake > 0 ? MoneyToString(stake) : tableText("IDS_ZURIV_PLAYSET_1");
    });
}

void PlayPopupEx::UpdateStoneColourUI() {
    // The sender is this player, since InitLogic has turned a received record round. Each of the
    // two colours shows its own pair of stones; any other choice hides all four.
    const std::uint8_t colour = m_playInfo.rule.colourChoice;
    GameSystemMgr::ShowZ4Sprite(this, "<scene>black_stone1", colour == kSenderBlack);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>white_stone2", colour == kSenderBlack);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>white_stone1", colour == kSenderWhite);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>black_stone2", colour == kSenderWhite);
}

void PlayPopupEx::OnSelectHandicapListItem() {
    BD_RULE& rule = m_playInfo.rule;
    // In a friendly game index 0 keeps komi and any other index, such as 3, removes it. In other
    // kinds a nonzero index is put back to 0 with a notice, and the list's callback then shows the
    // reset.
    if (rule.gameKind == kFriendlyGame) {
        rule.hasKomi = rule.handicapIndex == 0;
    } else if (rule.handicapIndex != 0) {
        rule.handicapIndex = 0;
        tell(tableText("IDS_ZURIV_PLAYSET_46"), 1);
    }
}

void PlayPopupEx::OnSelectPlayItemItem() {
    const PlayTimeInfo* clock =
        PlaySettingInfo::GetPlayTimeInfoByIndex(GetClientChannelMgr()->GetServerType(), m_playInfo.playTimeIndex);
    // With no clock for this index, the rule keeps the time indices it had.
    if (!clock)
        return;
    m_playInfo.rule.timeLimitIndex = clock->limitTimeIndex;
    m_playInfo.rule.byoyomiCountIndex = clock->secondCountIndex;
    m_playInfo.rule.byoyomiSecondsIndex = clock->secondIndex;
}

// The answers. Each closes the popup, and a popup that is closing gives none.

void PlayPopupEx::OnClickAccept() {
    const int handicap = m_playInfo.rule.handicapIndex;
    // The whole rule is compared, so a changed check box counts as much as a changed stake, and a
    // box ticked and unticked again does not. A challenger has no offer to accept and so takes
    // this branch regardless.
    if (m_isChallenger || recordBytes(m_playInfo.rule) != recordBytes(m_offerTerms)) {
        // False means nothing was sent, so there is neither a notice nor terms to save.
        if (!ChallengeRequestLogic())
            return;
        tell(m_isChallenger ? tableText("IDS_ZURIV_GAMEDLG_39", shownName(m_opponent.nickname))
                            : tableText("IDS_ZURIV_PLAYSET_27"),
             1);
        SaveLastPlayInfo();
    } else if (handicap >= kFirstHandicapWithStones) {
        // The popup and its countdown stay alive behind this question. Yes allows the challenge
        // and No declines it; the tag lets OnSecondTimer find the box when time runs out.
        GameSystem()->ShowMessageBoxCText(getParent(), tableText("IDSM_CHECK_HANDI", handicap), kTagAcceptConfirm,
                                          eCommonPopupKind::Basic, eCommonPopupBtn::YesNo,
                                          {this, &PlayPopupEx::Handle_Handi_Check_Yes},
                                          {this, &PlayPopupEx::Handle_Handi_Check_No});
    } else {
        ChallengeAllowLogic();
    }
}

RoomBase* PlayPopupEx::closeToAnswer() {
    // Keeps the answer single: a second button, or a tick during the closing, gets null and sends
    // nothing.
    if (isClosing())
        return nullptr;
    unschedule(&PlayPopupEx::OnSecondTimer);
    // Callers still read members after this, such as m_opponent for the packet, so the object has
    // to outlive the call.
    closePopup();
    RoomBase* room = GameSystem()->FindRoomByRoomNum(m_roomNum);
    // One return serves two cases: a missing room gives null without a notice, and a room that
    // still holds the opponent is given back. Just the opponent's absence is announced.
    if (!room || room->FindRoomUserByNickName(Utf16View(m_opponent.nickname.utf16())))
        return room;
    tell(tableText("IDSM_OPP_USER_OUTROOM"), 3);
    return nullptr;
}

BDPLAY PlayPopupEx::addressedTerms() const {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    BDPLAY terms = m_playInfo;
    terms.roomNum = m_roomNum;
    // The challenger fields name whoever sends the record, so they hold this player even in an
    // acceptance or a changed offer from the challenged side.
    terms.challengerUserNum = me.userNum;
    terms.challengerId = me.id;
    terms.challengerNickname = me.nickname;
    terms.targetId = m_opponent.id;
    return terms;
}

bool PlayPopupEx::ChallengeRequestLogic() {
    RoomBase* room = closeToAnswer();
    if (!room)
        return false;
    GetPacketProcessMan()->SP_REQ_ZURIV_CHALLENGE(addressedTerms());
    // Makes the room expect the opponent's reply, and so is reached just when an offer has gone
    // out.
    room->AwaitAnswerOf(m_opponent.nickname.utf8());
    return true;
}

void PlayPopupEx::ChallengeAllowLogic() {
    if (closeToAnswer())
        GetPacketProcessMan()->SP_REQ_ZURIV_ALLOW_CHALLENGE(addressedTerms());
}

void PlayPopupEx::ChallengeDenyLogic(ChallengeDenial denial) {
    const RoomBase* room = closeToAnswer();
    // With the room or the opponent gone there is nobody to deny, and no packet is sent.
    if (!room)
        return;
    GetPacketProcessMan()->SP_REQ_ZURIV_DENY_CHALLENGE(room->MakeBasic(), denial);
    tell(tableText("IDS_ZURIV_GAMEDLG_41"), 3);
}
