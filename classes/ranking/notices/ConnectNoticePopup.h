#pragma once

#include "dispatch/Registrations.h"
#include "ranking/notices/NoticeTypes.h"
#include "ui/Instances.h"
#include "ui/popup/BaseZ4Popup.h"

/// Shown while the account signs in or the server is being reached. A connection that gets no answer for 10 s ends
/// in the offer to reconnect.
class ConnectNoticePopup : public BaseZ4Popup {
public:
    using NoticeState = ::NoticeState;
    static constexpr const char* kCloseNotification = "CLOSE_CONNECT_NOTICE_POPUP";

    static inline ConnectNoticePopup* s_instance = nullptr;
    static ConnectNoticePopup* createPopup(NoticeState state);
    /// An answer has come.
    void WaitAnew();

private:
    void InitUI(NoticeState state);
    void TimeOut(float);
    void CloseCallBack(mirel2d::Ref*) { closePopup(); }

    NoticeState m_noticeState = NoticeState::SigningIn;
    InstanceMark<ConnectNoticePopup> m_mark{this};
    Registrations m_listening{this};
};
