/*
 * Sets up an online room, keeps track of who is in it and starts its games. Users come in through
 * InUser, from paged server lists or directly for the two about to play, and are held by slot,
 * with nickname and id maps pointing at the same objects. A start message stores the terms in
 * m_roomInfo, then StartGame fills the seats from the users and hands the game to the rule
 * manager. Seats are matched to the signed-in player by id, which is how the code tells a player
 * from a watcher.
 */
#include "room/online/RoomGeneral.h"

#include "CommProtoMSG.pb.h"
#include "UTF16StringEx.h"
#include "betting/AlarmPopup.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "lobby/StartPopup.h"
#include "lobby/helps/CalcPowerPopup.h"
#include "net/RawMessages.h"
#include "platform_common/GameTerms.h"
#include "platform_common/Paging.h"
#include "platform_common/RecordReader.h"
#include "room/online/GameScene.h"
#include "rules/KWBDRuleExMgr.h"
#include "state/PlayerMgr.h"
#include "state/SoundMgr.h"
#include "ui/ShownName.h"

namespace {

constexpr float kOpponentLeftSeconds = 3;

/// A user who came back in a new slot before the old one was given up has taken the entry over.
void eraseEntryOf(RoomBase::RoomUserMap& users, const std::string& key, const RoomUser* leaving) {
    // A user in slot 3 who enters again as 7 has made the entry point to 7, so OutUser(3) finds
    // another pointer here and leaves it.
    if (const auto entry = users.find(key); entry != users.end() && entry->second == leaving)
        users.erase(entry);
}

int slotOf(const RoomUser* user) {
    return user ? user->m_slotNum : 0;
}

} // namespace

RoomGeneral::RoomGeneral() : RoomBase(ROOMDATA_GENERAL) {
    listen();
}

// Runs in the constructor, before Initialize has taken the room's info, so a handler has to
// compare the room number of a message itself, as the two defined below do.
void RoomGeneral::listen() {
    m_listening.message(&RoomGeneral::PP_SV_ALLROOMUSERINFO);
    m_listening.message(&RoomGeneral::PP_MSG_ZURIV_PLAYGAME);
    m_listening.message(&RoomGeneral::PP_REQ_ZURIV_MOVE);
    m_listening.message(&RoomGeneral::PP_RES_ZURIV_MOVE_ERROR);
    m_listening.message(&RoomGeneral::PP_MSG_ZURIV_DATA);
    m_listening.message(&RoomGeneral::PP_MSG_ZURIV_RET_DAEGUKOK);
    m_listening.message(&RoomGeneral::PP_MSG_ZURIV_ENDGAME);
    m_listening.message(&RoomGeneral::PP_MSG_ZURIV_REMATCH);
    m_listening.message(&RoomGeneral::PP_RES_LIVEMATCH_GAMEMSG_MOVE);
    m_listening.message(&RoomGeneral::PP_RES_LIVEMATCH_GAMEMSG_SETRESULT);
    m_listening.message(&RoomGeneral::PP_MSG_LIVEMATCH_DEFAULT_INFO);
    m_listening.message(&RoomGeneral::PP_MSG_LIVEMATCH_MODIFY_ROOM);
    m_listening.message(&RoomGeneral::PP_RES_BETTING_BASIC_INFO);
    m_listening.message(&RoomGeneral::PP_RES_TO_SERVER_SEND_BETROOM_INFO);
}

bool RoomGeneral::Initialize(const ROOMINFO& info) {
    // An id left in a seat would make CheckGamer count the player as a participant in the new
    // room.
    m_blackGamer.Clear();
    m_whiteGamer.Clear();
    ClearPlayData();
    return RoomBase::Initialize(info);
}

// What all parts of the room share

bool RoomGeneral::isMe(const UserName& id) {
    // A seat not filled yet has an empty id, which must match nobody.
    return !id.empty() && GetPlayerMgr()->IsOwnId(id.utf16());
}

void RoomGeneral::announce(Utf8View text) {
    GameSystem()->ShowPopup(AlarmPopup::createPopup(eAlarmType::None, text, false), kTagGameNews);
}

void RoomGeneral::addProgressLine(Utf8View text) {
    if (RoomChatDataList* lines = GetChatDataList())
        MsgInterfaceMgr()->AddRoomProgressTextData(lines, text);
}

void RoomGeneral::refreshBoard() {
    if (GameScene* scene = GameScene::current())
        scene->RefreshBoard();
}

void RoomGeneral::refreshScene() {
    if (GameScene* scene = GameScene::current())
        scene->UpdateAllUIByActiveRoomData();
}

// Who is who

bool RoomGeneral::CheckGamer() const {
    return isMe(m_blackGamer.m_userInfo.id) || isMe(m_whiteGamer.m_userInfo.id);
}

GameUser* RoomGeneral::FindOppGameUser() {
    if (isMe(m_blackGamer.m_userInfo.id))
        return &m_whiteGamer;
    return isMe(m_whiteGamer.m_userInfo.id) ? &m_blackGamer : nullptr;
}

// Slots are looked up at each call, since a user who comes back may have another one; 0 stands for
// a user not found.
void RoomGeneral::MakeBasic(BDCLNT& head) const {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    head = {};
    head.roomState = static_cast<int>(m_roomInfo.state);
    head.roomNum = m_roomInfo.roomNum;
    head.userNum = me.userNum;
    head.roomUserIndex = slotOf(FindRoomUserByNickName(me.nickname.utf8()));
    head.id = me.id;
    head.nickname = me.nickname;
    head.ownerRoomUserIndex = slotOf(FindRoomUserByNickName(m_roomInfo.ownerNickname.utf8()));
    head.ownerId = m_roomInfo.ownerId;
}

// The users in the room

void RoomGeneral::CreateActRoomProcess(const USERINFO_C& first, const USERINFO_C& second) {
    // A room's record of a user is the front of the full one.
    InUser(0, *readRecord<ROOMUSERINFO_C>(recordBytes(first)));
    InUser(1, *readRecord<ROOMUSERINFO_C>(recordBytes(second)));
    // Provisional seats: the ids alone are enough for CheckGamer and FindOppGameUser until
    // takeSeat fills in the real colours.
    m_blackGamer.m_userInfo.id = first.id;
    m_whiteGamer.m_userInfo.id = second.id;
}

void RoomGeneral::InUser(int slot, const ROOMUSERINFO_C& user) {
    // A taken slot keeps its user, so a list that names somebody twice changes nothing.
    if (!isRoomUserIndex(slot) || user.nickname.empty() || m_userBySlot.contains(slot))
        return;
    // Only this map owns the user; the two below hold bare pointers, which OutUser must drop
    // before the object goes back to the pool.
    RoomUser* entered = (m_userBySlot[slot] = m_userPool.Get()).get();
    entered->SetNewUser(slot, user);
    m_userByNick[entered->m_nickName] = entered;
    m_userById[entered->m_id] = entered;
    m_roomInfo.userCount = static_cast<uint16_t>(m_userBySlot.size());
}

void RoomGeneral::OutUser(int slot) {
    auto entry = m_userBySlot.extract(slot);
    if (!entry)
        return;
    const RoomUser* leaving = entry.mapped().get();
    // Noted before endAgreementWith calls EndAwaitingAnswer.
    const bool wasAwaited = GetAwaitedPlayer() == leaving->m_nickName;
    eraseEntryOf(m_userByNick, leaving->m_nickName, leaving);
    eraseEntryOf(m_userById, leaving->m_id, leaving);
    // An id still in the map belongs to a user who is back in another slot, so no agreement has
    // ended.
    if (!CheckOnGame() && !m_userById.contains(leaving->m_id))
        endAgreementWith(*leaving, wasAwaited);
    // Comes last, because leaving points to the object given back here.
    m_userPool.Return(std::move(entry.mapped()));
}

/// After a game the opponent may go without a word, unless something has been asked.
void RoomGeneral::endAgreementWith(const RoomUser& leaving, bool wasAwaited) {
    const GameUser* opponent = FindOppGameUser();
    if (!opponent || opponent->m_userInfo.id.utf8() != leaving.m_id)
        return;
    EndAwaitingAnswer();
    const bool wasAsked = GameSystem()->ClosePopupsAbout(PopupSubject::NextGame);
    if (wasAsked || wasAwaited || m_roomInfo.state == RoomState::Waiting)
        MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText("IDS_ZURIV_GAMEDLG_59"), kOpponentLeftSeconds);
}

RoomUser* RoomGeneral::FindRoomUserByNickName(Utf8View nickname) const {
    const auto entry = m_userByNick.find(std::string_view(nickname));
    return entry != m_userByNick.end() ? entry->second : nullptr;
}

RoomUser* RoomGeneral::FindRoomUserByNickName(Utf16View nickname) const {
    return FindRoomUserByNickName(UTF16StringEx(nickname).GetUTF8String());
}

void RoomGeneral::PP_SV_ALLROOMUSERINFO(const ProtoMSG::RES_SV_ALLROOMUSERINFO& page) {
    if (page.room_num() != GetRoomNum())
        return;
    const auto entries = readRecords<RoomUserEntry>(page.array_rui(), page.total_num());
    for (const RoomUserEntry& entry : entries) {
        if (entry.isUsable())
            InUser(entry.index, entry.user);
    }
    // The reply to this request arrives in this method again, and so the pages follow one another
    // until nextPage gives nothing.
    if (const auto next = nextPage(entries, page.end_flag()))
        GetPacketProcessMan()->SP_SV_ASK_ALLROOMUSERINFO(GetRoomNum(), next->start, next->count);
}

// The start of a game

void RoomGeneral::PP_MSG_ZURIV_PLAYGAME(const ProtoMSG::MSG_SV_ZURIV_PLAYGAME& start) {
    const auto game = readRecord<ZURIV>(start.bd());
    // A start that comes while a game is running is ignored, so a repeated message cannot reset
    // the board and clocks.
    if (!game || game->roomNum != GetRoomNum() || CheckOnGame())
        return;

    // Goes by the ids already in the seats, since StartGame has not filled them for this game yet.
    if (CheckGamer()) {
        BaseZ4Popup::RemoveAllPopup(); // the board must be in sight
    } else {
        // For a watcher only these are closed, and other popups stay open.
        CalcPowerPopup::CloseOnScene();
        GameSystem()->ClosePopups(kTagGameResult);
        GameSystem()->ClosePopupsAbout(PopupSubject::Game);
    }
    // The message's names mislead: result carries the game kind and dump_type the komi index. All
    // terms are stored before StartGame, which reads kind, komi and stake from m_roomInfo.
    m_roomInfo.gameKind = static_cast<uint8_t>(start.result());
    m_roomInfo.komiIndex = static_cast<uint8_t>(start.dump_type());
    m_roomInfo.boardLineIndex = static_cast<uint8_t>(start.board_line_idx());
    m_roomInfo.allowsUndo = start.is_undo();
    m_roomInfo.forbidsEstimates = start.is_calc();
    m_roomInfo.stake = static_cast<int32_t>(start.bet_money());
    m_roomInfo.bettingRoom = static_cast<uint8_t>(start.i_betting_room());
    m_roomInfo.is8DanBetting = start.is_8dan_betting();
    StartGame(*game);
    refreshScene();
}

void RoomGeneral::takeSeat(GameUser& seat, const USERINFO_C& player, const GamerTime& clock) {
    // The slot comes from the room's own list, so the user must have entered under this nickname
    // before.
    if (const RoomUser* user = FindRoomUserByNickName(player.nickname.utf8()))
        seat.SetNewPlayer(user->m_slotNum, player);
    seat.m_time = clock;
    // A negative time from the server is raised to 0, so -1 starts as 0.
    seat.m_time.secondsLeft = std::max(int{clock.secondsLeft}, 0);
}

void RoomGeneral::StartGame(const ZURIV& game) {
    // Must come before askForClocks, which asks only while a game is on and both seats are filled.
    m_roomInfo.state = RoomState::Playing;
    EndAwaitingAnswer();
    m_replayCount = 0;
    takeSeat(m_blackGamer, game.black, game.blackTime);
    takeSeat(m_whiteGamer, game.white, game.whiteTime);
    askForClocks(); // the room itself may have come just now, so that no silence shows how old the start is
    if (CheckGamer())
        GetPlayerMgr()->SetWhereFlag(kWherePlaying);

    // Black's clock supplies the time terms in the record for both sides. With 3 periods of 30
    // seconds, overtimeSecond becomes 30 and overtimeFirst 3.
    const GamerTime& terms = game.blackTime;
    GetRuleMgr()->Clear(GetRoomNum());
    GetRuleMgr()->StartGame(GetRoomNum(),
                            {.black = m_blackGamer.InRecord(),
                             .white = m_whiteGamer.InRecord(),
                             .kind = m_roomInfo.gameKind,
                             .lines = GetBoardLines(),
                             .handicap = game.handicap,
                             .komi = ZurivHandyInfo::GetHandyInfoByIndex(m_roomInfo.komiIndex).compensation,
                             .time = {.mainTime = terms.secondsLeft,
                                      .overtimeSecond = terms.byoyomiSeconds,
                                      .overtimeFirst = terms.byoyomiCount}});

    if (!m_roomInfo.isLiveMatch)
        ZeviPlaySound(kSoundStart);
    // Asked only now, when both seats have their new clocks, which tell whose turn it is.
    const eStone first = FindActiveColour();
    if (const GameUser* seat = FindGamer(first)) {
        const std::string nickname = shownName(seat->m_nickName);
        GameSystem()->ShowPopup(StartPopup::createPopup(m_roomInfo.stake, nickname, first), kTagGameStart);
    }
}
