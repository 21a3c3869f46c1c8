/*
 * Offers three lists of money records and a way out. onCommand matches the pressed button to its
 * handler; the handlers of the three lists open the chosen popup through the message interface and
 * then close this one.
 */
#include "betting/records/MoneyRecordSelectPopup.h"

#include "facade/MessageInterfaceManager.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

MoneyRecordSelectPopup* MoneyRecordSelectPopup::createPopup() {
    return makePopup<MoneyRecordSelectPopup>(art("balloon"));
}

void MoneyRecordSelectPopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>1", [&] { OnClickBattleBetRecord(); }, Click::Silent},
                 {"<btn>2", [&] { OnClickBettingRecord(); }, Click::Silent},
                 {"<btn>3", [&] { OnClickBetLottoRecord(); }, Click::Silent},
                 {kCloseCommand, [&] { OnClickClose(); }, Click::Silent}});
}

// closePopup comes last, here and in the two handlers below, so that nothing more is done from
// this popup once it is closing.
void MoneyRecordSelectPopup::OnClickBattleBetRecord() {
    MsgInterfaceMgr()->ShowMoneyRecrodPopup();
    closePopup();
}

void MoneyRecordSelectPopup::OnClickBettingRecord() {
    MsgInterfaceMgr()->ShowBettingRecordPopup();
    closePopup();
}

void MoneyRecordSelectPopup::OnClickBetLottoRecord() {
    MsgInterfaceMgr()->ShowBettingLottoRecordPopup();
    closePopup();
}
