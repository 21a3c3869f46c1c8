// What each event holds. Its keys are those that the publisher's statistics expect, spelling and all.

#include "analytics/Q9orvunLogAPI.h"

namespace {

// These numbers are sent as "I_LogId", so a new entry in the middle would shift every unnumbered
// one after it up to the next explicit value. The first group runs from 1 to 10.
enum LogFamily {
    kAccountLog = 1,
    kExchangeLog,
    kPlayLog,
    kItemLog,
    kCharacterLog,
    kInvitationLog,
    kMissionLog,
    kEventLog,
    kMailBoxLog,
    kSocialLog,
    // The count restarts at 101 and ends with 108 for the rankings. The first group names its time
    // "Now"; these families use other keys, such as "ins_date" or "start_date".
    kGambleLog = 101,
    kBetGameLog,
    kDiamondLog,
    kRewardLog,
    kInvitationRewardLog,
    kAIGameLog,
    kStudyLog,
    kRankingLog,
};

} // namespace

// The player id is sent exactly as the caller passes it, under the key that InviteFriend uses too.
void Q9orvunLogAPI::Join(Time now, Text playerId) const {
    Send(kAccountLog, 1, {{"Now", ConvertLogTime(now)}, {"Hashed_talk_user_id", playerId}});
}

// The balances are 64-bit and are sent as the caller gives them. Who logged in is not a field
// here: Send adds it from the stored account, so SetAccount must come before this call.
void Q9orvunLogAPI::Login(Time now, int level, int64_t diamonds, int64_t money, int loginType) const {
    Send(kAccountLog, 2,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"MyCash", diamonds},
          {"MyGold", money},
          {"uflag", loginType}});
}

// Has the same fields as Login, so the two can be compared: "MyCash" 500 at login and 420 at
// logout shows 80 fewer diamonds. The stored account outlives the logout, so the event still names
// its user.
void Q9orvunLogAPI::Logout(Time now, int level, int64_t diamonds, int64_t money, int loginType) const {
    Send(kAccountLog, 3,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"MyCash", diamonds},
          {"MyGold", money},
          {"uflag", loginType}});
}

// The time is the only field; the user is known by the "I_PCSeq" that Send adds.
void Q9orvunLogAPI::Withdrawal(Time now) const {
    Send(kAccountLog, 4, {{"Now", ConvertLogTime(now)}});
}

// A further event with its own detail id, 5. It does not take back an earlier Withdrawal, so a
// reader has to look at both.
void Q9orvunLogAPI::WithdrawalCancel(Time now) const {
    Send(kAccountLog, 5, {{"Now", ConvertLogTime(now)}});
}

// Start and end carry the same fields and differ in the detail id, 6 against 7. Their "Now" values
// give the time the patch took.
void Q9orvunLogAPI::PatchStart(Time now, int os, int patchCount) const {
    Send(kAccountLog, 6, {{"Now", ConvertLogTime(now)}, {"OS", os}, {"PatchCount", patchCount}});
}

void Q9orvunLogAPI::PatchEnd(Time now, int os, int patchCount) const {
    Send(kAccountLog, 7, {{"Now", ConvertLogTime(now)}, {"OS", os}, {"PatchCount", patchCount}});
}

// Has no level, so it can be sent before a login; "I_PCSeq" is then empty unless an account has
// been set.
void Q9orvunLogAPI::AppStart(Time now, int os) const {
    Send(kAccountLog, 8, {{"Now", ConvertLogTime(now)}, {"OS", os}});
}

// Same fields as AppStart under detail id 9, so the two times can be set against each other.
void Q9orvunLogAPI::LoadingEnd(Time now, int os) const {
    Send(kAccountLog, 9, {{"Now", ConvertLogTime(now)}, {"OS", os}});
}

// The family's one event here, with detail id 2 rather than 1. Cash and points each have a used
// and a received side, so one event covers both directions: 10 cash for 1000 points is UseCash 10
// and GetPoint 1000, with the other two at 0.
void Q9orvunLogAPI::CashExchange(Time now, int level, int characterIdx, int characterLevel, int itemIdx,
                                 int useCash, int getCash, int usePoint, int getPoint) const {
    Send(kExchangeLog, 2,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"CharacterLevel", characterLevel},
          {"ItemIdx", itemIdx},
          {"UseCash", useCash},
          {"GetCash", getCash},
          {"UsePoint", usePoint},
          {"GetPoint", getPoint}});
}

// Stage and level are neighbouring ints, stage first. GameEnd takes no stage, so this event is the
// one that records it.
void Q9orvunLogAPI::GameStart(Time now, Text playMode, int stage, int level, int characterIdx, int characterLevel,
                              int type, int itemIdx, int petIdx, int weaponIdx, int playKey) const {
    Send(kPlayLog, 1,
         {{"Now", ConvertLogTime(now)},
          {"PlayMode", playMode},
          {"Stage", stage},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"CharacterLevel", characterLevel},
          {"Type", type},
          {"ItemIdx", itemIdx},
          {"PetIdx", petIdx},
          {"WeaponIdx", weaponIdx},
          {"PlayKey", playKey}});
}

// The used items go out as one string made by the caller, not as a JSON array, although the key
// begins with "arr". The result is a string too, while score and play time are numbers. Amounts
// are in cash and gold here, not in cash and points.
void Q9orvunLogAPI::GameEnd(Time now, Text playMode, int level, int type, int itemIdx, Text usedItems, int playTime,
                            int score, Text result, int playKey, int getCash, int useCash, int getGold,
                            int useGold) const {
    Send(kPlayLog, 2,
         {{"Now", ConvertLogTime(now)},
          {"PlayMode", playMode},
          {"Level", level},
          {"Type", type},
          {"ItemIdx", itemIdx},
          {"arrUseItem", usedItems},
          {"PlayTime", playTime},
          {"Score", score},
          {"Result", result},
          {"PlayKey", playKey},
          {"GetCash", getCash},
          {"UseCash", useCash},
          {"GetGold", getGold},
          {"UseGold", useGold}});
}

// Records the shop entry alone; the price is not a field and has to be found through "ShopID".
void Q9orvunLogAPI::ItemBuy(Time now, int level, int shopId) const {
    Send(kItemLog, 1, {{"Now", ConvertLogTime(now)}, {"Level", level}, {"ShopID", shopId}});
}

// Only received amounts are sent, since a sale uses up neither cash nor points.
void Q9orvunLogAPI::ItemSell(Time now, int level, int characterIdx, int characterLevel, int itemIdx, int getCash,
                             int getPoint) const {
    Send(kItemLog, 2,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"CharacterLevel", characterLevel},
          {"ItemIdx", itemIdx},
          {"GetCash", getCash},
          {"GetPoint", getPoint}});
}

// Both levels come from the caller and neither is derived, so a rise from 3 to 5 is one event with
// 3 and 5. "CharacterLevel" is a separate value from the item's two levels.
void Q9orvunLogAPI::ItemUpgragde(Time now, int level, int characterIdx, int characterLevel, int itemIdx,
                                 int beforeLevel, int afterLevel, int useCash, int usePoint) const {
    Send(kItemLog, 3,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"CharacterLevel", characterLevel},
          {"ItemIdx", itemIdx},
          {"BeforeLevel", beforeLevel},
          {"AfterLevel", afterLevel},
          {"UseCash", useCash},
          {"UsePoint", usePoint}});
}

// The parameters take the received amount before the used one. Each value is tied to its key by
// name below, so a new parameter order needs no change in the fields, but every caller must follow
// it.
void Q9orvunLogAPI::ItemLottery(Time now, int level, int characterIdx, int characterLevel, int itemIdx, int getCash,
                                int useCash, int getPoint, int usePoint) const {
    Send(kItemLog, 4,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"CharacterLevel", characterLevel},
          {"ItemIdx", itemIdx},
          {"GetCash", getCash},
          {"UseCash", useCash},
          {"GetPoint", getPoint},
          {"UsePoint", usePoint}});
}

// There is no character level here. "MyCash" and "MyPoint" are sent as given, next to the amounts
// used; whether they are taken before or after the payment is up to the caller.
void Q9orvunLogAPI::CharacterBuy(Time now, int level, int characterIdx, int useCash, int myCash, int usePoint,
                                 int myPoint) const {
    Send(kCharacterLog, 1,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"UseCash", useCash},
          {"MyCash", myCash},
          {"UsePoint", usePoint},
          {"MyPoint", myPoint}});
}

// Mirrors ItemSell without an item: the character itself is what was sold.
void Q9orvunLogAPI::CharacterSell(Time now, int level, int characterIdx, int characterLevel, int getCash,
                                  int getPoint) const {
    Send(kCharacterLog, 2,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"CharacterLevel", characterLevel},
          {"GetCash", getCash},
          {"GetPoint", getPoint}});
}

// Leaves out "CharacterLevel", as the levels before and after already state it.
void Q9orvunLogAPI::CharacterUpgragde(Time now, int level, int characterIdx, int beforeLevel, int afterLevel,
                                      int useCash, int usePoint) const {
    Send(kCharacterLog, 3,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"BeforeLevel", beforeLevel},
          {"AfterLevel", afterLevel},
          {"UseCash", useCash},
          {"UsePoint", usePoint}});
}

// The same parameters and fields as CharacterBuy. The detail id, 4 against 1, is all that tells a
// drawn character from a bought one, so calling the wrong method raises no error.
void Q9orvunLogAPI::characterLottery(Time now, int level, int characterIdx, int useCash, int myCash, int usePoint,
                                     int myPoint) const {
    Send(kCharacterLog, 4,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"UseCash", useCash},
          {"MyCash", myCash},
          {"UsePoint", usePoint},
          {"MyPoint", myPoint}});
}

// Stands under log id 6. What an invitation later brings is logged under 105, by SendInviteEvent
// and SendInviteReward.
void Q9orvunLogAPI::InviteFriend(Time now, int level, int characterIdx, int characterLevel, Text playerId) const {
    Send(kInvitationLog, 1,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"CharacterLevel", characterLevel},
          {"Hashed_talk_user_id", playerId}});
}

// The item's key is "Itemidx" here but "ItemIdx" in the other events. JSON keys are
// case-sensitive, so the two must not be made alike.
void Q9orvunLogAPI::Mission(Time now, int level, int characterIdx, int characterLevel, int missionIdx, int itemIdx,
                            int getCash, int getPoint) const {
    Send(kMissionLog, 1,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"CharacterLevel", characterLevel},
          {"MissionIdx", missionIdx},
          {"Itemidx", itemIdx},
          {"GetCash", getCash},
          {"GetPoint", getPoint}});
}

// The received amounts are cash and gold, as in the two mailbox events, where Mission has cash and
// points.
void Q9orvunLogAPI::Event(Time now, int level, int eventCount, int getCash, int getGold) const {
    Send(kEventLog, 1,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"EventCount", eventCount},
          {"GetCash", getCash},
          {"GetGold", getGold}});
}

// Shares log id 9 with MailBox_Present. This one names the play mode, the other names the sender.
void Q9orvunLogAPI::MailBox_Ranking(Time now, int level, Text playMode, int getCash, int getGold) const {
    Send(kMailBoxLog, 1,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"PlayMode", playMode},
          {"GetCash", getCash},
          {"GetGold", getGold}});
}

// The sender goes under "SendUserID"; the social events use "ReceiveUserID" for the opposite side.
void Q9orvunLogAPI::MailBox_Present(Time now, int level, Text sender, int getCash, int getGold) const {
    Send(kMailBoxLog, 2,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"SendUserID", sender},
          {"GetCash", getCash},
          {"GetGold", getGold}});
}

// The three social events hold the same five fields and are told apart by detail ids 1, 2 and 3
// alone.
void Q9orvunLogAPI::TicketSend(Time now, int level, int characterIdx, int characterLevel, Text receiver) const {
    Send(kSocialLog, 1,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"CharacterLevel", characterLevel},
          {"ReceiveUserID", receiver}});
}

void Q9orvunLogAPI::Request(Time now, int level, int characterIdx, int characterLevel, Text receiver) const {
    Send(kSocialLog, 2,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"CharacterLevel", characterLevel},
          {"ReceiveUserID", receiver}});
}

void Q9orvunLogAPI::Showoff(Time now, int level, int characterIdx, int characterLevel, Text receiver) const {
    Send(kSocialLog, 3,
         {{"Now", ConvertLogTime(now)},
          {"Level", level},
          {"CharacterIdx", characterIdx},
          {"CharacterLevel", characterLevel},
          {"ReceiveUserID", receiver}});
}

// The log id, 101, is also the detail id, as in each family here that has a single unnumbered kind
// of event. The two times must not be mixed up: the play's goes to "play_date", the moment of
// logging to "ins_date". Stake and commission are 64-bit. The key "commision" has to keep its
// single s.
void Q9orvunLogAPI::gamble(int no, Text playNo, Time played, Text blackUserNo, Text blackId, int blackRank,
                           Text whiteUserNo, Text whiteId, int whiteRank, int64_t stake, Text result,
                           int64_t commission, Time now) const {
    Send(kGambleLog, kGambleLog,
         {{"no", no},
          {"play_no", playNo},
          {"play_date", ConvertLogTime(played)},
          {"black_userno", blackUserNo},
          {"black_id", blackId},
          {"black_rank", blackRank},
          {"white_userno", whiteUserNo},
          {"white_id", whiteId},
          {"white_rank", whiteRank},
          {"bet_money", stake},
          {"result1", result},
          {"commision", commission},
          {"ins_date", ConvertLogTime(now)}});
}

// Holds a number and nothing else, under the key "no" that gamble uses as well. Log and detail id
// are both 102.
void Q9orvunLogAPI::bet_game_info(int no) const {
    Send(kBetGameLog, kBetGameLog, {{"no", no}});
}

// The change and the balances before and after are three separate arguments, and nothing here
// checks that they agree. The cause is an unscoped enum and turns into its number, so kDiaFromMail
// is sent as 2. The last argument is a shop id or a mail id, and "check_type2" tells which.
void Q9orvunLogAPI::Dia_Log(Time now, Text cn, Text id, int64_t change, int64_t before, int64_t after, int gained,
                            DiaLogType cause, int64_t shopOrMailId) const {
    Send(kDiamondLog, kDiamondLog,
         {{"ins_date", ConvertLogTime(now)},
          {"CN", cn},
          {"ID", id},
          {"change_dia", change},
          {"BeforeDia", before},
          {"AfterDia", after},
          {"check_type1", gained},
          {"check_type2", cause},
          {"check_data", shopOrMailId}});
}

// Sends both the time of logging and the mail's arrival, so the wait between them can be worked
// out. The count is 64-bit, the reward id and item kind are ints.
void Q9orvunLogAPI::Reward_log(Time now, Time mailArrived, Text cn, Text id, int64_t mailId, int rewardId,
                               int itemKind, int64_t count) const {
    Send(kRewardLog, kRewardLog,
         {{"ins_date", ConvertLogTime(now)},
          {"recv_mail_date", ConvertLogTime(mailArrived)},
          {"CN", cn},
          {"ID", id},
          {"mail_unique", mailId},
          {"reward_id", rewardId},
          {"item_type", itemKind},
          {"item_count", count}});
}

// Carries no time field. The two events of log id 105 thus differ in their keys as well as in the
// detail id.
void Q9orvunLogAPI::SendInviteEvent(int level, int os) const {
    Send(kInvitationRewardLog, 1, {{"Level", level}, {"OS", os}});
}

// Names its time "ins_date" and gives a number of users, not their ids.
void Q9orvunLogAPI::SendInviteReward(Time now, int userCount) const {
    Send(kInvitationRewardLog, 2, {{"ins_date", ConvertLogTime(now)}, {"UserCount", userCount}});
}

// The mark is sent as "unique_value" and must be passed again to AIPlayEnd. It travels as a
// double, so it is exact up to 2^53, which is 9007199254740992.
void Q9orvunLogAPI::AIPlayStart(int64_t gameMark, Time now, Text id, int premiumCode, int64_t price) const {
    Send(kAIGameLog, 1,
         {{"unique_value", gameMark},
          {"start_date", ConvertLogTime(now)},
          {"user_id", id},
          {"premium_code", premiumCode},
          {"play_money", price}});
}

// Repeats neither user nor price; a reader finds them through the start event with the same mark.
void Q9orvunLogAPI::AIPlayEnd(int64_t gameMark, Time now) const {
    Send(kAIGameLog, 2, {{"unique_value", gameMark}, {"end_date", ConvertLogTime(now)}});
}

// From here on the time's key is "Ins_Date" with capitals, unlike the "ins_date" of the events
// above. The amount paid goes out as "UseGold".
void Q9orvunLogAPI::PlayMyosu(Time now, Text cn, Text id, int group, int stage, int paid) const {
    Send(kStudyLog, 1,
         {{"Ins_Date", ConvertLogTime(now)},
          {"CN", cn},
          {"ID", id},
          {"GroupID", group},
          {"MyosuID", stage},
          {"UseGold", paid}});
}

// Same fields as PlayMyosu; detail id 2 marks the repeated try.
void Q9orvunLogAPI::MyosuRetry(Time now, Text cn, Text id, int group, int stage, int paid) const {
    Send(kStudyLog, 2,
         {{"Ins_Date", ConvertLogTime(now)},
          {"CN", cn},
          {"ID", id},
          {"GroupID", group},
          {"MyosuID", stage},
          {"UseGold", paid}});
}

// Has no amount, so nothing in the record says whether the hint was paid for.
void Q9orvunLogAPI::MyosuHint(Time now, Text cn, Text id, int group, int stage) const {
    Send(kStudyLog, 3,
         {{"Ins_Date", ConvertLogTime(now)}, {"CN", cn}, {"ID", id}, {"GroupID", group}, {"MyosuID", stage}});
}

// The course goes under "StudyGroupID", apart from the "GroupID" of the three events before, and
// its price under "UseDia", not "UseGold".
void Q9orvunLogAPI::StudyBuy(Time now, Text cn, Text id, int course, int price) const {
    Send(kStudyLog, 4,
         {{"Ins_Date", ConvertLogTime(now)}, {"CN", cn}, {"ID", id}, {"StudyGroupID", course}, {"UseDia", price}});
}

// The bound is sent as "MaxValue" and its kind as "Type", so the two must be read together. Year
// and month are plain numbers given by the caller and are not taken from now, which allows a
// reward for an earlier month.
void Q9orvunLogAPI::NineRankReward(Time now, Text cn, Text id, int boundKind, int bound, int year, int month,
                                   int rank, int reward) const {
    Send(kRankingLog, 1,
         {{"Ins_Date", ConvertLogTime(now)},
          {"CN", cn},
          {"ID", id},
          {"Type", boundKind},
          {"MaxValue", bound},
          {"Year", year},
          {"Month", month},
          {"Rank", rank},
          {"RewardDia", reward}});
}
