#pragma once

#include <algorithm>
#include <vector>

/// A board point and what it carries in the collection that holds it: a colour or a safety value.
struct bpoint {
    int x = 0;
    int y = 0;
    int value = 0;

    /// The value takes no part in comparisons.
    bool operator==(const bpoint& other) const { return x == other.x && y == other.y; }
};

/// What point sets and point lists share. Clearing keeps the storage, so replaying a record allocates nothing.
template <class T>
class CVector {
public:
    void push_back(const T& item) { m_items.push_back(item); }
    void clear() { m_items.clear(); }

    /// False when there is no such position.
    bool erase(int pos) {
        if (pos < 0 || pos >= size())
            return false;
        m_items.erase(m_items.begin() + pos);
        return true;
    }

    bool xfind(const T& item) const { return std::find(begin(), end(), item) != end(); }

    int size() const { return static_cast<int>(m_items.size()); }
    bool empty() const { return m_items.empty(); }
    const T& operator[](int pos) const { return m_items[pos]; }
    auto begin() const { return m_items.begin(); }
    auto end() const { return m_items.end(); }

private:
    std::vector<T> m_items;
};

/// A set of points in the order they came. `push_back` is for points known to be new.
class Spoint : public CVector<bpoint> {
public:
    /// False when the point is held already; it then keeps its value.
    bool xinsert(const bpoint& point);

    /// For sets that others have filled by `push_back`.
    Spoint withoutRepeats() const { return *this + Spoint(); }

    // These drop repeats on both sides.

    Spoint& operator-=(const Spoint& other) { return *this = *this - other; }
    Spoint operator+(const Spoint& other) const;
    Spoint operator-(const Spoint& other) const;
};

/// A list of points that may repeat, such as the moves of a game.
class Vpoint : public CVector<bpoint> {
public:
    void xinsert(const bpoint& point) { push_back(point); }
};
