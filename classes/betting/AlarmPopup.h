#pragma once

#include "dispatch/Registrations.h"
#include "ranking/notices/BannerPopup.h"
#include "ui/Instances.h"

enum class eAlarmType;

/// A line of news as a banner. Several take turns.
class AlarmPopup : public BannerPopup, public Counted<AlarmPopup> {
public:
    /// An `immediate` one does not wait for its turn.
    static AlarmPopup* createPopup(eAlarmType type, Utf8View text, bool immediate);

    /// It is no news any more once that is posted.
    void CloseOn(std::string_view notification) { m_listening.notification(notification, &AlarmPopup::Close); }

private:
    void SetUI(eAlarmType type, Utf8View text);
    void Close(mirel2d::Ref*) { CloseForce(); }

    Registrations m_listening{this};
};
