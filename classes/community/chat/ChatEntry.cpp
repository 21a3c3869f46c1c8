/*
 * A sent line waits in m_unheard until its relay comes back, and moves to m_lost to be typed again
 * if the chat ends first. ChatEntry copies the text field into the shared draft at each change, so
 * the draft carries the words from one screen to the next. LieOver has to come before the other
 * methods, because it sets the draft they work on.
 */
#include "community/chat/ChatEntry.h"

#include "facade/GameSystemMgr.h"
#include "net/NetworkManager.h"
#include "text/TableText.h"

#include <algorithm>
#include <utility>

void ChatDraft::OnSent() {
    m_unheard.push_back(std::exchange(typed, {}));
    TypeLostLine();
}

void ChatDraft::OnRelayed(const std::string& line) {
    if (m_unheard.empty())
        return;
    // A relayed line that matches none, perhaps because it was reworded, counts for the oldest one
    // waiting. With a, b and c waiting, "b" erases a and b, while "x" erases only a.
    const auto sent = std::ranges::find(m_unheard, line);
    m_unheard.erase(m_unheard.begin(), sent == m_unheard.end() ? m_unheard.begin() + 1 : sent + 1);
}

void ChatDraft::TakeBack() {
    // These were sent before the lines still left in m_lost were typed, so they go in front to
    // keep the order.
    m_lost.insert(m_lost.begin(), m_unheard.begin(), m_unheard.end());
    m_unheard.clear();
    TypeLostLine();
}

void ChatDraft::TypeLostLine() {
    if (!typed.empty() || m_lost.empty())
        return;
    typed = std::move(m_lost.front());
    m_lost.pop_front();
}

void ChatEntry::LieOver(CCZ4UILayer* screen, const char* label, std::shared_ptr<ChatDraft> draft,
                        std::function<void(const std::string&)> send) {
    m_screen = screen;
    m_draft = std::move(draft);
    m_send = std::move(send);
    m_entry = TextEntry::over(screen, label,
                              {.placeHolder = tableText("IDS_EMPTY_NOTE_DATA"),
                               .limit = 40,
                               .counter = "<text>count",
                               .onEnter = [this] { Send(); },
                               .keepsKeyboardOnEnter = true,
                               .onChange =
                                   [this] {
                                       m_draft->typed = m_entry.text();
                                       ShowWhetherSendable();
                                   }});
    ShowWhetherSendable();
}

void ChatEntry::ShowDraft() {
    m_entry.setText(m_draft->typed);
    // Read back, so that the draft agrees with what the field kept.
    m_draft->typed = m_entry.text();
    ShowWhetherSendable();
}

void ChatEntry::Send() {
    if (!m_send || m_draft->typed.empty() || !GetNetworkMgr()->CheckGameServerSocket())
        return;
    // The line has to be handed over before OnSent moves it out of typed.
    m_send(m_draft->typed);
    m_draft->OnSent();
    ShowDraft();
}

void ChatEntry::End() {
    // Emptied first, so that ShowDraft disables the button even when a lost line fills the entry.
    m_send = {};
    m_draft->TakeBack();
    ShowDraft();
}

void ChatEntry::ShowWhetherSendable() {
    GameSystemMgr::EnableZ4MenuItem(m_screen, "<btn>send", m_send && !m_draft->typed.empty());
}
