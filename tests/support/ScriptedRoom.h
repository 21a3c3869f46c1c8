#pragma once

#include "platform_common/records/GameRecords.h"
#include "platform_common/records/RoomRecords.h"
#include "rules/Stone.h"
#include "server/Frame.h"
#include "tests/support/Stage.h"

#include <string>
#include <vector>

class RoomGeneral;

/// The game scene in an online room whose server is the test: it says exactly what arrives, also what the practice
/// server would never send. What the client sends is lost. Black is "mirae" and white "dolsori".
class ScriptedRoom {
public:
    static constexpr int kRoomNum = 7;

    struct Terms {
        /// The signed-in player's; a watcher has none.
        eStone colour = STONE_BLACK;
        int lines = kMaxBoardLines;
        int seconds = 1200;
        int periods = 3;
        int stake = 0;
        bool liveMatch = false;
        int bettingRoom = 0;
    };

    /// Enters the room, and waits for the game.
    explicit ScriptedRoom(Terms terms, StageOptions options = {});

    /// Hands a message to the client's handlers, and runs a frame.
    void deliver(const server::Frame& frame);
    void deliver(const google::protobuf::Message& message);

    /// Starts the game; with `wait`, until the start popup has gone.
    void start(bool wait = true);
    /// Reports a move of the side whose turn it is by the server's count.
    void move(tagPOINTTTYPE point);
    static std::vector<tagPOINTTTYPE> movesOf(const std::string& game);
    /// Goes on with one of the real games up to that move.
    void replay(const std::string& game, int moves);
    /// Sends the whole board as it is after that move of it.
    void sendBoard(const std::string& game, int moves);
    BDENDGAME ending(int winner, int kind) const;
    void end(const BDENDGAME& record);

    /// A notice about the player of that colour, addressed to the other.
    BDUSER about(int colour) const;
    USERINFO_C& player(int colour) { return m_players[colour - 1]; }
    /// As the server has it; it goes out with the next message that carries clocks.
    GamerTime& clock(int colour) { return m_clocks[colour - 1]; }
    RoomGeneral& room() const;

    Stage stage;

private:
    Terms m_terms;
    USERINFO_C m_players[2];
    GamerTime m_clocks[2]{};
    eStone m_turn = STONE_BLACK;
    int m_moves = 0;
};
