/*
 * Both reads test the length before they touch their destination, so a refused read also leaves
 * the target buffer's size and content alone.
 */
#include "net/ByteStreamReader.h"

#include "MFlexibilityBuffer.h"

bool ByteStreamReader::ReadByteStream(void* destination, int count) {
    if (!Has(count))
        return false;
    m_rest.remove_prefix(m_rest.copy(static_cast<char*>(destination), count));
    return true;
}

bool ByteStreamReader::ReadByteStream(MFlexibilityBuffer& buffer, int count) {
    if (!Has(count))
        return false;
    buffer.AllocMemory(count);
    return ReadByteStream(buffer.data(), count);
}
