#pragma once

// What several screens do to their named controls. A control that is not there is skipped.

#include "z4/text/TextView.h"

class CCZ4FontEx;
class CCZ4UILayer;

/// Has a sprite show another scene of its file, standing still.
void setSpriteScene(CCZ4UILayer* screen, Utf8View spriteName, const std::string& scene);

/// For a text that quotes a player or the server: no link in it can be touched. Returns the label, or null.
CCZ4FontEx* setTextWithoutLinks(CCZ4UILayer* screen, Utf8View labelName, Utf8View text);

/// A switch is the sprites "<scene>NAME_on" and "<scene>NAME_off", and the labels "<text>NAME_on" and "..._off".
void showSwitch(CCZ4UILayer* screen, Utf8View spriteName, Utf8View labelName, bool on);

/// The picture "<scene>NAME" and the words "<text>NAME" that stand in for an empty list.
void showEmptyListSign(CCZ4UILayer* screen, Utf8View name, bool empty);
