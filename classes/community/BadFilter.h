#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

/// Masks forbidden words in chat.
/// Not built yet: no word file is read.
class BadFilter : public mirel2d::Ref, public cRefSingleton<BadFilter> {
public:
    void InitFilter(const char* /*file*/) {}
};
