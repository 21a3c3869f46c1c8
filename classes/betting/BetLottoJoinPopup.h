#pragma once

#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Asks whether to buy one more lotto entry.
class BetLottoJoinPopup : public BaseZ4Popup, public Counted<BetLottoJoinPopup> {
public:
    static BetLottoJoinPopup* createPopup(int roomNum, int section);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void join();

    int m_roomNum = 0;
    int m_section = 0;
};

/// Tells how many lotto entries the player has, and offers another.
class BetLottoJoinRecvPopup : public BaseZ4Popup, public Counted<BetLottoJoinRecvPopup> {
public:
    static BetLottoJoinRecvPopup* createPopup(int roomNum, int section, int joinCount);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void SetContents(int roomNum, int section, int joinCount);

    int m_roomNum = 0;
    int m_section = 0;
};
