#pragma once

#include <atomic>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <string>
#include <thread>
#include <vector>

namespace httplib {
class Server;
}

/// A web server that a test can make misbehave. What it does not know is a 404.
class WebSite {
public:
    struct Page {
        std::string body;
        int status = 200;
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

    std::string address(const std::string& path = {}) const { return m_address + path; }
    void serve(const std::string& path, Page page);
    /// "GET /path", with " bytes=300-" behind it for a range.
    std::vector<std::string> requests() const;

private:
    std::unique_ptr<httplib::Server> m_http;
    std::string m_address;
    mutable std::mutex m_mutex;
    std::map<std::string, Page> m_pages;
    std::vector<std::string> m_requests;
    std::atomic<bool> m_closing = false;
    std::thread m_thread;
};
