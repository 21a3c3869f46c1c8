#pragma once

#include <span>

namespace FILEREADFUNC {

/// Cuts `data` in place at the commas among its first `length` - 1 bytes and notes where each piece starts. When
/// the tokens run out, the last one holds the rest.
inline void ParseTok(std::span<char*> tokens, char* data, int length) {
    if (tokens.empty())
        return;
    auto token = tokens.begin();
    *token++ = data;
    for (int i = 0; i + 1 < length && token != tokens.end(); ++i) {
        if (data[i] == ',') {
            data[i] = '\0';
            *token++ = data + i + 1;
        }
    }
}

} // namespace FILEREADFUNC
