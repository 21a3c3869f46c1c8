/*
 * Answers two questions about a position by trying every relevant move. The first search,
 * capturesWithin and canCapture calling each other, looks a limited number of moves ahead for the
 * capture of any stone. The second, LifeAndDeath, numbers every position a walled-in fight can
 * reach, then works back from the captures once for each winner of kos. Its constructor must find
 * the fight before exploring and explore before solving, since each step reads the members that
 * the one before has filled.
 */
#include "tests/study/Proofs.h"

#include <algorithm>
#include <stdexcept>

namespace {

using Points = Corner::Points;

constexpr std::size_t kMostPositions = 60'000;

int countOf(Points points) {
    return static_cast<int>(Corner::list(points).size());
}

/// The liberties of the strings that have at most that many. A move takes one at most, so no other string is in
/// reach.
Points weakLiberties(const Corner& position, Corner::Side side, int most) {
    Points liberties = 0;
    for (const Points string : position.strings(side)) {
        if (countOf(position.liberties(string)) <= most)
            liberties |= position.liberties(string);
    }
    return liberties;
}

/// Whether the test holds for any point of the window; the likely ones are tried first.
bool holdsAnywhere(Points likely, const auto& test) {
    return std::ranges::any_of(Corner::list(likely & Corner::window()), test) ||
           std::ranges::any_of(Corner::list(~likely & Corner::window()), test);
}

bool canCapture(const Corner& position, int moves) {
    const Points weak = weakLiberties(position, Corner::other(position.toMove), moves);
    // When no string is weak enough, the answer is no without trying a move.
    return weak && holdsAnywhere(weak, [&](int move) { return capturesWithin(position, move, moves); });
}

} // namespace

bool capturesWithin(const Corner& position, int move, int moves) {
    const auto next = position.ko == move ? std::nullopt : position.after(move);
    if (!next)
        return false;
    // A move removes stones of the other side only, so a difference here means a capture.
    if (next->stones[next->toMove] != position.stones[next->toMove])
        return true;
    // The reply needs no ko check: a move that leaves a ko has captured, and was answered above.
    const auto defends = [&](int reply) {
        const auto answered = next->after(reply);
        return answered && !canCapture(*answered, moves - 1);
    };
    // Passing is tried first because it settles most quiet moves with one search: if even a pass
    // escapes, no other reply need be looked at. With one move left and no capture made, the
    // answer is no.
    return moves > 1 && !defends(Corner::kPass) &&
           !holdsAnywhere(weakLiberties(*next, next->toMove, moves - 1), defends);
}

std::size_t LifeAndDeath::Hash::operator()(const Corner& position) const {
    // The ko is left out, so positions that differ in nothing else share a hash and are told apart
    // by equality.
    const Points mixed = (position.stones[0] * 0x9e3779b97f4a7c15 + position.stones[1]) * 0xc2b2ae3d27d4eb4f;
    return static_cast<std::size_t>(mixed >> 64 ^ mixed) + position.toMove;
}

LifeAndDeath::LifeAndDeath(const Corner& start) {
    findFight(start);
    explore(start);
    for (const Corner::Side koWinner : {Corner::kBlack, Corner::kWhite})
        m_movesToKill[koWinner] = solve(koWinner);
}

void LifeAndDeath::findFight(const Corner& start) {
    const Points outside = Corner::flood(~Corner::window(), start.empty());
    // Empty points next to the outside belong to it already, so the rim holds stones only.
    const Points rim = Corner::neighbours(outside) & ~outside;
    m_attacker = rim & start.stones[Corner::kBlack] ? Corner::kBlack : Corner::kWhite;
    const Points wall = Corner::flood(rim & -rim, start.stones[m_attacker]);
    // Occupied points inside are kept as well, because a capture can empty them for later moves.
    m_inside = Corner::window() & ~outside & ~wall;
    for (const Points string : start.strings(Corner::other(m_attacker))) {
        if (countOf(string) > countOf(m_group))
            m_group = string;
    }
    if (rim & ~wall || !m_group)
        throw std::runtime_error("no group is walled in by one string");
}

std::vector<int> LifeAndDeath::moves(const Corner& position) const {
    std::vector<int> moves = Corner::list(m_inside & position.empty());
    moves.push_back(Corner::kPass);
    return moves;
}

void LifeAndDeath::explore(const Corner& start) {
    const auto numberOf = [&](const Corner& position) {
        const auto [entry, isNew] = m_numbers.try_emplace(position, m_positions.size());
        if (isNew) {
            m_positions.push_back(position);
            m_stepsInto.emplace_back();
        }
        return entry->second;
    };
    // The list of positions is also the queue and grows during the loop, which ends when no step
    // leads to a new one.
    for (int from = numberOf(start); from < std::ssize(m_positions); ++from) {
        if (m_positions.size() > kMostPositions)
            throw std::runtime_error("the fight is too large");
        // Must be a copy: adding positions below can move the vector's storage.
        const Corner position = m_positions[from];
        if (isCaptured(position))
            continue;
        for (const int move : moves(position)) {
            if (const auto next = position.after(move)) {
                const int to = numberOf(*next);
                // Ko retakes are recorded too and only marked, so that one graph serves both ko
                // winners.
                m_stepsInto[to].push_back({from, position.ko == move});
            }
        }
    }
}

/// Works back from the captures: the attacker needs one move that leads there, and the defender must have no other.
std::vector<int> LifeAndDeath::solve(Corner::Side koWinner) const {
    const auto isAllowed = [&](Step step) { return !step.retakesKo || m_positions[step.from].toMove == koWinner; };
    std::vector<int> movesToKill(m_positions.size(), -1), waysOut(m_positions.size()), dead;
    for (int number = 0; number < std::ssize(m_positions); ++number) {
        for (const Step step : m_stepsInto[number])
            waysOut[step.from] += isAllowed(step);
        if (isCaptured(m_positions[number])) {
            movesToKill[number] = 0;
            dead.push_back(number);
        }
    }
    for (std::size_t next = 0; next < dead.size(); ++next) {
        for (const Step step : m_stepsInto[dead[next]]) {
            if (!isAllowed(step) || movesToKill[step.from] >= 0)
                continue;
            // Positions leave the queue by rising distance, so the attacker gets the shortest way
            // and the defender the longest. A defender whose three moves lead to distances 1, 3
            // and 3 is numbered at the last of them, with 4. Endless play never brings the count
            // to zero and stays at -1, which is life.
            if (m_positions[step.from].toMove == m_attacker || --waysOut[step.from] == 0) {
                movesToKill[step.from] = movesToKill[dead[next]] + 1;
                dead.push_back(step.from);
            }
        }
    }
    return movesToKill;
}

std::optional<int> LifeAndDeath::movesToKill(const Corner& position, Corner::Side koWinner) const {
    // Throws std::out_of_range for a position that was not reached from the start.
    const int moves = m_movesToKill[koWinner][m_numbers.at(position)];
    return moves >= 0 ? std::optional(moves) : std::nullopt;
}
