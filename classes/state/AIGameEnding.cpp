/*
 * Stores one ended AI game as a single text of three words (the player's CN, the resignation flag
 * and the moves in Base64) and reads it back for that same player.
 */
#include "state/AIGameEnding.h"

#include "mirel2d/storage/UserDefault.h"
#include "state/PlayerMgr.h"
#include "z4/text/Base64.h"

#include <sstream>

using mirel2d::UserDefault;

namespace {

constexpr char kEndingKey[] = "ai_game_ending";

void store(const std::string& text) {
    UserDefault::getInstance()->setString(kEndingKey, text);
    UserDefault::getInstance()->flush();
}

} // namespace

std::optional<AIGameEnding> AIGameEnding::kept() {
    std::istringstream text(UserDefault::getInstance()->getString(kEndingKey));
    std::string player, moves;
    bool isResigned = false;
    // A cleared entry already fails at the first word, so it counts as none, just as another
    // player's does.
    if (!(text >> player >> isResigned >> moves) || player != GetPlayerMgr()->GetUserCN())
        return std::nullopt;
    return AIGameEnding{base64decode(moves), isResigned};
}

void AIGameEnding::keep() const {
    store(GetPlayerMgr()->GetUserCN() + ' ' + std::to_string(isResigned) + ' ' + base64encode(moves));
}

void AIGameEnding::forget() {
    // Another player's ending is left in place, since kept() does not report it.
    if (kept())
        store({});
}
