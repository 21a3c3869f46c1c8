#pragma once

#include "ui/TextEntry.h"

#include <deque>
#include <functional>
#include <memory>
#include <string>
#include <vector>

/// A player's words on their way into a chat. They are safe once the server has relayed them.
class ChatDraft {
public:
    std::string typed; ///< what the entry holds

    void OnSent();
    /// The server has relayed that line, perhaps in other words. Those before it were dropped, or have come too.
    void OnRelayed(const std::string& line);
    /// The server will not relay the others: they are typed again, one by one, once what is typed has been
    /// sent.
    void TakeBack();

private:
    void TypeLostLine();

    std::vector<std::string> m_unheard;
    std::deque<std::string> m_lost;
};

/// The entry of a chat and its "<btn>send". What was typed stays in the draft, which may outlive the screen.
class ChatEntry {
public:
    void LieOver(CCZ4UILayer* screen, const char* label, std::shared_ptr<ChatDraft> draft,
                 std::function<void(const std::string&)> send);
    /// Once the screen has entered its scene, and when something else has changed the draft.
    void ShowDraft();
    /// Without a connection the line stays where it is.
    void Send();
    /// The chat is over, and takes no more lines.
    void End();
    void CloseKeyboard() { m_entry.closeKeyboard(); }

private:
    void ShowWhetherSendable();

    CCZ4UILayer* m_screen = nullptr;
    TextEntry m_entry;
    std::shared_ptr<ChatDraft> m_draft;
    std::function<void(const std::string&)> m_send;
};
