#pragma once

#include <utility>

#include "Z4String.h"
#include "mirel2d/base/Ref.h"

/// The game's side of the login SDK. Not built yet: it only keeps the push registration id.
class QuarvelinMgr : public mirel2d::Ref {
public:
    /// A credential: never logged.
    const Z4String& getPushRegistrationId() const { return m_pushRegistrationId; }
    void setPushRegistrationId(Z4String id) { m_pushRegistrationId = std::move(id); }

private:
    Z4String m_pushRegistrationId;
};
