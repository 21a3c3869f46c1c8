#pragma once

// The records of the static data files. A file is a bare array of one of them, and each names its file in `kFile`.
// The build makes the files from the tables in assets/tables/.
//
// Members that end in "Id" and hold a text are ids of the string table. An icon is an animation file and a scene.

#include "FixedText.h"

#include <cstdint>

enum ItemKind : int32_t {
    kItemDiamond = 1,
    kItemGold = 2,
    kItemBetPlus = 3,
    kItemBoard = 4, ///< runs out
    kItemPremiumSilver = 1101,
    kItemPremiumGold = 1201,
    kItemCounted = 2101,
    kItemTimed = 2201,
    kItemBetProtection = 3101, ///< counted
};

/// The two items that the code knows by their code.
inline constexpr int32_t kHintItemCode = 1002101;
inline constexpr int32_t kAIGameItemCode = 1002201;

enum GoodsPayType : int32_t { kPaidInGold = 1, kPaidInDiamonds = 2 };

#pragma pack(push, 1)

struct ZURIVBOARD_DATA {
    static constexpr char kFile[] = "data_client/boardconfig.dat";

    int32_t id; ///< the value of the setting "boardtype"
    int32_t itemCode;
    int32_t paid; ///< usable only while the player owns the item
    FixedUtf8<64> file;
    FixedUtf8<32> scene;   ///< on 19 lines; other sizes add "_9"
    FixedUtf8<64> rowFile; ///< its row in the settings
    FixedUtf8<32> rowScene;
};
static_assert(sizeof(ZURIVBOARD_DATA) == 204);

struct ZURIVBETITEM_DATA {
    static constexpr char kFile[] = "data_client/betconfig.dat";

    int32_t itemCode;
    int32_t shopId; ///< the offer that sells it
};
static_assert(sizeof(ZURIVBETITEM_DATA) == 8);

/// Who gets one step of a ranking's rewards. A ladder is searched from its first step.
struct RankBound {
    static constexpr int32_t kPercent = 1;

    int32_t unread0;
    int32_t kind; ///< kPercent, or anything else for a plain rank
    int32_t bound;

    /// Never while the rank or the number of ranked players is 0.
    bool admits(int rank, int rankedPlayers) const {
        const int64_t limit = bound;
        return rank > 0 && rankedPlayers > 0 &&
               (kind == kPercent ? int64_t{rank} * 100 <= limit * rankedPlayers : rank <= limit);
    }
};

struct NINE_MONTH_REWARD_DATA {
    static constexpr char kFile[] = "data_common/ninerankreawrd.dat";

    RankBound ranks;
    int32_t rewardId;
};
static_assert(sizeof(NINE_MONTH_REWARD_DATA) == 16);

struct GoldRankRewardData {
    static constexpr char kFile[] = "data_common/goldrankreward.dat";

    RankBound ranks;
    int32_t divisor; ///< the reward is the season's gain divided by it, in whole ten thousands
    int32_t diamonds;
};
static_assert(sizeof(GoldRankRewardData) == 20);

struct BettingWinnerRewardData {
    static constexpr char kFile[] = "data_common/BettingWinnerRankReward.dat";

    RankBound ranks;
    int32_t factor; ///< gold for each point of the player's entry
    int32_t diamonds;
};
static_assert(sizeof(BettingWinnerRewardData) == 20);

/// Options are found by their place in the file.
struct OptionData {
    static constexpr char kFile[] = "data_common/Option.dat";
    static constexpr int kProtectionLimitIndex = 1;

    int32_t key;
    int32_t value;
};
static_assert(sizeof(OptionData) == 8);

struct MYOSULIST_DATA {
    static constexpr char kFile[] = "data_client/myosulist.dat";

    int32_t id;
    FixedUtf8<64> nameId, descriptionId, iconFile, iconScene;
    int32_t shown;
    int32_t unread264;
};
static_assert(sizeof(MYOSULIST_DATA) == 268);

struct MYOSU_DATA {
    static constexpr char kFile[] = "data_client/myosu.dat";

    int32_t groupId;
    int32_t number; ///< its place in the group, from 0
    FixedUtf8<64> numberId, titleId, info1Id, info2Id, sgfFile;
};
static_assert(sizeof(MYOSU_DATA) == 328);

struct STUDYLIST_DATA {
    static constexpr char kFile[] = "data_common/studylist.dat";

    int32_t id;
    FixedUtf8<64> nameId, descriptionId, iconFile, iconScene;
    int32_t price; ///< in diamonds
    int32_t shown;
    int32_t unread268;
};
static_assert(sizeof(STUDYLIST_DATA) == 272);

struct STUDY_DATA {
    static constexpr char kFile[] = "data_common/study.dat";

    int32_t courseId;
    int32_t number;
    int32_t colour; ///< the learner's; 0: each tap plays the next move
    FixedUtf8<64> numberId, unread76, nameId, sgfFile;
};
static_assert(sizeof(STUDY_DATA) == 268);

struct ZURIV_PREMIUM_SHOP_DATA {
    static constexpr char kFile[] = "data_client/shoppremium.dat";

    int32_t id;
    int32_t hidden;
    int32_t kind;       ///< 1 silver, 2 gold
    int32_t shopIds[2]; ///< what its two buttons buy
    FixedUtf8<64> rowScene, iconFile, iconScene, unread212, descriptionIds[5];
};
static_assert(sizeof(ZURIV_PREMIUM_SHOP_DATA) == 596);

struct ZURIV_ITEM_DATA {
    static constexpr char kFile[] = "data_common/item.dat";

    int32_t id;
    ItemKind kind;
    int32_t unread8;
    FixedUtf8<100> code;
};
static_assert(sizeof(ZURIV_ITEM_DATA) == 112);

struct ZURIV_ITEM_MOBILE_DATA {
    static constexpr char kFile[] = "data_client/itemdetail.dat";

    int32_t id;
    FixedUtf8<100> nameId, unread104, iconFile, iconScene;
    int32_t order;
};
static_assert(sizeof(ZURIV_ITEM_MOBILE_DATA) == 408);

struct ZURIV_REWARD_DATA {
    static constexpr char kFile[] = "data_common/reward.dat";

    int32_t id;
    FixedUtf8<100> itemIds, counts, days; ///< numbers with commas between them
    int32_t unread304;
};
static_assert(sizeof(ZURIV_REWARD_DATA) == 308);

struct ZURIV_REWARD_MOBILE_DATA {
    static constexpr char kFile[] = "data_client/rewarddetail.dat";

    int32_t id;
    FixedUtf8<100> nameId, unread104[2], iconFile, iconScene;
};
static_assert(sizeof(ZURIV_REWARD_MOBILE_DATA) == 504);

struct ZURIV_SHOP_DATA {
    static constexpr char kFile[] = "data_common/shop.dat";

    int32_t id;
    int32_t rewardId;
    GoodsPayType currency;
    FixedUtf8<100> code;
    int32_t unread112;
    int32_t price;
    int32_t unread120;
    FixedUtf8<100> unread124;
};
static_assert(sizeof(ZURIV_SHOP_DATA) == 224);

struct ZURIV_SHOP_MOBILE_DATA {
    static constexpr char kFile[] = "data_client/shopdetail.dat";

    int32_t id;
    int32_t order;
    FixedUtf8<100> category, nameId, description1Id, description2Id, questionNameId, iconFile, iconScene;
};
static_assert(sizeof(ZURIV_SHOP_MOBILE_DATA) == 708);

#pragma pack(pop)
