// The messages that look after the connection itself.

#include "dispatch/PacketProcessManager.h"

#include "CommProtoMSG.pb.h"
#include "SingletonPack.h"
#include "net/CCommProto.h"
#include "net/NetworkManager.h"
#include "net/ShutdownChecker.h"
#include "platform_common/MessageId.h"

void PacketProcessManager::SP_SV_NETWORK_CONDITION(int64_t sequence) {
    ProtoMSG::PROTO_SV_NETWORK_CONDITION probe;
    probe.set_check_seq(sequence);
    if (CCommProto frame; frame.SetData(MsgId::PROTO_SV_NETWORK_CONDITION, probe))
        GetNetworkMgr()->SendPacketToGameServer(&frame);
}

static bool PP_SV_NETWORK_CONDITION(char* frame, int length) {
    ProtoMSG::PROTO_SV_NETWORK_CONDITION answer;
    if (!CCommProto().GetData(frame, length, &answer))
        return false;
    GetNetworkMgr()->GetConditionChecker().RecvResponse(answer.check_seq());
    return true;
}

/// The other switches of this message have nobody to read them yet.
static bool PP_SV_SERVER_CONFIG_INFO(char* frame, int length) {
    ProtoMSG::MSG_SV_SERVER_CONFIGINFO switches;
    if (!CCommProto().GetData(frame, length, &switches))
        return false;
    GetNetworkMgr()->GetConditionChecker().SetEnable(switches.check_network_condition());
    return true;
}

static bool PP_MSG_SHUTDOWN(char* frame, int length) {
    ProtoMSG::PROTO_MSG_SHUTDOWN notice;
    if (!CCommProto().GetData(frame, length, &notice))
        return false;
    GetShutdownChecker()->SetShutdown(notice.shutdown_second());
    return true;
}

void PacketProcessManager::AddConnectionHandlers() {
    AddPPFunc(MsgId::MSG_SV_SERVER_CONFIGINFO, this, PP_SV_SERVER_CONFIG_INFO);
    AddPPFunc(MsgId::PROTO_SV_NETWORK_CONDITION, this, PP_SV_NETWORK_CONDITION);
    AddPPFunc(MsgId::PROTO_MSG_SHUTDOWN, this, PP_MSG_SHUTDOWN);
}
