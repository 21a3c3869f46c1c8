#include "dispatch/Messages.h"

#include "net/CCommProto.h"
#include "net/NetworkManager.h"
#include "platform_common/RecordReader.h"
#include "state/PlayerMgr.h"

bool readFrame(char* frame, int length, google::protobuf::MessageLite& message, Body needed) {
    CCommProto reader;
    if (!reader.GetData(frame, length, &message))
        return false;
    return needed == Body::Any || (needed == Body::WellFormed ? reader.IsWellFormed() : reader.IsComplete());
}

bool namesThisPlayer(std::string_view userCodeField) {
    const USERINFO_C& own = GetPlayerMgr()->GetUserInfo();
    return own.ownsMoneyNotice(userCodeField) || readText(userCodeField) == own.id.utf16();
}

void sendToGameServer(int id, const google::protobuf::MessageLite& message) {
    if (CCommProto frame; frame.SetData(id, message))
        GetNetworkMgr()->SendPacketToGameServer(&frame);
}

void sendToMasterServer(int id, const google::protobuf::MessageLite& message) {
    if (CCommProto frame; frame.SetData(id, message))
        GetNetworkMgr()->SendPacketToMasterServer(&frame);
}
