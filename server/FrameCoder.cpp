/*
 * Writes and reads frames that consist of a 16-byte header and a body. On the way out a key
 * selects a Coding, which shifts the id, scrambles the body byte by byte and yields a check word
 * over the plain content. FrameReader undoes this for incoming bytes: it buffers them, passes an
 * optional preamble, checks the header, and takes a frame only when its body is complete and the
 * check word agrees. Both directions depend on keys that count up by one per frame.
 */
#include "server/FrameCoder.h"

#include <zlib.h>

#include <stdexcept>

namespace server {
namespace {

constexpr std::string_view kMagic = "GO";
/// No browser can send a first line like this, so no web page can play along.
constexpr std::string_view kPreambleStart = "tgw_17_forward\r\n";
constexpr std::string_view kPreambleEnd = "\r\n\r\n";
constexpr size_t kHeaderSize = 16;
constexpr size_t kMaxPreamble = 256;
/// A client cannot queue a longer frame.
constexpr size_t kMaxClientFrame = 655'360;

// Byte positions in the header. The magic fills the first two bytes and the check word the last
// four; numbers have their lowest byte first.
enum HeaderOffset : size_t {
    kIdAt = 2,
    kLengthAt = 4,
    kStateAt = 8,
    kPackingAt = 9,
    kKeyAt = 10,
    kCheckWordAt = 12
};
enum State : uint8_t { kPlain = 1, kScrambled = 2 };

// Higher bytes are dropped, so an id of -1 in two bytes becomes FF FF.
std::string littleEndian(uint64_t value, size_t width) {
    std::string bytes;
    for (size_t i = 0; i < width; ++i)
        bytes += static_cast<char>(value >> (8 * i));
    return bytes;
}

uint32_t numberAt(std::string_view bytes, size_t at, size_t width) {
    uint32_t value = 0;
    // The cast to uint8_t keeps a byte above 127 from spreading its sign over the higher bits.
    for (size_t i = 0; i < width; ++i)
        value |= uint32_t{static_cast<uint8_t>(bytes[at + i])} << (8 * i);
    return value;
}

std::string header(int id, size_t bodyLength, State state, Packing packing, uint16_t key, uint32_t checkWord) {
    return std::string(kMagic) + littleEndian(id, 2) + littleEndian(bodyLength, 4) + static_cast<char>(state) +
           static_cast<char>(packing) + littleEndian(key, 2) + littleEndian(checkWord, 4);
}

/// The five table bytes that a key selects.
struct Coding {
    uint8_t addend;
    uint8_t mask;
    int8_t idShift;
    uint8_t sumLow;
    uint8_t sumHigh;

    // With key 1 the addend is 21, the mask 167 and the id shift 65. Id 100 then travels as 165,
    // and a body byte 65 as (65 + 21) ^ 167 = 241. Indexes wrap at 256, so keys 256 apart select
    // the same bytes.
    explicit Coding(unsigned key)
        : addend(table(key + 17)), mask(table(key + 59)), idShift(static_cast<int8_t>(table(key + 101))),
          sumLow(table(key + 149)), sumHigh(table(key + 211)) {}

    static uint8_t table(unsigned index) { return static_cast<uint8_t>(((index % 256) ^ 90) * 167 + 29); }

    uint32_t checkWord(const Frame& frame) const {
        // The id counts as 16 bits because that is all the header carries; the reader gets the
        // same sum from the id it restores.
        uint64_t sum = static_cast<uint16_t>(frame.id) + sumLow + 256 * sumHigh;
        for (const char byte : frame.body)
            sum += static_cast<uint8_t>(byte);
        // The remainder has 28 bits, so the multiplication by 16 still fits into 32. For key 1, id
        // 100 and the body "A" the sum is 100 + 49 + 256 * 191 + 65 = 49110, and the word 785761.
        return static_cast<uint32_t>(sum % (1 << 28) * 16 + 1);
    }
};

} // namespace

std::string int32Bytes(int64_t value) {
    return littleEndian(value, 4);
}

std::string plainBytes(const Frame& frame) {
    return header(frame.id, frame.body.size(), kPlain, Packing::None, 0, 0) + frame.body;
}

std::string wireBytes(const Frame& frame, uint16_t key, Packing packing) {
    // Compression comes before scrambling, so the header's length and the check word cover the
    // compressed body. Other packing values only mark the header.
    if (packing == Packing::Zlib)
        return scrambledBytes({frame.id, compressedBody(frame.body)}, key, packing);
    return scrambledBytes(frame, key, packing);
}

std::string scrambledBytes(const Frame& frame, uint16_t key, Packing claimed) {
    const Coding coding(key);
    std::string bytes =
        header(frame.id + coding.idShift, frame.body.size(), kScrambled, claimed, key, coding.checkWord(frame));
    for (const char byte : frame.body)
        bytes += static_cast<char>((byte + coding.addend) ^ coding.mask);
    return bytes;
}

std::string compressedBody(std::string_view body) {
    // Room for the worst case; `compress` then sets `length` to the size really used, to which the
    // stream is cut.
    uLongf length = compressBound(body.size());
    std::string stream(length, '\0');
    if (compress(reinterpret_cast<Bytef*>(stream.data()), &length, reinterpret_cast<const Bytef*>(body.data()),
                 body.size()) != Z_OK)
        throw std::runtime_error("zlib could not compress a body");
    stream.resize(length);
    return int32Bytes(body.size()) + stream;
}

void FrameReader::append(std::string_view bytes) {
    // Taking a frame only advances `m_readAt`; the bytes are removed here, once per append. Views
    // from `unread` do not survive this call.
    m_stream.erase(0, m_readAt);
    m_readAt = 0;
    m_stream += bytes;
}

bool FrameReader::wantsMore() const {
    // Room for a preamble and the longest frame together, so whenever this is false `next` can
    // give a frame or find a fault.
    return unread().size() <= kMaxPreamble + kMaxClientFrame;
}

std::optional<Frame> FrameReader::next() {
    // `passPreamble` must run before the size is checked, as it may move `m_readAt`.
    if (!m_fault.empty() || !passPreamble() || unread().size() < kHeaderSize)
        return std::nullopt;
    const std::string_view bytes = unread();
    // The header is judged before the body has arrived, so an impossible length is a fault at once
    // rather than an endless wait.
    if (const char* fault = headerFault(bytes)) {
        m_fault = fault;
        return std::nullopt;
    }
    const size_t bodyLength = numberAt(bytes, kLengthAt, 4);
    if (bytes.size() < kHeaderSize + bodyLength)
        return std::nullopt;

    const Coding coding(m_nextKey);
    Frame frame(static_cast<uint16_t>(numberAt(bytes, kIdAt, 2) - coding.idShift));
    for (const char byte : bytes.substr(kHeaderSize, bodyLength))
        frame.body += static_cast<char>((byte ^ coding.mask) - coding.addend);
    // The check word covers the plain content, so the frame has to be decoded first.
    if (coding.checkWord(frame) != numberAt(bytes, kCheckWordAt, 4)) {
        m_fault = "wrong check word";
        return std::nullopt;
    }
    // Key and position move only for an accepted frame; an incomplete one is examined afresh on
    // the next call. The key wraps from 65535 to 0.
    ++m_nextKey;
    m_readAt += kHeaderSize + bodyLength;
    return frame;
}

bool FrameReader::passPreamble() {
    if (m_pastPreamble || unread().size() < kMagic.size())
        return m_pastPreamble;
    if (!unread().starts_with(kMagic)) {
        const std::string_view text = unread().substr(0, kMaxPreamble);
        const size_t end = text.find(kPreambleEnd);
        // The shorter of the two decides: "tgw" alone still fits and waits for more, while a wrong
        // character fails at once. The closing blank line must lie within the first 256 bytes.
        if (!kPreambleStart.starts_with(text.substr(0, kPreambleStart.size())) ||
            (end == std::string_view::npos && text.size() == kMaxPreamble))
            m_fault = "neither a frame nor a preamble";
        if (!m_fault.empty() || end == std::string_view::npos)
            return false;
        m_preamble = unread().substr(0, end + kPreambleEnd.size());
        m_readAt += m_preamble.size();
    }
    m_pastPreamble = true;
    return true;
}

// Needs a whole header. Gives null when nothing is wrong.
const char* FrameReader::headerFault(std::string_view header) const {
    if (!header.starts_with(kMagic))
        return "no magic";
    if (header[kStateAt] != kScrambled)
        return "not scrambled";
    if (header[kPackingAt] != static_cast<char>(Packing::None))
        return "compressed";
    if (numberAt(header, kKeyAt, 2) != m_nextKey)
        return "key out of order";
    // The limit includes the header, so a body may have 655,344 bytes at most.
    if (numberAt(header, kLengthAt, 4) > kMaxClientFrame - kHeaderSize)
        return "impossible length";
    return nullptr;
}

} // namespace server
