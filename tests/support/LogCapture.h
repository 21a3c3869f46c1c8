/*
 * Puts its own sink in place of the log's and gives the previous one back at the end. Captures
 * that overlap must therefore end in reverse order. The lock covers every access to the lines, so
 * that threads may log meanwhile.
 */
#pragma once

#include "mirel2d/base/Log.h"

#include <algorithm>
#include <mutex>
#include <string>
#include <vector>

/// Collects the log lines written during its life.
class LogCapture {
public:
    LogCapture() {
        m_previous = mirel2d::setLogSink([this](std::string_view line) {
            const std::lock_guard guard(m_lock);
            m_lines.emplace_back(line);
        });
    }
    ~LogCapture() { mirel2d::setLogSink(std::move(m_previous)); }

    // Returns a copy made under the lock, so count() can search it while new lines arrive.
    std::vector<std::string> lines() const {
        const std::lock_guard guard(m_lock);
        return m_lines;
    }

    /// How many lines hold `words`.
    int count(std::string_view words) const {
        const auto holds = [&](const std::string& line) { return line.find(words) != line.npos; };
        return static_cast<int>(std::ranges::count_if(lines(), holds));
    }

    void clear() {
        const std::lock_guard guard(m_lock);
        m_lines.clear();
    }

private:
    mutable std::mutex m_lock;
    std::vector<std::string> m_lines;
    mirel2d::LogSink m_previous;
};
