#pragma once

/// The notifications that pass between subsystems. One that a single class posts is named in that class.
namespace Notification {

// Something has changed, and the screens that show it draw it anew.

inline constexpr char kUserChanged[] = "REFRESH_USER_UI";
inline constexpr char kMoneyChanged[] = "UPDATE_MONEY_DATA"; ///< Gold or diamonds, for the money bars.
inline constexpr char kItemsChanged[] = "REFRESH_ITEM_UI";
inline constexpr char kMarksChanged[] = "UPDATE_NEW_MARK"; ///< Whether mail or unread notes are waiting.
inline constexpr char kBoardSkinChanged[] = "REFRESH_BOARD_UI";
inline constexpr char kCoursesChanged[] = "REFRESH_MYOSU_LIST";
inline constexpr char kProblemSolved[] = "REFRESH_MYOSU_PROGRESS"; ///< The server has taken note of it.
inline constexpr char kBetRecordsChanged[] = "REFRESH_BETTING_UI"; ///< Bets, lotto entries or games for gold.
inline constexpr char kRoomBetsChanged[] = "REFRESH_UI";           ///< The odds, totals and lotto of a room.
inline constexpr char kGoldRankChanged[] = "MSG_SV_USER_GOLD_RANK_INFO";

// A popup has closed, and asks for what comes after it.

inline constexpr char kStartPatch[] = "START_PATCH";
inline constexpr char kGoToRecords[] = "MOVE_GIBO";
inline constexpr char kGoToShop[] = "MOVE_STORE";
inline constexpr char kExitGame[] = "EXITGAME";

} // namespace Notification
