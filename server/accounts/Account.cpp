#include "server/accounts/Account.h"

#include "server/core/Session.h"
#include "server/core/Wire.h"

namespace server {

void Account::send(const Frame& frame) const {
    if (session)
        session->send(frame);
}

void Account::send(const google::protobuf::Message& message) const {
    if (session)
        session->send(completeFrame(message));
}

} // namespace server
