#pragma once

#include <deque>

/// The pages that have been asked for and are not there yet. They come in that order, but do not say for which
/// list: one that is opened anew must not get those of the one that was closed.
class AwaitedPages {
public:
    /// The first page is asked for by a list that has just been opened.
    void note(int page);
    /// A page has come. False when it is for a list that is closed.
    bool take();
    /// Whether the list that was opened last awaits one.
    bool any() const { return !m_pages.empty() && m_pages.back().list == m_list; }
    /// A new connection brings none of them.
    void forget() { m_pages.clear(); }

private:
    struct Page {
        int list;
        double askedAt;
    };

    std::deque<Page> m_pages;
    int m_list = 0;
};
