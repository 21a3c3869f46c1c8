/*
 * Remembers the address and frame of a page while it counts as created; removal clears only the
 * flag, not those values.
 */
#include "z4/system/Z4WebView.h"

#include <utility>

bool Z4WebView::_create(const std::string& url, const Frame& frame) {
    if (m_created)
        return false;
    // Set first, because both updates refuse a view that does not exist.
    m_created = true;
    return _update(url) && _update(frame);
}

bool Z4WebView::_update(const Frame& frame) {
    if (m_created)
        m_shownFrame = frame;
    return m_created;
}

bool Z4WebView::_update(const std::string& url) {
    if (m_created)
        m_shownUrl = url;
    return m_created;
}

bool Z4WebView::_remove() {
    return std::exchange(m_created, false);
}
