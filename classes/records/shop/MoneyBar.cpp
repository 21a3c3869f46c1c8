/*
 * Writes the player's current balances as text, read anew at each call, so a bar must be written
 * again after they change.
 */
#include "records/shop/MoneyBar.h"

#include "facade/GameSystemMgr.h"
#include "state/PlayerMgr.h"
#include "text/MoneyText.h"

std::string ownDiamondsText() {
    constexpr int64_t kMostShown = 9999;
    const int64_t diamonds = GetPlayerMgr()->diamonds;
    // 9999 gives "9999" and 10000 gives "9999+".
    return std::to_string(std::min(diamonds, kMostShown)) + (diamonds > kMostShown ? "+" : "");
}

void showMoneyInBar(CCZ4UILayer* bar) {
    GameSystemMgr::SetFontString(bar, "<text>cty", ownDiamondsText());
    GameSystemMgr::SetFontString(bar, "<text>gold",
                                 MoneyToStringEx(GetPlayerMgr()->GetUserInfo().money, false, false));
}
