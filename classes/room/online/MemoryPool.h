#pragma once

#include <memory>
#include <vector>

/// Keeps records that come and go often, so that they are made only once.
template <class T>
class MemoryPool {
public:
    /// A record that was used before still holds its old content.
    std::unique_ptr<T> Get() {
        if (m_free.empty())
            return std::make_unique<T>();
        auto record = std::move(m_free.back());
        m_free.pop_back();
        return record;
    }
    void Return(std::unique_ptr<T> record) { m_free.push_back(std::move(record)); }

private:
    std::vector<std::unique_ptr<T>> m_free;
};
