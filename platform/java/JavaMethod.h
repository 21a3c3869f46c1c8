#pragma once

#include <functional>
#include <utility>

template <class Signature>
class JavaMethod;

/// One entry of a table of methods. Calling an entry that nobody has defined does nothing and gives false, 0 or the
/// empty value.
template <class Result, class... Arguments>
class JavaMethod<Result(Arguments...)> {
public:
    /// Null makes it undefined.
    void define(std::function<Result(Arguments...)> body) { m_body = std::move(body); }

    Result operator()(Arguments... arguments) const {
        return m_body ? m_body(std::forward<Arguments>(arguments)...) : Result();
    }

private:
    std::function<Result(Arguments...)> m_body;
};
