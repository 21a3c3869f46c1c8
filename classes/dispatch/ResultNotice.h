#pragma once

#include "facade/MessageInterfaceManager.h"
#include "text/TableText.h"

/// A short notice with the text of an id, which may hold the result's code: `showResultNotice("IDSM_RESULT_%d",
/// 2)`.
void showResultNotice(Utf8View idFormat, const auto&... code) {
    constexpr float kSeconds = 1;
    MsgInterfaceMgr()->ShowNoticeSmallPopup(tableText(formatText(idFormat, code...)), kSeconds);
}
