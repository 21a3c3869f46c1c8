#pragma once

#include "SingletonPack.h"
#include "Z4String.h"
#include "cSingleton.h"
#include "dispatch/Registrations.h"
#include "facade/Answer.h"
#include "facade/AwaitedPages.h"
#include "facade/EstimateCache.h"
#include "facade/PopupTag.h"
#include "mirel2d/base/Ref.h"
#include "platform_common/records/BettingRecords.h"
#include "ranking/notices/NoticeTypes.h"
#include "rules/Stone.h"

#include <cstdint>
#include <list>
#include <map>
#include <set>
#include <string>
#include <vector>

namespace mirel2d {
class CCZ4Font;
class CCZ4MenuItemSprite;
class CCZ4Sprite;
class Node;
} // namespace mirel2d
class CCZ4FontEx;
class CCZ4Layer;
class CCZ4MenuItemSpriteEx;
class CCZ4UILayer;
class CommonPopup;
class RoomBase;
class cImgNumber;
class cLetterList;
class cStyleList;
struct BDPLAY;
struct ROOMINFO;
struct ROOM_MOD_INFO;
struct SMALLUSERINFO;
enum MatchBoard : int;
enum RoomDataType : int;
enum class eCommunityNoteType : std::int32_t;

/// What the patch scene learns from the game's configuration for the screens that follow.
struct GameConfigValues {
    Z4String packageDownloadUrl;
    int compulsoryPatchVersion = 0;
    int encouragePatchVersion = 0;
    int showNotice = 1;
    int checkNineServer = 0;
};

/// The lists of the bet records, by the rank of the games. A request names several by adding them.
enum BetListKind : int { kBetListNineDan = 1, kBetListPro = 2, kBetListEightDan = 4, kAllBetLists = 7 };

/// Records that arrive a page at a time.
template <class Record>
struct PagedRecords {
    std::vector<Record> records;
    std::uint32_t pageCount = 0;
};

/// What every screen asks of the game as a whole. Each section names the source file of its operations.
class GameSystemMgr : public mirel2d::Ref, public cRefSingleton<GameSystemMgr> {
public:
    GameSystemMgr();
    ~GameSystemMgr() override;

    GameConfigValues& GetGameConfig() { return m_gameConfig; }
    /// 0, 1 or 2 for the three kinds of account; -1 for a guest and for nobody.
    int GetLoginTypeForLogAPI() const;
    /// There is no status bar on this platform.
    void ProcessIOSStatusBar(bool /*show*/) {}
    /// A coupon was used. Its reward arrives as mail, so there is nothing to do here.
    void COUPON_REWARD() {}

    // ---- Rooms (GameSystemMgr.cpp) ----

    static constexpr int kNoRoom = -1;

    /// The new active room, in place of any with the same number; null when it cannot be set up. An online room
    /// also takes the place of the former one, since the server has a player in one at a time.
    RoomBase* CreateRoom(RoomDataType type, const ROOMINFO& info);
    /// Opens the shop instead of the lobby, whatever `toLobby` says, after RequestOutRoomMoveShop. The active room
    /// stays active only when another listed room was removed.
    void RemoveRoomByRoomNum(int roomNum, bool toLobby);
    void RemoveAllRoom();
    RoomBase* FindRoomByRoomNum(int roomNum) const;
    RoomBase* FindActiveRoom() const { return FindRoomByRoomNum(m_activeRoomNum); }
    /// Null unless the active room has that number.
    RoomBase* FindActiveRoom(int roomNum) const { return roomNum == m_activeRoomNum ? FindActiveRoom() : nullptr; }
    /// The room on the game server; null while the player is in none.
    RoomBase* FindOnlineRoom() const;
    /// Whether an own game is running, online or against the AI.
    bool IsPlaying() const;
    int GetRoomCount() const { return static_cast<int>(m_roomList.size()); }
    int GetActiveRoomNum() const { return m_activeRoomNum; }
    /// Plays in the active room, if there is one.
    void PutStone(int x, int y);
    /// Tells every room that so many whole seconds have passed.
    void OnSecTimer(int seconds);
    /// Whether the active game has at least as many moves as its board has lines.
    bool CheckEnableCntHouse() const;
    /// Writes a rule board to "1.sgf" in the external storage.
    void SaveSgf(int boardId) const;

    /// The point that the player is about to play; kNoBoardPoint for none.
    tagPOINTTTYPE GetTargetPoint() const { return m_targetPoint; }
    void SetTargetPoint(tagPOINTTTYPE point) { m_targetPoint = point; }

    // ---- Popup order and message boxes (GameSystemPopups.cpp) ----

    struct stTAG_KIND {
        int tag;
        int zOrder;
    };

    void InitTagKind();
    /// Keys outside 1 to kLastPopupTag are ignored.
    void SetTagKind(int key, int zOrder);
    /// Adds the child with the tag and the z-order of its kind. False for a null node and an unknown key.
    bool HAddChild(mirel2d::Node* parent, mirel2d::Node* child, int key) const;
    /// The same on the current scene, if there is one. Returns the popup, which may be null.
    template <class Popup>
    Popup* ShowPopup(Popup* popup, int key) const {
        HAddChild(CurrentScene(), popup, key);
        return popup;
    }
    /// The current scene's popup of that kind; null when there is none, and when it is on its way out.
    mirel2d::Node* FindPopup(int key) const { return FindPopupOn(CurrentScene(), key); }
    /// The same for any node that holds popups.
    static mirel2d::Node* FindPopupOn(const mirel2d::Node* screen, int key);
    /// Takes it off the scene at once.
    void RemovePopup(int key) const;
    /// Closes all of that kind on the current scene, without an answer. Whether there were any.
    static bool ClosePopups(int key);
    /// The same for all that are about what has just ended.
    static bool ClosePopupsAbout(PopupSubject subject);

    /// A box with one button that only closes it; null without a parent.
    CommonPopup* ShowMessageBox(mirel2d::Node* parent, Utf8View textId, int key = kTagMessageBox);
    CommonPopup* ShowMessageBoxText(mirel2d::Node* parent, Utf8View text, int key = kTagMessageBox);
    /// A box with answers: `{handler, &Handler::Handler_Yes}`, or a lambda that takes the box.
    CommonPopup* ShowMessageBoxC(mirel2d::Node* parent, Utf8View textId, int key, eCommonPopupKind kind,
                                 eCommonPopupBtn buttons, BoxAnswer ok = {}, BoxAnswer no = {});
    CommonPopup* ShowMessageBoxCText(mirel2d::Node* parent, Utf8View text, int key, eCommonPopupKind kind,
                                     eCommonPopupBtn buttons, BoxAnswer ok = {}, BoxAnswer no = {});
    /// The two usual cases of that, on the current scene: a question with yes and no, and a box with one button.
    CommonPopup* AskYesNo(Utf8View text, int key, BoxAnswer yes, BoxAnswer no = {});
    CommonPopup* Tell(Utf8View text, int key = kTagMessageBox);

    /// Convert in place, to at most 2,047 bytes. False only for a null text.
    static bool EasyEucKrToUtf8(Z4String* text);
    static bool EasyUtf8ToEucKr(Z4String* text);

    // ---- What the server tells the game as a whole (GameSystemMessages.cpp) ----

    PagedRecords<S_FINALBET_INFO>& GetFinalBetList(BetListKind kind);
    PagedRecords<S_JOIN_LOTTO_INFO>& GetLottoList(BetListKind kind);
    /// The games for money on boards of that many lines.
    const std::vector<S_FINALBATTLE_INFO>& GetFinalBattleBetList(int lines) const;
    const AwaitedPages& GetAwaitedBets() const { return m_awaitedBets; }
    const AwaitedPages& GetAwaitedLottoEntries() const { return m_awaitedLottoEntries; }
    const auto& GetOngoingFinalBets() const { return m_ongoingFinalBetMap; }
    const auto& GetOngoingLottos() const { return m_ongoingLottoMap; }
    /// Forgets all of these lists, which belong to the account that was signed in.
    void ClearBetRecords();
    /// Tells the player that no more bets can be placed.
    void BettingOverNotify();
    /// Shows the estimate of the room's position, if it is known.
    bool CheckCalcPower(int roomNum);
    /// Of all boards.
    EstimateCache& GetEstimates() { return m_lastCalcResult; }
    /// For a player who is back in the game: the one that is still open was not answered.
    void AskForLostEstimate();

    // ---- Invitations and challenges (GameSystemInvitations.cpp) ----

    /// Whether an invitation may be shown. When it may not, the inviter has been refused where that is due.
    bool WithGameConmmonCheck(Utf16View invitedId, const USERINFO_C_INVITE& inviter, std::int64_t autoMatchingSeq,
                              MatchBoard board);
    void SendRefuseLogic(int userNum, Utf16View id, int code, std::int64_t autoMatchingSeq, MatchBoard board);
    /// Opens the challenge popup; without a nickname, for the other player of the room.
    void SendChallengeLogic(int roomNum, Utf16View nickname = {});
    void RecvChallengeLogic(const BDPLAY& challenge);
    /// Whether the user is not blocked and can afford a game.
    bool CheckInviteTargetUser(Utf16View id, std::int64_t money, int premiumCode, bool premiumFlag) const;

    // ---- Premium items and rewards (GameSystemRewards.cpp) ----

    /// True, with a notice, when the player's premium grade forbids taking another premium item.
    bool CheckProcessBuyMobilePremiumItem(bool fromMailBox);
    bool CheckMailBoxFromReward(int rewardId) const;
    /// Whether the reward holds a premium item.
    bool CheckMobilePremiumItem(int rewardId) const;
    /// The animation of a bonus item; null for any other.
    static const char* GetItemSceneNameByItemCode(int itemCode);

    // ---- Results, ranks and titles (GameSystemTexts.cpp); amounts are in text/MoneyText.h ----

    static void GetZurivResult(int winnerColour, int resultKind, int scoreTenths, Z4String& text);
    /// False for a level outside 0 to 109. Those and the unused levels 64 to 100 leave the text as it is.
    static bool GetZurivRankString(int level, Z4String& text, bool nineRank = false, bool nineRankFlag = false,
                                   bool live = false, bool plain = false);
    /// The usual text of a level ("3d"); empty for a level without one.
    static Z4String RankText(int level);
    static bool GetZurivRankStringByNineRank(int level, Z4String& text, bool flag);
    /// The two title lines of the active room; empty without one.
    bool GetTitleInfo1(Z4String& text) const;
    bool GetTitleInfo2(Z4String& text) const;
    std::int64_t GetFreeRefillMoney() const;
    /// By how many grades two levels differ.
    static int GetHandicap(int levelA, int levelB);
    /// A certainty of an estimate, or 0 when it is too small to count.
    static int GetCalcPowerValue(int value);

    // ---- Controls by name (GameSystemControls.cpp) ----
    // Each returns the control, or null when the layer has none of that name and class.

    static cImgNumber* ShowNode(CCZ4UILayer* layer, Utf8View name, bool show);
    static CCZ4Layer* ShowZ4Layer(CCZ4UILayer* layer, Utf8View name, bool show);
    static mirel2d::CCZ4Sprite* ShowZ4Sprite(CCZ4UILayer* layer, Utf8View name, bool show);
    static mirel2d::CCZ4Font* ShowZ4Font(CCZ4UILayer* layer, Utf8View name, bool show);
    static mirel2d::CCZ4MenuItemSprite* ShowZ4MenuItem(CCZ4UILayer* layer, Utf8View name, bool show);
    static mirel2d::CCZ4MenuItemSprite* EnableZ4MenuItem(CCZ4UILayer* layer, Utf8View name, bool enable);
    static mirel2d::CCZ4MenuItemSprite* ShowEnableZ4MenuItem(CCZ4UILayer* layer, Utf8View name, bool show,
                                                             bool enable);
    /// Give a button another picture.
    static mirel2d::CCZ4MenuItemSprite* NormalSpriteMenuItem(CCZ4UILayer* layer, Utf8View name, const char* file,
                                                             const char* scene);
    static mirel2d::CCZ4MenuItemSprite* DisableSpriteMenuItem(CCZ4UILayer* layer, Utf8View name, const char* file,
                                                              const char* scene);
    static cImgNumber* SetImgNumber(CCZ4UILayer* layer, Utf8View name, int value);
    /// Unless `plainDigits`, in the image font's second set of digits.
    static cImgNumber* SetImgNumberToAString(CCZ4UILayer* layer, Utf8View name, int value, bool plainDigits);
    static cImgNumber* SetImgNumberMoneyToKorAccount(CCZ4UILayer* layer, Utf8View name, std::int64_t amount,
                                                     bool shortForm);
    static mirel2d::CCZ4Font* SetFontString(CCZ4UILayer* layer, Utf8View name, Utf8View text);
    /// Lets a button show one label or the other by its state.
    static CCZ4MenuItemSpriteEx* ApplyButtonText(CCZ4UILayer* layer, Utf8View button, Utf8View normalLabel,
                                                 Utf8View selectLabel);

    /// Sets the largest size at which the text fits the label. False, and the old size, when none does.
    static bool Z4FontSetAutoSize(mirel2d::CCZ4Font* label, int largest, int smallest);
    /// Puts on the label as much of the text from byte `start` as fits one line, and at least one character.
    /// Returns where the next line starts, or -1 after the last.
    static int Z4FontSetLineText(mirel2d::CCZ4Font* label, Utf8View text, int start);
    /// The same counted in letters; it only finds the break and leaves the label as it is.
    static int Z4FontSetLineTextEx(CCZ4FontEx* label, const cLetterList& letters, int start);

    // ---- A player's decisions in a room (GameSystemActions.cpp) ----

    /// Answers whether dead stones may be marked in the active room.
    void SendMarkDead(bool allow);
    void SendMarkDeadOK(mirel2d::Node* = nullptr) { SendMarkDead(true); }
    void SendMarkDeadFalse(mirel2d::Node* = nullptr) { SendMarkDead(false); }
    void SendAgresAutoScore(int roomNum, bool agree);
    /// Applies the opponent's answer about dead stones; false when it is not for the game on screen.
    bool MakeDeadOKCommonLogic(const BDUSER& user, bool allowed);
    /// Who played that move of a rule board, and how many stones it took.
    static void TurnCaptureStoneCount(int boardId, int moveNum, eStone& colour, int& count);
    static void GamePlayTurnSound(int captureCount);
    void RequestGiveup(int roomNum);
    void RequestOutRoom(mirel2d::Node* = nullptr);
    /// Leaves the active room for the premium tab of the shop.
    void RequestOutRoomMoveShop();
    /// The same from anywhere.
    void ShowBenefitsInShop();
    /// To watch a game, from any screen that the player may leave.
    void RoomIn(int roomNum, Utf16View password = {});
    void ProcessForcePutEnd(int roomNum, Utf16View text);
    void ProcessCountHouseResult(int roomNum, const CALCRESULT2& result);
    /// Counts the last twenty games, one bit each.
    static void GetRecentScore(std::uint32_t playedFlags, std::uint32_t winFlags, int& wins, int& losses);

    // ---- Paid services (GameSystemServices.cpp) ----

    /// The estimate, the game against the AI, the hint and the try-out board. Each checks who may use it and at
    /// what price, and then opens it or says why not.
    void UseCalcPower(mirel2d::Node* parent, int boardId);
    void UseAIPlay();
    void UseAIStroke(bool inAIGame);
    void UseNoabogi(mirel2d::Node* parent, int boardId, int moveOffset);
    static Z4String GetPremiumStringByPremiumCodeType(int premiumCode, int premiumType);
    /// 0 to 12.
    static int GetMoneyLevel(std::int64_t money);
    static Z4String GetMoneyLevelString(int level);

    // ---- Betting (GameSystemBetting.cpp) ----

    enum SectionBettingState : int {
        kBettingPossible = 0,
        kBettingLimitReached = -1,
        kBettingWrongSection = -2,
        kBettingClosed = -3,
    };

    /// Whether one more bet is allowed after that many in a section.
    bool CheckBettingCount(int placed) const;
    /// Sections count from 1.
    SectionBettingState PossibleSectionBetting(int roomNum, int section) const;
    void RequestBeMoneyRecord(mirel2d::Node* = nullptr);
    void RequestBeMoneyRecord9(mirel2d::Node* = nullptr);
    /// `lists` is a sum of BetListKind.
    void RequestBetRecord(int page, int pageSize, int lists);
    void RequestBetLottoRecord(int page, int pageSize, int lists);

    // ---- Nicknames and words (GameSystemWords.cpp) ----

    enum NickNameCheck : int { kNickOk = 0, kNickBadWord = 10, kNickNotAllowed = 11, kNickWrongLength = 12 };

    NickNameCheck LocalCheckNewNickName(Utf8View nickname) const;
    /// Whether the whole text, apart from case and spaces, is one of the string table's denied words.
    static bool CheckNickDenyByWord(Utf8View text);
    /// The space and the ASCII punctuation.
    static bool IsFilterExceptionWord(char16_t unit);
    /// Whether the player is still banned from chatting.
    bool CheckBanChat() const;

    // ---- Sign-in, network and maintenance (GameSystemChecks.cpp) ----

    /// False, with the reconnect question, when the device has no network.
    bool CheckNetworkStateType1();
    /// True for a guest, who is asked to sign in.
    bool ProcessGuestCheck();
    bool IsGuestMode() const;
    /// Closes both sockets and returns to the intro, unless that is the current scene.
    void ForceIntro(mirel2d::Node* = nullptr);
    /// True, and the reason, for a negative code.
    static bool CheckError_EnterChannel(Z4String& text, int code);
    bool CheckIOSConnectedChannel() const;
    /// 0 when an offer of automatic matching may be shown, else the code to refuse it with.
    int CheckPossibilityMatching() const;
    /// While any such object is listed the player counts as busy. It is not retained and must remove itself.
    void AddInterruptMatingObj(const mirel2d::Ref* object) { m_interruptMatchingObjs.insert(object); }
    void RemoveInterruptMatingObj(const mirel2d::Ref* object) { m_interruptMatchingObjs.erase(object); }
    /// True, with a notice, while the server is under maintenance.
    bool ProcessMaintance();
    void RequestNotificationPermission();
    /// The keyboard of this platform keeps no text.
    void SoftwareKeyboardTextClear() {}
    void ShowWaitPopup();
    void ShowSettingPopup();
    /// Tab 0 friends, 1 notes, 2 settings.
    void ShowCommunityPopup(int tab, eCommunityNoteType noteBox);

    // ---- Room names and the terms of a game (GameSystemTerms.cpp) ----

    /// The lobby's groups of rooms, in the order in which it lists them. A match between two sites comes before one
    /// within a site.
    enum RoomGroup {
        kNoRoomGroup = -1,
        kLiveGroup,
        kEndedLiveGroup,
        kFeaturedGroup,
        kLeaguerAcrossGroup,
        kLeaguerGroup,
        kNineRankGroup,
        kBigAcrossGroup,
        kBigGroup,
        kNormalAcrossGroup,
        kNormalGroup,
        kOrdinaryGroup,
        kEndedBettingGroup,
    };
    static RoomGroup FindRoomGroup(const ROOM_MOD_INFO* room);
    static void MakeRoomName(Z4String& name, const ROOM_MOD_INFO* room);
    /// Why the user cannot be invited; empty when nothing speaks against it.
    Z4String CheckWithPlayError(const SMALLUSERINFO* user, MatchBoard board) const;
    static Z4String ColourSetIndexToString(int index);
    static Z4String PlayTypeIndexToString(int index);
    static Z4String LimitTimeIndexToString(int index);
    static Z4String SecondTimeIndexToString(int index);
    static Z4String SecondCountIndexToString(int index);
    static Z4String PlayTimeIndexString(int index);
    static Z4String HandicapDumIndexToString(int index);
    static Z4String HandicapIndexToString(int index);
    static Z4String DumIndexToString(int index);
    static Z4String DumIndexToString2(int index);

private:
    static mirel2d::Node* CurrentScene();

    void RegisterMessages();
    void PP_RES_CALC_POWER_RESULT(const ProtoMSG::RES_SV_CALC_POWER_RESULT& message);
    void PP_RES_CALC_POWER_ERROR(const ProtoMSG::RES_SV_CALC_POWER_ERROR& message);
    void PP_CSV_USERINFO(const ProtoMSG::MSG_SV_USERINFO& message);
    void PP_RES_SV_FREEREFILL_COUNT(const ProtoMSG::RES_SV_FREEREFILL_COUNT& message);
    void PP_RES_FINALBET_INFO(const ProtoMSG::RES_SV_FINALBET_INFO& message);
    void PP_RES_SV_JOIN_LOTTO_INFO(const ProtoMSG::RES_SV_JOIN_LOTTO_INFO& message);
    void PP_RES_SV_FINALBATTLEBET_INFO(const ProtoMSG::RES_SV_FINALBATTLEBET_INFO& message);
    void PP_RES_SELF_VERIFY(const ProtoMSG::RES_SV_SELF_VERIFY& message);
    void PP_MSG_MOBILE_PREMIUM_INFO(const ProtoMSG::PROTO_MSG_MOBILE_PREMIUM_INFO& message);
    void ForgetAwaited();
    /// Shows the banner of a new one, unless the player is in the middle of a game or still has to choose a name.
    void AnnounceLiveMatch(mirel2d::Ref* sender);
    void OnGameResult(mirel2d::Ref*) { ClosePopupsAbout(PopupSubject::Game); }
    /// Hands an estimate to its room and to the open estimate popup; false when either is missing.
    bool ShowEstimate(int roomNum, const CALCRESULT2& estimate);

    PagedRecords<S_FINALBET_INFO> m_proFinalBetList, m_nineDanFinalBetList, m_eightDanFinalBetList;
    std::map<std::string, S_FINAL_ONGOING_BET_INFO> m_ongoingFinalBetMap;
    std::vector<S_FINALBATTLE_INFO> m_finalBattleBetList, m_finalBattleBetList9;
    PagedRecords<S_JOIN_LOTTO_INFO> m_lottoProList, m_lottoNineDanList, m_lottoEightDanList;
    std::map<std::string, S_JOIN_LOTTO_INFO> m_ongoingLottoMap;
    AwaitedPages m_awaitedBets, m_awaitedLottoEntries;

    GameConfigValues m_gameConfig;
    bool m_moveShopAfterOutRoom = false;
    std::map<int, stTAG_KIND> m_tagKindMap;
    tagPOINTTTYPE m_targetPoint = kNoBoardPoint;
    std::list<mirel2d::RefPtr<RoomBase>> m_roomList;
    int m_activeRoomNum = kNoRoom;
    ScoreMap m_lastCalcOwnerMap{}; ///< Of the last estimate or count.
    EstimateCache m_lastCalcResult;
    std::set<const mirel2d::Ref*> m_interruptMatchingObjs;
    Registrations m_listening{this};
};

inline GameSystemMgr* GameSystem() {
    return GameSystemMgr::sharedClass();
}

/// As a member of a popup or a row: the player counts as busy for matching and invitations while it lives.
class MatchingInterrupter {
public:
    explicit MatchingInterrupter(const mirel2d::Ref* owner) : m_owner(owner) {
        GameSystem()->AddInterruptMatingObj(owner);
    }
    MatchingInterrupter(const MatchingInterrupter&) = delete;
    MatchingInterrupter& operator=(const MatchingInterrupter&) = delete;
    ~MatchingInterrupter() {
        if (GameSystemMgr* system = GameSystemMgr::existing())
            system->RemoveInterruptMatingObj(m_owner);
    }

private:
    const mirel2d::Ref* m_owner;
};

/// A duration in hours, minutes and seconds; empty for none.
Z4String SecondToTimeString(int seconds);
