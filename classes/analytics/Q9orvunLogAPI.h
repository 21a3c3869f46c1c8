/*
 * Turns events of the account, the shop and play into numbered log records. Each event method
 * picks a log id, a detail id and its fields and passes them to Send, which adds the account's
 * code and goes on to SendGameLog. SetAccount has to run first for an event to carry a user.
 * SendGameLog is static and takes the code from the object it is given, so a caller with a ready
 * object goes past the stored account.
 */
#pragma once

#include "Z4String.h"
#include "mirel2d/base/Ref.h"

#include <cstdint>
#include <initializer_list>
#include <map>
#include <string>
#include <utility>
#include <variant>

namespace picojson {
// Declared only, so that users of this header need not include picojson. A map of strings to this
// type is what picojson calls an object, so the definition can take one directly.
class value;
}

// The numbers are sent as they stand in Dia_Log's "check_type2", so existing ones must keep their
// values.
enum DiaLogType : uint32_t { kDiaSpentOnGoods = 1, kDiaFromMail = 2 };

/// "2024-03-05 07:08:09" in the device's zone; empty for a time that has no date.
std::string ConvertLogTime(int64_t seconds);

/// The analytics events: each is a flat JSON object that goes to the login SDK at once. Reached through
/// GetLogAPI(). Senders pass the device's clock, `Clock::wallSeconds()`, as `now`.
class Q9orvunLogAPI : public mirel2d::Ref {
public:
    using Time = int64_t; ///< seconds since 1970
    using Text = const std::string&;

    /// Whose events follow. Set by every accepted login, and kept over a logout.
    void SetAccount(std::string userCode, int siteNo) {
        // Send reads this anew for each event. Until the first call it is empty, and events go out
        // with an empty "I_PCSeq".
        m_strPCSeq = std::move(userCode);
        m_strSiteNo = std::to_string(siteNo);
    }

    /// Hands over an event's "I_LogId", "I_LogDetailId", "I_PCSeq" and "I_LogDes". Throws when one of the first
    /// three is missing or of another type.
    static void SendGameLog(std::map<std::string, picojson::value>& event);

    /// "3-1,7-2" and "5-1-2,9-3-4". Nothing happens with a null argument.
    static void ConvertLogCommaCnt(const std::map<int, int>* counts, Z4String* text);
    static void ConvertLogCommaCntValue(const std::map<int, std::pair<int, int>>* counts, Z4String* text);

    // Account, session and play

    void Join(Time now, Text playerId) const;
    // Diamonds are sent as "MyCash" and money as "MyGold"; loginType becomes "uflag".
    void Login(Time now, int level, int64_t diamonds, int64_t money, int loginType) const;
    void Logout(Time now, int level, int64_t diamonds, int64_t money, int loginType) const;
    void Withdrawal(Time now) const;
    void WithdrawalCancel(Time now) const;
    void PatchStart(Time now, int os, int patchCount) const;
    void PatchEnd(Time now, int os, int patchCount) const;
    void AppStart(Time now, int os) const;
    void LoadingEnd(Time now, int os) const;
    // Here the used amount comes before the received one, while GameEnd and ItemLottery take the
    // received one first. All are plain ints, so swapped arguments compile without complaint.
    void CashExchange(Time now, int level, int characterIdx, int characterLevel, int itemIdx, int useCash,
                      int getCash, int usePoint, int getPoint) const;
    // The playKey is sent by GameStart and GameEnd alike, so a start and an end given the same key
    // can be matched.
    void GameStart(Time now, Text playMode, int stage, int level, int characterIdx, int characterLevel, int type,
                   int itemIdx, int petIdx, int weaponIdx, int playKey) const;
    void GameEnd(Time now, Text playMode, int level, int type, int itemIdx, Text usedItems, int playTime, int score,
                 Text result, int playKey, int getCash, int useCash, int getGold, int useGold) const;

    // Goods, characters and friends

    void ItemBuy(Time now, int level, int shopId) const;
    void ItemSell(Time now, int level, int characterIdx, int characterLevel, int itemIdx, int getCash,
                  int getPoint) const;
    void ItemUpgragde(Time now, int level, int characterIdx, int characterLevel, int itemIdx, int beforeLevel,
                      int afterLevel, int useCash, int usePoint) const;
    void ItemLottery(Time now, int level, int characterIdx, int characterLevel, int itemIdx, int getCash,
                     int useCash, int getPoint, int usePoint) const;
    // myCash and myPoint are balances that the caller supplies; they are not worked out from the
    // amounts used.
    void CharacterBuy(Time now, int level, int characterIdx, int useCash, int myCash, int usePoint,
                      int myPoint) const;
    void CharacterSell(Time now, int level, int characterIdx, int characterLevel, int getCash, int getPoint) const;
    void CharacterUpgragde(Time now, int level, int characterIdx, int beforeLevel, int afterLevel, int useCash,
                           int usePoint) const;
    void characterLottery(Time now, int level, int characterIdx, int useCash, int myCash, int usePoint,
                          int myPoint) const;
    void InviteFriend(Time now, int level, int characterIdx, int characterLevel, Text playerId) const;
    void Mission(Time now, int level, int characterIdx, int characterLevel, int missionIdx, int itemIdx,
                 int getCash, int getPoint) const;
    void Event(Time now, int level, int eventCount, int getCash, int getGold) const;
    void MailBox_Ranking(Time now, int level, Text playMode, int getCash, int getGold) const;
    void MailBox_Present(Time now, int level, Text sender, int getCash, int getGold) const;
    void TicketSend(Time now, int level, int characterIdx, int characterLevel, Text receiver) const;
    void Request(Time now, int level, int characterIdx, int characterLevel, Text receiver) const;
    void Showoff(Time now, int level, int characterIdx, int characterLevel, Text receiver) const;

    // Bets, rewards, the AI, problems and rankings

    void gamble(int no, Text playNo, Time played, Text blackUserNo, Text blackId, int blackRank, Text whiteUserNo,
                Text whiteId, int whiteRank, int64_t stake, Text result, int64_t commission, Time now) const;
    // Takes no time, and neither does SendInviteEvent; their records hold no date of their own.
    void bet_game_info(int no) const;
    void Dia_Log(Time now, Text cn, Text id, int64_t change, int64_t before, int64_t after, int gained,
                 DiaLogType cause, int64_t shopOrMailId) const;
    // Two times stand side by side: the moment of logging first, the mail's arrival second.
    void Reward_log(Time now, Time mailArrived, Text cn, Text id, int64_t mailId, int rewardId, int itemKind,
                    int64_t count) const;
    void SendInviteEvent(int level, int os) const;
    void SendInviteReward(Time now, int userCount) const;
    // The mark comes before the time here and in AIPlayEnd, and it is what ties the two events
    // together.
    void AIPlayStart(int64_t gameMark, Time now, Text id, int premiumCode, int64_t price) const;
    void AIPlayEnd(int64_t gameMark, Time now) const;
    void PlayMyosu(Time now, Text cn, Text id, int group, int stage, int paid) const;
    void MyosuRetry(Time now, Text cn, Text id, int group, int stage, int paid) const;
    void MyosuHint(Time now, Text cn, Text id, int group, int stage) const;
    void StudyBuy(Time now, Text cn, Text id, int course, int price) const;
    void NineRankReward(Time now, Text cn, Text id, int boundKind, int bound, int year, int month, int rank,
                        int reward) const;

private:
    // One entry of "I_LogDes". Numbers and strings are the two kinds of value Send can write, so a
    // time has to pass through ConvertLogTime first or it would go out as bare seconds.
    struct Field {
        // Not owned. Send copies it into the JSON object during the call; the events pass string
        // literals.
        const char* key;
        std::variant<int64_t, std::string> value;
    };

    // The list is read within the call and not kept, so temporary strings may stand in it. If a
    // key occurs twice, the later value wins. The order of the fields has no effect, as the JSON
    // object sorts them by key.
    void Send(int logId, int detailId, std::initializer_list<Field> description) const;

    std::string m_strSiteNo;
    std::string m_strPCSeq;
};
