#pragma once

#include "dispatch/Registrations.h"
#include "platform_common/MatchBoard.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

#include <string>
#include <vector>

/// The play menu: the server's direct matching, the lobby's automatic challenge, and the game against the AI. The
/// lobby withdraws either search, also when the player leaves.
class MatchingPopup : public BaseZ4Popup, public Counted<MatchingPopup> {
public:
    static MatchingPopup* createPopup();

    /// Takes a refusal that would otherwise be shown as a notice.
    void RecvRefuseInvite(const std::string& nickname, MatchBoard board);
    /// True while there are no games on nine lines.
    static bool CheckNineMatchTime();

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI();
    void ShowMatchingUI(bool searching);
    void ShowMatchingState(mirel2d::Ref*) { ShowMatchingUI(true); }
    void HideMatchingState(mirel2d::Ref*) { ShowMatchingUI(m_directMatchRegistered); }

    void OnClickClose();
    void OnClickInfo();
    void OnClickStopAuto();
    void toggleAutoChallenge(MatchBoard board);
    void requestDirectGame(MatchBoard board);

    MatchBoard m_directMatchType = kMatchNineteen;
    bool m_directMatchRegistered = false;
    std::vector<std::string> m_inviteRefusers;
    std::vector<std::string> m_nineRankRefusers;
    Registrations m_listening{this};
};
