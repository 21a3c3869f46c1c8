#include "server/files/Files.h"

#include "platform_common/Protocol.h"
#include "server/core/Server.h"

#include <httplib.h>

#include <future>
#include <list>
#include <system_error>
#include <thread>

namespace server {

namespace {

constexpr const char* kPageStart = "<!doctype html><meta charset=utf-8>";

std::string webPage(const std::string& title, const std::string& text) {
    return kPageStart + ("<title>" + title + "</title><h1>" + title + "</h1><p>" + text);
}

/// A client that never finishes its request holds up its own thread and nobody else.
class ThreadForEachVisit : public httplib::TaskQueue {
public:
    void enqueue(std::function<void()> visit) override {
        m_visits.remove_if([](const auto& running) {
            return running.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
        });
        if (m_visits.size() == kMostVisits)
            m_visits.pop_front(); // waits for it
        m_visits.push_back(std::async(std::launch::async, std::move(visit)));
    }
    void shutdown() override { m_visits.clear(); }

private:
    static constexpr size_t kMostVisits = 200;

    std::list<std::future<void>> m_visits;
};

} // namespace

/// One port with its threads.
class Files::WebServer {
public:
    WebServer(Files& files, const std::string& address, uint16_t port) {
        configure();
        m_http.Get(".*", [&files](const httplib::Request& request, httplib::Response& response) {
            if (const auto content = files.contentOf(request.path))
                response.set_content(*content,
                                     content->starts_with(kPageStart) ? "text/html" : "application/octet-stream");
            else
                response.status = kNotFound;
        });
        m_port = port == 0 ? m_http.bind_to_any_port(address) : m_http.bind_to_port(address, port) ? port : -1;
        if (m_port < 0)
            throw std::system_error(errno, std::generic_category(),
                                    "cannot listen on " + address + ":" + std::to_string(port));
        m_thread = std::thread([this] { m_http.listen_after_bind(); });
        while (!m_http.is_running()) // until then `stop` would do nothing
            std::this_thread::yield();
    }

    ~WebServer() {
        m_http.stop();
        m_thread.join();
    }

    int port() const { return m_port; }

private:
    static constexpr int kNotFound = 404;

    void configure() {
        m_http.new_task_queue = [] { return new ThreadForEachVisit; };
        // The library's own choice would share a port that is in use.
        m_http.set_socket_options([](int socket) {
            const int on = 1;
            setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        });
        // An idle connection would hold up a thread, and the server's end.
        m_http.set_keep_alive_max_count(1);
        m_http.set_payload_max_length(0);
    }

    httplib::Server m_http;
    int m_port;
    std::thread m_thread;
};

Files::Files(Server& server) {
    const std::string& address = server.options().address;
    const std::string folder = kVersionFolder;
    serve(folder + "Real.GameConfig.json", R"({"ShowNotice":0})");
    serve(folder + "Real.ServerState.json",
          R"({"ServerList":[{"ServerCode":"q9orvun","MasterIP":")" + address + R"("}]})");
    serve(folder + "PatchInfo.json", R"({"UpdateFileList":[]})");
    // The pages that the game opens in a browser.
    serve("/noticeList", webPage("Notices", "This is the practice server on your own machine. It has no news."));
    serve("/eventCalendar",
          webPage(
              "Event calendar",
              "Every day: ranked 9 × 9 games from 10:00 to 22:00, new problems of the day, and three free refills "
              "for those who run short of gold.<p>On the first of every month: new rankings. The rewards of the "
              "month before wait under Rankings.<p>All times are UTC+9."));
    serve("/game/q9orvun",
          webPage("Help", "Press Play in the lobby to find a game. Tap a point to aim, then press the button under "
                          "the board to place the stone. Players whose names begin with Bot are the computer."));

    m_web = std::make_unique<WebServer>(*this, address, server.options().webPort);
    m_records = std::make_unique<WebServer>(*this, address, kRecordPort);
    m_baseAddress = "http://" + address + ":" + std::to_string(m_web->port());
}

Files::~Files() = default;

void Files::serve(const std::string& path, std::string content) {
    const std::lock_guard lock(m_mutex);
    m_documents[path] = std::move(content);
}

void Files::serveFolder(const std::string& prefix, Folder folder) {
    const std::lock_guard lock(m_mutex);
    m_folders[prefix] = std::move(folder);
}

std::optional<std::string> Files::contentOf(const std::string& path) {
    const std::lock_guard lock(m_mutex);
    if (const auto document = m_documents.find(path); document != m_documents.end())
        return document->second;
    for (const auto& [prefix, folder] : m_folders) {
        if (path.starts_with(prefix))
            return folder(path.substr(prefix.size()));
    }
    return std::nullopt;
}

} // namespace server
