/*
 * Calls a target with randomly damaged seeds until the time is up. The Mutator copies a seed and
 * changes it a few times; fuzz() hands the result over and counts it. One random generator makes
 * every choice, so its seed fixes the sequence.
 */
#include "tests/support/Fuzz.h"

#include <chrono>
#include <cstdint>
#include <cstdlib>
#include <cstring>
#include <iterator>
#include <random>

namespace {

double fromEnvironment(const char* name, double otherwise) {
    const char* value = std::getenv(name);
    return value ? std::atof(value) : otherwise;
}

class Mutator {
public:
    // Keeps a reference to the seeds, which must outlive the mutator.
    Mutator(const std::vector<std::string>& seeds, unsigned randomSeed) : m_seeds(seeds), m_random(randomSeed) {}

    std::string next() {
        std::string input = anySeed();
        // One to six changes. The loop ends early once the input is empty, because below() would
        // then divide by zero in change().
        for (size_t changes = 1 + below(6); changes > 0 && !input.empty(); --changes)
            change(input);
        return input;
    }

private:
    // The limit must not be 0, so the list of seeds must not be empty either.
    size_t below(size_t limit) { return m_random() % limit; }
    const std::string& anySeed() { return m_seeds[below(m_seeds.size())]; }

    void change(std::string& input) {
        // The values at which lengths and counts go wrong.
        constexpr int32_t kEdges[] = {0, 1, -1, -16, 127, 255, 32767, 65535, 1 << 29, INT32_MAX, INT32_MIN};
        const size_t at = below(input.size());
        switch (below(8)) {
        case 0:
            input[at] ^= static_cast<char>(1 << below(8));
            break;
        case 1:
            input[at] = static_cast<char>(below(256));
            break;
        case 2:
            input[at] = input[below(input.size())];
            break;
        case 3:
        case 4:
            // Writes the first 1, 2 or 4 bytes of an edge value, cut off at the end of the input.
            std::memcpy(&input[at], &kEdges[below(std::size(kEdges))],
                        std::min(size_t{1} << below(3), input.size() - at));
            break;
        case 5:
            input.erase(at, 1 + below(16));
            break;
        case 6: {
            // The start may equal the other seed's size, which inserts nothing; a count beyond its
            // end is shortened by insert().
            const std::string& other = anySeed();
            input.insert(at, other, below(other.size() + 1), 1 + below(64));
            break;
        }
        default:
            input.resize(at);
        }
    }

    const std::vector<std::string>& m_seeds;
    std::mt19937 m_random;
};

} // namespace

int fuzz(const std::vector<std::string>& seeds, double seconds,
         const std::function<void(std::string_view)>& target) {
    using Watch = std::chrono::steady_clock; // The game's clock may stand still.
    const auto end = Watch::now() + std::chrono::duration<double>(fromEnvironment("ZURIV_FUZZ_SECONDS", seconds));
    Mutator mutator(seeds, static_cast<unsigned>(fromEnvironment("ZURIV_FUZZ_SEED", 1)));
    int tried = 0;
    // The time is checked after the target ran, so even zero seconds try one input.
    do {
        const std::string input = mutator.next();
        // A string has a terminator behind its text, which would hide a read one byte too far.
        const std::vector<char> exact(input.begin(), input.end());
        target({exact.data(), exact.size()});
        ++tried;
    } while (Watch::now() < end);
    return tried;
}
