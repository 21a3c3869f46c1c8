#pragma once

#include "z4/text/TextView.h"

#include <deque>
#include <string>

/// The last lines of a one-to-one chat as they were written, for a report.
class HideChatList {
public:
    void AddData(Utf16View line) {
        m_lines.emplace_back(line);
        if (m_lines.size() > kMostLines)
            m_lines.pop_front();
    }

    int GetLineCount() const { return static_cast<int>(m_lines.size()); }

    /// The oldest first, with nothing between them.
    std::u16string GetData() const {
        std::u16string all;
        for (const std::u16string& line : m_lines)
            all += line;
        return all;
    }

private:
    static constexpr std::size_t kMostLines = 20;

    std::deque<std::u16string> m_lines;
};
