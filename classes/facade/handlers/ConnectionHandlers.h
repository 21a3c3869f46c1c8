#pragma once

// The answers to questions and time-outs of the start-up, the sign-in and the connection.

#include "facade/handlers/AnswerHandler.h"

/// The connection was lost.
class DisconnectNetworkHandler : public AnswerHandler<DisconnectNetworkHandler> {
public:
    /// Starts over from the intro and signs in again by itself.
    void Handler_Yes(mirel2d::Node*);
    /// Quits.
    void Handler_No(mirel2d::Node*);
};

/// The account is connected elsewhere.
class DisconnectAlreadyHandler : public AnswerHandler<DisconnectAlreadyHandler> {
public:
    /// Has the server drop the other connection.
    void Handler_Yes(mirel2d::Node*);
    void Handler_No(mirel2d::Node*) {}
};

class ReconnectRefuseLoginMsgHandler : public AnswerHandler<ReconnectRefuseLoginMsgHandler> {
public:
    /// Back to the login scene.
    void Handler_Yes(mirel2d::Node*);
};

/// The pause before an automatic reconnection starts again at the master server.
class ReconnectTimeHandler : public AnswerHandler<ReconnectTimeHandler> {
public:
    void Trigger();
};

/// An automatic reconnection gives up: the server did not drop the account's old connection in time.
class WaitClearMyServerDataTimer : public AnswerHandler<WaitClearMyServerDataTimer> {
public:
    void Trigger();
};

/// Logs out without the server's answer.
class LogoutTimeOverHandler : public AnswerHandler<LogoutTimeOverHandler> {
public:
    void Timeout();
};

/// A move to another channel got no answer: offers to connect again.
class MoveChannelTimeoutHandler : public AnswerHandler<MoveChannelTimeoutHandler> {
public:
    static constexpr float kSeconds = 10;

    void Timeout();
};

/// The game cannot go on without its patch, so either answer starts the download.
class PatchStartHandler : public AnswerHandler<PatchStartHandler> {
public:
    void Handler_Yes(mirel2d::Node*);
    void Handler_No(mirel2d::Node* box) { Handler_Yes(box); }
};

/// Whether to go on with the account that a sign-in channel already belongs to.
class ChannelOptionUsedChannelIDCheckPopupHandler
    : public AnswerHandler<ChannelOptionUsedChannelIDCheckPopupHandler> {
public:
    explicit ChannelOptionUsedChannelIDCheckPopupHandler(int optionIndex) : m_optionIndex(optionIndex) {}
    void Handler_Yes(mirel2d::Node*);
    void Handler_No(mirel2d::Node*);

private:
    int m_optionIndex;
};
