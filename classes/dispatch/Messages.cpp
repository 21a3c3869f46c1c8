#include "dispatch/Messages.h"

#include "net/CCommProto.h"
#include "net/NetworkManager.h"
#include "platform_common/RecordReader.h"
#include "state/PlayerMgr.h"

bool readFrame(char* frame, int length, google::protobuf::MessageLite& message) {
    CCommProto reader;
    return reader.GetData(frame, length, &message) && reader.IsWellFormed();
}

bool readFrame(char* frame, int length, CCommMsg& message) {
    return message.Get(frame, length);
}

bool namesThisPlayer(std::string_view userCodeField) {
    const std::u16string name = readText(userCodeField);
    return name.empty() || name == GetPlayerMgr()->GetUserInfo().userCode.utf16() || GetPlayerMgr()->IsOwnId(name);
}

void sendToGameServer(int id, const google::protobuf::MessageLite& message) {
    if (CCommProto frame; frame.SetData(id, message))
        GetNetworkMgr()->SendPacketToGameServer(&frame);
}

void sendToMasterServer(int id, const google::protobuf::MessageLite& message) {
    if (CCommProto frame; frame.SetData(id, message))
        GetNetworkMgr()->SendPacketToMasterServer(&frame);
}
