#pragma once

#include <string>

class CCZ4UILayer;

/// The player's diamonds in the four digits that there is room for; "9999+" for more.
std::string ownDiamondsText();

/// Writes the player's gold and diamonds into the bar at the foot of the shop and of the problem lobby.
void showMoneyInBar(CCZ4UILayer* bar);
