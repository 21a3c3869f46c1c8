#pragma once

#include <filesystem>

/// Lets the games that share a folder know of each other. The system takes the lock back from a process that ends,
/// however that comes about. Where files cannot be locked, nobody is kept out.
class FileLock {
public:
    /// Makes the file when it is missing, and holds nothing yet.
    explicit FileLock(const std::filesystem::path& file);
    FileLock(const FileLock&) = delete;
    FileLock& operator=(const FileLock&) = delete;
    ~FileLock();

    /// False, at once, while another lock on the file is held.
    bool holdAlone();
    /// Waits for whoever holds it alone.
    void holdTogether();

private:
    int m_file;
};
