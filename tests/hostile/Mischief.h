#pragma once

#include "server/Frame.h"
#include "tests/support/Setting.h"

#include <map>
#include <random>
#include <string>
#include <vector>

using Frames = std::vector<server::Frame>;

/// What a message must say to get past a handler's first checks.
struct Circumstances {
    /// 0 outside a room.
    int roomNum = 0;
    /// By the name of the field, in lower case and without underscores. A text only fills messages that are made
    /// up, unless it is `forced`.
    std::map<std::string, int> numbers = {};
    std::map<std::string, std::string> texts = {};
    std::map<std::string, std::string> forced = {};

    bool operator==(const Circumstances&) const = default;
};

/// Spoils genuine messages, of either direction, so little that they still reach the depths of their handlers.
class Mischief {
public:
    /// What comes at once: a message, or the same one twice.
    using Blow = Frames;

    Mischief(Frames genuine, std::uint32_t seed);

    /// The message as it is, twice, empty, cut, with all its numbers at either limit, with no end to its texts and
    /// with all fields overlong; then `distortions` more, with anything from one byte to a tenth of them wild.
    std::vector<Blow> blowsOf(int id, const Circumstances& circumstances, int distortions);

    /// One of those distortions.
    server::Frame distorted(const server::Frame& frame, const Circumstances& circumstances);
    /// The message as it would be under those circumstances.
    static server::Frame addressed(server::Frame frame, const Circumstances& to);

    /// A number from 0 to below `count`.
    std::size_t below(std::size_t count) { return m_chance() % count; }

    /// Wild values are taken from these too.
    std::vector<std::int64_t> tellingNumbers;
    std::vector<std::string> tellingTexts;

private:
    using Message = google::protobuf::Message;
    using Field = google::protobuf::FieldDescriptor;

    template <class T>
    const T& anyOf(const std::vector<T>& values) {
        return values[below(values.size())];
    }

    /// A genuine one if there is any, else one that is made of the fields of others.
    server::Frame sample(int id, const Circumstances& circumstances);
    void makeUp(Message& message, const Circumstances& circumstances);
    void fillEmptyLists(Message& message);
    void distort(Message& message, const Field& field);
    std::string wildBytes(std::string bytes);
    void overwriteSpot(std::string& bytes);
    std::int64_t wildNumber();

    std::mt19937 m_chance;
    std::map<int, Frames> m_genuine;
    std::map<std::string, std::vector<std::string>> m_genuineFields; ///< by name
};

/// The name of an id's message, or the number of a packed one.
std::string nameOfMessage(int id);
/// These write a line when HOSTILE_TRACE is set.
void trace(const std::string& step);
void trace(const Mischief::Blow& blow);
