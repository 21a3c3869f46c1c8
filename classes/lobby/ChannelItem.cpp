/*
 * Fills one row of the channel list from a CHANNELINFO and acts on a press of its button. The
 * group number picks the row's texts from a table, and the same lookup decides whether a channel
 * is offered at all. Whether the player is in this channel is asked of ClientChannelMgr at each
 * use, so a press goes by the present channel and not by the one at the time of drawing.
 */
#include "lobby/ChannelItem.h"

#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "facade/handlers/ConnectionHandlers.h"
#include "state/ClientChannelMgr.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"

namespace {

// Text keys of one group: the first for the row's title, the second for the notice in enter().
struct GroupTexts {
    const char* title;
    const char* inSentence;
};

/// Null for a group that players cannot choose.
const GroupTexts* textsOf(const CHANNELINFO& channel) {
    static constexpr GroupTexts kGroups[] = {{"IDSM_LOW_GRADE", "IDS_BEGINNING_LEVEL"},
                                             {"IDSM_MIDDLE_GRADE", "IDS_INTERMEDIATE_LEVEL"},
                                             {"IDSM_HIGH_GRADE", "IDS_HIGH_LEVEL"}};
    // Groups count from 1: group 1 takes index 0, the low grade, while 0 and 4 lie outside the
    // table and give null.
    return elementAt(kGroups, channel.group - 1);
}

} // namespace

bool ChannelItem::isOffered(const CHANNELINFO& channel) {
    return textsOf(channel) != nullptr;
}

ChannelItem* ChannelItem::simpleUI(const char* file, const char* multiScene, const CHANNELINFO& channel) {
    return makeRow<ChannelItem>({file, multiScene}, &ChannelItem::ClearUI, channel);
}

void ChannelItem::ClearUI(const CHANNELINFO& channel) {
    m_channelInfo = channel;
    const GroupTexts* group = textsOf(channel);
    GameSystemMgr::SetFontString(this, "<text>people_num", NumToStringByComma(channel.userCount));
    GameSystemMgr::SetFontString(this, "<text>matching_room",
                                 formatText("%s-%d", group ? tableText(group->title) : "", int{channel.channel}));
    const bool isHere = isCurrentChannel();
    // One of the two buttons shows at a time. Both lead to enter(), which tells the cases apart
    // itself.
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>enter_btn", !isHere);
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>entering_btn", isHere);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>here", isHere);
}

bool ChannelItem::isCurrentChannel() const {
    return m_channelInfo.group == GetClientChannelMgr()->GetCurrentGroup() &&
           m_channelInfo.channel == GetClientChannelMgr()->GetCurrentChannel();
}

void ChannelItem::onCommand(mirel2d::Ref*, const char* command) {
    pressButton(this, command, {{"<btn>enter_btn|<btn>entering_btn", [&] { enter(); }}});
}

void ChannelItem::enter() const {
    const int channel = m_channelInfo.channel;
    if (!isCurrentChannel()) {
        GetPacketProcessMan()->SP_SV_ASK_ENTERCHAN(m_channelInfo.group, channel);
        MsgInterfaceMgr()->ShowWaittingPopup(
            true, MoveChannelTimeoutHandler::kSeconds,
            {MoveChannelTimeoutHandler::CreateHandler(), &MoveChannelTimeoutHandler::Timeout});
    } else if (const GroupTexts* group = textsOf(m_channelInfo)) {
        // A press on the player's own channel sends no request and only shows this notice.
        MsgInterfaceMgr()->ShowNoticeLargePoup(
            tableText("IDSM_ALREADY_SERVER_NOW", tableText(group->inSentence), channel), 1);
    }
}
