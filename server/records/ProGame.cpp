#include "server/records/ProGame.h"

#include "rules/CKWBdRule.h"

#include <fstream>
#include <regex>
#include <sstream>

namespace server {
namespace {

/// Where the first value of a property stands in a record; an empty view at its end when there is none.
std::string_view findValue(std::string_view sgf, const std::string& property) {
    const std::string opening = property + '[';
    for (size_t at = sgf.find(opening); at != sgf.npos; at = sgf.find(opening, at + 1)) {
        if (at == 0 || !std::isupper(static_cast<unsigned char>(sgf[at - 1]))) {
            const size_t start = at + opening.size();
            return sgf.substr(start, sgf.find(']', start) - start);
        }
    }
    return sgf.substr(sgf.size());
}

/// On one line.
std::string valueOf(std::string_view sgf, const std::string& property) {
    std::istringstream words{std::string(findValue(sgf, property))};
    std::string value;
    for (std::string word; words >> word;)
        value += (value.empty() ? "" : " ") + word;
    return value;
}

/// "7 dan" and "7d, Tengen" are 7p; a title alone is no rank.
std::string professionalRank(std::string_view written) {
    return !written.empty() && written[0] >= '1' && written[0] <= '9' ? std::string{written[0], 'p'} : "";
}

/// The first day as YYYY-MM-DD, or as much of that as is plain.
std::string firstDay(const std::string& written) {
    static const std::regex date(R"(\d{4}(-\d\d){0,2})");
    std::smatch found;
    return std::regex_search(written, found, date) ? found.str() : "";
}

/// Most records leave the contest to their file's name.
std::string contestOf(std::string_view sgf, const std::string& fileName) {
    constexpr std::pair<const char*, const char*> kContests[] = {
        {"Hon-", "Honinbo"}, {"hon-", "Honinbo"}, {"M-", "Meijin"}, {"T-", "Tengen"}};
    std::string contest = valueOf(sgf, "EV");
    for (const auto& [prefix, name] : kContests) {
        if (contest.empty() && fileName.starts_with(prefix))
            contest = name;
    }
    const std::string round = valueOf(sgf, "RO");
    if (!round.empty())
        contest += (round.size() == 1 ? ", game " : ", ") + round;
    return contest;
}

PROGIBOLIST::Player proPlayer(std::string_view sgf, const std::string& name, const std::string& rank) {
    PROGIBOLIST::Player player{};
    player.name.set(Utf8View(valueOf(sgf, name)));
    player.rank.set(Utf8View(valueOf(sgf, rank)));
    return player;
}

} // namespace

std::string readProGame(const std::filesystem::path& file) {
    std::ostringstream content;
    content << std::ifstream(file, std::ios::binary).rdbuf();
    std::string sgf = content.str();
    // The game refuses a move that has a line break behind it.
    constexpr std::string_view kLateBracket = "\r\n]";
    for (size_t at = sgf.find(kLateBracket); at != sgf.npos; at = sgf.find(kLateBracket, at))
        sgf.replace(at, kLateBracket.size(), "]");
    for (const char* property : {"BR", "WR"}) {
        const std::string_view rank = findValue(sgf, property);
        sgf.replace(rank.data() - sgf.data(), rank.size(), professionalRank(rank));
    }
    return sgf;
}

std::optional<PROGIBOLIST> describeProGame(const std::filesystem::path& file) {
    const std::string sgf = readProGame(file);
    PROGIBOLIST game{};
    game.black = proPlayer(sgf, "PB", "BR");
    game.white = proPlayer(sgf, "PW", "WR");
    CKWBdRule record;
    if (game.black.name.empty() || game.white.name.empty() || !record.SetSgf(sgf))
        return std::nullopt;
    game.moves = static_cast<int16_t>(record.GetTotalMove());
    game.date.set(Utf8View(firstDay(valueOf(sgf, "DT"))));
    game.contest.set(Utf8View(contestOf(sgf, file.filename())));
    game.result.set(Utf8View(valueOf(sgf, "RE")));
    return game;
}

} // namespace server
