#pragma once

#include "ranking/notices/BannerPopup.h"
#include "ui/Instances.h"

#include <functional>

enum class eAlarmType;

/// A line of news as a banner. Several take turns.
class AlarmPopup : public BannerPopup, public Counted<AlarmPopup> {
public:
    /// An `immediate` one does not wait for its turn.
    static AlarmPopup* createPopup(eAlarmType type, Utf8View text, bool immediate);

    /// Calls that once the strip has been there long enough to be read, if it gets that far.
    void SetReadNotice(std::function<void()> read);

    /// At once, since the next one may be waiting.
    void closePopup(mirel2d::Action* = nullptr) override { destroyUI(); }

private:
    void SetUI(eAlarmType type, Utf8View text);

    float m_delaySeconds = 0;
};
