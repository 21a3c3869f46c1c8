#pragma once

#include "platform_common/RecordReader.h"
#include "state/PlayerMgr.h"

/// A message with the player's number and user code in it, as far as it has fields for them.
template <class Message>
Message ownRequest() {
    const USERINFO_C& me = GetPlayerMgr()->GetUserInfo();
    Message request;
    if constexpr (requires { request.user_num(); })
        request.set_user_num(me.userNum);
    if constexpr (requires { request.user_cn(); })
        request.set_user_cn(textBytes(me.userCode.utf16()));
    return request;
}
