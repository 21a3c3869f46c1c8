#pragma once

#include "platform_common/ShopCodes.h"
#include "platform_common/UserMyosuPlayInfo.h"
#include "server/core/Server.h"
#include "server/core/Wire.h"

namespace server {

class Accounts;
class Receipts;
enum class PaidAnswer;

/// The players' progress in the groups of problems, what tries and hints cost, and the sale of courses. The client
/// judges the moves of a problem; the server keeps the stages in order.
class Study {
public:
    explicit Study(Server& server);

private:
    void startTry(Account& player, const PROTO_REQ_USER_MYOSU_USE_SERVICE& request);
    ProblemResult countTry(Account& player, UserMyosuPlayInfo& progress,
                           const PROTO_REQ_USER_MYOSU_USE_SERVICE& request);
    bool charge(Account& player, PaidAnswer kind, const auto& request, int64_t gold);
    bool isTryOwed(const Account& player, int group, int stage) const;
    void clearStage(Account& player, const PROTO_REQ_USER_MYOSU_CLEAR_STAGE& request);
    void giveHint(Account& player, const PROTO_REQ_USER_MYOSU_USE_HINT& request);
    void buyCourse(Account& player, const PROTO_REQ_USER_MYOSU_STUDY_BUY& request);
    CourseResult sellCourse(Account& player, int course);

    bool exists(int group, int stage) const;
    UserMyosuPlayInfo progressOf(const Account& player) const;
    void keep(const Account& player, const USER_MYOSU_GROUP_INFO& progress);
    USER_MYOSU_GROUP_INFO asPlayerCounts(const Account& player, USER_MYOSU_GROUP_INFO progress) const;
    template <class Answer>
    Answer progressAnswer(const Account& player, int result, const USER_MYOSU_GROUP_INFO& progress) const;
    void sendState(const Account& player) const;

    Store& m_store;
    Accounts& m_accounts;
    Receipts& m_receipts;
    std::map<int, int> m_stagesByGroup;
    std::map<int, int> m_pricesByCourse;
};

} // namespace server
