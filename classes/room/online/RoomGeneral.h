#pragma once

#include "community/chat/RoomChatData.h"
#include "dispatch/Registrations.h"
#include "platform_common/records/BettingRecords.h"
#include "room/RoomBase.h"
#include "room/online/MemoryPool.h"
#include "room/online/RoomDisconnectInfo.h"
#include "text/TableText.h"
#include "ui/ShownName.h"

#include <array>
#include <memory>
#include <string_view>

struct CRES_TO_SERVER_SEND_BETROOM_INFO;

/// A room on the game server, entered to play or to watch. The server is the judge of moves, clocks and result; the
/// room follows its messages, and only shows the player's own stone ahead of the echo.
class RoomGeneral final : public RoomBase {
public:
    RoomGeneral();

    // Set-up, users and the start of a game: RoomGeneral.cpp.

    bool Initialize(const ROOMINFO& info) override;
    /// Enters the two who are about to play, before their colours are known.
    void CreateActRoomProcess(const USERINFO_C& first, const USERINFO_C& second);
    void StartGame(const ZURIV& game);

    bool CheckGamer() const override;
    /// Null for a watcher.
    GameUser* FindOppGameUser();
    using RoomBase::MakeBasic;
    void MakeBasic(BDCLNT& head) const override;

    void InUser(int slot, const ROOMUSERINFO_C& user) override;
    void OutUser(int slot) override;
    RoomUser* FindRoomUserByNickName(Utf8View nickname) const override;
    RoomUser* FindRoomUserByNickName(Utf16View nickname) const override;
    const RoomUserMap* GetNickRoomUserInfoMap() const override { return &m_userByNick; }
    RoomChatDataList* GetChatDataList() override { return &m_chatDataList; }

    // Moves: RoomGeneralMoves.cpp.

    void PutStone(int roomNum, int x, int y) override;
    void PassLogic(const BDPASS& pass) override;
    /// Takes over the server's board and seats. Gives the number of moves.
    int AnalysisBDData(std::string_view boardData, const ROOMGAMERINFO& players);

    // Turns and clocks: RoomGeneralClocks.cpp.

    bool CheckMyTurn() const override;
    using RoomBase::ChangeTurn;
    void ChangeTurn(Utf16View id, int seconds) override;
    void EndTurn() override;
    void OnSecTimer(int seconds) override;
    void RecvMsgTimeLimit(const BDPASS& notice, bool startMode) override;

    // Counting, draws and the result: RoomGeneralResult.cpp.

    bool IsResultGame() const override;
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
    bool CheckWaitMode() const override { return GetRoomDisconnectInfo()->m_waiting; }
    void GetWaitTime(int& minutes, int& seconds) const override {
        GetRoomDisconnectInfo()->GetWaitTime(minutes, seconds);
    }
    const RoomDisconnectInfo* GetRoomDisconnectInfo() const override {
        return &m_disconnectInfo[!m_disconnectInfo[0].m_waiting];
    }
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
    /// Whether that is the signed-in player's id.
    static bool isMe(const UserName& id);
    /// A table text about a user, whose name comes first and is shown without its site prefix.
    template <class... More>
    static Z4String textAbout(const char* textId, Utf16View name, const More&... more) {
        return tableText(textId, shownName(name), more...);
    }
    /// News of the game, which go with its result.
    static void announce(Utf8View text);
    /// Redraws the game scene's stones, or all of that scene, while it is the current one.
    static void refreshBoard();
    static void refreshScene();
    void addProgressLine(Utf8View text);
    /// False between the way into a running game and its board, which names the players.
    bool hasBoard() const { return m_blackGamer.IsSet() && m_whiteGamer.IsSet(); }
    /// As the server has told them.
    void setClocks(const GamerTime& black, const GamerTime& white);
    void checkClocks();
    void askForClocks();
    /// Changes the end of the record, while a watcher who looks at an earlier move stays there.
    void changeRecordEnd(const std::function<void()>& change);

    void listen();
    void PP_SV_ALLROOMUSERINFO(const ProtoMSG::RES_SV_ALLROOMUSERINFO& message);
    void PP_MSG_ZURIV_PLAYGAME(const ProtoMSG::MSG_SV_ZURIV_PLAYGAME& message);
    void takeSeat(GameUser& seat, const USERINFO_C& player, const GamerTime& clock);
    void endAgreementWith(const RoomUser& leaving, bool wasAwaited);

    void PP_REQ_ZURIV_MOVE(const ProtoMSG::REQ_SV_ZURIV_MOVE& message);
    void PP_RES_ZURIV_MOVE_ERROR(const ProtoMSG::RES_SV_ZURIV_MOVE_ERROR& message);
    void PP_MSG_ZURIV_DATA(const ProtoMSG::MSG_SV_ZURIV_DATA& message);
    /// Plays a move that the server reports; false when the board refuses it, as it does the player's own.
    bool playReportedMove(const BDSENDTURN& move);
    /// Whether the server's board has moves that are not here.
    bool hasNewMoves(std::string_view boardData) const;
    RoomDisconnectInfo& absenceOf(const UserName& player);
    void tickClock(GameUser& seat, int seconds);

    void PP_MSG_ZURIV_RET_DAEGUKOK(const ProtoMSG::MSG_SV_ZURIV_RET_DAEGUKOK& message);
    void PP_MSG_ZURIV_ENDGAME(const ProtoMSG::MSG_SV_ZURIV_ENDGAME& message);
    void PP_RES_LIVEMATCH_GAMEMSG_SETRESULT(const ProtoMSG::RES_SV_LIVEMATCH_GAMEMSG_SETRESULT& message);
    /// Moves on to the result, unless the record is another room's or no game is running.
    bool beginResult(const BDENDGAME& end);
    void seatPlayersOf(const BDENDGAME& end);
    void GameResult(const BDENDGAME& end);
    void LiveGameResult(const BDENDGAME& end);
    RESULT_POPUP_INFO recordResult(const BDENDGAME& end);
    bool allowsRematch() const;
    bool isCounting() const;
    void ClearPlayData();

    void PP_MSG_ZURIV_REMATCH(const ProtoMSG::MSG_SV_ZURIV_REMATCH& message);

    void PP_RES_LIVEMATCH_GAMEMSG_MOVE(const ProtoMSG::RES_SV_LIVEMATCH_GAMEMSG_MOVE& message);
    void PP_MSG_LIVEMATCH_DEFAULT_INFO(const ProtoMSG::MSG_SV_LIVEMATCH_DEFAULT_INFO& message);
    void PP_MSG_LIVEMATCH_MODIFY_ROOM(const ProtoMSG::MSG_SV_LIVEMATCH_MODIFY_ROOM& message);
    void PP_RES_BETTING_BASIC_INFO(const ProtoMSG::RES_SV_BETTING_BASIC_INFO& message);
    void PP_RES_TO_SERVER_SEND_BETROOM_INFO(const CRES_TO_SERVER_SEND_BETROOM_INFO& message);

    std::map<int, std::unique_ptr<RoomUser>> m_userBySlot;
    RoomUserMap m_userByNick;
    RoomUserMap m_userById;
    MemoryPool<RoomUser> m_userPool;
    RoomChatDataList m_chatDataList;
    std::array<RoomDisconnectInfo, 2> m_disconnectInfo; ///< Black's and white's; a watcher may see both away.
    int m_playSeconds = 0;
    int m_secondsUntold = 0;       ///< since the clocks were told or stopped last
    bool m_clocksAskedFor = false; ///< the next board answers that
    S_BET_BASIC_INFO m_betBasicInfo{};
    int m_joinToUserCount = 0;
    int m_joinToMyCount = 0;
    Registrations m_listening{this};
};
