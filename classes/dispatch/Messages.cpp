#include "dispatch/Messages.h"

#include "net/CCommProto.h"
#include "net/NetworkManager.h"
#include "platform_common/RecordReader.h"

bool readFrame(char* frame, int length, google::protobuf::MessageLite& message, Body needed) {
    CCommProto reader;
    if (!reader.GetData(frame, length, &message))
        return false;
    return needed == Body::Any || (needed == Body::WellFormed ? reader.IsWellFormed() : reader.IsComplete());
}

bool namesThisPlayer(std::string_view userCodeField) {
    // PENDING(state): or the own user code, or the own user id
    return readText(userCodeField).empty();
}

void sendToGameServer(int id, const google::protobuf::MessageLite& message) {
    if (CCommProto frame; frame.SetData(id, message))
        GetNetworkMgr()->SendPacketToGameServer(&frame);
}

void sendToMasterServer(int id, const google::protobuf::MessageLite& message) {
    if (CCommProto frame; frame.SetData(id, message))
        GetNetworkMgr()->SendPacketToMasterServer(&frame);
}
