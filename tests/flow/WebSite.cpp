/*
 * Serves pages by path through libmicrohttpd and can cut a body short, stall, trickle or answer
 * ranges. A connection's thread notes the request in answer(), copies what is to be sent and
 * leaves the sending to nextBytes(). The mutex guards the pages and the list of requests, which
 * tests use from their own thread. The sending works on its copy and needs no lock.
 */
#include "tests/flow/WebSite.h"

#include "TextFormat.h"

#include <cstring>
#include <thread>

namespace {

/// Of a page whose body ends where it is cut off.
ssize_t nextBytes(void* context, uint64_t position, char* bytes, size_t size) {
    const auto& page = *static_cast<WebSite::Page*>(context);
    // The announced length is that of the uncut body, so being asked for more at the end means
    // that it was cut.
    const bool isCut = position == page.body.size();
    if (isCut && !page.stalls)
        return MHD_CONTENT_READER_END_WITH_ERROR;
    // A stalled page sleeps and then copies nothing, so the library asks again and the connection
    // stays open without a busy loop.
    if (isCut || page.trickles)
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    return page.body.copy(bytes, page.trickles ? 1 : size, position);
}

} // namespace

WebSite::WebSite()
    : m_daemon(MHD_start_daemon(
          MHD_USE_POLL_INTERNAL_THREAD | MHD_USE_THREAD_PER_CONNECTION | MHD_USE_ITC, 0, nullptr, nullptr,
          [](void* self, MHD_Connection* connection, const char* path, const char* method, auto...) {
              return static_cast<WebSite*>(self)->answer(connection, path, method);
          },
          this, MHD_OPTION_LISTEN_SOCKET, m_listener.descriptor(), MHD_OPTION_END)) {}

WebSite::~WebSite() {
    MHD_quiesce_daemon(m_daemon); // or it would close the listener's socket
    MHD_stop_daemon(m_daemon);
}

std::string WebSite::address(const std::string& path) const {
    return "http://" + m_listener.address() + ":" + std::to_string(m_listener.port()) + path;
}

void WebSite::serve(const std::string& path, Page page) {
    const std::lock_guard lock(m_mutex);
    m_pages[path] = std::move(page);
}

std::vector<std::string> WebSite::requests() const {
    const std::lock_guard lock(m_mutex);
    return m_requests;
}

MHD_Result WebSite::answer(MHD_Connection* connection, const std::string& path, const std::string& method) {
    const char* range = MHD_lookup_connection_value(connection, MHD_HEADER_KIND, MHD_HTTP_HEADER_RANGE);
    const std::lock_guard lock(m_mutex);
    m_requests.push_back(method + " " + path + (range ? std::string(" ") + range : ""));
    // An unknown path gets a lasting 404 entry, which a later serve() replaces. The reference lets
    // the count of cuts go down in the stored page.
    Page& page = m_pages.try_emplace(path, Page{"{\"error\":1}", MHD_HTTP_NOT_FOUND}).first->second;

    const size_t size = page.body.size();
    size_t start = 0;
    unsigned status = page.status;
    if (range && page.knowsRanges && status == MHD_HTTP_OK) {
        // For "bytes=600-" this reads 600, and an end of the range is ignored. A start past the
        // body is capped at its size and answered as not satisfiable.
        start = std::min(size, std::stoul(range + std::strlen("bytes=")));
        status = start < size ? MHD_HTTP_PARTIAL_CONTENT : MHD_HTTP_RANGE_NOT_SATISFIABLE;
    }
    // With cuts at 2 the first two GET requests are cut and the third is whole. Other methods and
    // stalling pages use up none.
    const bool isCut = method == MHD_HTTP_METHOD_GET && (page.stalls || page.cuts-- > 0);
    // The copy belongs to the response, whose callback deletes it when the response is freed.
    auto* sent = new Page(page);
    sent->body = page.body.substr(start, isCut ? page.cutAfter : std::string::npos);

    MHD_Response* response = MHD_create_response_from_callback(
        size - start, 64 << 10, &nextBytes, sent, [](void* context) { delete static_cast<Page*>(context); });
    if (status == MHD_HTTP_PARTIAL_CONTENT)
        MHD_add_response_header(response, MHD_HTTP_HEADER_CONTENT_RANGE,
                                formatText("bytes %d-%d/%d", start, size - 1, size).c_str());
    if (!page.location.empty())
        MHD_add_response_header(response, MHD_HTTP_HEADER_LOCATION, page.location.c_str());
    const MHD_Result result = MHD_queue_response(connection, status, response);
    // This gives up only our own reference, as the queued response is kept by the library until it
    // is sent.
    MHD_destroy_response(response);
    return result;
}
