/*
 * Serves documents from memory over HTTP, the same ones on two ports. Each port has a daemon whose
 * thread calls `answer`, which looks the path up with `contentOf`, cuts off what the client
 * already has and closes the connection after the reply. The documents and folders are shared by
 * both threads and whoever adds to them, so they are touched only under `m_mutex`.
 */
#include "server/files/Files.h"

#include "LeadingNumber.h"
#include "TextFormat.h"
#include "platform_common/Protocol.h"
#include "server/core/Attempt.h"
#include "server/core/Server.h"

#include <microhttpd.h>

#include <deque>
#include <system_error>

namespace server {

namespace {

// `answer` also knows a page by this start and sends it as HTML, so every page has to begin with
// it.
constexpr const char* kPageStart = "<!doctype html><meta charset=utf-8>";

// Both texts go into the page as they are, so they may bring tags of their own.
std::string webPage(const std::string& title, const std::string& text) {
    return kPageStart + ("<title>" + title + "</title><h1>" + title + "</h1><p>" + text);
}

/// A download goes on with "bytes=300-". Other ranges get the whole file, as the protocol allows.
size_t firstByteWanted(MHD_Connection* connection) {
    const char* range = MHD_lookup_connection_value(connection, MHD_HEADER_KIND, MHD_HTTP_HEADER_RANGE);
    const std::string_view wanted = range ? range : "";
    // "bytes=300-" gives 300. Writing the number out again and comparing refuses any other form,
    // such as "bytes=300-400". Without a "=", the position wraps round to 0 and the whole text is
    // looked at.
    const int first = leadingInt(wanted.substr(wanted.find('=') + 1));
    return first > 0 && wanted == formatText("bytes=%d-", first) ? first : 0;
}

} // namespace

/// One port with its thread.
class Files::WebServer {
public:
    WebServer(Files& files, const std::string& address, uint16_t port)
        : m_files(files), m_listener(address, port),
          // With epoll the library can miss that a client has hung up.
          m_daemon(MHD_start_daemon(MHD_USE_POLL_INTERNAL_THREAD | MHD_USE_ITC, 0, nullptr, nullptr, &answer, this,
                                    MHD_OPTION_LISTEN_SOCKET, m_listener.descriptor(),
                                    MHD_OPTION_CONNECTION_TIMEOUT, kMostSilentSeconds, MHD_OPTION_NOTIFY_CONNECTION,
                                    &makeRoom, this, MHD_OPTION_END)) {
        // After a throw here the destructor does not run, so the library is never asked to stop a
        // null daemon.
        if (!m_daemon)
            throw std::system_error(errno, std::generic_category(), "cannot start the file server");
    }

    ~WebServer() {
        MHD_quiesce_daemon(m_daemon); // or it would close the listener's socket
        // Connections that end now are still reported to `makeRoom`, which is why this happens
        // before the members go.
        MHD_stop_daemon(m_daemon);
    }

    int port() const { return m_listener.port(); }

private:
    // Unsigned, because the library reads this option from a variable argument list as an unsigned
    // int.
    static constexpr unsigned kMostSilentSeconds = 10;
    static constexpr size_t kMostConnections = 200;

    /// With too many connections the oldest is cut off: one that sends a byte a second is never silent for long.
    static void makeRoom(void* self, MHD_Connection* connection, void** /*context*/,
                         MHD_ConnectionNotificationCode event) {
        // The daemon handles its connections on one thread, so the list needs no lock.
        std::deque<int>& open = static_cast<WebServer*>(self)->m_open;
        const int socket = MHD_get_connection_info(connection, MHD_CONNECTION_INFO_CONNECTION_FD)->connect_fd;
        if (event == MHD_CONNECTION_NOTIFY_CLOSED) {
            std::erase(open, socket);
            return;
        }
        open.push_back(socket);
        // The 201st connection pushes out the first. It is shut down but not closed, since the
        // descriptor belongs to the library, which closes it on seeing the end. The notice of that
        // then finds nothing to erase.
        if (open.size() > kMostConnections) {
            ::shutdown(open.front(), SHUT_RDWR);
            open.pop_front();
        }
    }

    /// Comes as soon as the head of a request has been read. Its body, if any, is cut off by the answer.
    static MHD_Result answer(void* self, MHD_Connection* connection, const char* path, const char* method,
                             const char* /*version*/, const char* /*body*/, size_t* /*bodySize*/,
                             void** /*context*/) {
        // Stays so if the work inside `attempt` does not finish, and the library then drops the
        // connection.
        MHD_Result result = MHD_NO;
        attempt([&] { result = static_cast<WebServer*>(self)->answer(connection, path, method); });
        return result;
    }

    MHD_Result answer(MHD_Connection* connection, const std::string& path, std::string_view method) {
        const bool isReading = method == MHD_HTTP_METHOD_GET || method == MHD_HTTP_METHOD_HEAD;
        const auto content = isReading ? m_files.contentOf(path) : std::nullopt;
        std::string body = content.value_or("");
        // Of 1000 bytes, a start of 300 leaves 700 as partial content. A start of 5000 is cut to
        // 1000, which equals the size and is refused as a range. An empty document starts at 0 and
        // is answered as a whole.
        const size_t size = body.size(), start = std::min(size, firstByteWanted(connection));
        const unsigned status = !content       ? MHD_HTTP_NOT_FOUND
                                : start == 0   ? MHD_HTTP_OK
                                : start < size ? MHD_HTTP_PARTIAL_CONTENT
                                               : MHD_HTTP_RANGE_NOT_SATISFIABLE;

        // The library sends after this method has returned and `body` is gone, hence the copy.
        MHD_Response* response =
            MHD_create_response_from_buffer(size - start, body.data() + start, MHD_RESPMEM_MUST_COPY);
        if (!response)
            return MHD_NO;
        MHD_add_response_header(response, MHD_HTTP_HEADER_CONNECTION, "close");
        MHD_add_response_header(response, MHD_HTTP_HEADER_CONTENT_TYPE,
                                body.starts_with(kPageStart) ? "text/html" : "application/octet-stream");
        // The last byte is named inclusively: "bytes 300-999/1000".
        if (status == MHD_HTTP_PARTIAL_CONTENT)
            MHD_add_response_header(response, MHD_HTTP_HEADER_CONTENT_RANGE,
                                    formatText("bytes %d-%d/%d", start, size - 1, size).c_str());
        // A queued response is kept by the library until it is sent, so our own hold on it is
        // given up either way.
        const MHD_Result result = MHD_queue_response(connection, status, response);
        MHD_destroy_response(response);
        return result;
    }

    Files& m_files;
    Listener m_listener;
    std::deque<int> m_open; ///< The sockets of the connections, the oldest first.
    MHD_Daemon* m_daemon;
};

Files::Files(Server& server) {
    const std::string& address = server.options().address;
    const std::string folder = kVersionFolder;
    serve(folder + "Real.GameConfig.json", R"({"ShowNotice":0})");
    // The one server in the list has the same address that both ports below listen on.
    serve(folder + "Real.ServerState.json",
          R"({"ServerList":[{"ServerCode":"q9orvun","MasterIP":")" + address + R"("}]})");
    serve(folder + "PatchInfo.json", R"({"UpdateFileList":[]})");
    // The pages that the game opens in a browser.
    serve("/noticeList", webPage("Notices", "This is the practice server on your own machine. It has no news."));
    serve("/eventCalendar",
          webPage(
              "Event calendar",
              "Every day: opponents for ranked 9 × 9 games from 10:00 to 22:00, new problems of the day, and three "
              "free refills for those who run short of gold.<p>On the first of every month: new rankings. The "
              "rewards of the month before wait under Rankings.<p>All times are UTC+9."));
    serve("/game/q9orvun",
          webPage("Help", "Press Play in the lobby to find a game. Tap a point to aim, then press the button under "
                          "the board to place the stone. Players whose names begin with Bot are the computer."));

    // The ports open last: their threads may answer at once, and the documents above must be there
    // by then.
    m_web = std::make_unique<WebServer>(*this, address, server.options().webPort);
    m_records = std::make_unique<WebServer>(*this, address, kRecordPort);
    m_baseAddress = "http://" + address + ":" + std::to_string(m_web->port());
}

// Defined here because destroying a `WebServer` takes its complete type, which only this file has.
Files::~Files() = default;

// A second document under the same path replaces the first.
void Files::serve(const std::string& path, std::string content) {
    const std::lock_guard lock(m_mutex);
    m_documents[path] = std::move(content);
}

void Files::serveFolder(const std::string& prefix, Folder folder) {
    const std::lock_guard lock(m_mutex);
    m_folders[prefix] = std::move(folder);
}

std::optional<std::string> Files::contentOf(const std::string& path) {
    // Held while a folder's function runs too, so a slow one holds up both ports.
    const std::lock_guard lock(m_mutex);
    if (const auto document = m_documents.find(path); document != m_documents.end())
        return document->second;
    // An exact path goes before any folder. The first folder whose prefix fits has the last word,
    // even if it finds nothing; for "/a/b" under "/a/" it is asked for "b".
    for (const auto& [prefix, folder] : m_folders) {
        if (path.starts_with(prefix))
            return folder(path.substr(prefix.size()));
    }
    return std::nullopt;
}

} // namespace server
