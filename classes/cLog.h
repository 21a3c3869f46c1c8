#pragma once

#include "TextFormat.h"

/// A logger whose output is switched off. For lines that are to be seen there is mirel2d::log.
class cLog {
public:
    virtual ~cLog() = default;

    /// The length that the line would have had.
    template <class... Arguments>
    int LogA(Utf8View format, const Arguments&... arguments) {
        return static_cast<int>(formatText(format, arguments...).size());
    }
};
