/*
 * Queues every page request with the number of its list, and settles each arriving page against
 * the oldest entry.
 */
#include "facade/AwaitedPages.h"

#include "mirel2d/base/Clock.h"

namespace {

/// For a page that a closed list has asked for.
constexpr double kLongestWaitSeconds = 10;

} // namespace

void AwaitedPages::note(int page) {
    // Page 1 starts a new list: requests for 1, 2, 1 are noted under lists 1, 1 and 2.
    m_list += page == 1;
    m_pages.push_back({m_list, mirel2d::Clock::monotonicSeconds()});
}

bool AwaitedPages::take() {
    const double longAgo = mirel2d::Clock::monotonicSeconds() - kLongestWaitSeconds;
    std::erase_if(m_pages, [&](const Page& page) { return page.list != m_list && page.askedAt < longAgo; });
    // A page with no request noted is let through.
    if (m_pages.empty())
        return true;
    const bool isForOpenList = m_pages.front().list == m_list;
    m_pages.pop_front();
    return isForOpenList;
}
