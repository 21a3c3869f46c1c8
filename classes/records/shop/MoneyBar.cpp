#include "records/shop/MoneyBar.h"

#include "facade/GameSystemMgr.h"
#include "state/MoneyText.h"
#include "state/PlayerMgr.h"

void showMoneyInBar(CCZ4UILayer* bar) {
    constexpr int64_t kMostDiamondsShown = 9999;
    const int64_t diamonds = GetPlayerMgr()->diamonds;
    GameSystemMgr::SetFontString(bar, "<text>cty",
                                 diamonds > kMostDiamondsShown ? "9999+" : std::to_string(diamonds));
    GameSystemMgr::SetFontString(bar, "<text>gold",
                                 MoneyToStringEx(GetPlayerMgr()->GetUserInfo().money, false, false));
}
