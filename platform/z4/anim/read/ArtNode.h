#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/math/Z4ColorB.h"

#include <rapidjson/fwd.h>

#include <cstdint>
#include <functional>
#include <initializer_list>
#include <string>
#include <string_view>
#include <vector>

/// A value of an expanded animation file, or the absence of one, that knows where it stands. Whatever is asked of
/// it is checked: the wrong type, a number out of range or an absent value without a fallback throws `ArtError`.
/// A node must not outlive the one it came from.
class ArtNode {
public:
    /// No coordinate or length is larger.
    static constexpr float kFarthest = 100000;

    ArtNode(const rapidjson::Value& value, std::string_view name) : m_value(&value), m_key(name) {}

    explicit operator bool() const { return m_value != nullptr; }
    bool isText() const;
    bool isList() const;
    bool isNumber() const;

    /// A member of an object, which counts as read from now on. A null is absent.
    ArtNode operator[](std::string_view member) const;
    /// Refuses an object with a member that nobody has read: a slip of the pen, or one that contradicts another.
    void finish() const;
    /// Visits the items of a list and of the lists within it. Anything else is a list of one.
    void forEach(const std::function<void(const ArtNode&)>& visit) const;

    float number(float least, float most) const;
    float number(float least, float most, float fallback) const { return *this ? number(least, most) : fallback; }
    int whole(int least, int most, int fallback) const;
    /// Milliseconds; 0 when absent.
    std::uint32_t time() const;
    /// False when absent.
    bool flag() const;
    std::string text() const;
    std::string text(std::string_view fallback) const { return *this ? text() : std::string(fallback); }
    /// Which of the words it is; 0 when absent.
    int choice(std::initializer_list<std::string_view> words) const;
    /// The name of one of the game's files, which cannot lead out of their folders.
    std::string filePath() const;
    Z4ColorB color() const;
    mirel2d::Vec2 point(mirel2d::Vec2 fallback = {}, float farthest = kFarthest) const;
    mirel2d::Size size() const;
    mirel2d::Rect rect() const;
    /// The value written as JSON; empty when absent.
    std::string json() const;

    std::string where() const;
    [[noreturn]] void refuse(const std::string& reason) const;

private:
    ArtNode(const rapidjson::Value* value, const ArtNode* parent, std::string_view key, int index)
        : m_value(value), m_parent(parent), m_key(key), m_index(index) {}
    void expect(bool holds, const char* what) const;
    void visitItems(const rapidjson::Value& list, int& index,
                    const std::function<void(const ArtNode&)>& visit) const;
    std::vector<float> numbers(unsigned count, float farthest, const char* what) const;

    const rapidjson::Value* m_value;
    const ArtNode* m_parent = nullptr;
    std::string_view m_key;
    int m_index = -1;
    mutable std::vector<bool> m_read; ///< For each member.
};

/// The whole of a JSON string.
std::string_view artTextOf(const rapidjson::Value& string);
