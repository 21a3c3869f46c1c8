#pragma once

#include "mirel2d/base/Ref.h"
#include "z4/text/TextView.h"

/// Buddies, blocked players, chats and notes.
/// Not built yet: nobody is blocked, and there are no notes.
class CommunityManager : public mirel2d::Ref {
public:
    bool CheckBadManByID(Utf16View /*id*/) const { return false; }
    bool CheckNewNote() const { return false; }
};
