// Turns the readable texts into the string table that the game loads: make_string_table TABLE SOURCE.ini...

#include "mirel2d/base/KeyValueFile.h"

#include <array>
#include <cstdint>
#include <cstdio>
#include <cstdlib>
#include <fstream>
#include <span>
#include <sstream>
#include <string>

namespace {

constexpr char kStyleSuffix[] = ".style";

enum Column { kFont, kSize, kHorizontal, kVertical, kColor, kOutline, kShadow, kColumnCount };
using Style = std::array<std::string, kColumnCount>;

Style styleOf(const mirel2d::KeyValueFile::Entries& entries, const std::string& id) {
    Style style{"RixHeadGulimB.ttf", "18", "centre", "centre", "255,255,255,255", "", ""};
    const auto given = entries.find(id + kStyleSuffix);
    std::istringstream columns(given == entries.end() ? "" : given->second);
    for (std::string& value : style) {
        std::string column;
        std::getline(columns, column, '|');
        std::erase(column, ' ');
        if (!column.empty())
            value = column;
    }
    return style;
}

void writeNumber(std::ostream& out, std::uint32_t number) {
    for (int shift = 0; shift < 32; shift += 8)
        out.put(static_cast<char>(number >> shift));
}

void writeText(std::ostream& out, const std::string& text) {
    writeNumber(out, static_cast<std::uint32_t>(text.size()));
    out << text;
}

} // namespace

int main(int argc, char** argv) {
    if (argc < 3) {
        std::fputs("usage: make_string_table TABLE SOURCE.ini...\n", stderr);
        return EXIT_FAILURE;
    }
    mirel2d::KeyValueFile::Entries entries;
    bool distinct = true;
    for (const char* source : std::span(argv + 2, argv + argc)) {
        auto more = mirel2d::KeyValueFile::read(source);
        entries.merge(more);
        for (const auto& [id, text] : more)
            std::fprintf(stderr, "%s: error: %s is in an earlier file too\n", source, id.c_str());
        distinct = distinct && more.empty();
    }
    if (!distinct)
        return EXIT_FAILURE;

    std::ofstream table(argv[1], std::ios::binary);
    for (const auto& [id, text] : entries) {
        if (id.ends_with(kStyleSuffix))
            continue;
        const Style style = styleOf(entries, id);
        for (const std::string& field : {id, text, style[kFont]})
            writeText(table, field);
        writeNumber(table, std::atoi(style[kSize].c_str()));
        for (const Column column : {kHorizontal, kVertical, kColor, kOutline, kShadow})
            writeText(table, style[column]);
    }
    if (!table.flush()) {
        std::perror(argv[1]);
        return EXIT_FAILURE;
    }
    return EXIT_SUCCESS;
}
