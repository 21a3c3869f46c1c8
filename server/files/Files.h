#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <string>

namespace server {

class Server;

/// What a client fetches over HTTP: its configuration, the server list, patches and game records.
class Files {
public:
    /// Where a client of this version looks for its documents.
    static constexpr const char* kVersionFolder = "/q9orvun/V50/";

    /// Gives the file whose name is the rest of the path, or nothing. It runs on a thread of the web server, so it
    /// may touch nothing that changes, the store included.
    using Folder = std::function<std::optional<std::string>(const std::string& name)>;

    explicit Files(Server& server);
    ~Files();

    /// Serves a text under a path, in place of any other.
    void serve(const std::string& path, std::string content);
    /// Serves all paths that begin with `prefix`.
    void serveFolder(const std::string& prefix, Folder folder);

    /// The client's base address: scheme, host and port.
    const std::string& baseAddress() const { return m_baseAddress; }

private:
    class WebServer;

    std::optional<std::string> contentOf(const std::string& path);

    std::mutex m_mutex;
    std::map<std::string, std::string> m_documents;
    std::map<std::string, Folder> m_folders;
    std::unique_ptr<WebServer> m_web;
    std::unique_ptr<WebServer> m_records;
    std::string m_baseAddress;
};

} // namespace server
