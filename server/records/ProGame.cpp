#include "server/records/ProGame.h"

#include "rules/CKWBdRule.h"

#include <fstream>
#include <regex>
#include <sstream>

namespace server {
namespace {

std::string onOneLine(Utf8View text) {
    std::istringstream words{std::string(text)};
    std::string line;
    for (std::string word; words >> word;)
        line += (line.empty() ? "" : " ") + word;
    return line;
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
std::string contestOf(const CSgf& record, const std::string& fileName) {
    constexpr std::pair<const char*, const char*> kContests[] = {
        {"Hon-", "Honinbo"}, {"hon-", "Honinbo"}, {"M-", "Meijin"}, {"T-", "Tengen"}};
    std::string contest = onOneLine(record.FindText(SGF_EVENT));
    for (const auto& [prefix, name] : kContests) {
        if (contest.empty() && fileName.starts_with(prefix))
            contest = name;
    }
    const std::string round = onOneLine(record.FindRaw("RO"));
    if (!round.empty())
        contest += (round.size() == 1 ? ", game " : ", ") + round;
    return contest;
}

PROGIBOLIST::Player proPlayer(const CSgf& record, int colour) {
    PROGIBOLIST::Player player{};
    player.name.set(Utf8View(onOneLine(record.FindPlayer(colour))));
    player.rank.set(Utf8View(record.FindRank(colour)));
    return player;
}

std::string contentOf(const std::filesystem::path& file) {
    std::ostringstream content;
    content << std::ifstream(file, std::ios::binary).rdbuf();
    std::string sgf = content.str();
    // The game refuses a move that has a line break behind it.
    constexpr std::string_view kLateBracket = "\r\n]";
    for (size_t at = sgf.find(kLateBracket); at != sgf.npos; at = sgf.find(kLateBracket, at))
        sgf.replace(at, kLateBracket.size(), "]");
    return sgf;
}

/// Whoever fills a ko that he has just taken does so after the other's pass. The files leave that out, and the
/// rules refuse the stone.
void addPassBeforeLastMove(CSgf& record, int passer) {
    const tagSGF_ELEM* lastNode = record.FindType(SGF_NODE);
    if (!lastNode)
        return;
    record.SetCurrent(lastNode->parent);
    record.SetInsertMode(SGF_INSERT_BETWEEN);
    record.addNode();
    record.addCElem(SGF_PASS, passer);
}

} // namespace

std::string readProGame(const std::filesystem::path& file) {
    CSgf record;
    CKWBdRule game;
    const std::string content = contentOf(file);
    if (!record.InputSgf(content) || !game.SetSgf(content))
        return {};
    game.Play(CKWBdRule::kToEnd);
    if (game.GetLastError() == RULE_KO)
        addPassBeforeLastMove(record, game.GetGameTurn());
    for (const int colour : {STONE_BLACK, STONE_WHITE}) {
        if (const char* rank = record.FindRank(colour))
            record.setPlayerRank(colour, professionalRank(rank));
    }
    std::string sgf;
    record.WriteString(sgf);
    return sgf;
}

std::optional<PROGIBOLIST> describeProGame(const std::filesystem::path& file) {
    CKWBdRule game;
    if (!game.SetSgf(readProGame(file)))
        return std::nullopt;
    const CSgf& record = game.GetRecord();
    PROGIBOLIST entry{};
    entry.black = proPlayer(record, STONE_BLACK);
    entry.white = proPlayer(record, STONE_WHITE);
    if (entry.black.name.empty() || entry.white.name.empty())
        return std::nullopt;
    entry.moves = static_cast<int16_t>(game.GetTotalMove());
    entry.date.set(Utf8View(firstDay(onOneLine(record.FindText(SGF_DATE)))));
    entry.contest.set(Utf8View(contestOf(record, file.filename())));
    entry.result.set(Utf8View(onOneLine(record.FindResult())));
    return entry;
}

} // namespace server
