/*
 * A small menu that opens one of three record popups and then closes itself. The close command is
 * in the same table with an empty action, so that it counts as a press and reaches closePopup as
 * well. A command that matches no entry leaves the menu open.
 */
#include "betting/MoneyRecordSelectPopup.h"

#include "facade/MessageInterfaceManager.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

MoneyRecordSelectPopup* MoneyRecordSelectPopup::createPopup() {
    return makePopup<MoneyRecordSelectPopup>(art("balloon"));
}

void MoneyRecordSelectPopup::onCommand(mirel2d::Ref*, const char* command) {
    if (pressButton(this, command,
                    {{"<btn>1", [] { MsgInterfaceMgr()->ShowMoneyRecrodPopup(); }, Click::Silent},
                     {"<btn>2", [] { MsgInterfaceMgr()->ShowBettingRecordPopup(); }, Click::Silent},
                     {"<btn>3", [] { MsgInterfaceMgr()->ShowBettingLottoRecordPopup(); }, Click::Silent},
                     {kCloseCommand, [] {}, Click::Silent}}))
        closePopup();
}
