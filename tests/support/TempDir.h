#pragma once

#include <string>
#include <string_view>

/// An empty folder that goes away with all its content.
class TempDir {
public:
    TempDir();
    explicit TempDir(const std::string& place);
    TempDir(const TempDir&) = delete;
    ~TempDir();

    /// Ends in '/'.
    const std::string& path() const { return m_path; }

    /// Writes a file, and the folders on the way to it. Gives its full path.
    std::string write(const std::string& name, std::string_view content) const;
    std::string read(const std::string& name) const;

private:
    std::string m_path;
};

/// A temporary folder that is the player's folder for as long as it lives.
class TempHome : public TempDir {
public:
    TempHome();
    ~TempHome();
};

/// Where the test program is. Programs that a test writes can be started there: /tmp may run none.
std::string programFolder();

/// The whole of a file; empty when it is missing.
std::string readFile(const std::string& path);
