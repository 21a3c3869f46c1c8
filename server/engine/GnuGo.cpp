#include "server/engine/GnuGo.h"

#include "mirel2d/base/Log.h"
#include "rules/CBdRule.h"
#include "server/engine/BoardView.h"
#include "server/engine/Fences.h"
#include "server/engine/Gtp.h"
#include "server/engine/GtpProcess.h"

#include <unistd.h>

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <filesystem>
#include <numeric>
#include <sstream>
#include <utility>

namespace server {
namespace {

/// One for each urgency.
constexpr size_t kMostChildren = 3;

/// GNU Go's levels alone differ by little more than a stone, so the weaker strengths also settle for less: any of
/// its candidates that is worth `tolerated` of the best may be played.
struct Style {
    int level;
    double tolerated;
};

constexpr Style styleOf(Strength strength) {
    constexpr Style styles[] = {{0, 0.4}, {2, 0.8}, {6, 1}, {10, 1}};
    return styles[static_cast<int>(strength)];
}

constexpr int kLowestLevel = 0;
constexpr int kEstimateLevel = 4;
constexpr int kCountLevel = 10;
/// GNU Go counts by playing the game out against itself. While more points than these are open that takes a minute,
/// and says more about its own play than about the position: its levels end fifty points apart.
constexpr int kMostPlayedOutPoints = 50;

std::string levelCommand(int level) {
    return "level " + std::to_string(level);
}

bool isLegal(const Position& position, tagPOINTTTYPE point) {
    CBdRule game;
    return position.replay(game) && game.put(point.x, point.y, position.toMove());
}

/// Those of a list of points and values, the best first, that are good enough.
std::vector<tagPOINTTTYPE> goodEnough(const std::string& topMoves, double tolerated, int lines) {
    const std::vector<std::string> words = gtp::words(topMoves);
    std::vector<tagPOINTTTYPE> points;
    for (size_t i = 0; i + 1 < words.size(); i += 2) {
        const auto point = gtp::parseVertex(words[i], lines);
        if (point && std::atof(words[i + 1].c_str()) >= tolerated * std::atof(words[1].c_str()))
            points.push_back(*point);
    }
    return points;
}

/// GNU Go's influence credits the side to move with dozens of points, so an estimate is the mean of both sides'
/// views. The last move's threats show beside the view that its side had before it. What GNU Go has read for other
/// questions would change the views.
std::vector<std::string> estimateCommands(const Position& position) {
    const auto viewOf = [](int colour) {
        return std::string("initial_influence ") + gtp::colourName(colour) + " territory_value";
    };
    std::vector<std::string> commands{levelCommand(kEstimateLevel), "clear_cache", viewOf(STONE_BLACK),
                                      viewOf(STONE_WHITE)};
    if (!position.moves.empty() && !position.moves.back().isPass())
        commands.insert(commands.end(), {"undo", viewOf(position.moves.back().colour)});
    return commands;
}

Board boardOf(const Position& position) {
    CBdRule game;
    position.replay(game);
    return game.GetBoard();
}

/// Every stone belongs to its colour, and the empty points to nobody.
ByteGrid ownersOfStones(const Position& position) {
    const Board board = boardOf(position);
    ByteGrid owners{};
    for (int x = 0; x < position.lines; ++x)
        for (int y = 0; y < position.lines; ++y)
            if (const int stone = board.GetStone(x, y); isPlayer(stone))
                owners[x][y] = stone == STONE_BLACK ? Score::kCertain : -Score::kCertain;
    return owners;
}

/// The values come row by row, in points for white: up to 1 on an empty point, 0 on a living stone, and more than 1
/// on a dead one.
std::optional<ByteGrid> ownersByInfluence(const Position& position, const std::vector<std::string>& answers) {
    const int lines = position.lines;
    if (answers.size() < 3)
        return {};
    const auto blackToMove = gtp::words(answers[1]);
    const auto whiteToMove = gtp::words(answers[2]);
    const auto& now = position.toMove() == STONE_WHITE ? blackToMove : whiteToMove; // for who moved last
    const auto before = answers.size() > 3 ? gtp::words(answers.back()) : now;
    if (std::ssize(blackToMove) != lines * lines || whiteToMove.size() != blackToMove.size() ||
        before.size() != blackToMove.size())
        return {};
    const auto share = [](const std::string& value) { return std::clamp(std::atof(value.c_str()), -1.0, 1.0); };
    ByteGrid owners = ownersOfStones(position);
    if (owners == ByteGrid{}) // Of a board without stones GNU Go says what it said of the last one.
        return owners;
    for (int i = 0; i < lines * lines; ++i) {
        const auto [low, high] = std::minmax({share(blackToMove[i]), share(whiteToMove[i])});
        const double earlier = share(before[i]);
        // What has turned by a whole point may only be threatened, and is then saved by the answer. What has really
        // been captured is so in both of the present views.
        const bool hasTurned = std::abs(share(now[i]) - earlier) >= 1;
        const double forWhite = hasTurned ? std::clamp(earlier, low, high) : std::midpoint(low, high);
        if (forWhite != 0)
            owners[i % lines][i / lines] = static_cast<int8_t>(std::lround(-forWhite * Score::kCertain));
    }
    return owners;
}

/// More than any lead makes up for, with two points for each of the board.
constexpr int kEverythingOpen = 4 * kMaxBoardLines * kMaxBoardLines;

/// `influence` tells how much is open: also what it gives to the other side, and everything while it names another
/// winner of an unsettled game.
Score scoreOf(const Position& position, const ByteGrid& owners, const ByteGrid& influence) {
    Score score = Score::of(position, owners);
    for (int x = 0; x < position.lines; ++x)
        for (int y = 0; y < position.lines; ++y)
            score.openPoints += std::abs(influence[x][y]) < Score::kCertain || influence[x][y] * owners[x][y] < 0;
    if (!score.isSettled() && score.blackLeadTenths() * Score::of(position, influence).blackLeadTenths() < 0)
        score.openPoints = kEverythingOpen;
    return score;
}

ByteGrid madeCertain(ByteGrid owners) {
    for (auto& column : owners)
        for (int8_t& owner : column)
            owner = std::abs(owner) < CCountHouse::kOwningStrength ? 0
                    : owner > 0                                    ? Score::kCertain
                                                                   : -Score::kCertain;
    return owners;
}

/// Who plays on where both have passed. A ko cannot be taken back at once, so whoever has just taken one closes it.
int goesOn(Position position) {
    const int next = position.toMove();
    while (!position.moves.empty() && position.moves.back().isPass())
        position.moves.pop_back();
    CBdRule game;
    position.replay(game);
    return game.GetKo() == kNoKoPoint ? next : position.moves.back().colour;
}

std::vector<std::string> countCommands() {
    return {levelCommand(kCountLevel), "clear_cache", "final_status_list dead", "final_status_list black_territory",
            "final_status_list white_territory"};
}

ByteGrid ownersByFinalStatus(const Position& position, const std::vector<std::string>& answers) {
    ByteGrid owners = ownersOfStones(position);
    const auto forEachIn = [&](const std::string& list, auto change) {
        for (const std::string& word : gtp::words(list))
            if (const auto point = gtp::parseVertex(word, position.lines))
                change(owners[point->x][point->y]);
    };
    forEachIn(answers[1], [](int8_t& owner) { owner = static_cast<int8_t>(-owner); });
    forEachIn(answers[2], [](int8_t& owner) { owner = Score::kCertain; });
    forEachIn(answers[3], [](int8_t& owner) { owner = -Score::kCertain; });
    return owners;
}

} // namespace

struct GnuGo::Job {
    Urgency urgency;
    Texts commands = {};
    size_t wanted = 0; ///< How many of the last answers are of interest.
    std::optional<int> secondLevel = {};
    std::function<void(const Texts&)> then = {};
    bool hasFailedOnce = false;
};

struct GnuGo::Worker {
    std::unique_ptr<GtpProcess> child;
    std::optional<std::weak_ptr<Job>> job;
};

std::string GnuGo::installedProgram() {
    const char* searchPath = std::getenv("PATH");
    std::istringstream folders(std::string(searchPath ? searchPath : "") + ":/usr/bin:/usr/games");
    std::string program;
    for (std::string folder; std::getline(folders, folder, ':');) {
        program = folder + "/gnugo";
        if (access(program.c_str(), X_OK) == 0 && std::filesystem::is_regular_file(program))
            break;
    }
    return program;
}

GnuGo::GnuGo(uint32_t seed, std::string program)
    : m_program(std::move(program)), m_random(seed), m_workers(kMostChildren) {}

GnuGo::~GnuGo() = default;

Engine::Question GnuGo::move(Position position, Strength strength, Reply<Choice> reply, Urgency urgency) {
    const Texts commands{levelCommand(styleOf(strength).level),
                         "set_random_seed " + std::to_string(m_random() % RAND_MAX),
                         std::string("genmove ") + gtp::colourName(position.toMove()), "top_moves"};
    auto job = std::make_shared<Job>(Job{urgency});
    ask(job, position, commands, kLowestLevel,
        [=, this](const Texts& answers) { reply(choose(position, strength, answers)); });
    return job;
}

std::optional<Choice> GnuGo::choose(const Position& position, Strength strength, const Texts& answers) {
    const Texts said = gtp::words(answers.empty() ? "" : answers[1]);
    if (said.empty())
        return {};
    if (said.front() == "resign")
        return Choice{Choice::Kind::Resign};
    const auto best = gtp::parseVertex(said.front(), position.lines);
    if (!best)
        return Choice{Choice::Kind::Pass};

    std::vector<tagPOINTTTYPE> points;
    if (const double tolerated = styleOf(strength).tolerated; tolerated < 1)
        points = goodEnough(answers[2], tolerated, position.lines);
    std::ranges::shuffle(points, m_random);
    points.push_back(*best);
    const auto legal = std::ranges::find_if(points, [&](tagPOINTTTYPE point) { return isLegal(position, point); });
    return legal == points.end() ? Choice{Choice::Kind::Pass} : Choice{Choice::Kind::Stone, *legal};
}

Engine::Question GnuGo::estimate(Position position, Reply<Score> reply, Urgency urgency) {
    if (position.isPlayedOut())
        return count(std::move(position), std::move(reply), urgency);
    const BoardView view = BoardView::usual(boardOf(position), position.toMove());
    const Position seen = view.of(position);
    auto job = std::make_shared<Job>(Job{urgency});
    ask(job, seen, estimateCommands(seen), kEstimateLevel, [=](const Texts& answers) {
        const auto influence = ownersByInfluence(seen, answers);
        if (!influence)
            return reply(std::nullopt);
        const ByteGrid owners = view.ownersBehind(*influence);
        reply(scoreOf(position, owners, owners));
    });
    return job;
}

Engine::Question GnuGo::count(Position position, Reply<Score> reply, Urgency urgency) {
    const Board stones = boardOf(position);
    const BoardView view = BoardView::usual(stones, goesOn(position));
    const Position seen = view.of(position);
    Position agreed = Position::of(withFencedAreasFilled(view.of(stones)));
    agreed.moves.push_back({STONE_WHITE}); // a pass

    auto job = std::make_shared<Job>(Job{urgency});
    const std::weak_ptr<Job> same = job;
    ask(job, seen, estimateCommands(seen), kEstimateLevel, [=, this](const Texts& answers) {
        const auto influence = ownersByInfluence(seen, answers);
        if (!influence)
            return reply(std::nullopt);
        const auto give = [=](const ByteGrid& owners) {
            reply(scoreOf(position, view.ownersBehind(owners), view.ownersBehind(*influence)));
        };
        ask(same.lock(), agreed, estimateCommands(agreed), kEstimateLevel, [=, this](const Texts& answers) {
            const auto owners = ownersByInfluence(agreed, answers);
            if (!owners)
                return reply(std::nullopt);
            if (scoreOf(agreed, *owners, *owners).openPoints > kMostPlayedOutPoints)
                return give(madeCertain(*influence));
            ask(same.lock(), agreed, countCommands(), std::nullopt, [=](const Texts& lists) {
                give(lists.empty() ? madeCertain(*owners) : ownersByFinalStatus(agreed, lists));
            });
        });
    });
    return job;
}

void GnuGo::ask(const std::shared_ptr<Job>& job, const Position& position, const Texts& commands,
                std::optional<int> secondLevel, std::function<void(const Texts&)> then) {
    *job = {job->urgency, gtp::setUp(position), commands.size() - 1, secondLevel, std::move(then)};
    job->commands.insert(job->commands.begin(), commands.front());
    job->commands.insert(job->commands.end(), commands.begin() + 1, commands.end());
    m_waiting.emplace(job->urgency, job);
    startWaitingJobs();
}

void GnuGo::poll() {
    for (Worker& worker : m_workers)
        if (worker.job)
            collect(worker);
    startWaitingJobs();
}

void GnuGo::startWaitingJobs() {
    std::erase_if(m_waiting, [](const auto& entry) { return entry.second.expired(); });
    for (size_t i = 0; i < m_workers.size(); ++i) {
        Worker& worker = m_workers[i];
        const auto next = m_waiting.lower_bound(static_cast<Urgency>(i)); // the first of its own, or more urgent
        if (worker.job || next == m_waiting.end())
            continue;
        if (!worker.child)
            worker.child = std::make_unique<GtpProcess>(Texts{m_program, "--mode", "gtp", "--quiet"});
        worker.job = next->second;
        m_waiting.erase(next);
        worker.child->send(worker.job->lock()->commands);
    }
}

void GnuGo::collect(Worker& worker) {
    const std::shared_ptr<Job> job = worker.job->lock();
    if (!job) {
        // A thought cannot be interrupted, and a new child costs less than waiting for its end.
        worker = {};
        return;
    }
    const std::optional<Texts> answers = worker.child->poll();
    Texts wanted;
    if (answers) {
        wanted.assign(answers->end() - static_cast<ptrdiff_t>(job->wanted), answers->end());
        worker.job.reset();
    } else if (worker.child->broken() || worker.child->secondsSilent() > kLongestSilenceSeconds) {
        const bool isBroken = worker.child->broken();
        mirel2d::log("engine: %s %s", m_program.c_str(), isBroken ? "failed" : "hangs");
        worker = {};
        if (!std::exchange(job->hasFailedOnce, true) && (isBroken || job->secondLevel)) {
            if (!isBroken)
                job->commands.front() = levelCommand(*job->secondLevel);
            m_waiting.emplace_hint(m_waiting.lower_bound(job->urgency), job->urgency, job); // ahead of its like
            return;
        }
    } else {
        return;
    }
    std::exchange(job->then, {})(wanted);
}

std::vector<int> GnuGo::descriptors() const {
    std::vector<int> busy;
    for (const Worker& worker : m_workers)
        if (worker.job)
            busy.push_back(worker.child->descriptor());
    return busy;
}

} // namespace server
