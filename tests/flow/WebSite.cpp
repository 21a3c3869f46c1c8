#include "tests/flow/WebSite.h"

#include <httplib.h>

#include <csignal>

WebSite::WebSite() : m_http(std::make_unique<httplib::Server>()) {
    std::signal(SIGPIPE, SIG_IGN);
    m_http->new_task_queue = [] { return new httplib::ThreadPool(4); };
    m_http->set_keep_alive_max_count(1);
    m_http->Get(".*", [this](const httplib::Request& request, httplib::Response& response) {
        const std::lock_guard lock(m_mutex);
        const std::string range = request.get_header_value("Range");
        m_requests.push_back(request.method + " " + request.path + (range.empty() ? "" : " " + range));
        Page& page = m_pages.try_emplace(request.path, Page{"{\"error\":1}", 404}).first->second;
        const bool cut = request.method == "GET" && (page.stalls || page.trickles || page.cuts-- > 0);
        if (!page.knowsRanges || page.status != 200)
            const_cast<httplib::Request&>(request).ranges.clear();
        if (!request.ranges.empty() && request.ranges[0].first >= std::ssize(page.body)) {
            const_cast<httplib::Request&>(request).ranges.clear();
            response.status = 416;
            return;
        }
        if (page.status != 200)
            response.status = page.status;
        if (!page.location.empty())
            response.set_header("Location", page.location);
        if (!cut)
            return response.set_content(page.body, "text/plain");
        response.set_content_provider(page.body.size(), "text/plain",
                                      [this, page](std::size_t offset, std::size_t, httplib::DataSink& sink) {
                                          if (page.trickles) {
                                              std::this_thread::sleep_for(std::chrono::milliseconds(20));
                                              return !m_closing && sink.write(page.body.data() + offset, 1);
                                          }
                                          const std::string sent = page.body.substr(offset, page.cutAfter);
                                          sink.write(sent.data(), sent.size());
                                          while (page.stalls && !m_closing && sink.is_writable())
                                              std::this_thread::sleep_for(std::chrono::milliseconds(5));
                                          return false;
                                      });
    });
    m_address = "http://127.0.0.1:" + std::to_string(m_http->bind_to_any_port("127.0.0.1"));
    m_thread = std::thread([this] { m_http->listen_after_bind(); });
    while (!m_http->is_running())
        std::this_thread::yield();
}

WebSite::~WebSite() {
    m_closing = true;
    m_http->stop();
    m_thread.join();
}

void WebSite::serve(const std::string& path, Page page) {
    const std::lock_guard lock(m_mutex);
    m_pages[path] = std::move(page);
}

std::vector<std::string> WebSite::requests() const {
    const std::lock_guard lock(m_mutex);
    return m_requests;
}
