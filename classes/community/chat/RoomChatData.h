#pragma once

#include "community/chat/ChatEntry.h"
#include "mirel2d/base/Color.h"

#include <deque>
#include <string>

/// A line of a room's history: what somebody said, or a coloured text about the game.
struct RoomChatData {
    enum Kind { kChatting, kText };

    Kind kind = kText;
    mirel2d::Color4B textColour;
    std::string text; ///< a player's words, or a text of the game's own, which may have mark-up
    // Those of a speaker. Id and nickname have no site prefix.
    std::string senderId = {};
    std::string nickname = {};
    std::string displayName = {};
    mirel2d::Color4B nameColour = {};
    bool writtenByPlayer = false; ///< then it is filtered when shown

    /// "name>text", for a report. With `newLine` a line that has a name starts with a line break.
    std::string GetTextStream(bool newLine) const;
    /// The same as mark-up, to be shown.
    std::string GetTextStreamWithColourScript() const;
};

/// A room's thirty newest lines.
class RoomChatDataList {
public:
    /// The result lasts until the line is pushed out.
    const RoomChatData& Add(RoomChatData line);
    void Clear() { m_lines.clear(); }

    /// The oldest first.
    const std::deque<RoomChatData>& lines() const { return m_lines; }
    int GetItemCount() const { return static_cast<int>(m_lines.size()); }
    /// All of them as plain text, for a report.
    std::string GetStreamData() const;

    /// What the player is about to say here.
    std::shared_ptr<ChatDraft> draft = std::make_shared<ChatDraft>();

private:
    std::deque<RoomChatData> m_lines;
};
