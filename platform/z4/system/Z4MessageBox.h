#pragma once

#include "z4/text/TextView.h"

#include <functional>

/// Tells of a fault in the game's data. Nothing waits for an answer: the message is one line in the log, and the
/// handler runs at once.
void Z4MessageBox(Utf8View text, Utf8View title, Utf8View button = "OK",
                  const std::function<void()>& onClosed = {});
