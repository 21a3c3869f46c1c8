/*
 * Writes a room's lines in two ways, plain and unmasked for a report or coloured and masked for
 * the screen, and keeps the newest thirty.
 */
#include "community/chat/RoomChatData.h"

#include "community/PlayerText.h"
#include "facade/MessageInterfaceManager.h"
#include "text/AsWritten.h"

// Only a line with a name starts a new row. "a>hi", a nameless "Won" and "b>yo" are joined by
// GetStreamData as "a>hiWon", a line break and "b>yo".
std::string RoomChatData::GetTextStream(bool newLine) const {
    return displayName.empty() ? text : (newLine ? "\r\n" : "") + displayName + '>' + text;
}

std::string RoomChatData::GetTextStreamWithColourScript() const {
    const auto coloured = MessageInterfaceManager::MakeColourScriptText;
    const std::string said = coloured(textColour.rgb(), writtenByPlayer ? maskedText(text) : text);
    return displayName.empty() ? said : coloured(nameColour.rgb(), asWritten(displayName)) + '>' + said;
}

const RoomChatData& RoomChatDataList::Add(RoomChatData line) {
    constexpr std::size_t kMostLines = 30;
    if (m_lines.size() == kMostLines)
        m_lines.pop_front();
    // Adding and removing at the ends of a deque leaves references to its other elements valid,
    // which callers that hold the result depend on.
    return m_lines.emplace_back(std::move(line));
}

std::string RoomChatDataList::GetStreamData() const {
    std::string all;
    for (const RoomChatData& line : m_lines)
        all += line.GetTextStream(!all.empty());
    return all;
}
