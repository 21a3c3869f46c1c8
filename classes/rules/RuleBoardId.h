#pragma once

/// The boards that belong to no room. A live room's board has the room's number, 1 to 9999.
enum RuleBoardId : int {
    RULEBOARD_NOABOGI = 10000,       ///< Trying out moves over a live room.
    RULEBOARD_GIBO = 10001,          ///< The replay of a game record.
    RULEBOARD_GIBO_NOABOGI = 10002,  ///< Trying out moves over that replay.
    RULEBOARD_MYOSU = 10003,         ///< A problem.
    RULEBOARD_MYOSU_NOABOGI = 10004, ///< Trying out moves over that problem.
    RULEBOARD_STUDY = 10005,
    RULEBOARD_AIPLAY = 10010,
};
