#pragma once

#include "ui/TextEntry.h"

#include <functional>
#include <memory>
#include <string>
#include <utility>
#include <vector>

/// A player's words on their way into a chat. They are safe once the server has relayed them.
class ChatDraft {
public:
    std::string typed; ///< what the entry holds

    void OnSent() { m_unheard.push_back(std::exchange(typed, {})); }
    /// The server has relayed that line, perhaps in other words. Those before it were dropped, or have come too.
    void OnRelayed(const std::string& line);
    /// The server will not relay the others: they are typed again, before what has been typed since.
    void TakeBack();

private:
    std::vector<std::string> m_unheard;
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
