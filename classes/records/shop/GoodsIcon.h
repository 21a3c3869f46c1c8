#pragma once

#include "z4/text/TextView.h"

#include <string>

class CCZ4UILayer;

/// Shows the scene that a data table names in the middle of a layer control, in place of what that held.
void showGoodsIcon(CCZ4UILayer* screen, Utf8View layerName, const std::string& file, const std::string& scene);
