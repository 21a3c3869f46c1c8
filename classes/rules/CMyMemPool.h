#pragma once

#include <array>
#include <cstddef>
#include <memory>
#include <vector>

/// Hands out objects whose addresses never change, from blocks that last as long as the pool. What was given back
/// last is handed out first.
template <class T>
class CMyMemPool {
public:
    /// A default-valued object.
    T* take() {
        if (!m_spare.empty()) {
            T* object = m_spare.back();
            m_spare.pop_back();
            return object;
        }
        if (m_made % kBlockSize == 0)
            m_blocks.push_back(std::make_unique<Block>());
        return &(*m_blocks.back())[m_made++ % kBlockSize];
    }

    void giveBack(T* object) {
        *object = T{};
        m_spare.push_back(object);
    }

    std::size_t inUse() const { return m_made - m_spare.size(); }

private:
    static constexpr std::size_t kBlockSize = 100;
    using Block = std::array<T, kBlockSize>;

    std::vector<std::unique_ptr<Block>> m_blocks;
    std::vector<T*> m_spare;
    std::size_t m_made = 0;
};
