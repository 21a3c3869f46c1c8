/*
 * Runs a one-to-one chat. A line goes to the server through the send bar, and gets its bubble only
 * when AddChatData is given the relayed copy. While s_instance points here the chat is running:
 * SayOver and EndChat both clear it, so whichever comes first ends the chat and the other does
 * nothing. m_line is the pattern for outgoing lines and also tells which incoming ones belong here
 * and which are the player's.
 */
#include "community/chat/CommunityChatPopup.h"

#include "community/PlayerText.h"
#include "community/chat/ChatEntry.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/handlers/CommunityHandlers.h"
#include "platform_common/MessageId.h"
#include "text/CCZ4FontEx.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "ui/ShownName.h"
#include "ui/layer/ResizableLayerEx.h"
#include "z4render/node/CCZ4Node.h"
#include "z4render/scroll/CCZ4ScrollBar.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

using namespace mirel2d;

namespace {

constexpr char kChatArt[] = "spr/community_chat.z4spr";

/// The player's own grow to the left from the right edge; the partner's have a name. Their plain labels know no
/// mark-up.
Node* makeChatBubble(bool own, const std::string& text, const std::string& writer) {
    constexpr float kRightEdge = 380;
    ResizableLayerEx* bubble = ResizableLayerEx::simpleUI(kChatArt, own ? "talk_yellow_1" : "talk_white_1");
    if (!bubble)
        return nullptr;
    bubble->adjustUINodeToPivot(true);
    bubble->setMaxLayerSize({350, 180});
    bubble->resizeWithText(text, own ? Utf8View() : Utf8View(writer));
    // At the full width of 350, an own bubble reaches from 380 back to 30, and a partner's from 0
    // to 350.
    bubble->setPositionX(own ? kRightEdge : 0);
    return bubble;
}

} // namespace

// The input bar below the list. It makes its own draft, so unsent words last no longer than the
// bar and its entry. It becomes a child of the popup that m_chat points to.
class CommunityChatSendUILayer : public CCZ4UILayerEx {
public:
    void InitChatSendUILayer(CommunityChatPopup* chat) {
        m_chat = chat;
        m_entry.LieOver(this, "<text>send_box", m_draft,
                        [chat](const std::string& line) { chat->SendChatLogic(line); });
    }

    void OnRelayed(const std::string& line) { m_draft->OnRelayed(line); }
    void End() { m_entry.End(); }

    void onCommand(Ref*, const char* command) override {
        pressButton(this, command,
                    {{"<btn>send", [&] { m_entry.Send(); }}, {"<btn>accuse", [&] { m_chat->OnClickReport(); }}});
    }

private:
    CommunityChatPopup* m_chat = nullptr;
    const std::shared_ptr<ChatDraft> m_draft = std::make_shared<ChatDraft>();
    ChatEntry m_entry;
};

CommunityChatPopup* CommunityChatPopup::createPopup(int chatRoomIndex, int ownIndex,
                                                    const COMMUNITY_CHATTING_START_USER_DATA& participants) {
    return makePopup<CommunityChatPopup>({kChatArt, "talking"}, &CommunityChatPopup::InitPopup, chatRoomIndex,
                                         ownIndex, participants);
}

bool CommunityChatPopup::InitPopup(int chatRoomIndex, int ownIndex,
                                   const COMMUNITY_CHATTING_START_USER_DATA& participants) {
    constexpr int kAboveTheList = 100;
    m_list = getControlAs<CCZ4ScrollLayer>("<scroll>chat_list");
    m_sendBar = makeRow<CommunityChatSendUILayer>({kChatArt, "send_chat"},
                                                  &CommunityChatSendUILayer::InitChatSendUILayer, this);
    // GetOppUserData relies on this check, because it dereferences the partner it finds from
    // ownIndex.
    if (!m_list || !m_sendBar || !isChatUserIndex(ownIndex))
        return false;
    getUINode()->addChild(m_sendBar, kAboveTheList);
    // The full area is kept because UpdateRecvChatScrollRect works out each smaller one from it.
    // Starting from the current area would shrink the list further at every call.
    m_listRect = m_list->getClippingRect();
    m_list->getScrollBar()->setVisible(false);

    m_users = participants;
    // What is the same for all of the player's lines is filled in once. SendChatLogic adds the
    // text to a copy.
    m_line.chatRoomIndex = chatRoomIndex;
    m_line.senderIndex = ownIndex;
    for (const int place : {0, 1})
        ConvertCommunityUserInfo(m_line.participants[place], participants.participants[place].user);
    m_listening.message(MsgId::MSG_CM_CHATTING_END, &CommunityChatPopup::PP_CM_END_CHATTING_TO_CLIENT);

    GameSystemMgr::SetFontString(this, "<text>rank", GameSystemMgr::RankText(GetOppUserData().etc.rank));
    showPlayerText(this, "<text>nick", shownName(GetOppUserData().user.nickname));
    showPlayerText(
        this, "<text>money",
        formatText("%s : %sG", tableText("IDSM_HAVEGOLD"), NumToStringByComma(GetOppUserData().etc.money)));
    showWhetherEmpty(this, m_list);
    return true;
}

void CommunityChatPopup::SendChatLogic(Utf8View text) const {
    // The copy keeps m_line without text. Nothing is added to the list here, since the bubble
    // waits for the relay.
    COMMUNITY_CHATTING_DATA line = m_line;
    line.text.set(text);
    GetPacketProcessMan()->SP_CM_SEND_CHATTING_TO_COMMUNITY_SERVER(line);
}

void CommunityChatPopup::AddChatData(const COMMUNITY_CHATTING_DATA& line) {
    if (line.chatRoomIndex != m_line.chatRoomIndex)
        return;
    const bool own = line.senderIndex == m_line.senderIndex;
    // This takes the line off those the draft still waits for. It needs the words before masking,
    // because the draft compares them with what was typed.
    if (own)
        m_sendBar->OnRelayed(line.text.utf8());
    // Kept unmasked for a report, while the bubble below gets the masked text.
    m_reportLines.AddData(line.text.utf16());
    m_list->addItem(makeChatBubble(own, maskedText(line.text.utf8()), shownName(GetOppUserData().user.nickname)));
    showNewestChatRows(m_list);
    showWhetherEmpty(this, m_list);
}

void CommunityChatPopup::AddNotiText(Color4B colour, const std::string& text) {
    // showLineOfWords fills one row and returns where the next one starts, or a negative number
    // when the text is used up. The first pass always runs, so an empty text still takes a row.
    for (int next = 0; next >= 0;) {
        CCZ4UILayerEx* row = CCZ4UILayerEx::simpleUI(kChatArt, "talk_back");
        CCZ4FontEx* label = row ? row->getControlAsCCZ4FontEx("<text>talk_text") : nullptr;
        if (!label)
            break;
        label->setTextColor(colour);
        next = showLineOfWords(label, text, next);
        m_list->addItem(row);
    }
    showNewestChatRows(m_list);
    showWhetherEmpty(this, m_list);
}

void CommunityChatPopup::PP_CM_END_CHATTING_TO_CLIENT() {
    SayOver(tableText("IDS_CHAT_END_MSG_FMT", shownName(GetOppUserData().user.nickname)));
}

void CommunityChatPopup::SayOver(Utf8View why) {
    constexpr Color4B kRedInk{158, 56, 36, 255};
    if (s_instance != this)
        return;
    // Cleared here, so that closing the popup later does not tell the server to end a chat that is
    // already over.
    s_instance = nullptr;
    AddNotiText(kRedInk, std::string(why));
    // Lines not yet relayed go back to the entry, where the player can still read them, but
    // sending is off.
    m_sendBar->End();
}

// Runs when the popup closes. After SayOver it returns at once, so the server is told only of a
// chat that the player ends.
void CommunityChatPopup::EndChat() {
    if (s_instance != this)
        return;
    s_instance = nullptr;
    GetPacketProcessMan()->SP_CM_END_CHATTING_TO_COMMUNITY_SERVER(m_line.chatRoomIndex, m_line.senderIndex,
                                                                  m_line.participants);
}

void CommunityChatPopup::OnClickReport() {
    // Only CallBack_ReportChatSuccess sets m_reported, so the player may try again until a report
    // has succeeded. With no relayed line there is nothing to report. The handler is given the
    // lines gathered up to this tap.
    if (m_reported)
        GameSystem()->Tell(tableText("IDS_ALREADY_CHAT_REPORT"));
    else if (m_reportLines.GetLineCount() == 0)
        GameSystem()->Tell(tableText("IDS_ZURIV_GAMEINFO_39"));
    else
        GameSystem()->AskYesNo(
            tableText("IDS_CHECK_CHAT_REPORT"), kTagMessageBox,
            CommunityChatReportHandler::CreateHandler(this, GetOppUserData().user, m_reportLines.GetData())->yes());
}

void CommunityChatPopup::CallBack_ReportChatSuccess() {
    m_reported = true;
    GameSystem()->Tell(tableText("IDS_SUCCESS_CHAT_REPORT"));
}

void CommunityChatPopup::CallBack_UpdateKeyboardHeight(int height) {
    // Only the part of the keyboard above the popup's lower edge counts. With a height of 300 and
    // that edge at 120, 180 is covered; with the edge at 350 the result is 0. m_list is null until
    // InitPopup has found the list.
    if (m_list)
        UpdateRecvChatScrollRect(std::max(height - getUINode()->convertToWorldSpace({}).y, 0.f));
}

void CommunityChatPopup::UpdateRecvChatScrollRect(float coveredHeight) {
    constexpr float kLeastListHeight = 80;
    // The list keeps a height of at least 80. If it is 400 high and 350 is covered, the lift is
    // 320, not 350.
    const float lift = std::min(coveredHeight, m_listRect.size.height - kLeastListHeight);
    m_sendBar->setPositionY(lift);
    // The lower edge rises by the lift and the height shrinks by as much, so the upper edge stays
    // put. A lift of 0 restores the full area. Scrolling to the end keeps the newest lines in
    // view.
    m_list->updateClippingRectEx(
        {m_listRect.minX(), m_listRect.minY() + lift, m_listRect.size.width, m_listRect.size.height - lift},
        eScrollLayerScrollPos::End);
}

void CommunityChatPopup::onCommand(Ref*, const char* command) {
    pressButton(this, command, {{kCloseCommand, [&] { closePopup(); }}, {"<btn>warn", [&] { OnClickReport(); }}});
}
