/*
 * Builds, scrambles, compresses and reads network frames, each a fixed header followed by a body.
 * A sender calls SetHeader first and then appends fields, and each append also updates the body
 * length in the header. A receiver calls GetHeader, which unscrambles and if needed inflates, and
 * then takes fields from the cursor onward. Compression comes before scrambling on the way out, so
 * unscrambling comes before inflating on the way in. The frame pointer refers either to the
 * object's own buffer or to the caller's memory, which must then outlive the reading.
 */
#include "net/CCommMsg.h"

#include "net/CCompress.h"
#include "platform_common/RecordReader.h"

#include <algorithm>
#include <span>

namespace {

constexpr int kHeaderSize = FrameHeader::kSize;
constexpr int kPlainLengthSize = sizeof(int32_t);

/// What the low byte of a frame's key selects from the scrambling table.
class Scrambler {
public:
    explicit Scrambler(unsigned key)
        : m_add(table(key + 17)), m_xor(table(key + 59)), m_idShift(static_cast<int8_t>(table(key + 101))),
          m_salt(table(key + 149) + 256 * table(key + 211)) {}

    uint8_t encode(uint8_t plain) const { return static_cast<uint8_t>(plain + m_add) ^ m_xor; }
    // Undoes the steps of encode in reverse order, modulo 256. With an addend of 10 and a mask of
    // 3, plain 250 becomes 4 and then 7; back again, 7 ^ 3 is 4, and 4 - 10 wraps to 250.
    uint8_t decode(uint8_t coded) const { return static_cast<uint8_t>((coded ^ m_xor) - m_add); }
    int16_t encodeId(int16_t id) const { return static_cast<int16_t>(id + m_idShift); }
    int16_t decodeId(int16_t id) const { return static_cast<int16_t>(id - m_idShift); }

    /// The upper 28 bits carry the sum; the low four name this form of the word.
    uint32_t checkWord(int16_t plainId, uint32_t plainBodySum) const {
        constexpr uint32_t kFormTag = 1;
        // The id goes in as unsigned, so -1 adds 65535. With id 5, a body sum of 100 and a salt of
        // 1000 the word is 1105 * 16 + 1 = 17681.
        return (static_cast<uint16_t>(plainId) + plainBodySum + m_salt) << 4 | kFormTag;
    }

private:
    // Only the low eight bits of the index matter, as the cast reduces the result modulo 256.
    // Index 17 gives 17 ^ 90 = 75, then 75 * 167 + 29 = 12554, and so 10.
    static uint8_t table(unsigned index) { return static_cast<uint8_t>((index ^ 90) * 167 + 29); }

    uint8_t m_add;
    uint8_t m_xor;
    int8_t m_idShift;
    uint32_t m_salt;
};

std::span<uint8_t> bodyOf(char* frame, const FrameHeader& header) {
    return {reinterpret_cast<uint8_t*>(frame) + kHeaderSize, static_cast<size_t>(header.bodyLength)};
}

} // namespace

void CCommMsg::Destroy() {
    m_buffer.reset();
    m_frame = nullptr;
    m_totalSize = m_cursor = 0;
}

// Copies nothing, and takes the size from the frame's header, so that header must be complete
// before the call.
void CCommMsg::Adopt(char* frame) {
    m_frame = frame;
    m_totalSize = kHeaderSize + FrameHeader::of(frame).bodyLength;
    m_cursor = kHeaderSize;
}

bool CCommMsg::SetHeader(int id) {
    char* frame = m_buffer.emplace(kHeaderSize).data();
    FrameHeader{.id = static_cast<int16_t>(id)}.storeIn(frame);
    Adopt(frame);
    return true;
}

char* CCommMsg::Extend(int count) {
    if (!m_buffer || count < 0)
        return nullptr;
    // The cursor moves to the end along with the size. The frame pointer is then taken anew from
    // Prepare, so a place returned by an earlier call must not be kept over this one.
    m_cursor = m_totalSize += count;
    m_frame = m_buffer->Prepare(m_totalSize);

    FrameHeader header = FrameHeader::of(m_frame);
    header.bodyLength += count;
    header.storeIn(m_frame);
    return m_frame + m_totalSize - count;
}

bool CCommMsg::PushData(const void* source, int count) {
    if (!source || count < 1)
        return count == 0;
    char* place = Extend(count);
    if (place)
        std::memcpy(place, source, count);
    return place != nullptr;
}

bool CCommMsg::PushVSTR(VSTRING& view, Utf16View text) {
    view.text = text.substr(0, view.capacity);
    // The length counts the terminator, which c_str() supplies: a text of three units is sent as
    // length 8 and eight bytes.
    const auto length = static_cast<uint16_t>((view.text.size() + 1) * sizeof(char16_t));
    return PushData(&length, sizeof length) && PushData(view.text.c_str(), length);
}

bool CCommMsg::GetHeader(char* frame, int length) {
    // Done first, so that each failure below leaves the object without a frame.
    Destroy();
    if (!frame || length < kHeaderSize)
        return false;
    const FrameHeader header = FrameHeader::of(frame);
    if (!header.fitsIn(length))
        return false;

    if (header.state == FrameHeader::kScrambled && header.isCompressed()) {
        // The copy may end with this block, because DePressAll writes its result into the object's
        // own buffer.
        const PacketPool copy(kHeaderSize + header.bodyLength);
        std::memcpy(copy.data(), frame, kHeaderSize + header.bodyLength);
        return DecodeAll(copy.data()) && DePressAll(copy.data());
    }
    if (header.state == FrameHeader::kScrambled && !DecodeAll(frame))
        return false;
    Adopt(frame);
    return true;
}

/// Inflates an unscrambled frame into this object's buffer and takes that up.
bool CCommMsg::DePressAll(const char* frame) {
    FrameHeader header = FrameHeader::of(frame);
    if (header.bodyLength <= kPlainLengthSize)
        return false;
    const std::string_view body(frame + kHeaderSize, header.bodyLength);
    // From here the header holds the plain length, while `body` keeps the packed extent it was
    // given before. The announced length is tested before a buffer of that size is taken.
    header.bodyLength = *readRecord<int32_t>(body);
    if (!header.fitsIn(FrameHeader::kMaxPlainFrame))
        return false;

    char* plain = m_buffer.emplace(kHeaderSize + header.bodyLength).data();
    const std::span<char> plainBody(plain + kHeaderSize, header.bodyLength);
    // The output must have exactly the announced length; a stream that yields less is refused like
    // a damaged one.
    if (UtilDecompress(header.compression, plainBody, body.substr(kPlainLengthSize)) != header.bodyLength) {
        Destroy();
        return false;
    }
    header.compression = FrameHeader::kUncompressed;
    header.storeIn(plain);
    Adopt(plain);
    return true;
}

std::optional<std::string_view> CCommMsg::TakeData(int64_t count) {
    // Compares with what is left instead of adding to the cursor, so a huge count cannot overflow.
    // With a total of 40 and the cursor at 30, a count of 10 passes and 11 does not.
    if (count < 0 || count > m_totalSize - m_cursor)
        return std::nullopt;
    const std::string_view taken = Remaining().substr(0, count);
    m_cursor += static_cast<int>(count);
    return taken;
}

bool CCommMsg::TakeVSTR(VSTRING& view) {
    constexpr std::string_view kTerminator("\0\0", 2);
    const auto length = readRecord<int16_t>(TakeData(sizeof(int16_t)).value_or(""));
    // The default capacity of 20 allows 42 bytes. A negative even length passes this test and is
    // refused by TakeData; a length of 0 fails later for want of a terminator. After a failure the
    // cursor may already have moved.
    if (!length || *length % 2 != 0 || *length > 2 * view.capacity + 2)
        return false;
    const auto bytes = TakeData(*length);
    if (!bytes || !bytes->ends_with(kTerminator))
        return false;
    view.text = readText(*bytes);
    return true;
}

// Does not take up the frame itself: the override of OnGet has to do that before it reads fields.
bool CCommMsg::Get(char* frame, int length) {
    return OnGet(frame, length) && m_cursor == m_totalSize;
}

bool CCommMsg::OnGet(char*, int) {
    return false;
}

void CCommMsg::EncodeAll(char* frame) {
    FrameHeader header = FrameHeader::of(frame);
    const Scrambler scrambler(header.key);
    uint32_t sum = 0;
    for (uint8_t& byte : bodyOf(frame, header)) {
        sum += byte;
        byte = scrambler.encode(byte);
    }
    // Needs the plain id and the sum of the plain bytes, so it comes before the id is shifted, and
    // the loop adds each byte before encoding it.
    header.checkWord = scrambler.checkWord(header.id, sum);
    header.id = scrambler.encodeId(header.id);
    header.state = FrameHeader::kScrambled;
    header.storeIn(frame);
}

bool CCommMsg::DecodeAll(char* frame) {
    FrameHeader header = FrameHeader::of(frame);
    if (header.state != FrameHeader::kScrambled || header.bodyLength < 0)
        return false;
    const Scrambler scrambler(header.key);
    header.id = scrambler.decodeId(header.id);

    // The first pass only sums. Bytes are overwritten in a second pass, once the check word has
    // matched, because a refused frame could not be restored otherwise.
    uint32_t sum = 0;
    for (const uint8_t byte : bodyOf(frame, header))
        sum += scrambler.decode(byte);
    if (header.checkWord != scrambler.checkWord(header.id, sum))
        return false;

    for (uint8_t& byte : bodyOf(frame, header))
        byte = scrambler.decode(byte);
    header.state = FrameHeader::kPlain;
    header.storeIn(frame);
    return true;
}

// The outputs are written only with kHeaderAccepted. The check word is not tested, since that
// takes the whole body.
CCommMsg::HeaderVerdict CCommMsg::CheckInfo(const char* frame, int* id, int* bodyLength) {
    const FrameHeader header = FrameHeader::of(frame);
    if (header.magic != FrameHeader::kMagic)
        return kNoMagic;
    if (header.state != FrameHeader::kScrambled)
        return kNotScrambled;
    *id = Scrambler(header.key).decodeId(header.id);
    *bodyLength = header.bodyLength;
    return kHeaderAccepted;
}

void CCommMsg::CheckCompressSizeInfo(const char* frame, int* frameLength) {
    const FrameHeader header = FrameHeader::of(frame);
    if (header.state != FrameHeader::kScrambled || !header.isCompressed() || header.bodyLength < kPlainLengthSize)
        return;
    const Scrambler scrambler(header.key);
    // Decodes just the four length bytes, lowest first, and leaves the frame scrambled: decoded
    // bytes 0x10, 0x27, 0, 0 give 10000. In the cases refused above, the caller's value stays as
    // it was.
    uint32_t plainLength = 0;
    for (int i = 0; i < kPlainLengthSize; ++i)
        plainLength |= uint32_t{scrambler.decode(frame[kHeaderSize + i])} << 8 * i;
    *frameLength = static_cast<int>(kHeaderSize + plainLength);
}

void CCommMsg::ReserveZipPress() {
    if (!m_buffer)
        return;
    FrameHeader header = FrameHeader::of(m_frame);
    if (header.compression < 0 || header.isCompressed() || !IsCompress(header.bodyLength))
        return;
    header.compression = FrameHeader::kZlibWanted;
    header.storeIn(m_frame);
}

void CCommMsg::SetZipPrePress() {
    if (!m_buffer || FrameHeader::of(m_frame).compression != FrameHeader::kZlibWanted)
        return;
    // CompressAll never lengthens a frame, so a copy of the old size has room for the result, and
    // the result fits back into the same buffer.
    const PacketPool packed(m_totalSize);
    m_cursor = m_totalSize = CompressAll(m_frame, packed.data());
    std::memcpy(m_frame, packed.data(), m_totalSize);
}

int CCommMsg::CompressAll(const char* source, char* destination) {
    FrameHeader header = FrameHeader::of(source);
    const std::string_view body(source + kHeaderSize, header.bodyLength);
    char* const packedBody = destination + kHeaderSize;

    // It is a gain only when the whole new frame is no longer than the old body.
    const int room = header.bodyLength - kHeaderSize - kPlainLengthSize;
    // A body of 300 bytes leaves 296 less the header size for the stream. If the stream does not
    // fit, there is no result and the body is copied as it is.
    std::optional<int> streamLength;
    if (room > 0 && !header.isCompressed())
        streamLength = UtilCompress(FrameHeader::kZlibWanted, std::span(packedBody + kPlainLengthSize, room), body);

    if (streamLength) {
        // The plain length has to be stored before the next line replaces it with the packed one.
        std::memcpy(packedBody, &header.bodyLength, kPlainLengthSize);
        header.bodyLength = kPlainLengthSize + *streamLength;
        header.compression = FrameHeader::kZlib;
    } else {
        std::ranges::copy(body, packedBody);
        if (!header.isCompressed())
            header.compression = FrameHeader::kNoGain;
    }
    header.storeIn(destination);
    return kHeaderSize + header.bodyLength;
}
