#pragma once

// Exhaustive searches that judge the moves of a problem.

#include "tests/study/Corner.h"

#include <unordered_map>

/// Whether the side to move, by that move and at most `moves - 1` more, captures a stone whatever the other does.
bool capturesWithin(const Corner& position, int move, int moves);

/// Every course that the fight over a walled-in group can take. The wall is one string that touches the open board,
/// so nothing outside matters, and the group is the largest string inside. Seki is life.
class LifeAndDeath {
public:
    /// Throws when the position is no such fight, or too large.
    explicit LifeAndDeath(const Corner& start);

    Corner::Side attacker() const { return m_attacker; }
    /// The moves worth looking at: the empty points inside the wall, and a pass.
    std::vector<int> moves(const Corner& position) const;
    /// In how many moves of both sides the attacker captures the group at the latest, when `koWinner` has all the
    /// threats; nothing when the group lives. The position must follow from the start.
    std::optional<int> movesToKill(const Corner& position, Corner::Side koWinner) const;

private:
    struct Hash {
        std::size_t operator()(const Corner& position) const;
    };
    struct Step {
        int from;
        bool retakesKo;
    };

    void findFight(const Corner& start);
    void explore(const Corner& start);
    std::vector<int> solve(Corner::Side koWinner) const;
    bool isCaptured(const Corner& position) const {
        return !(position.stones[Corner::other(m_attacker)] & m_group);
    }

    Corner::Side m_attacker = Corner::kBlack;
    Corner::Points m_inside = 0;
    Corner::Points m_group = 0;
    std::vector<Corner> m_positions;
    std::unordered_map<Corner, int, Hash> m_numbers;
    std::vector<std::vector<Step>> m_stepsInto;
    std::vector<int> m_movesToKill[2]; ///< By the winner of kos; negative where the group lives.
};
