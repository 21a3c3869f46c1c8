#pragma once

class CCZ4UILayer;

/// Writes the player's gold and diamonds into the bar at the foot of the shop and of the problem lobby.
void showMoneyInBar(CCZ4UILayer* bar);
