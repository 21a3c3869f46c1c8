#pragma once

#include "mirel2d/base/Ref.h"
#include "platform_common/records/RoomRecords.h"
#include "room/GameUser.h"
#include "room/RoomUser.h"
#include "rules/Stone.h"

#include <array>
#include <cstdint>
#include <map>
#include <string>

class RoomChatDataList;
class UTF16StringEx;
struct RESULT_POPUP_INFO;
struct RecordResult;
struct RoomDisconnectInfo;
struct S_BET_BASIC_INFO;

enum RoomDataType : int { ROOMDATA_NONE = 0, ROOMDATA_GENERAL = 1, ROOMDATA_AIPLAY = 3 };

/// One game table: the room's record, two seats with their clocks, and whose turn it is. The position is on the
/// rule board that has the room's number, which lives exactly as long as the room.
///
/// Screens reach a room through GameSystemMgr and know only this interface. What a kind of room has no use for does
/// nothing.
class RoomBase : public mirel2d::Ref {
public:
    using RoomUserMap = std::map<std::string, RoomUser*, std::less<>>;
    /// Black's chance to win, in per cent, by move number.
    using WinRateMap = std::map<int, double>;
    using LiveMatchOption = std::array<uint8_t, 28>;
    using BetCountInfo = std::array<int, 3>;

    /// Posted when an online game ends, before its result is applied.
    static constexpr const char* kGameResultNotification = "RECV_GAME_RESULT";

    ~RoomBase() override;

    /// Takes the record and opens the rule board.
    virtual bool Initialize(const ROOMINFO& info);

    RoomDataType GetRoomType() const { return m_roomType; }
    const ROOMINFO& GetRoomInfo() const { return m_roomInfo; }
    /// Also the id of the room's rule board.
    int GetRoomNum() const { return m_roomInfo.roomNum; }
    RoomState GetRoomState() const { return m_roomInfo.state; }
    /// The lines that the room's record names.
    int GetBoardLines() const;

    // The game.

    /// The player's move.
    virtual void PutStone(int /*roomNum*/, int /*x*/, int /*y*/) {}
    virtual bool CheckMyTurn() const { return false; }
    bool CheckOnGame() const { return m_roomInfo.state == RoomState::Playing; }
    /// Whether the player sits at the board and does not just watch.
    virtual bool CheckGamer() const { return false; }
    /// The player's colour by the names on the rule board; STONE_EMPTY for a watcher and before the first game.
    eStone GetMyStone() const;
    /// The seat of black or white; null for any other colour.
    GameUser* FindGamer(int colour);
    const GameUser* FindGamer(int colour) const { return const_cast<RoomBase*>(this)->FindGamer(colour); }
    /// The colour whose clock runs; STONE_EMPTY when none does.
    eStone FindActiveColour() const;
    /// Only during a game.
    void ChangeTurn(eStone colour);
    /// Gives the turn to the player of that id, with that much time on the clock.
    virtual void ChangeTurn(Utf16View /*id*/, int /*seconds*/) {}
    /// Nobody is to move until the server says who is.
    virtual void EndTurn() {}
    /// After a pause several seconds pass at once, and in silence.
    virtual void OnSecTimer(int /*seconds*/) {}
    /// Whether the game is far enough along for its result to count.
    virtual bool IsResultGame() const { return false; }
    virtual void PassLogic(const BDPASS& /*pass*/) {}
    virtual void RecvMsgTimeLimit(const BDPASS& /*notice*/, bool /*startMode*/) {}
    /// Takes back the last two moves of a live match.
    virtual void Undo() {}
    /// Fills the head of a request about this room.
    virtual void MakeBasic(BDCLNT& /*head*/) const {}
    BDCLNT MakeBasic() const;

    // Counting, draws and what follows a game.

    virtual bool CheckAllowCountHouse() const { return false; }
    virtual void RequestCountHouse() {}
    virtual void RecvMsgZurivMakeDead(const BDUSER& /*request*/) {}
    virtual void RecvAgreeAutoScoreMsg(const BDUSER& /*answer*/, bool /*agreed*/) {}
    /// Marks on the board whose each point is.
    virtual void ProcessCalculateResult(const ScoreMap& /*owners*/) {}
    virtual void RecvMsgDraw(const BDUSER& /*offer*/) {}
    virtual void RecvMsgDrawResult(const BDUSER& /*answer*/, bool /*accepted*/) {}
    /// What the result popup shows of it to anybody; the winner is named by the seat.
    RESULT_POPUP_INFO DescribeResult(const RecordResult& result) const;
    virtual void RequestRematch() {}
    virtual void RecvRematchResultMsg(bool /*accepted*/, const UTF16StringEx& /*targetNickname*/,
                                      const UTF16StringEx& /*challengerNickname*/) {}
    /// The game that was agreed on cannot start.
    virtual void RecvPlayNoUser(int /*flag*/, long long /*stake*/) {}
    /// The nickname of who is to offer a game, or to answer the player's offer; empty for nobody, and once they
    /// have left.
    Z4String GetAwaitedPlayer() const {
        return FindRoomUserByNickName(Utf8View(m_awaitedPlayer)) ? m_awaitedPlayer : Z4String();
    }
    void AwaitAnswerOf(const Z4String& nickname) { m_awaitedPlayer = nickname; }
    void EndAwaitingAnswer() { m_awaitedPlayer.clear(); }
    virtual void RecvSpecialMsg(const SPECIALMESS& /*notice*/) {}

    // Who is in the room.

    virtual void InUser(int /*slot*/, const ROOMUSERINFO_C& /*user*/) {}
    virtual void OutUser(int /*slot*/) {}
    virtual void ModifyUser(int /*slot*/, uint32_t /*changes*/, const ROOMUSERINFO_C& /*user*/) {}
    virtual RoomUser* FindRoomUserByNickName(Utf8View /*nickname*/) const { return nullptr; }
    virtual RoomUser* FindRoomUserByNickName(Utf16View /*nickname*/) const { return nullptr; }
    virtual const RoomUserMap* GetNickRoomUserInfoMap() const { return nullptr; }
    virtual RoomChatDataList* GetChatDataList() { return nullptr; }

    // A player who lost the connection.

    virtual void RecvGamerOutRoom(const BDUSER& /*player*/) {}
    virtual void RecvGamerInRoom(const BDUSER& /*player*/, eStone /*turn*/) {}
    virtual bool CheckWaitMode() const { return false; }
    virtual void GetWaitTime(int& /*minutes*/, int& /*seconds*/) const {}
    virtual const RoomDisconnectInfo* GetRoomDisconnectInfo() const { return nullptr; }

    // Live matches and bets.

    /// The rate after that move, else the latest one; 0 while there is none.
    double GetWinnerRate(int moveNum) const;
    WinRateMap& GetWinRateMap() { return m_winRateMap; }
    const LiveMatchOption& GetLiveMatchOption() const { return m_liveMatchOption; }
    virtual const S_BET_BASIC_INFO* GetRoomBettingInfo() const { return nullptr; }
    virtual void RecvBetCountInfo(int /*value*/, int /*section*/, int /*sectionValue*/) {}
    const BetCountInfo& GetBetCountInfo() const { return m_betCountInfo; }
    /// How many have joined the room's lotto, and how often the player has.
    virtual int GetJoinToUserCount() const { return 0; }
    virtual int GetJoinToMyCount() const { return 0; }
    virtual void SetJoinToMyCount(int /*count*/) {}

protected:
    explicit RoomBase(RoomDataType type) : m_roomType(type) {}

    /// Puts the player's stone on the rule board, with its sound. False, with a word on why, when the rules forbid
    /// it.
    bool PlayOwnStone(int x, int y);
    /// For the newest move, also while an earlier one is shown: a click, or the sound of the stones that it took.
    void PlayMoveSound() const;

    RoomDataType m_roomType;
    ROOMINFO m_roomInfo{};
    GameUser m_blackGamer;
    GameUser m_whiteGamer;
    LiveMatchOption m_liveMatchOption{};
    int m_replayCount = 0; ///< how often this game went on after a count was given up
    BetCountInfo m_betCountInfo{};
    WinRateMap m_winRateMap;

private:
    Z4String m_awaitedPlayer;
};
