#pragma once

#include "dispatch/Registrations.h"
#include "lobby/helps/NoabogiPopupBase.h"
#include "ui/Instances.h"

/// Trying moves out over a live game or a replay, with an estimate of its own.
class NoabogiPopup : public NoabogiPopupBase, public Counted<NoabogiPopup> {
public:
    static inline NoabogiPopup* s_instance = nullptr;

    /// `RULEBOARD_NOABOGI` or `RULEBOARD_GIBO_NOABOGI`.
    static NoabogiPopup* createPopup(int boardId);

    /// Shows the estimate of the position tried, if that is the board and it is known.
    bool CheckCalcPower(int boardId);

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    bool ClearUI(int boardId);
    void showPlayers();
    void Update(float dt);
    void startAgain();
    void PP_RES_CALC_POWER_RESULT(const ProtoMSG::RES_SV_CALC_POWER_RESULT& message);

    InstanceMark<NoabogiPopup> m_mark{this};
    Registrations m_listening{this};
};
