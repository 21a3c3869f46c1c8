/*
 * Defines the C library's names for writing, renaming and removing, so that calls to them arrive
 * here, and passes them on by other ways into the kernel, since calling the same name again would
 * never end. Once watch has set the folder, a write in it counts as one moment and a rename or
 * removal as two. The process kills itself at the moment whose number is fatalMoment.
 */
#include "tests/badday/DiskTrap.h"

#include <fcntl.h>
#include <sys/syscall.h>
#include <sys/uio.h>
#include <unistd.h>

#include <cerrno>
#include <climits>
#include <csignal>
#include <cstdio>
#include <string_view>

namespace {

DiskTrap* g_trap = nullptr;
char g_watchedFolder[PATH_MAX];

std::string_view pathOf(int descriptor, char (&path)[PATH_MAX]) {
    char link[32];
    std::snprintf(link, sizeof link, "/proc/self/fd/%d", descriptor);
    const ssize_t length = readlink(link, path, sizeof path);
    return {path, length > 0 ? static_cast<size_t>(length) : 0};
}

bool isFatal(std::string_view path) {
    // Counts from 0, and only paths that begin with the folder exactly as it is spelled. With
    // fatalMoment 3, a write (0) and a rename (1 and 2) pass, and the process dies at the next
    // moment. kNever lies below the first number.
    return g_trap && path.starts_with(g_watchedFolder) && g_trap->moments++ == g_trap->fatalMoment;
}

void dieIf(bool fatal) {
    if (fatal)
        raise(SIGKILL);
}

/// `put` writes so many of the bytes.
ssize_t trappedWrite(int descriptor, size_t size, auto put) {
    char path[PATH_MAX];
    const bool fatal = g_trap && isFatal(pathOf(descriptor, path));
    // Of 9 bytes, 4 are still written. For writev the size is the number of pieces, so there it is
    // half of the pieces.
    const ssize_t written = put(fatal ? size / 2 : size);
    dieIf(fatal);
    return written;
}

int trappedChange(const char* path, auto change) {
    dieIf(isFatal(path));
    const long result = change();
    dieIf(isFatal(path));
    return static_cast<int>(result);
}

} // namespace

void DiskTrap::watch(const std::string& folder) {
    std::snprintf(g_watchedFolder, sizeof g_watchedFolder, "%s", folder.c_str());
    g_trap = this;
}

extern "C" {

ssize_t write(int descriptor, const void* bytes, size_t size) {
    return trappedWrite(descriptor, size, [&](size_t part) { return syscall(SYS_write, descriptor, bytes, part); });
}

ssize_t pwrite64(int descriptor, const void* bytes, size_t size, off64_t place) {
    return trappedWrite(descriptor, size,
                        [&](size_t part) { return syscall(SYS_pwrite64, descriptor, bytes, part, place); });
}

ssize_t writev(int descriptor, const iovec* pieces, int count) {
    return trappedWrite(descriptor, count,
                        [&](size_t part) { return syscall(SYS_writev, descriptor, pieces, part); });
}

int rename(const char* from, const char* to) noexcept {
    return trappedChange(to, [&] { return renameat(AT_FDCWD, from, AT_FDCWD, to); });
}

int remove(const char* path) noexcept {
    return trappedChange(path, [&] { return unlink(path) == 0 ? 0 : errno == EISDIR ? rmdir(path) : -1; });
}

} // extern "C"
