/*
 * Keeps each player's progress through the problem groups and sells tries, hints and courses. The
 * handlers load the progress from the store, let UserMyosuPlayInfo judge the step, charge through
 * the receipts and write the changed group back with keep(). Nothing about a player is cached
 * between requests; only the stage counts and course prices are read once, at the start. The same
 * state is sent to the client at each sign-in.
 */
#include "server/study/Study.h"

#include "platform_common/money/Prices.h"
#include "server/accounts/Accounts.h"
#include "server/accounts/Receipts.h"
#include "server/accounts/SignIn.h"
#include "server/shop/Benefits.h"
#include "server/shop/Catalogue.h"

namespace server {
namespace {

// The primary keys carry rules that the code relies on: one progress row per account and group
// lets keep() replace it, and one row per account and course lets sellCourse() notice a second
// purchase.
constexpr const char* kStudyTables = R"(
    CREATE TABLE IF NOT EXISTS problem_progress (
        account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, problem_group INTEGER NOT NULL,
        stage INTEGER NOT NULL, uses INTEGER NOT NULL, last_use INTEGER NOT NULL, PRIMARY KEY (account, problem_group));
    CREATE TABLE IF NOT EXISTS courses (
        account INTEGER NOT NULL REFERENCES accounts ON DELETE CASCADE, course INTEGER NOT NULL,
        PRIMARY KEY (account, course)))";

UTCTime progressTime() {
    return UTCTime::of(epochSeconds());
}

/// The client ignores an empty stream, so "none" travels as one byte.
template <class Message, class Record>
void sendStream(const Account& player, const std::vector<Record>& records) {
    Message news;
    news.set_user_cn(wireText(player.code));
    // The count stays 0 for an empty list, although the stream then has one byte.
    news.set_info_count(static_cast<int>(records.size()));
    news.set_info_stream(records.empty() ? std::string(1, '\0') : recordBytes(records));
    player.send(news);
}

// Names a stage in the receipts. The dot keeps group 1, stage 12 ("1.12") apart from group 11,
// stage 2 ("11.2").
std::string nameOf(int group, int stage) {
    return std::to_string(group) + "." + std::to_string(stage);
}

} // namespace

Study::Study(Server& server)
    : m_store(server.store()), m_accounts(server.service<Accounts>()), m_receipts(server.service<Receipts>()) {
    // Each row of the table is one stage, so counting the rows of a group gives its number of
    // stages.
    for (const MYOSU_DATA& problem : readSharedTable<MYOSU_DATA>(server))
        ++m_stagesByGroup[+problem.groupId];
    for (const STUDYLIST_DATA& course : readSharedTable<STUDYLIST_DATA>(server))
        m_pricesByCourse[+course.id] = course.price;
    m_store.define(kStudyTables);
    server.on(this, &Study::startTry);
    server.on(this, &Study::clearStage);
    server.on(this, &Study::giveHint);
    server.on(this, &Study::buyCourse, From::Members);
    server.service<SignIn>().signingIn.subscribe([this](Account& player) { sendState(player); });
}

// Stages count from 0: a group with 5 rows has the stages 0 to 4. An unknown group has none.
bool Study::exists(int group, int stage) const {
    const auto stages = m_stagesByGroup.find(group);
    return stages != m_stagesByGroup.end() && stage >= 0 && stage < stages->second;
}

// The result is a copy built from the rows. A change to it is lost unless keep() writes the group
// back.
UserMyosuPlayInfo Study::progressOf(const Account& player) const {
    UserMyosuPlayInfo progress;
    for (const auto& [group, stage, uses, lastUse] : m_store.rows<int32_t, int32_t, int32_t, int64_t>(
             "SELECT problem_group, stage, uses, last_use FROM problem_progress WHERE account = ?", player.key))
        progress.SetGroupInfo({group, stage, uses, {lastUse}});
    return progress;
}

void Study::keep(const Account& player, const USER_MYOSU_GROUP_INFO& progress) {
    m_store.run("REPLACE INTO problem_progress (account, problem_group, stage, uses, last_use) "
                "VALUES (?, ?, ?, ?, ?)",
                player.key, +progress.groupId, +progress.currentStage, +progress.useCount,
                progress.lastUseTime.value);
}

/// A try that was lost with the line has not been made, or the client would ask for the price again.
USER_MYOSU_GROUP_INFO Study::asPlayerCounts(const Account& player, USER_MYOSU_GROUP_INFO progress) const {
    // The bool counts as 0 or 1: with 3 uses stored and the current try owed, the client is told
    // 2. The stored row keeps its 3.
    progress.useCount -= isTryOwed(player, progress.groupId, progress.currentStage);
    return progress;
}

// The result is a plain int because the callers pass different enums. Answer must have the same
// three setters in each case.
template <class Answer>
Answer Study::progressAnswer(const Account& player, int result, const USER_MYOSU_GROUP_INFO& progress) const {
    Answer answer;
    answer.set_user_cn(wireText(player.code));
    answer.set_result_flag(result);
    answer.set_myosu_group_info(recordBytes(asPlayerCounts(player, progress)));
    return answer;
}

void Study::sendState(const Account& player) const {
    std::vector<USER_MYOSU_GROUP_INFO> progress = progressOf(player).GetPlayInfoStream();
    for (USER_MYOSU_GROUP_INFO& group : progress)
        group = asPlayerCounts(player, group);
    sendStream<PROTO_SV_USER_MYOSU_PLAY_INFO>(player, progress);
    std::vector<int32_t> courses;
    for (const auto& [course] : m_store.rows<int32_t>("SELECT course FROM courses WHERE account = ?", player.key))
        courses.push_back(course);
    sendStream<PROTO_SV_USER_MYOSU_STUDY_BUY_INFO>(player, courses);
}

// The payment is handed over as a callback, and a price of 0 succeeds without touching the
// account. Callers report false as "too dear".
bool Study::charge(Account& player, PaidAnswer kind, const auto& request, int64_t gold) {
    return m_receipts.settle(player, kind, nameOf(request.group_num(), request.stage_num()),
                             [&] { return gold == 0 || m_accounts.take(player, {.gold = gold}); });
}

bool Study::isTryOwed(const Account& player, int group, int stage) const {
    return m_receipts.isOwed(player, PaidAnswer::ProblemTry, nameOf(group, stage));
}

void Study::startTry(Account& player, const PROTO_REQ_USER_MYOSU_USE_SERVICE& request) {
    UserMyosuPlayInfo progress = progressOf(player);
    ProblemResult result = kTryWrong;
    m_store.transaction([&] { result = countTry(player, progress, request); });
    // countTry() has changed this same progress object, so the answer shows the new count without
    // reading the store again.
    auto answer = progressAnswer<PROTO_RES_USER_MYOSU_USE_SERVICE>(player, result,
                                                                   progress.GetGroupInfo(request.group_num()));
    answer.set_req_stage_num(request.stage_num());
    answer.set_retry_flag(request.retry_flag());
    player.send(answer);
}

ProblemResult Study::countTry(Account& player, UserMyosuPlayInfo& progress,
                              const PROTO_REQ_USER_MYOSU_USE_SERVICE& request) {
    const int group = request.group_num(), stage = request.stage_num();
    if (!exists(group, stage) || !progress.CheckPlayable(group, stage))
        return kTryWrong;
    // A stage that is already cleared can be replayed free: this returns before a charge is made
    // or a use is counted.
    if (progress.CheckClearStage(group, stage))
        return kTryFree;
    // Read before charge(), which works on the same receipts and could change the answer.
    const bool isRepeated = isTryOwed(player, group, stage);
    const bool costs =
        progress.CheckPayMoney(group, stage, progressTime()) && !benefitsOf(player.premiumCode).freeProblems;
    // An owed try passes without the flag, since it is not a new purchase.
    if (costs && !request.use_money_flag() && !isRepeated)
        return kTryWrong; // nothing is taken unasked
    if (!charge(player, PaidAnswer::ProblemTry, request, costs ? kProblemTryPrice : 0))
        return kTryTooDear;
    // The first attempt has already been counted in the stored row, so a repeat must not raise
    // useCount again.
    if (!isRepeated)
        progress.UseService(group, progressTime());
    keep(player, progress.GetGroupInfo(group));
    return costs ? kTryPaid : kTryFree;
}

void Study::clearStage(Account& player, const PROTO_REQ_USER_MYOSU_CLEAR_STAGE& request) {
    const int group = request.group_num(), stage = request.stage_num();
    UserMyosuPlayInfo progress = progressOf(player);
    // A stage that does not exist gets the same answer as one out of order, and SetClearStage
    // never sees its numbers.
    const auto result = exists(group, stage) ? progress.SetClearStage(group, stage, progressTime())
                                             : UserMyosuPlayInfo::kNotTheNextStage;
    if (result == UserMyosuPlayInfo::kCleared) {
        keep(player, progress.GetGroupInfo(group));
        // Once the stage is cleared, its receipts for tries and hints have no more use. Any other
        // result leaves them and the stored row as they were.
        for (const PaidAnswer kind : {PaidAnswer::ProblemTry, PaidAnswer::ProblemMove})
            m_receipts.forget(player, kind, nameOf(group, stage));
    }
    player.send(progressAnswer<PROTO_RES_USER_MYOSU_CLEAR_STAGE>(player, result, progress.GetGroupInfo(group)));
}

void Study::giveHint(Account& player, const PROTO_REQ_USER_MYOSU_USE_HINT& request) {
    const int group = request.group_num(), stage = request.stage_num();
    UserMyosuPlayInfo progress = progressOf(player);
    ProblemHintResult result = kHintWrong;
    // A hint needs a playable stage and has its full price for premium players too. It leaves the
    // progress unchanged, so there is nothing to keep.
    if (exists(group, stage) && progress.CheckPlayable(group, stage))
        result = charge(player, PaidAnswer::ProblemMove, request, kProblemHintPrice) ? kHintGiven : kHintTooDear;
    player.send(progressAnswer<PROTO_RES_USER_MYOSU_USE_HINT>(player, result, progress.GetGroupInfo(group)));
}

void Study::buyCourse(Account& player, const PROTO_REQ_USER_MYOSU_STUDY_BUY& request) {
    PROTO_RES_USER_MYOSU_STUDY_BUY answer;
    answer.set_user_cn(wireText(player.code));
    answer.set_study_unique(request.study_unique());
    m_store.transaction([&] {
        answer.set_result_flag(sellCourse(player, request.study_unique()));
        // False undoes the row that sellCourse() inserted before it found the player short of
        // diamonds.
        return answer.result_flag() == kCourseBought;
    });
    // Read after the transaction, so the balance is the one that holds after a purchase or a
    // refusal.
    answer.set_user_diamond(player.money().diamonds);
    player.send(answer);
}

/// A course that the player has already costs nothing more.
CourseResult Study::sellCourse(Account& player, int course) {
    const auto price = m_pricesByCourse.find(course);
    if (price == m_pricesByCourse.end())
        return kCourseUnknown;
    // The insert doubles as the test for ownership: it changes no row if the player has the
    // course. It comes before the payment, so the caller must roll back on kCourseTooDear.
    const bool isNew =
        m_store.run("INSERT OR IGNORE INTO courses (account, course) VALUES (?, ?)", player.key, course) > 0;
    // For a course already owned, the left side is true and take() is not called.
    return !isNew || m_accounts.take(player, {.diamonds = price->second}) ? kCourseBought : kCourseTooDear;
}

} // namespace server
