// How the UI layer reads the names and texts of tracks.

#include "STRINGUTIL.h"
#include "z4render/layer/CCZ4UILayer.h"

// "<btn>close" gives "<btn>", brackets included. The search for the closing bracket starts at the
// opening one; if either is missing, the result is empty.
std::string CCZ4UILayer::typeTokenFromString(Utf8View text) {
    const std::size_t start = text.find('<');
    const std::size_t end = text.find('>', start);
    return end == Utf8View::npos ? std::string() : std::string(text.substr(start, end - start + 1));
}

// "<btn>close" gives "close"; a text without a closing bracket is all name.
std::string CCZ4UILayer::nameTokenFromString(Utf8View text) {
    const std::size_t end = text.find('>');
    return std::string(text.substr(end == Utf8View::npos ? 0 : end + 1));
}

// Reads options such as "relativeScale:true,other:1". Line breaks are removed first, so options
// may stand on separate lines but still need their commas. The first relativeScale pair decides,
// and only the exact value "true" counts.
bool CCZ4UILayer::scriptHaveRelativeScale(Utf8View script) {
    std::string text(script);
    _removeAllChar(text, '\n');
    _removeAllChar(text, '\r');
    for (const std::string& option : _split(text, ",")) {
        const std::vector<std::string> pair = _split(option, ":");
        if (pair.size() == 2 && pair[0] == "relativeScale")
            return pair[1] == "true";
    }
    return false;
}

std::vector<std::string> CCZ4UILayer::_split(const std::string& text, const std::string& separator) {
    return STRINGUTIL::Split(text, separator);
}

void CCZ4UILayer::_trim(std::string& text, Utf8View characters) {
    STRINGUTIL::trim(text, characters);
}

void CCZ4UILayer::_ltrim(std::string& text, Utf8View characters) {
    STRINGUTIL::ltrim(text, characters);
}

void CCZ4UILayer::_rtrim(std::string& text, Utf8View characters) {
    STRINGUTIL::rtrim(text, characters);
}
