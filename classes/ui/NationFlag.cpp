/*
 * Walks a table of flag names whose index is the nation's code, so at most one of the player's
 * flags stays visible.
 */
#include "ui/NationFlag.h"

#include "TextFormat.h"
#include "z4render/layer/CCZ4UILayer.h"

void showNationFlag(CCZ4UILayer* screen, int playerNumber, int nation) {
    // The position is the code, counted from 0: korea is 0, france 7, belgium 21. Inserting a name
    // in the middle would shift all the codes after it.
    constexpr const char* kByCode[] = {"korea",     "china",       "japan",     "taiwan",  "russia",  "czech",
                                       "poland",    "france",      "sweden",    "denmark", "canada",  "belarus",
                                       "australia", "ukraine",     "hungary",   "america", "england", "swiss",
                                       "germany",   "netherlands", "argentina", "belgium"};
    for (int code = 0; const char* name : kByCode) {
        if (mirel2d::Node* flag = screen->getControl(formatText("<scene>%s%d", name, playerNumber)))
            flag->setVisible(code == nation);
        // Counted even when the screen lacks that flag.
        ++code;
    }
}
