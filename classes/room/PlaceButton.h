#pragma once

#include "z4/text/TextView.h"

class BoardLayerBase;
class CCZ4UILayer;

/// Fills the place under the board, the art's part "placeButton", with what the player should know now: the button
/// (in the art "chacksu") while a stone is aimed, the call to move on the player's turn, and otherwise `status`.
/// Call it every frame.
void showPlaceButton(CCZ4UILayer* ui, const BoardLayerBase& board, bool myTurn, Utf8View status);
