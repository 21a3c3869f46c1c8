#pragma once

// The answers to purchases, as client and server number them.

#include <cstdint>

/// To the purchase of goods.
enum PurchaseResult : int { kGoodsBought = 0, kGoodsTooDear = 1, kGoodsGone = 2, kHasPremiumAlready = 3 };

/// To the collection of what a mail holds.
enum MailResult : int { kMailCollected = 0, kMailGone = 1, kPremiumStillRuns = 2 };
/// Stands in the request, and in its answer, for the number of each.
inline constexpr std::int64_t kAllMails = -1;

/// To the wish for free gold. An answer from 0 up is the number of refills left.
enum RefillRefusal : int {
    kRefillFailed = -1,
    kRefillNotNeeded = -2,
    kNoRefillLeft = -3,
    kRefillWhilePlaying = -4,
    kRefillWithStockBet = -5,
    kRefillWithBet = -6,
};

/// To the wish to try a problem.
enum ProblemResult : int { kTryFree = 0, kTryPaid = 1, kTryWrong = 2, kTryTooDear = 3 };

/// To the wish for a problem's next move.
enum ProblemHintResult : int { kHintGiven = 0, kHintTooDear = 1, kHintWrong = 2 };

/// To the purchase of a course.
enum CourseResult : int { kCourseBought = 0, kCourseTooDear = 1, kCourseUnknown = 2 };
