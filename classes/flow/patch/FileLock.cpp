/*
 * Wraps flock on a descriptor that lives as long as the object, whose end gives up the lock.
 */
#include "flow/patch/FileLock.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>

FileLock::FileLock(const std::filesystem::path& file)
    : m_file(open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR)) {}

FileLock::~FileLock() {
    if (m_file >= 0)
        close(m_file);
}

bool FileLock::holdAlone() {
    // Any error but EWOULDBLOCK counts as success.
    return flock(m_file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK;
}

void FileLock::holdTogether() {
    flock(m_file, LOCK_SH);
}
