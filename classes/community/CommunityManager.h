#pragma once

#include "mirel2d/base/Ref.h"

/// Buddies, blocked players, chats and notes.
/// Not built yet: the service pack only creates and releases it.
class CommunityManager : public mirel2d::Ref {};
