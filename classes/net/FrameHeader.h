#pragma once

#include <cstdint>
#include <cstring>

/// The 16 bytes in front of every message. A frame may lie at any address, so its header is copied in and out.
struct FrameHeader {
    static constexpr int kSize = 16;
    static constexpr uint16_t kMagic = 0x4F47; ///< "GO"
    /// The longest frame, once inflated, that is handed to the handlers.
    static constexpr int kMaxPlainFrame = 512'000;

    enum State : uint8_t { kPlain = 1, kScrambled = 2 };
    enum Compression : int8_t {
        kUncompressed = 0,
        kZlibWanted = 4,
        kZlib = 40,   ///< the body is its plain length (32 bits) and a zlib stream
        kNoGain = -1, ///< tried, and left plain
    };

    uint16_t magic = kMagic;
    int16_t id = 0; ///< shifted while the frame is scrambled
    int32_t bodyLength = 0;
    uint8_t state = kPlain;
    int8_t compression = kUncompressed;
    uint16_t key = 0; ///< the sender's count of frames on this connection
    uint32_t checkWord = 0;

    static FrameHeader of(const char* frame) {
        FrameHeader header;
        std::memcpy(&header, frame, kSize);
        return header;
    }
    void storeIn(char* frame) const { std::memcpy(frame, this, kSize); }

    bool isCompressed() const { return compression > 7; }
    /// Whether the frame that this header announces lies within so many bytes.
    bool fitsIn(int64_t bytes) const { return bodyLength >= 0 && bodyLength <= bytes - kSize; }
};
static_assert(sizeof(FrameHeader) == FrameHeader::kSize);
