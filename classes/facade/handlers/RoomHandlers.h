#pragma once

// The answers to the questions of a game room.

#include "facade/handlers/AnswerHandler.h"
#include "platform_common/records/GameRecords.h"

class CommonPopup;
class RoomBase;

/// A confirmation during a game, which closes by itself after a while.
class ProtectScorePopupCommon : public mirel2d::Ref {
public:
    explicit ProtectScorePopupCommon(int roomNum) : m_roomNum(roomNum) {}

    /// Starts the timer of its box, which may be null.
    void SetPopup(CommonPopup* box);
    void Handler_timer(CommonPopup* box);
    virtual void TimeOutLogic(CommonPopup*) {}

protected:
    /// The handler's room while it is the active one, else null.
    RoomBase* findRoom() const;

    int m_roomNum;
};

/// Whether to ask the opponent for a count.
class CountHouseCheckHandler : public AnswerHandler<CountHouseCheckHandler, ProtectScorePopupCommon> {
public:
    using AnswerHandler::AnswerHandler;
    void Handler_Yes(mirel2d::Node*);
};

/// Whether to accept the opponent's request for a count. Silence refuses.
class MsgZurivMakeDeadHandler : public AnswerHandler<MsgZurivMakeDeadHandler, ProtectScorePopupCommon> {
public:
    using AnswerHandler::AnswerHandler;
    void Handler_Yes(mirel2d::Node*) { answer(true); }
    void Handler_No(mirel2d::Node*) { answer(false); }
    void TimeOutLogic(CommonPopup*) override { answer(false); }

private:
    void answer(bool agree);
};

class PassTurnHandler : public AnswerHandler<PassTurnHandler, ProtectScorePopupCommon> {
public:
    using AnswerHandler::AnswerHandler;
    void Handler_Yes(mirel2d::Node*);
};

class GiveUpHandler : public AnswerHandler<GiveUpHandler, ProtectScorePopupCommon> {
public:
    using AnswerHandler::AnswerHandler;
    void Handler_Yes(mirel2d::Node*);
};

/// Whether to go on waiting for a player who lost the connection. No resigns.
class WaitDisconPlayerHandler : public AnswerHandler<WaitDisconPlayerHandler, ProtectScorePopupCommon> {
public:
    using AnswerHandler::AnswerHandler;
    void Handler_Yes(mirel2d::Node*) {}
    void Handler_No(mirel2d::Node*);
};

/// Whether the automatic count is right.
class AgreeAutoScoreHandler : public AnswerHandler<AgreeAutoScoreHandler> {
public:
    explicit AgreeAutoScoreHandler(int roomNum) : m_roomNum(roomNum) {}
    void Handler_Yes(mirel2d::Node*) { answer(true); }
    void Handler_No(mirel2d::Node*) { answer(false); }

private:
    void answer(bool agree);

    int m_roomNum;
};

class RematchAllowHandler : public AnswerHandler<RematchAllowHandler> {
public:
    RematchAllowHandler(int roomNum, const CLINET_REMATCH_DATAINFO& offer) : m_roomNum(roomNum), m_offer(offer) {}
    void Handler_Yes(mirel2d::Node*) { answer(true); }
    void Handler_No(mirel2d::Node*) { answer(false); }

private:
    void answer(bool accept);

    int m_roomNum;
    CLINET_REMATCH_DATAINFO m_offer;
};

class AIPlayCountHouseHandler : public AnswerHandler<AIPlayCountHouseHandler> {
public:
    void Handler_Yes(mirel2d::Node*);
};

class AIPlayResignHandler : public AnswerHandler<AIPlayResignHandler> {
public:
    void Handler_Yes(mirel2d::Node*);
};
