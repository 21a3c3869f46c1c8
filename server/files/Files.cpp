#include "server/files/Files.h"

#include "platform_common/Protocol.h"
#include "server/core/Server.h"

#include <httplib.h>
#include <poll.h>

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

} // namespace

/// One port with its threads.
class Files::WebServer : httplib::Server {
public:
    WebServer(Files& files, const std::string& address, uint16_t port) {
        new_task_queue = [] { return new SameThread; };
        // The library's own choice would share a port that is in use.
        set_socket_options([](int socket) {
            const int on = 1;
            setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
        });
        Get(".*", [&files](const httplib::Request& request, httplib::Response& response) {
            if (const auto content = files.contentOf(request.path))
                response.set_content(*content,
                                     content->starts_with(kPageStart) ? "text/html" : "application/octet-stream");
            else
                response.status = kNotFound;
        });
        m_port = port == 0 ? bind_to_any_port(address) : bind_to_port(address, port) ? port : -1;
        if (m_port < 0)
            throw std::system_error(errno, std::generic_category(),
                                    "cannot listen on " + address + ":" + std::to_string(port));
        ::listen(svr_sock_, SOMAXCONN); // the library lets five wait, and has others try again a second later
        m_thread = std::thread([this] { listen_after_bind(); });
        while (!is_running()) // until then `stop` would do nothing
            std::this_thread::yield();
    }

    ~WebServer() override {
        stop();
        m_thread.join();
    }

    int port() const { return m_port; }

private:
    /// A connection with a thread of its own. Its one request may have so many bytes and take so long, and it can
    /// be cut off at any time.
    class Visit final : public httplib::Stream {
    public:
        Visit(int socket, const std::function<void(Visit&)>& serve)
            : m_socket(socket), m_served(std::async(std::launch::async, [this, serve] {
                  serve(*this);
                  const std::lock_guard lock(m_mutex);
                  ::close(std::exchange(m_socket, -1));
              })) {}
        ~Visit() override {
            const std::lock_guard lock(m_mutex);
            ::shutdown(m_socket, SHUT_RDWR);
        }

        bool isOver() const { return m_served.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }

        bool is_readable() const override {
            const auto left = std::chrono::ceil<std::chrono::milliseconds>(m_end - Clock::now()).count();
            pollfd watched{m_socket, POLLIN, 0};
            return left > 0 && ::poll(&watched, 1, static_cast<int>(left)) > 0;
        }
        bool is_writable() const override { return true; }
        ssize_t read(char* data, size_t size) override {
            const ssize_t count = is_readable() ? ::recv(m_socket, data, std::min(size, m_allowance), 0) : -1;
            m_allowance -= std::max<ssize_t>(count, 0);
            return count;
        }
        /// The library has given the socket a time limit for this.
        ssize_t write(const char* data, size_t size) override { return ::send(m_socket, data, size, MSG_NOSIGNAL); }
        void get_remote_ip_and_port(std::string& /*ip*/, int& /*port*/) const override {}
        void get_local_ip_and_port(std::string& /*ip*/, int& /*port*/) const override {}
        int socket() const override { return m_socket; }

    private:
        using Clock = std::chrono::steady_clock;

        std::mutex m_mutex;
        int m_socket;                  ///< -1 once it is closed.
        size_t m_allowance = 64 << 10; ///< Bytes, as a browser may send long cookies.
        Clock::time_point m_end = Clock::now() + std::chrono::seconds(10);
        std::future<void> m_served; // last, as its thread, for which its end waits, uses the others
    };

    static constexpr int kNotFound = 404;
    static constexpr size_t kMostVisits = 200;

    struct SameThread : httplib::TaskQueue {
        void enqueue(std::function<void()> task) override { task(); }
        void shutdown() override {}
    };

    /// On the thread that listens. With too many visits the oldest makes room.
    bool process_and_close_socket(int socket) override {
        m_visits.remove_if(std::mem_fn(&Visit::isOver));
        if (m_visits.size() == kMostVisits)
            m_visits.pop_front();
        m_visits.emplace_back(socket, [this](Visit& visit) {
            bool isClosed = false;
            process_request(visit, true, isClosed, [](httplib::Request& request) {
                if (request.ranges.size() > 1) // it may want the same bytes a thousand times
                    request.ranges.clear();
            });
        });
        return true;
    }

    int m_port;
    std::thread m_thread;
    std::list<Visit> m_visits;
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
