#pragma once

#include <string_view>

class MFlexibilityBuffer;

/// A cursor over the caller's memory. A read of more than is left fails and moves nothing.
class ByteStreamReader {
public:
    void SetStream(std::string_view memory) { m_rest = memory; }

    bool ReadByteStream(void* destination, int count);
    /// The buffer is zeroed first, and grows when it is too small.
    bool ReadByteStream(MFlexibilityBuffer& buffer, int count);

private:
    bool Has(int count) const { return count >= 0 && static_cast<size_t>(count) <= m_rest.size(); }

    std::string_view m_rest;
};
