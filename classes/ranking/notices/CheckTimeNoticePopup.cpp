/*
 * Puts the server's time and message into the box and ties the close command, the one command
 * handled here, to the end of the program.
 */
#include "ranking/notices/CheckTimeNoticePopup.h"

#include "cUtil.h"
#include "state/SpecMgr.h"
#include "text/CCZ4FontEx.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

CheckTimeNoticePopup* CheckTimeNoticePopup::createPopup(const CheckTimeNotice& notice) {
    const PopupArt art{
        .file = "spr/basic_popup.z4spr", .multiScene = "CheckTime", .open = ePopupActionType::None, .asks = true};
    return makePopup<CheckTimeNoticePopup>(art, [&](CheckTimeNoticePopup& popup) {
        // Where the server has no words, the art's own stay.
        for (const auto& [name, text] : {std::pair{"<text>time", notice.time}, {"<text>info", notice.message}}) {
            // Each label is checked on its own, so a notice with a time but an empty message
            // changes the time and leaves the info text of the art.
            if (CCZ4FontEx* label = popup.getControlAsCCZ4FontEx(name); label && !text.empty()) {
                label->setAutoSizeType(kAutoSizeHeight);
                label->setText(text);
            }
        }
    });
}

void CheckTimeNoticePopup::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command, {{kCloseCommand, cUtil::Terminate, Click::Silent}});
}
