/*
 * Makes a uniquely named folder on construction and removes it on destruction; the home variant
 * also points the game's writable folder at it for that span.
 */
#include "tests/support/TempDir.h"

#include "mirel2d/base/Paths.h"

#include <cstdio>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>

namespace fs = std::filesystem;

TempDir::TempDir() : TempDir(fs::temp_directory_path()) {}

TempDir::TempDir(const std::string& place) : m_path(fs::path(place) / "zuriv-XXXXXX") {
    // mkdtemp fills in the X's in place and wants them at the very end, so the slash is added only
    // afterwards.
    if (!mkdtemp(m_path.data())) {
        std::perror(m_path.c_str());
        std::abort();
    }
    m_path += '/';
}

TempDir::~TempDir() {
    // With an error code a failed removal cannot throw out of the destructor.
    std::error_code ignored;
    fs::remove_all(m_path, ignored);
}

std::string TempDir::write(const std::string& name, std::string_view content) const {
    const fs::path file = m_path + name;
    fs::create_directories(file.parent_path());
    std::ofstream(file, std::ios::binary) << content;
    return file;
}

std::string TempDir::read(const std::string& name) const {
    return readFile(m_path + name);
}

TempHome::TempHome() {
    mirel2d::Paths::setWritableFolder(path());
}

TempHome::~TempHome() {
    // Runs before the base destructor, so the paths let go of the folder while it still exists.
    mirel2d::Paths::setWritableFolder("");
    mirel2d::Paths::setFreeBytes({});
}

std::string programFolder() {
    return fs::read_symlink("/proc/self/exe").parent_path();
}

std::string readFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    return {std::istreambuf_iterator<char>(file), {}};
}
