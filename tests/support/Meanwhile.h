#pragma once

#include <type_traits>
#include <utility>

/// Gives a global another value for as long as it lives.
///
///     const Meanwhile plain(cStyleFont::s_compulsoryUse, false);
template <class T>
class Meanwhile {
public:
    Meanwhile(T& global, std::type_identity_t<T> value)
        : m_global(global), m_usual(std::exchange(global, std::move(value))) {}
    ~Meanwhile() { m_global = std::move(m_usual); }
    Meanwhile(const Meanwhile&) = delete;

private:
    T& m_global;
    T m_usual;
};
