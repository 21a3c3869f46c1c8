#include "server/accounts/Account.h"

#include "server/core/Session.h"
#include "server/core/Time.h"
#include "server/core/Wire.h"

#include <algorithm>

namespace server {
namespace {

/// Nobody types as fast, but a bad line may hold many lines back and then deliver them together.
constexpr int kMostLinesAtOnce = 50;
constexpr double kSecondsForALine = 0.2;

} // namespace

void Account::send(const Frame& frame) const {
    if (session)
        session->send(frame);
    else if (isReachable())
        undelivered.push_back(frame);
}

void Account::send(const google::protobuf::Message& message) const {
    if (isReachable())
        send(completeFrame(message));
}

void Account::mention(const Frame& news) const {
    if (!session || !session->isFarBehind())
        send(news);
}

bool Account::mayTalk() {
    const double now = monotonicSeconds();
    if (m_talkedUntil > now + (kMostLinesAtOnce - 1) * kSecondsForALine)
        return false;
    m_talkedUntil = std::max(m_talkedUntil, now) + kSecondsForALine;
    return true;
}

} // namespace server
