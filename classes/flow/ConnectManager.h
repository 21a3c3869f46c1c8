#pragma once

#include "mirel2d/base/Ref.h"
#include "z4/text/TextView.h"

#include <optional>
#include <string>
#include <utility>

struct CONNECT_MOVECHANINFO;
struct ENTERCHANINFO;
struct LOGININFO;
struct Ms_DestServerInfo;
struct ROOMINFO;

/// The way from the sign-in to the lobby, or into the room of an unfinished game, and back in after a lost
/// connection. Each step is taken when a message arrives:
///
///     master: version, destination;  game server: version, login, abandoned game and channels;  [channel, room]
class ConnectManager : public mirel2d::Ref {
public:
    ~ConnectManager() override;

    // The way in: ConnectManager.cpp

    void StartConnect(bool showNotice);
    void RecvMasterCheckVersion(int version);
    void RecvDestServerInfo(const Ms_DestServerInfo& destination);
    void RecvRefuseDestServerInfo(Utf8View text);
    void RecvGameServerCheckVersion(int version);
    void RecvAcceptLogin(const LOGININFO& login, bool tutorialDone);
    void RecvRefuseLogin(int code, Utf8View text);
    void RecvLastAbortDaeguk(bool exists, int group, int channel, int roomNum, Utf16View roomPassword,
                             Utf16View opponentNickname, int opponentRank);
    /// The channel list has been stored.
    void RecvAllChannelInfo();

    /// Goes to the room that the player manager holds as the game to continue, through its channel if need be.
    void ContinueGameDataLogic();
    /// The acceptance of a channel on the same game server does not name it.
    void OnAskEnterChannel(int group, int channel);
    /// The channel that was asked for is on another game server.
    void RecvDestChannelInfo(Utf16View host, int port, int group, int channel, const CONNECT_MOVECHANINFO& pass);
    void RecvAcceptEnterChan(const ENTERCHANINFO& entry);
    void RecvAcceptEnterRoom(const ROOMINFO& room);
    void RecvRefuseEnterRoom(int code);

    // A lost connection: ConnectManagerReconnect.cpp

    void OnDisconnectFromMasterServer();
    void OnDisconnectFromGameServer();
    /// The device's network has changed.
    void OnDisconnectFromClient();
    /// The player logs out or quits. If the connection ends before the server's answer, that counts as one.
    void AwaitLogout() { m_awaitsLogout = true; }

    /// For a player of that room's game: tries to get back into it, unattended, until its board is there, or ten
    /// seconds have brought no answer that leads on.
    void BeginReconnectToRoom(int roomNum);
    void EndReconnectToRoom();
    /// Ends the connection for good: nobody is told, and no way back begins.
    void HangUp();
    bool IsReconnectingToRoom() const { return m_bReconnectToRoom; }

    /// The player has asked to connect again: until a login is accepted, the connection that the server may still
    /// hold for the account is pushed out without a question, if it can be the player's own.
    void BeginAutoReconnectMode() { m_bAutoReconnect = true; }
    void EndAutoReconnectMode() { m_bAutoReconnect = false; }
    /// The server has dropped the account's other connection, or another device asks for this one.
    void RecvReconnectLogin();
    /// Another device has taken the account over.
    void RecvOtherLogin();

private:
    static constexpr float kNetworkPollSeconds = 1;

    /// The answers that lead on from one step of the way in to the next.
    enum class Answer { None, MasterVersion, GameServer, GameVersion, Login, AbandonedGame, Channel, Room };

    void connectToGameServer(const std::string& host, int port);
    void noteAnswer(Answer answer);
    bool isJustBack() const;
    void goOnFromLogin();
    void offerTakeOver();
    void DisconnectCommonLogic();
    void keepOfferingToReconnect(float);
    void offerToReconnect();
    void awaitBoard(int roomNum);
    void pollForNetwork(float seconds = kNetworkPollSeconds);
    void ReconnectToRoomLogic(float);
    void ReconnectTimeOut(float);

    // Both are asked for at once, and may be answered in either order.
    bool m_abandonedGameKnown = false;
    bool m_channelsKnown = false;
    std::optional<std::pair<int, int>> m_askedChannel; ///< group and channel, until the answer
    std::pair<std::string, int> m_gameServer;          ///< the latest; host and port
    bool m_awaitsLogout = false;
    std::optional<double> m_awaySince; ///< when the line was lost, until a login is accepted
    bool m_takenOver = false;          ///< by another device
    bool m_bAutoReconnect = false;
    bool m_bReconnectToRoom = false;
    Answer m_furthestAnswer = Answer::None; ///< of all attempts to get back into the game
    // Where it is played.
    int m_nReconnectGroup = 0;
    int m_nReconnectChannel = 0;
    int m_nReconnectRoom = 0;
};
