#pragma once

#include "net/FrameHeader.h"
#include "net/MsgBuffer.h"
#include "z4/text/TextView.h"

#include <optional>
#include <string>
#include <string_view>

/// A text in a packed body: its length in bytes (16 bits), its UTF-16 units, a terminator.
struct VSTRING {
    VSTRING() = default;
    VSTRING(Utf16View units) : text(units) {}

    std::u16string text;
    int capacity = 20; ///< in units, without the terminator
};

/// One frame, on the stack of a sender or a handler: built in a pooled buffer, or received and read where it lies.
class CCommMsg {
public:
    CCommMsg() = default;
    virtual ~CCommMsg() = default;
    CCommMsg(const CCommMsg&) = delete;
    CCommMsg& operator=(const CCommMsg&) = delete;

    /// Lets go of the frame.
    void Destroy();

    /// The frame, header included; null and 0 while there is none.
    char* GetFrame() const { return m_frame; }
    int GetTotalSize() const { return m_totalSize; }

    // Building

    /// Starts a new frame with an empty body.
    bool SetHeader(int id);
    /// Appends to the body. Nothing at all is fine; a count without a source is not.
    bool PushData(const void* source, int count);
    /// Appends as much of the text as the capacity of `view` allows, and leaves that in `view`.
    bool PushVSTR(VSTRING& view, Utf16View text);

    // Reading

    /// Takes up a received frame of at most `length` bytes and makes its body plain; false for a damaged one.
    /// A frame is unscrambled where it lies, so the next reader finds it plain. A compressed one would not fit
    /// there: it stays as it came and each reader inflates a copy.
    bool GetHeader(char* frame, int length);
    /// The next bytes of the body, in the frame; nothing when fewer are left.
    std::optional<std::string_view> TakeData(int64_t count);
    /// False for a length that is odd, beyond the capacity or beyond the body, and for a text without terminator.
    bool TakeVSTR(VSTRING& view);
    /// Reads a packed body; true only when the fields use it up exactly.
    bool Get(char* frame, int length);

    // Whole frames in memory. The caller vouches that the body is as long as the header says.

    /// Scrambles a frame under the key in its header. This is a check on the framing and hides nothing.
    static void EncodeAll(char* frame);
    /// The way back. A frame that is not scrambled, or whose check word is wrong, is refused and left untouched.
    static bool DecodeAll(char* frame);

    enum HeaderVerdict { kNotScrambled = -2, kNoMagic = -1, kHeaderAccepted = 1 };
    /// The true id and the body length of a scrambled frame, from its header alone.
    static HeaderVerdict CheckInfo(const char* frame, int* id, int* bodyLength);
    /// For a frame that is scrambled and compressed, stores the length that it will have once inflated.
    static void CheckCompressSizeInfo(const char* frame, int* frameLength);

    // Compression. The servers use it; the client would only with a reserved type, and sets none.

    static void SetCompressSizeLimit(int bytes) { CompressSizeLimit = bytes; }
    static void SetCompressReservedType(int type) { CompressReservedType = type; }
    /// Whether a body of this length is to be sent compressed.
    static bool IsCompress(int bodyLength) { return CompressReservedType != 0 && bodyLength > CompressSizeLimit; }

    /// Marks the built frame for compression when its body is over the limit.
    void ReserveZipPress();
    /// Compresses the built frame, if it is marked.
    void SetZipPrePress();
    /// Copies a plain frame, compressed where that makes it shorter, and gives the length of the copy. The
    /// destination must be as large as the source and apart from it.
    static int CompressAll(const char* source, char* destination);

    static inline int CompressSizeLimit = 200;
    static inline int CompressReservedType = FrameHeader::kUncompressed;

protected:
    /// Takes the fields of a packed body. A frame of this class has none that it knows.
    virtual bool OnGet(char* frame, int length);

    /// Lengthens the body of the frame being built and gives the place of the new bytes; null when there is no such
    /// frame.
    char* Extend(int count);
    std::string_view Remaining() const { return {m_frame + m_cursor, m_frame + m_totalSize}; }

private:
    void Adopt(char* frame);
    bool DePressAll(const char* frame);

    std::optional<PacketPool> m_buffer;
    char* m_frame = nullptr;
    int m_totalSize = 0;
    int m_cursor = 0;
};
