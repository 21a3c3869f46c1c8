#pragma once

#include "mirel2d/base/Ref.h"
#include "z4/text/TextView.h"

class BadNetworkNotifyPopup;

/// Chooses the words in front of an alarm's text.
enum class eAlarmType { None, RoomEnter, RoomOut, Game, PlayBetting, SectionBetting };

/// Opens every message popup. So far it has only what the network layer calls.
class MessageInterfaceManager : public mirel2d::Ref {
public:
    /// The banner is not built yet: the text goes to the log.
    void ShowAlarmPopup(eAlarmType type, Utf8View text, bool immediate);
    /// The one that is open, or a new one on the current scene; null without a scene.
    BadNetworkNotifyPopup* ShowBadNetworkNotifyPopup();
};
