/*
 * Fetches a web address with libcurl, one hop per redirect. HttpTransfer::run checks the address
 * of each hop, builds an HttpHop for it, and takes the next address from the hop's answer until
 * there is none or the redirects are used up. Within a hop, perform drives the transfer while
 * receive hands the bytes of a successful answer to onBody, after onLength has been told. The
 * callbacks run on the calling thread, inside run. runInto is the same path with a string as the
 * target and a size limit.
 */
#include "net/HttpTransfer.h"

#include "java/Browser.h"

#include <arpa/inet.h>
#include <curl/curl.h>

#include <chrono>
#include <memory>
#include <utility>

namespace {

constexpr long kHttpConnectSeconds = 30;
constexpr int kMostRedirects = 3;
constexpr int kCancelPollMillis = 20;
constexpr std::size_t kLargestDocument = 8 << 20;
constexpr long kStatusRangeNotSatisfiable = 416;
constexpr const char* kThisMachine = "localhost";

// The function is a template argument, so the deleter has no state; unique_ptr skips it for a null
// handle.
template <auto Free, class T>
auto freedBy(T* handle) {
    return std::unique_ptr<T, decltype([](T* owned) { Free(owned); })>(handle);
}

// Empty when the address does not parse or lacks the part. The text from libcurl is copied into
// the returned string before the temporary owner frees it.
std::string partOfAddress(const std::string& address, CURLUPart which) {
    const auto url = freedBy<curl_url_cleanup>(curl_url());
    char* part = nullptr;
    if (curl_url_set(url.get(), CURLUPART_URL, address.c_str(), 0) != CURLUE_OK ||
        curl_url_get(url.get(), which, &part, 0) != CURLUE_OK)
        return {};
    return freedBy<curl_free>(part).get();
}

bool isHttps(const std::string& address) {
    return partOfAddress(address, CURLUPART_SCHEME) == "https";
}

bool isOnThisMachine(const std::string& address) {
    return hostOf(address) == kThisMachine;
}

bool isAuthentic(const std::string& address) {
    return isHttps(address) || isOnThisMachine(address);
}

/// One request and its answer. Redirects are left to the caller, who has to look at each address.
class HttpHop {
public:
    /// A time of 0 has no end.
    HttpHop(const HttpTransfer& transfer, const std::string& address, std::chrono::milliseconds time)
        : m_transfer(transfer) {
        curl_easy_setopt(m_handle, CURLOPT_URL, address.c_str());
        curl_easy_setopt(m_handle, CURLOPT_PROTOCOLS_STR, "http,https");
        curl_easy_setopt(m_handle, CURLOPT_NOSIGNAL, 1L);
        curl_easy_setopt(m_handle, CURLOPT_QUICK_EXIT, 1L); // a cancel does not wait for the name's look-up
        curl_easy_setopt(m_handle, CURLOPT_CONNECTTIMEOUT, kHttpConnectSeconds);
        curl_easy_setopt(m_handle, CURLOPT_TIMEOUT_MS, static_cast<long>(time.count()));
        curl_easy_setopt(m_handle, CURLOPT_LOW_SPEED_LIMIT, 1L);
        curl_easy_setopt(m_handle, CURLOPT_LOW_SPEED_TIME, static_cast<long>(transfer.stallSeconds));
        curl_easy_setopt(m_handle, CURLOPT_NOBODY, static_cast<long>(transfer.headOnly));
        curl_easy_setopt(m_handle, CURLOPT_RESUME_FROM_LARGE, static_cast<curl_off_t>(transfer.resumeFrom));
        curl_easy_setopt(m_handle, CURLOPT_WRITEFUNCTION, &HttpHop::receive);
        curl_easy_setopt(m_handle, CURLOPT_WRITEDATA, this);
        curl_easy_setopt(m_handle, CURLOPT_ERRORBUFFER, m_error.data());
        // The pattern "*" switches off proxies, including those from the environment, so a request
        // to this machine goes straight to it.
        if (isOnThisMachine(address))
            curl_easy_setopt(m_handle, CURLOPT_NOPROXY, "*");
    }
    HttpHop(const HttpHop&) = delete;
    ~HttpHop() { curl_easy_cleanup(m_handle); }

    HttpTransfer::Outcome run(std::string& cause) {
        using enum HttpTransfer::Outcome;
        const CURLcode code = perform();
        cause = status() != 0 && !isSuccess() ? "the server answers " + std::to_string(status())
                : m_error.front()             ? m_error.data()
                                              : curl_easy_strerror(code);
        if (code == CURLE_COULDNT_RESOLVE_HOST || code == CURLE_COULDNT_CONNECT)
            return Unreachable;
        // Status 416 means that nothing lies beyond the bytes the caller has. It has to be tested
        // before isSuccess, which would make it a failure.
        if (m_transfer.resumeFrom > 0 && status() == kStatusRangeNotSatisfiable)
            return Done;
        if (!isSuccess())
            return Failed;
        // A request for headers has no body, so receive never runs and the length is announced
        // here.
        if (code == CURLE_OK && m_transfer.headOnly)
            announceLength();
        // A range error comes with a success status: the server ignored the offset and sent the
        // whole from its start.
        return code == CURLE_OK ? Done : code == CURLE_RANGE_ERROR ? CannotResume : Failed;
    }

    /// Empty unless the answer was a redirect.
    std::string redirection() const {
        char* address = nullptr;
        curl_easy_getinfo(m_handle, CURLINFO_REDIRECT_URL, &address);
        return address ? address : "";
    }

private:
    /// Driven from here, because libcurl's own loop looks up only once a second while a server stalls.
    CURLcode perform() {
        const auto loop = freedBy<curl_multi_cleanup>(curl_multi_init());
        if (curl_multi_add_handle(loop.get(), m_handle) != CURLM_OK)
            return CURLE_FAILED_INIT;
        int running = 1;
        while (!(m_transfer.isCancelled && m_transfer.isCancelled()) &&
               curl_multi_perform(loop.get(), &running) == CURLM_OK && running)
            curl_multi_poll(loop.get(), nullptr, 0, kCancelPollMillis, nullptr);
        int unread = 0;
        // A cancelled transfer leaves no message and counts as aborted. The message belongs to the
        // loop, so its result is copied before the handle is removed.
        const CURLMsg* end = curl_multi_info_read(loop.get(), &unread);
        const CURLcode code = end ? end->data.result : CURLE_ABORTED_BY_CALLBACK;
        curl_multi_remove_handle(loop.get(), m_handle);
        return code;
    }

    // Returning less than `count` makes libcurl abort, so the body of a 404 ends the transfer at
    // its first bytes.
    static std::size_t receive(char* bytes, std::size_t, std::size_t count, HttpHop* hop) {
        if (!hop->isSuccess())
            return hop->status() / 100 == 3 ? count : 0; // a redirect counts only once it is read to its end
        hop->announceLength();
        return !hop->m_transfer.onBody || hop->m_transfer.onBody({bytes, count}) ? count : 0;
    }

    void announceLength() {
        curl_off_t length = 0;
        curl_easy_getinfo(m_handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &length);
        // The flag is set on the first call whatever the length is, so later chunks do not
        // announce again; an unknown length arrives as -1 and is not passed on.
        if (!std::exchange(m_announced, true) && length > 0 && m_transfer.onLength)
            m_transfer.onLength(length);
    }

    long status() const {
        long code = 0;
        curl_easy_getinfo(m_handle, CURLINFO_RESPONSE_CODE, &code);
        return code;
    }
    bool isSuccess() const { return status() / 100 == 2; }

    const HttpTransfer& m_transfer;
    std::array<char, CURL_ERROR_SIZE> m_error{};
    CURL* const m_handle = curl_easy_init(); ///< libcurl answers every use of a null one with an error
    bool m_announced = false;
};

} // namespace

std::string hostOf(const std::string& address) {
    const std::string host = partOfAddress(address, CURLUPART_HOST);
    in_addr number{};
    const bool isLoopback = host == "[::1]" || (inet_pton(AF_INET, host.c_str(), &number) == 1 &&
                                                ntohl(number.s_addr) >> 24 == IN_LOOPBACKNET);
    return isLoopback ? kThisMachine : host;
}

HttpTransfer::Result HttpTransfer::run() const {
    [[maybe_unused]] static const CURLcode once = curl_global_init(CURL_GLOBAL_DEFAULT);

    using namespace std::chrono;
    const auto deadline = steady_clock::now() + seconds(mostSeconds);
    Result result{.authentic = isAuthentic(address)};
    std::string next = address;
    bool encrypted = false;
    // Counts from 0 to 3, so one request and up to three redirects; if another redirect follows,
    // the last outcome, Failed, stands.
    for (int redirects = 0; redirects <= kMostRedirects && !next.empty(); ++redirects) {
        // libcurl's clock may end a transfer within the last millisecond of its time, which must lie past ours.
        const auto timeLeft = ceil<milliseconds>(deadline - steady_clock::now()) + 1ms;
        if (mostSeconds > 0 && steady_clock::now() >= deadline)
            return {.outcome = Outcome::Unreachable, .cause = "the time is up"};
        if (!isWebAddress(next) || (encrypted && !isHttps(next)) || (result.authentic && !isAuthentic(next)))
            return {.outcome = Outcome::Unreachable, .cause = "\"" + next + "\" is no web address, or less safe"};
        encrypted = isHttps(next);
        // The rounded-up time is never 0, which would mean no limit: 0.4 ms left becomes 2 ms.
        HttpHop hop(*this, next, mostSeconds > 0 ? timeLeft : milliseconds(0));
        result.outcome = hop.run(result.cause);
        next = hop.redirection();
    }
    const bool outOfTime = mostSeconds > 0 && steady_clock::now() >= deadline;
    // A failure past the deadline is reported as Unreachable, because another try would have no
    // time left.
    if (outOfTime && result.outcome == Outcome::Failed)
        result.outcome = Outcome::Unreachable;
    return result;
}

HttpTransfer::Result HttpTransfer::runInto(std::string& text) const {
    text.clear();
    HttpTransfer transfer = *this;
    if (mostSeconds == 0)
        transfer.mostSeconds = kDocumentSeconds;
    // The bytes are appended before the size is checked, so a failed run can leave text behind,
    // even more than the limit.
    transfer.onBody = [&](std::string_view bytes) { return text.append(bytes).size() <= kLargestDocument; };
    return transfer.run();
}
