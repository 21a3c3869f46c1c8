// Whether an invitation or a challenge reaches the player, and how the player's own challenge begins.

#include "community/CommunityManager.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "lobby/matching/InviteSettings.h"
#include "lobby/matching/PlayPopupEx.h"
#include "lobby/matching/WithPlayRecvPopup.h"
#include "lobby/matching/WithPlaySendPopup.h"
#include "platform_common/GFUtil_SV.h"
#include "platform_common/RoomCodes.h"
#include "platform_common/money/ZurivPremium.h"
#include "room/RoomBase.h"
#include "state/ClientChannelMgr.h"

#include <optional>

namespace {

// In UTF-16 units, and required of both the id and the nickname of an inviter.
constexpr size_t kShortestUserName = 2;

// The first reason that holds wins, so the order decides which code the inviter gets. A blocked
// inviter who calls while the player is outside the lobby is told busy, not unwanted.
std::optional<InviteRefusal> reasonToRefuse(Utf16View inviterId, MatchBoard board, bool isBusy) {
    if (!acceptsInvitations(board))
        return kRefusalNotWanted;
    if (GetSceneMgr()->getCurSceneEnum() != SCENE_LOBBY ||
        GFUtil_SV::GetSiteNoFromID(GetPlayerMgr()->GetUserInfo().nickname.utf16()) == GFUtil_SV::kNewUserSite)
        return kRefusalBusy;
    if (CommunityMgr()->CheckBadManByID(inviterId))
        return kRefusalNotWanted;
    // The popup of an invitation that the player is sending blocks an incoming one just as a
    // received one does.
    if (WithPlaySendPopup::s_instance || WithPlayRecvPopup::s_instance)
        return kRefusalOtherInvitation;
    // Asked last, so that a more specific reason goes out when there is one.
    return isBusy ? std::optional(kRefusalBusy) : std::nullopt;
}

/// The room of that number, if it is on the screen and waits for its game.
RoomBase* roomForChallenge(int roomNum) {
    RoomBase* room = GameSystem()->FindRoomByRoomNum(roomNum);
    // A game against the AI and a room whose game is running both count as not waiting, so the
    // callers get null and do nothing.
    const bool waits = room && room->GetRoomType() == ROOMDATA_GENERAL && !room->CheckOnGame();
    return waits && GetSceneMgr()->getCurSceneEnum() == SCENE_GAME ? room : nullptr;
}

/// The room's owner, or for the owner the first of the others.
const RoomUser* opponentIn(const RoomBase& room) {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    if (room.GetRoomInfo().ownerId.utf16() != me.id.utf16())
        return room.FindRoomUserByNickName(Utf8View(room.GetRoomInfo().ownerNickname.utf8()));
    // The map is keyed by nickname, so the player is skipped by nickname here although the owner
    // was compared by id. With several others the map's order decides; with nobody else the result
    // is null.
    for (const auto& [nickname, user] : *room.GetNickRoomUserInfoMap()) {
        if (nickname != me.nickname.utf8())
            return user;
    }
    return nullptr;
}

bool bothCanAffordGame(const ROOMUSERINFO_C& opponent) {
    const ClientChannelMgr& channels = *GetClientChannelMgr();
    // The lower of the two ranks must reach the level, so one strong player is not enough.
    const bool areTopPlayers =
        std::min(GetPlayerMgr()->GetUserInfo().rank, opponent.rank) >= PlayPopupEx::kLowestBettingLevel;
    // The server decides before the ranks do: a Dizoz server has its own kind whoever plays, and
    // on a speed server even two top players get the graded kind.
    const int kind = channels.IsDizozServer()                     ? kDizozGame
                     : areTopPlayers && !channels.IsSpeedServer() ? kBettingGame
                                                                  : kGradedGame;
    // The call needs somewhere to put these two, but only its verdict is used here.
    std::uint8_t grade = 0, step = 0;
    return GetPlayerMgr()->GetBetMoneyTableInfoByTargetUser(grade, step, kind, channels.IsMinPlayMoneyServer(),
                                                            opponent.premiumCode, opponent.premiumType,
                                                            opponent.money);
}

/// On the board and with the clock of the player's last challenge. The popup adds who it is from and for.
BDPLAY firstTerms() {
    const LastPlaySettings& last = *GetPlayerMgr()->GetPlaySetLastData();
    BDPLAY terms{};
    terms.rule.timeLimitIndex = last.timeLimitIndex;
    terms.rule.byoyomiCountIndex = last.byoyomiCountIndex;
    terms.rule.byoyomiSecondsIndex = last.byoyomiSecondsIndex;
    terms.rule.boardLineIndex = last.boardLineIndex;
    // This one comes from the server type's default and not from the last challenge.
    terms.playTimeIndex = PlaySettingInfo::DefaultPlayTimeInfoIndx(GetClientChannelMgr()->GetServerType());
    return terms;
}

} // namespace

bool GameSystemMgr::WithGameConmmonCheck(Utf16View invitedId, const USERINFO_C_INVITE& inviter,
                                         std::int64_t autoMatchingSeq, MatchBoard board) {
    const std::u16string inviterId = inviter.id.utf16();
    // These cases end without any reply: the invitation is for another id, the inviter's names are
    // too short, or the player is still at the login. Past this check, every refusal is also sent
    // to the inviter.
    if (!GetPlayerMgr()->IsOwnId(invitedId) || inviterId.size() < kShortestUserName ||
        inviter.nickname.utf16().size() < kShortestUserName || GetSceneMgr()->getCurSceneEnum() == SCENE_LOGIN)
        return false;
    // Objects enter that set through AddInterruptMatingObj, which MatchingInterrupter calls for
    // its owner, so one such owner is enough to make the player busy.
    const auto refusal = reasonToRefuse(inviterId, board, !m_interruptMatchingObjs.empty());
    if (refusal)
        SendRefuseLogic(inviter.userNum, inviterId, *refusal, autoMatchingSeq, board);
    return !refusal;
}

void GameSystemMgr::SendRefuseLogic(int userNum, Utf16View id, int code, std::int64_t autoMatchingSeq,
                                    MatchBoard board) {
    // Only kMatchNineteen uses the first request; every other board value takes the second, with
    // the same arguments.
    if (board == kMatchNineteen)
        GetPacketProcessMan()->SP_REQ_REFUSE_BDWITHGAME(userNum, id, code, autoMatchingSeq);
    else
        GetPacketProcessMan()->SP_REQ_NINE_LINE_RANKING_REFUSE(userNum, id, code, autoMatchingSeq);
}

void GameSystemMgr::SendChallengeLogic(int roomNum, Utf16View nickname) {
    const RoomBase* room = roomForChallenge(roomNum);
    if (!room)
        return;
    // A nickname that is not in the room ends the call without a message, just as an empty room
    // does.
    const RoomUser* opponent = nickname.empty() ? opponentIn(*room) : room->FindRoomUserByNickName(nickname);
    // The first argument is true for the player's own challenge; RecvChallengeLogic passes false
    // for one that came in.
    if (opponent && bothCanAffordGame(opponent->m_info))
        MsgInterfaceMgr()->ShowChallengePopup(true, false, opponent->m_info, firstTerms(), roomNum);
}

void GameSystemMgr::RecvChallengeLogic(const BDPLAY& challenge) {
    RoomBase* room = roomForChallenge(challenge.roomNum);
    const RoomUser* challenger =
        room ? room->FindRoomUserByNickName(Utf8View(challenge.challengerNickname.utf8())) : nullptr;
    // These challenges are dropped without a denial. A challenger can only have been found in a
    // room, so `room` is not null from here on.
    if (!challenger || CommunityMgr()->CheckBadManByID(challenger->m_info.id.utf16()) ||
        !GetPlayerMgr()->IsOwnId(challenge.targetId.utf16()))
        return;
    // One that is closing has been answered, and this may be the reply to it.
    if (PlayPopupEx::s_instance && !PlayPopupEx::s_instance->isClosing()) {
        // The challenge already on screen keeps its place, and the new one is denied at once
        // instead of waiting behind it.
        GetPacketProcessMan()->SP_REQ_ZURIV_DENY_CHALLENGE(room->MakeBasic(), kDenialOtherChallenge);
        return;
    }
    // The new challenge takes over from here, so the wait for an answer and the negotiation popup
    // end before its own popup opens.
    room->EndAwaitingAnswer();
    MsgInterfaceMgr()->CloseOppUserNegotiatePopup();
    MsgInterfaceMgr()->ShowChallengePopup(false, false, challenger->m_info, challenge, challenge.roomNum);
}

bool GameSystemMgr::CheckInviteTargetUser(Utf16View id, std::int64_t money, int premiumCode,
                                          bool premiumFlag) const {
    // The price depends on the user's premium, and having exactly that much is enough: at a
    // playCost of 500, 500 passes and 499 does not.
    return !CommunityMgr()->CheckBadManByID(id) &&
           money >= ZurivPremium::GetPremiumInfoPtr(premiumCode, premiumFlag)->playCost;
}
