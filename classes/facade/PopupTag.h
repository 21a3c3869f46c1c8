#pragma once

/// The kinds of popup. A popup carries its kind as its tag. The kind decides how high it lies and what takes it
/// along (see GameSystemPopups.cpp).
enum PopupTag : int {
    kTagChallenge = 1,

    kTagMessageBox = 5000,
    kTagAcceptConfirm = 5001,
    kTagProtectScoreConfirm = 5002,
    kTagLowMessageBox = 5004, ///< A box among the popups, where the others lie above them all.
    kTagChannel = 5005,
    kTagMailBox = 5006,
    kTagUserList = 5007,
    kTagAlarm = 5009,
    kTagTutorial = 5010,
    kTagGameResult = 5011,
    kTagNoabogi = 5012,
    kTagNoabogiMyosu = 5013,
    kTagCalcPower = 5014,
    kTagPlayBetting = 5015,
    kTagBettingInfo = 5016,
    kTagGameCommand = 5017,
    kTagGameCommand2 = 5018,
    kTagUserInfo = 5020,
    kTagSetting = 5021,
    kTagAIPlaySetting = 5022,
    kTagCommunity = 5023,
    kTagCommunityNote = 5024,
    kTagChat = 5025, ///< One-to-one chat, room chat and commentary.
    kTagRoomReport = 5027,
    kTagBetRecord = 5028, ///< Also the chooser of the record lists.
    kTagLottoRecord = 5029,
    kTagNewsSelect = 5030,
    kTagGiboSelect = 5031,
    kTagStoreSelect = 5032,
    kTagUserInfoDetail = 5033,
    kTagMoneyRecord = 5034,
    kTagUserInfoSetting = 5035,
    kTagShop = 5036,
    kTagRoomDisconnect = 5038,
    kTagRanking = 5040,
    kTagRankingDetail1 = 5041, ///< These four are opened from the ranking.
    kTagRankingDetail2 = 5042,
    kTagRankingDetail3 = 5045,
    kTagRankingDetail4 = 5046,
    kTagNotice = 5048,
    kTagOppUserNegotiate = 5049,
    kTagRequestPlay = 5050,
    kTagBadNetworkNotify = 5051,
    kTagBadNetworkReconnect = 5052,
    kTagGameGrade = 5053,
    kTagPlayMenu = 5054,
    kTagResign = 5055,
    kTagGameStart = 5056,
    kTagFreeCharge = 5057,
    kTagPremiumInfo = 5058,
    kTagPremiumExpire = 5059,
    kTagBetLimit = 5060,
    kTagWithDrawal = 5061,
    kTagGameBox = 5062,  ///< A message box about the game that is on.
    kTagGameNews = 5063, ///< The same for an alarm.
    kTagTakeOver = 5064,

    kTagGauge = 10001,
    kTagPolicyAlarm = 10002,
    kTagWaiting = 10003, ///< Not in the table: this is its z-order too.
    kTagWithPlaySend = 10004,
    kTagWithPlayRecv = 10005,
    kTagChannelOption = kTagWithPlayRecv,
    kTagRoomListData = 10009,
    kTagAIPlayStart = 10010,
    kTagStrokeItem = 10011,
    kTagStrokeDiamond = 10012,
    kTagBetJoin = 10013,
    kTagLobbyStart = 10014,
    kTagServerCheckTime = 10015,

    kLastPopupTag = kTagServerCheckTime,
};

/// What a popup is about takes it along when it ends.
enum class PopupSubject {
    Game,
    NextGame, ///< On which two players in a room agree, until one of them leaves.
    Connection,
};
