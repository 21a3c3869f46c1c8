#pragma once

// The game server's messages that carry packed fields in place of a protobuf body.

#include "net/RawMessage.h"
#include "platform_common/MessageId.h"
#include "platform_common/records/BettingRecords.h"
#include "platform_common/records/GameRecords.h"

/// The account was signed in elsewhere.
using CSV_OTHER_LOGIN = RawMessage<MsgId::SV_OTHER_LOGIN>;

using CSV_HEARTBEAT = RawMessage<MsgId::SV_HEARTBEAT>;

struct CSV_REFUSE_CREATEROOM : RawMessage<MsgId::SV_REFUSE_CREATEROOM, int32_t> {
    int32_t code() const { return field<0>(); }
};

/// The player begins or ends a game against the AI.
struct CSV_ASK_AIGAME : RawMessage<MsgId::SV_ASK_AIGAME, int32_t> {
    static constexpr int32_t kBegins = 0;
    static constexpr int32_t kEnds = 1;
};

/// A user's game money.
struct CSV_RES_GAME_CONTINUE : RawMessage<MsgId::SV_RES_GAME_CONTINUE, int64_t, UserName> {
    int64_t money() const { return field<0>(); }
    const UserName& userId() const { return field<1>(); }
};

struct CRES_BETTING_RESULT_INFO : RawMessage<MsgId::RES_BETTING_RESULT_INFO, BETTING_RESULT_INFO> {
    const BETTING_RESULT_INFO& result() const { return field<0>(); }
};

struct CRES_TO_SERVER_SEND_BETROOM_INFO : RawMessage<MsgId::RES_TO_SERVER_SEND_BETROOM_INFO, BETROOM_INFO> {
    const BETROOM_INFO& betting() const { return field<0>(); }
};

struct CRES_STOCKBET_RESULT_TO_USER
    : RawMessage<MsgId::RES_STOCKBET_RESULT_TO_USER, STOCKBET_RESULT_INFO, std::vector<Opaque<16>>> {
    const STOCKBET_RESULT_INFO& result() const { return field<0>(); }
};

/// All commentary so far of a live match.
struct CRES_LIVEMATCH_NC_ALLREFERENCE : RawMessage<MsgId::RES_LIVEMATCH_NC_ALLREFERENCE, int32_t,
                                                   std::vector<Opaque<732>>, std::vector<LIVEMATCH_GUIDEINFO>> {
    int32_t roomNum() const { return field<0>(); }
    const std::vector<LIVEMATCH_GUIDEINFO>& commentary() const { return field<2>(); }
};

struct CRES_LIVEMATCH_NC_ONEREFERENCEGUIDE
    : RawMessage<MsgId::RES_LIVEMATCH_NC_ONEREFERENCEGUIDE, int32_t, LIVEMATCH_GUIDEINFO> {
    int32_t roomNum() const { return field<0>(); }
    const LIVEMATCH_GUIDEINFO& commentary() const { return field<1>(); }
};

/// A bundle: a count, then a block of whole plain frames. They are read where they lie.
class CMSG_USER_PRESS_PACKET : public CCommMsg {
public:
    /// The next inner frame. Null after as many as the count says, and where no whole frame stands.
    char* NextFrame();

protected:
    bool OnGet(char* frame, int length) override;

private:
    int32_t m_framesLeft = 0;
    int32_t m_bytesLeft = 0; ///< of the block, which ends with the frame
};
