/*
 * Unpacks received frames into messages and packs outgoing ones for the two servers. Both readers
 * report how much of a body was read, which decides whether a handler gets the message. The
 * senders pack first and send nothing if that fails.
 */
#include "dispatch/Messages.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/MessageInterfaceManager.h"
#include "net/CCommProto.h"
#include "net/NetworkManager.h"
#include "platform_common/RecordReader.h"
#include "state/PlayerMgr.h"

Body readFrame(char* frame, int length, google::protobuf::MessageLite& message) {
    CCommProto reader;
    if (!reader.GetData(frame, length, &message))
        return Body::None;
    // A body that was taken in but is not well formed counts as a part, which suffices for
    // handlers that ask for no more.
    return reader.IsWellFormed() ? Body::Whole : Body::Part;
}

Body readFrame(char* frame, int length, CCommMsg& message) {
    return message.Get(frame, length) ? Body::Whole : Body::None;
}

FrameHandler endingTheWait(FrameHandler handler) {
    return [handler = std::move(handler)](char* frame, int length) {
        // Closed before the handler runs, so whatever it shows comes afterwards.
        MsgInterfaceMgr()->ShowWaittingPopup(false);
        return handler(frame, length);
    };
}

bool namesThisPlayer(std::string_view userCodeField) {
    const std::u16string name = readText(userCodeField);
    return name == GetPlayerMgr()->GetUserInfo().userCode.utf16() || GetPlayerMgr()->IsOwnId(name);
}

void sendToGameServer(int id, const google::protobuf::MessageLite& message) {
    if (CCommProto frame; frame.SetData(id, message))
        GetNetworkMgr()->SendPacketToGameServer(&frame);
}

void sendToMasterServer(int id, const google::protobuf::MessageLite& message) {
    if (CCommProto frame; frame.SetData(id, message))
        GetNetworkMgr()->SendPacketToMasterServer(&frame);
}

void sendOnceToGameServer(int id, const google::protobuf::MessageLite& message, int answerId) {
    CCommProto frame;
    // Packing is tested first, so a failed frame is never noted as awaiting. The explicit size
    // keeps zero bytes in the copy.
    if (frame.SetData(id, message) &&
        GetPacketProcessMan()->StartAwaiting(answerId, std::string(frame.GetFrame(), frame.GetTotalSize())))
        GetNetworkMgr()->SendPacketToGameServer(&frame);
}
