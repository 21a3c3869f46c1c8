#pragma once

#include <memory>
#include <vector>

/// A growable block of bytes for one frame.
class BufferUnit {
public:
    static constexpr int kInitialCapacity = 4096;

    /// Makes room for `size` bytes, keeping the content, and gives their place, which may have moved.
    char* Prepare(int size);
    /// Exactly `size` zeroed bytes.
    void Init(int size) { m_bytes = std::vector<char>(size); }
    /// Exactly `size` bytes, keeping what fits.
    void Resize(int size) { m_bytes.resize(size); }
    void Destroy() { Init(0); }

    int Capacity() const { return static_cast<int>(m_bytes.size()); }

private:
    std::vector<char> m_bytes;
};

/// The buffers that nobody uses just now. They keep their size and their old bytes, so that a warm program builds
/// and reads frames without allocating.
class MsgBuffer {
public:
    static MsgBuffer& GetInstance();

    /// The one that came back last, or a new one.
    std::unique_ptr<BufferUnit> GetFreeBuf();
    void SetFree(std::unique_ptr<BufferUnit> unit) { m_free.push_back(std::move(unit)); }

private:
    MsgBuffer();

    std::vector<std::unique_ptr<BufferUnit>> m_free;
};

/// A buffer on loan from the pool.
class PacketPool {
public:
    explicit PacketPool(int size);
    ~PacketPool();
    PacketPool(const PacketPool&) = delete;
    PacketPool& operator=(const PacketPool&) = delete;

    char* data() const { return m_data; }
    char* Prepare(int size) { return m_data = m_unit->Prepare(size); }

private:
    std::unique_ptr<BufferUnit> m_unit;
    char* m_data;
};
