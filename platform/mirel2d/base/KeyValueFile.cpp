/*
 * Stores names and values as lines of text and replaces the stored file as a whole. write()
 * escapes the entries into one string, syncs it to a draft beside the target and renames the draft
 * over it; read() splits each line at its first equals sign, trims the parts and then unescapes
 * them. Whatever splitting or trimming would take must therefore have been escaped.
 */
#include "mirel2d/base/KeyValueFile.h"

#include "mirel2d/base/Log.h"

#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <charconv>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>
#include <fstream>

namespace mirel2d::KeyValueFile {
namespace {

constexpr std::string_view kBlanks = " \t\r";

std::string_view trimmed(std::string_view text) {
    const size_t first = text.find_first_not_of(kBlanks);
    // For "  a b " the first non-blank is at 2 and the last at 4, so 4 - 2 + 1 = 3 characters
    // stay.
    return first == text.npos ? "" : text.substr(first, text.find_last_not_of(kBlanks) - first + 1);
}

/// Writes "\xHH" for control characters, the file's own punctuation and blanks that trimming would take.
std::string escaped(std::string_view text) {
    std::string result;
    for (size_t i = 0; i < text.size(); ++i) {
        // Unsigned, or bytes of UTF-8 text could be negative and pass for control characters.
        const auto byte = static_cast<unsigned char>(text[i]);
        const bool outerBlank = byte == ' ' && (i == 0 || i + 1 == text.size());
        if (byte < ' ' || byte == '\\' || byte == '=' || byte == '#' || outerBlank) {
            char code[5];
            std::snprintf(code, sizeof code, "\\x%02x", byte);
            result += code;
        } else {
            result += text[i];
        }
    }
    return result;
}

std::string unescaped(std::string_view text) {
    std::string result;
    while (!text.empty()) {
        unsigned char byte = 0;
        // Both digits must be read, or the text stays as it stands: "\x4g" is no escape.
        const bool isEscape = text.size() >= 4 && text.starts_with("\\x") &&
                              std::from_chars(text.data() + 2, text.data() + 4, byte, 16).ptr == text.data() + 4;
        result += isEscape ? static_cast<char>(byte) : text.front();
        text.remove_prefix(isEscape ? 4 : 1);
    }
    return result;
}

/// What cannot be read passes for missing, but is not: a backup that was copied back as root, for example.
bool mayReplace(const std::string& path) {
    const int descriptor = ::open(path.c_str(), O_RDONLY | O_NONBLOCK | O_CLOEXEC);
    // Only a file that does not exist may be created anew; other errors stop the write.
    if (descriptor < 0)
        return errno == ENOENT;
    ::close(descriptor);
    return true;
}

bool writeToDisk(int descriptor, std::string_view text) {
    while (!text.empty()) {
        // May take only part of the text; the loop then goes on with the rest, and after an
        // interruption with all of it.
        const ssize_t written = ::write(descriptor, text.data(), text.size());
        if (written < 0 && errno != EINTR)
            return false;
        text.remove_prefix(written < 0 ? 0 : written);
    }
    return ::fsync(descriptor) == 0;
}

/// The new name outlives a power cut, too. Not every file system can do this, and the file is in place without it.
void syncFolderOf(const std::string& path) {
    // The dot turns the empty parent of a bare file name into the current folder.
    const std::string folder = std::filesystem::path(path).parent_path() / ".";
    const int descriptor = ::open(folder.c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    if (descriptor < 0)
        return;
    ::fsync(descriptor);
    ::close(descriptor);
}

} // namespace

Entries read(const std::string& path) {
    Entries entries;
    std::ifstream file(path, std::ios::binary);
    int firstBadLine = 0;
    std::string text;
    for (int number = 1; std::getline(file, text); ++number) {
        const std::string_view line = trimmed(text);
        if (line.empty() || line.front() == '#')
            continue;
        // The first sign ends the name, since escaped() leaves none in it; an empty name makes a
        // bad line.
        if (const size_t sign = line.find('='); sign != line.npos && sign > 0)
            entries[unescaped(trimmed(line.substr(0, sign)))] = unescaped(trimmed(line.substr(sign + 1)));
        else if (firstBadLine == 0)
            firstBadLine = number;
    }
    if (firstBadLine != 0)
        log("%s: line %d is not \"name = value\"; such lines are ignored", path.c_str(), firstBadLine);
    return entries;
}

bool write(const std::string& path, const Entries& entries) {
    std::string text;
    for (const auto& [name, value] : entries)
        text += escaped(name) + " = " + escaped(value) + "\n";

    std::string draft = path + ".XXXXXX";
    const int descriptor = mayReplace(path) ? ::mkstemp(draft.data()) : -1;
    // The order matters: the data is synced before the new name points to it, and a failure up to
    // the rename leaves the old file in place.
    const bool done =
        descriptor >= 0 && writeToDisk(descriptor, text) && std::rename(draft.c_str(), path.c_str()) == 0;
    if (done)
        syncFolderOf(path);
    else
        log("%s: cannot be written: %s", path.c_str(), std::strerror(errno));
    // Comes after the log, as close() and unlink() may change errno.
    if (descriptor >= 0) {
        ::close(descriptor);
        if (!done)
            ::unlink(draft.c_str());
    }
    return done;
}

} // namespace mirel2d::KeyValueFile
