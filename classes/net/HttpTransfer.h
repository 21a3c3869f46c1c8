#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

/// The host that a web address names: "localhost" for every address of this machine, and empty for no address.
std::string hostOf(const std::string& address);

/// One request over http or https. It blocks, so it belongs on a worker thread.
///
/// No other scheme is spoken, certificates are verified, and the body of an answer that is no success is never
/// handed on. A redirect never leads from https to http, nor from an authentic address to one that is not.
struct HttpTransfer {
    static constexpr int kDocumentSeconds = 60;

    enum class Outcome {
        Done,
        Unreachable,  ///< no such host, no connection, no web address, or no time left: another try is pointless
        CannotResume, ///< the server sends the whole or nothing
        Failed,
    };

    struct Result {
        Outcome outcome = Outcome::Failed;
        /// Nobody on the way can have changed the answer: every hop was https, or stayed on this machine. It is the
        /// same for every answer from an address.
        bool authentic = true;
        /// Why it is not done, for the log.
        std::string cause = {};

        bool done() const { return outcome == Outcome::Done; }
    };

    std::string address;
    /// Asks for the headers alone.
    bool headOnly = false;
    /// The bytes that the caller has. When that is all there is, the transfer is done without a body.
    std::int64_t resumeFrom = 0;
    /// Without a byte for so long, the transfer fails.
    int stallSeconds = 20;
    /// For all of it, however steadily bytes arrive; 0 for no limit.
    int mostSeconds = 0;

    /// Is told, before the body, how many bytes of it the server has announced.
    std::function<void(std::int64_t bytes)> onLength = {};
    /// False fails the transfer.
    std::function<bool(std::string_view bytes)> onBody = {};
    /// Asked many times a second, also while the server is silent; true fails the transfer.
    std::function<bool()> isCancelled = {};

    Result run() const;
    /// Runs with `text` as the place for the body. A body of many megabytes is no document, and fails; so does one
    /// that takes longer than `kDocumentSeconds`.
    Result runInto(std::string& text) const;
};
