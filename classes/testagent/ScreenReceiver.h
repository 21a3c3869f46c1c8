#pragma once

#include "testagent/YrbResult.h"

/// The receiver "GetScreen": what a player can see and reach, where the agent's own tree holds hidden nodes too.
/// Its message is the class of the current scene, or empty while scenes change. Its list has one JSON object for
/// each thing that no modal popup covers:
///
///     {"kind": "...", "name": "...", "rect": [left, top, width, height]}
///
/// The kinds are "button", "label", "field" ("typing" while it has the keyboard) and "crossing" ("stone" when
/// taken). A control's name is that in its art, a label's is its text, and a crossing's is "column,row".
YrbResult::Handle describeScreen(const std::string& parameter);
