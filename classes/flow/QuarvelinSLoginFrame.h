#pragma once

#include "mirel2d/base/Ref.h"

#include <string>

struct KWSResult;

/// The steps of signing in through the login SDK, from the start of the login scene to the start of the connection.
/// Each step is a request to the SDK, whose answer comes to the "On" operation of the like name:
///
///     remembered:  sign in, channel signed in,                             channel id, player id, token
///     by a button: reset, terms, sign in, [authenticate,] connect channel, channel id, player id, token
///     as a guest:  reset, terms, sign in,                                              player id
class QuarvelinSLoginFrame : public mirel2d::Ref {
public:
    using Text = const std::string&;

    ~QuarvelinSLoginFrame() override;

    /// Asks for a session; the patch scene is told when there is one.
    void OnInitialize();
    void OnCreateSession(bool success);

    /// Signs in with the remembered channel, unless the player has just logged out.
    void OnLoginSceneStart();
    /// The player has chosen one of LoginChannel.
    void ManualLoginLogic(Text channel);
    /// The next choice resets the session, also when it is the same as the last.
    void ResetPreRequestChannel() { m_preRequestChannel.clear(); }
    /// Drops all that belongs to the account that was signed in last: it has logged out, or another one comes.
    void ForgetAccount();

    void ShowNextFrameDisplayTermsOfServiceView();
    void OnUiViewTermsOfService(int result);
    void OnSignIn(bool success, int code, Text json);
    void OnChannelSignIn(bool success, Text json);
    void OnQuarvelinPCAuthenticate(bool success);
    void OnConnectToChannel(bool success, Text json);
    void OnSelectChannelConnect(bool success);
    void OnAppleGameCenterObserveAuthStatus(int status);
    void OnGetChannelID(Text id);
    void OnGetChannelIdByAuthServer(Text json);
    void OnGetPlayerID();
    void OnGetGameToken();

private:
    /// The first number of an error's message.
    enum ErrorType {
        ERROR_SIGN_IN,
        ERROR_CHANNEL_SIGN_IN,
        ERROR_CONNECT_TO_CHANNEL,
        ERROR_SELECT_CONNECT_OPTION,
        ERROR_GET_CHANNEL_ID
    };
    /// Ids and tokens that come while idle were asked for by somebody else.
    enum class Step { Idle, Member, Guest };

    void OnShowNextFrameDisplayTermsOfServiceView(float);
    void OnSignInSuccessNoAutoLogin();
    void SuccessQuarvelinSAuth(std::string channel);
    void FailQuarvelinSAuth();
    void failWithError(ErrorType type, int code = 0);
    void ProcessConnectToChannelCommonError(const KWSResult& result, ErrorType type);

    std::string m_preRequestChannel; ///< of the last sign-in that was begun
    std::string m_requestedChannel;  ///< the player's choice, until it is signed in
    std::string m_account;           ///< the player id of the member whose data the game holds
    Step m_step = Step::Idle;
    bool m_reportedAppStart = false;
    bool m_reportedLoadingEnd = false;
};
