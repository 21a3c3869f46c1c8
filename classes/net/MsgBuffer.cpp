/*
 * Lends byte buffers from a shared free list: a PacketPool takes one when built and gives it back
 * when destroyed, and the list grows when more are out than it held.
 */
#include "net/MsgBuffer.h"

#include <algorithm>

namespace {

constexpr int kUnitsAtStart = 40;

std::unique_ptr<BufferUnit> newUnit() {
    auto unit = std::make_unique<BufferUnit>();
    unit->Init(BufferUnit::kInitialCapacity);
    return unit;
}

} // namespace

// Growth doubles the request: 5000 bytes on a 4096-byte unit make 10000. An empty unit gets at
// least kInitialCapacity.
char* BufferUnit::Prepare(int size) {
    if (m_bytes.empty())
        Init(std::max(size, kInitialCapacity));
    else if (Capacity() < size)
        m_bytes.resize(2 * static_cast<size_t>(size));
    return m_bytes.data();
}

MsgBuffer& MsgBuffer::GetInstance() {
    static MsgBuffer pool;
    return pool;
}

MsgBuffer::MsgBuffer() : m_free(kUnitsAtStart) {
    std::ranges::generate(m_free, newUnit);
}

std::unique_ptr<BufferUnit> MsgBuffer::GetFreeBuf() {
    if (m_free.empty())
        return newUnit();
    auto unit = std::move(m_free.back());
    m_free.pop_back();
    return unit;
}

// m_unit is declared before m_data, so it is ready when Prepare is called.
PacketPool::PacketPool(int size) : m_unit(MsgBuffer::GetInstance().GetFreeBuf()), m_data(m_unit->Prepare(size)) {}

PacketPool::~PacketPool() {
    MsgBuffer::GetInstance().SetFree(std::move(m_unit));
}
