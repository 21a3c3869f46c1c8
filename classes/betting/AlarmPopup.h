#pragma once

#include "ranking/notices/BannerPopup.h"
#include "ui/Instances.h"

enum class eAlarmType;

/// A line of news as a banner. Several take turns.
class AlarmPopup : public BannerPopup, public Counted<AlarmPopup> {
public:
    /// An `immediate` one does not wait for its turn.
    static AlarmPopup* createPopup(eAlarmType type, Utf8View text, bool immediate);

    /// At once, since the next one may be waiting.
    void closePopup(mirel2d::Action* = nullptr) override { destroyUI(); }

private:
    void SetUI(eAlarmType type, Utf8View text);
};
