#pragma once

#include <memory>
#include <string_view>

#include "platform_common/records/BettingRecords.h"
#include "room/RoomBase.h"
#include "room/online/MemoryPool.h"
#include "room/online/RoomDisconnectInfo.h"

/// A room on the game server, entered to play or to watch. The server is the judge of moves, clocks and result; the
/// room follows its messages, and only shows the player's own stone ahead of the echo.
class RoomGeneral final : public RoomBase {
public:
    RoomGeneral();
    ~RoomGeneral() override;

    // Set-up, users and the start of a game: RoomGeneral.cpp.

    bool Initialize(const ROOMINFO& info) override;
    /// Enters the two who are about to play, before their colours are known.
    void CreateActRoomProcess(const USERINFO_C& first, const USERINFO_C& second);
    void StartGame(const ZURIV& game);

    bool CheckGamer() const override;
    using RoomBase::FindGamer;
    GameUser* FindGamer(int colour) override;
    /// Null for a watcher.
    GameUser* FindOppGameUser();
    void MakeBasic(BDCLNT& head) const override;

    void InUser(int slot, const ROOMUSERINFO_C& user) override;
    void OutUser(int slot) override;
    RoomUser* FindRoomUserByNickName(Utf8View nickname) const override;
    RoomUser* FindRoomUserByNickName(Utf16View nickname) const override;
    const RoomUserMap* GetNickRoomUserInfoMap() const override { return &m_userByNick; }
    RoomChatDataList* GetChatDataList() override;

    // Moves, turns and clocks: RoomGeneralMoves.cpp.

    void PutStone(int roomNum, int x, int y) override;
    bool CheckMyTurn() const override;
    eStone FindActiveColour() const override;
    void ChangeTurn(eStone colour) override;
    void ChangeTurn(Utf16View id, int seconds) override;
    void EndTurn() override;
    void OnSecTimer() override;
    bool IsResultGame() const override;
    void PassLogic(const BDPASS& pass) override;
    void RecvMsgTimeLimit(const BDPASS& notice, bool startMode) override;
    /// Takes over the server's board and seats. Gives the number of moves.
    int AnalysisBDData(std::string_view boardData, const ROOMGAMERINFO& players);

    // Counting, draws and the result: RoomGeneralResult.cpp.

    bool CheckAllowCountHouse() const override { return true; }
    void RequestCountHouse() override;
    void RecvMsgZurivMakeDead(const BDUSER& request) override;
    void RecvAgreeAutoScoreMsg(const BDUSER& answer, bool agreed) override;
    void ProcessCalculateResult(const ScoreMap& owners) override;
    void RecvMsgDraw(const BDUSER& offer) override;
    void RecvMsgDrawResult(const BDUSER& answer, bool accepted) override;

    // Lost connections, rematch and notices: RoomGeneralEvents.cpp.

    void RecvGamerOutRoom(const BDUSER& player) override;
    void RecvGamerInRoom(const BDUSER& player, eStone turn) override;
    bool CheckWaitMode() const override { return m_disconnectInfo.m_waiting; }
    void GetWaitTime(int& minutes, int& seconds) const override { m_disconnectInfo.GetWaitTime(minutes, seconds); }
    const RoomDisconnectInfo* GetRoomDisconnectInfo() const override { return &m_disconnectInfo; }
    void RequestRematch() override;
    void RecvRematchResultMsg(bool accepted, const UTF16StringEx& targetNickname,
                              const UTF16StringEx& challengerNickname) override;
    void RecvPlayNoUser(int flag, long long stake) override;
    void RecvSpecialMsg(const SPECIALMESS& notice) override;

    // Live matches and bets: RoomGeneralLive.cpp.

    void Undo() override;
    /// Ends the record after that move.
    void SetUndo(int moveNum);
    const S_BET_BASIC_INFO* GetRoomBettingInfo() const override { return &m_betBasicInfo; }
    void RecvBetCountInfo(int value, int section, int sectionValue) override {
        m_betCountInfo = {value, section, sectionValue};
    }
    int GetJoinToUserCount() const override { return m_joinToUserCount; }
    int GetJoinToMyCount() const override { return m_joinToMyCount; }
    void SetJoinToMyCount(int count) override { m_joinToMyCount = count; }

private:
    std::map<int, std::unique_ptr<RoomUser>> m_userBySlot;
    RoomUserMap m_userByNick;
    RoomUserMap m_userById;
    MemoryPool<RoomUser> m_userPool;
    GameUser m_blackGamer;
    GameUser m_whiteGamer;
    RoomDisconnectInfo m_disconnectInfo;
    int m_playSeconds = 0;
    S_BET_BASIC_INFO m_betBasicInfo{};
    int m_joinToUserCount = 0;
    int m_joinToMyCount = 0;
};
