#pragma once

#include "server/Listener.h"

#include <microhttpd.h>

#include <map>
#include <mutex>
#include <string>
#include <vector>

/// A web server that a test can make misbehave. What it does not know is a 404.
class WebSite {
public:
    struct Page {
        std::string body;
        unsigned status = 200;
        std::string location = {};
        /// So many of the first GET requests are broken off after `cutAfter` bytes.
        int cuts = 0;
        std::size_t cutAfter = 0;
        /// Sends `cutAfter` bytes, and then nothing for as long as the client listens.
        bool stalls = false;
        /// Sends a byte now and then.
        bool trickles = false;
        bool knowsRanges = true;
    };

    WebSite();
    ~WebSite();

    std::string address(const std::string& path = {}) const;
    void serve(const std::string& path, Page page);
    /// "GET /path", with " bytes=300-" behind it for a range.
    std::vector<std::string> requests() const;

private:
    MHD_Result answer(MHD_Connection* connection, const std::string& path, const std::string& method);

    server::Listener m_listener;
    mutable std::mutex m_mutex;
    std::map<std::string, Page> m_pages;
    std::vector<std::string> m_requests;
    MHD_Daemon* m_daemon;
};
