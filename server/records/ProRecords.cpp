#include "server/records/ProRecords.h"

#include "LeadingNumber.h"
#include "platform_common/Protocol.h"
#include "server/files/Files.h"
#include "server/records/Page.h"
#include "server/records/ProGame.h"

#include <cstring>

namespace server {
namespace {

/// Whatever the case of its Latin letters.
bool hasPlayerNamed(const PROGIBOLIST& game, const std::string& part) {
    return strcasestr(game.black.name.utf8().c_str(), part.c_str()) ||
           strcasestr(game.white.name.utf8().c_str(), part.c_str());
}

} // namespace

ProRecords::ProRecords(Server& server) : m_web(server.service<Files>()) {
    std::error_code notInstalled;
    for (const auto& entry : std::filesystem::directory_iterator(kFolder, notInstalled))
        m_files.push_back(entry.path());
    std::ranges::sort(m_files);

    server.on(this, &ProRecords::list);
    withhold(std::nullopt);
}

void ProRecords::withhold(std::optional<size_t> withheld) {
    m_withheld = withheld;
    m_web.serveFolder(kRecordPath, [files = m_files, withheld](const std::string& name) {
        const auto number = static_cast<size_t>(leadingInt(name));
        const bool exists = number < files.size() && number != withheld && name == std::to_string(number) + ".sgf";
        return exists ? std::optional(readProGame(files[number])) : std::nullopt;
    });
}

const std::vector<PROGIBOLIST>& ProRecords::games() {
    if (!m_games) {
        m_games.emplace();
        for (size_t number = 0; number < m_files.size(); ++number) {
            if (auto game = describeProGame(m_files[number])) {
                game->number = static_cast<int32_t>(number);
                m_games->push_back(*game);
            }
        }
        std::ranges::stable_sort(*m_games, std::greater(),
                                 [](const PROGIBOLIST& game) { return game.date.utf16(); });
    }
    return *m_games;
}

std::pair<int, int> ProRecords::scoreOf(const std::string& name) {
    int wins = 0, losses = 0;
    for (const PROGIBOLIST& game : games()) {
        const bool blackWon = game.result.utf8().starts_with("B+");
        if (!isPublic(game) || (!blackWon && !game.result.utf8().starts_with("W+")))
            continue;
        wins += (blackWon ? game.black : game.white).name.utf8() == name;
        losses += (blackWon ? game.white : game.black).name.utf8() == name;
    }
    return {wins, losses};
}

void ProRecords::list(Account& player, const REQ_SV_PROGIBOLIST& request) {
    const std::string name = request.key_kind() != 0 ? utf8Text(request.id()) : "";
    std::vector<PROGIBOLIST> found;
    std::ranges::copy_if(games(), std::back_inserter(found),
                         [&](const PROGIBOLIST& game) { return isPublic(game) && hasPlayerNamed(game, name); });

    const Page page(request.page(), std::ssize(found));
    found.erase(found.begin(), found.begin() + page.skipped());
    found.resize(std::min<size_t>(found.size(), kGiboPageSize));
    player.send(page.answer<RES_SV_PROGIBOLIST>(found));
}

} // namespace server
