#pragma once

/// The id in a frame's header, named after the type of the body that travels under it.
namespace MsgId {
enum : int {
#define MESSAGE(type, id) type = id,
#define ONE_OF_TWO(type, name, id) name = id,
#include "platform_common/MessageIds.inc"

    // Packed bodies (net/RawMessages.h, net/CommunityPackets.h)
    SV_OTHER_LOGIN = 102,
    SV_HEARTBEAT = 105,
    SV_REFUSE_CREATEROOM = 120,
    SV_ASK_AIGAME = 157,
    SV_RES_GAME_CONTINUE = 181,
    MSG_USER_PRESS_PACKET = 185,
    CM_REQ_ADD_BUDDY = 4811,
    CM_ADD_BUDDY_SUCCESS = 4812,
    CM_UPDATE_CONFIG = 4845,
    RES_BETTING_RESULT_INFO = 5008,
    RES_TO_SERVER_SEND_BETROOM_INFO = 5014,
    RES_STOCKBET_RESULT_TO_USER = 5507,
    RES_LIVEMATCH_NC_ALLREFERENCE = 9058,
    RES_LIVEMATCH_NC_ONEREFERENCEGUIDE = 9061,

    // The arrival is the whole message: the client reads no body
    RES_CHANNEL_LINK_REWARD = 256,
    MSG_CM_CHATTING_END = 4827,
    RES_LIVEMATCH_GAMEMSG_PASS = 9030,
};
} // namespace MsgId

namespace ProtoMSG {
#define MESSAGE(type, id) class type;
#define ONE_OF_TWO(type, name, id)
#include "platform_common/MessageIds.inc"
} // namespace ProtoMSG

namespace MsgId {

/// The id of a type. A packed message says it itself; a type that has two ids, or none, does not compile.
template <class Message>
inline constexpr int of = Message::kId;

#define MESSAGE(type, id)                                                                                          \
    template <>                                                                                                    \
    inline constexpr int of<ProtoMSG::type> = id;
#define ONE_OF_TWO(type, name, id)
#include "platform_common/MessageIds.inc"

} // namespace MsgId
