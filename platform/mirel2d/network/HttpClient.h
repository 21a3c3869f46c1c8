#pragma once

#include <memory>
#include <utility>

namespace mirel2d {

/// The place for one shared HTTP client, which the program's shutdown empties. The engine brings no client of its
/// own: the game makes its transfers itself, on worker threads.
class HttpClient {
public:
    virtual ~HttpClient() = default;

    /// Null until one is set.
    static HttpClient* getInstance() { return s_instance.get(); }
    static void setInstance(std::unique_ptr<HttpClient> client) { s_instance = std::move(client); }
    static void destroyInstance() { s_instance.reset(); }

private:
    static inline std::unique_ptr<HttpClient> s_instance;
};

} // namespace mirel2d
