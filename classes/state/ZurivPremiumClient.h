#pragma once

#include "mirel2d/base/Ref.h"

/// The player's premium service.
/// Not built yet: it knows no end date, so there is none to watch.
class ZurivPremiumClient : public mirel2d::Ref {
public:
    /// A game connection stands: from now on the end date is to be checked every minute.
    void StartTimer() {}
};
