#pragma once

#include "lobby/helps/NoabogiPopupBase.h"
#include "ui/Instances.h"

/// Trying moves out over a problem. It cannot step forward, which would give the answer away.
class NoabogiMyosuPopup : public NoabogiPopupBase, public Counted<NoabogiMyosuPopup> {
public:
    static inline NoabogiMyosuPopup* s_instance = nullptr;

    /// It starts `moveOffset` moves from where the problem stands.
    static NoabogiMyosuPopup* createPopup(int boardId, int moveOffset);

    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    bool ClearUI(int boardId, int moveOffset);
    void startAgain();

    InstanceMark<NoabogiMyosuPopup> m_mark{this};
    int m_moveOffset = 0;
};
