#pragma once

class CCZ4UILayer;

/// Of a player's flags, "<scene>korea1" and its like, shows that of the nation's code; none for any other code.
void showNationFlag(CCZ4UILayer* screen, int playerNumber, int nation);
