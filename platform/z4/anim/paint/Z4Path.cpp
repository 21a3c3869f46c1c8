/*
 * Parses SVG path data into moves, lines, cubic curves and closes with absolute coordinates.
 * PathParser reads the text once from front to back, with readCommand taking the numbers that
 * belong to a command and add appending the steps. The pen, the point reached so far, is the base
 * of relative coordinates and moves on in add. The first error clears m_sound for good, and the
 * whole path is then refused, as is one without steps.
 */
#include "z4/anim/paint/Z4Path.h"

#include <cctype>
#include <charconv>
#include <cmath>
#include <numbers>

using mirel2d::Vec2;

namespace {

// Also sets, as its inverse, the shortest half chord for which an arc is drawn.
constexpr float kLargestNumber = 10000;
constexpr float kHalfTurn = std::numbers::pi_v<float>;

class PathParser {
public:
    explicit PathParser(std::string_view data) : m_rest(data) {}

    std::optional<Z4Path> parse() {
        char command = 0;
        while (m_sound && skipSeparators()) {
            if (std::isalpha(static_cast<unsigned char>(m_rest.front())))
                command = take();
            m_relative = std::islower(command);
            const int kind = std::toupper(command);
            // A path has to begin with a move. Overwriting the flag loses no error, since the loop
            // runs only while it is true.
            m_sound = kind == 'M' || !m_path.steps.empty();
            readCommand(kind);
            // Further numbers repeat the command; after a move they are lines, and a close takes none.
            if (kind == 'M')
                command = m_relative ? 'l' : 'L';
            else if (kind == 'Z')
                command = 0;
        }
        return m_sound && !m_path.steps.empty() ? std::optional(std::move(m_path)) : std::nullopt;
    }

private:
    void readCommand(int kind) {
        // Only H and V use this, as point adds the pen by itself.
        const Vec2 origin = m_relative ? m_pen : Vec2{};
        switch (kind) {
        case 'M':
            m_start = point();
            return add({Z4Path::Step::kMove, m_start});
        case 'L':
            return add({Z4Path::Step::kLine, point()});
        case 'H':
            return add({Z4Path::Step::kLine, {origin.x + number(), m_pen.y}});
        case 'V':
            return add({Z4Path::Step::kLine, {m_pen.x, origin.y + number()}});
        case 'C': {
            // The pen stays put until add, so all three points of a relative curve count from its
            // start. The braces fix the order of reading.
            const std::array controls{point(), point()};
            return add({Z4Path::Step::kCurve, point(), controls});
        }
        case 'Q': {
            const Vec2 control = point();
            const Vec2 to = point();
            // Raises a quadratic curve to the same cubic one: from (0, 0) by way of (3, 3) to (6,
            // 0), the controls are (2, 2) and (4, 2).
            return add({Z4Path::Step::kCurve, to, {(m_pen + control * 2) / 3, (to + control * 2) / 3}});
        }
        case 'A':
            return readArc();
        case 'Z':
            return add({Z4Path::Step::kClose, m_start});
        default:
            m_sound = false;
        }
    }

    void readArc() {
        float radius = number();
        // Only circular arcs are accepted, so both radii must be equal.
        m_sound = number() == radius && m_sound;
        number(); // the turn of the axes means nothing to a circle
        const bool large = flag();
        const bool sweep = flag();
        const Vec2 to = point();
        const Vec2 half = (to - m_pen) / 2;
        // An arc this short adds no step, which also keeps the divisions by its length below away
        // from zero.
        if (half.length() < 1 / kLargestNumber)
            return;
        // A radius too small to span the chord grows to half of it. The rise is the distance from
        // the chord's middle to the centre: half a chord of 3 and a radius of 5 give 4.
        radius = std::max(std::abs(radius), half.length());
        const float rise = std::sqrt(std::max(radius * radius - half.length() * half.length(), 0.f));
        const Vec2 center =
            m_pen + half + Vec2{-half.y, half.x} * ((large == sweep ? -rise : rise) / half.length());
        const float small = 2 * std::atan2(half.length(), rise);
        addArc(center, (large ? 2 * kHalfTurn - small : small) * (sweep ? 1.f : -1.f));
        // Puts the pen on the exact end point, without the rounding of the curves.
        m_pen = to;
    }

    /// As four curves, so that none spans more than a quarter turn.
    void addArc(Vec2 center, float angle) {
        constexpr int kCurves = 4;
        const float step = angle / kCurves;
        // The handle length that fits a circle, as a share of the radius: about 0.552 for a
        // quarter turn. It takes the sign of the step, so arcs in the other direction need no case
        // of their own.
        const float handle = 4.f / 3 * std::tan(step / 4);
        const auto across = [](Vec2 v) { return Vec2{-v.y, v.x}; };
        for (int i = 0; i < kCurves; ++i) {
            const Vec2 from = m_pen - center;
            const Vec2 to = from * std::cos(step) + across(from) * std::sin(step);
            add({Z4Path::Step::kCurve,
                 center + to,
                 {m_pen + across(from) * handle, center + to - across(to) * handle}});
        }
    }

    void add(const Z4Path::Step& step) {
        m_path.steps.push_back(step);
        m_pen = step.to;
    }

    // Braces make the compiler evaluate x before y, which a call in parentheses would not promise.
    Vec2 point() { return Vec2{number(), number()} + (m_relative ? m_pen : Vec2{}); }

    float number() {
        skipSeparators();
        float value = 0;
        const auto [end, error] = std::from_chars(m_rest.data(), m_rest.data() + m_rest.size(), value);
        m_rest.remove_prefix(end - m_rest.data());
        // The comparison also refuses infinity and NaN. After an error the result is 0, so the
        // remaining arithmetic stays finite.
        m_sound = m_sound && error == std::errc() && std::abs(value) <= kLargestNumber;
        return m_sound ? value : 0;
    }

    bool flag() {
        // Takes a single digit and not a number, because flags may be written with nothing between
        // them and what follows.
        const char digit = skipSeparators() ? take() : '\0';
        m_sound = m_sound && (digit == '0' || digit == '1');
        return digit == '1';
    }

    char take() {
        const char first = m_rest.front();
        m_rest.remove_prefix(1);
        return first;
    }

    /// False at the end of the data.
    bool skipSeparators() {
        // When nothing but separators is left, the search gives npos, and the minimum turns that
        // into the whole rest.
        m_rest.remove_prefix(std::min(m_rest.find_first_not_of(" ,\t\r\n"), m_rest.size()));
        return !m_rest.empty();
    }

    std::string_view m_rest;
    Z4Path m_path;
    Vec2 m_pen;
    Vec2 m_start;
    bool m_relative = false;
    bool m_sound = true;
};

} // namespace

std::optional<Z4Path> Z4Path::parse(std::string_view data) {
    return PathParser(data).parse();
}
