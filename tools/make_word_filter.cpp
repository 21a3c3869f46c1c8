// make_word_filter WORDS FILE: turns a list of forbidden words, one on each line, into the file that the game
// loads.

#include "STRINGUTIL.h"
#include "community/BadFilter.h"
#include "platform_common/RecordReader.h"
#include "z4/text/Z4StringConvert.h"

#include <cstdio>
#include <fstream>

int main(int argc, char** argv) {
    std::ifstream list(argc == 3 ? argv[1] : "");
    if (!list) {
        std::fputs("usage: make_word_filter WORDS FILE\n", stderr);
        return 2;
    }
    std::string records;
    int32_t count = 0;
    for (std::string line; std::getline(list, line);) {
        if (line.empty() || line.starts_with('#'))
            continue;
        // Only in capitals is a word found in any case.
        std::ranges::transform(line, line.begin(), STRINGUTIL::_touppercase);
        const std::u16string word = Z4StringConvert::Utf8ToUtf16(line);
        records +=
            recordBytes(static_cast<int32_t>(word.size())) + recordBytes(std::vector(word.begin(), word.end()));
        ++count;
    }
    std::ofstream file(argv[2], std::ios::binary);
    return file << BadFilter::kBanner << recordBytes(count) << records << std::flush ? 0 : 1;
}
