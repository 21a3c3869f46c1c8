/*
 * Feeds fuzz() with well-formed streams, bodies, change batches and note lists, and holds what it
 * passes back to rules that need no known answer. Frames must come out the same however a stream
 * is sliced, the walk through a bundle must stay inside the buffer, and change batches must
 * survive being written and read again. The other readers are just run on the input, with no claim
 * about what they return.
 */
#include "tests/support/Fuzz.h"

#include "net/CommunityPackets.h"
#include "net/FrameCutter.h"
#include "net/RawMessages.h"
#include "platform_common/ListModification.h"
#include "platform_common/NoteStream.h"
#include "platform_common/SerializeBuffer.h"
#include "tests/net/Wire.h"

#include <gtest/gtest.h>

using server::Frame;
using server::Packing;

namespace {

const Frame kBundle = Frame::bundle(std::vector<Frame>{{1, "one"}, {2, ""}, {3, std::string(40, 'x')}});

/// The frames of a stream that arrives so many bytes at a time.
std::vector<std::string> cut(std::string_view stream, size_t bytesAtATime) {
    std::vector<std::string> frames;
    std::string waiting;
    // A step of 0 would never advance, so it fits only an empty stream, where the loop does not
    // start; the call with input.size() relies on that.
    for (size_t at = 0; at < stream.size(); at += bytesAtATime) {
        waiting += stream.substr(at, bytesAtATime);
        FrameCutter cutter(waiting, 1000);
        while (const auto frame = cutter.next())
            frames.emplace_back(*frame);
        if (cutter.foundOversizedFrame())
            break;
        // The unfinished tail goes in front of the next chunk. It becomes a string of its own
        // first, since the cutter was built on waiting.
        waiting = std::string(cutter.rest());
    }
    return frames;
}

TEST(Fuzz, TheCutterFindsTheSameFramesHoweverTheBytesArrive) {
    const std::string stream = wireBytes(Frame(10, "hello"), 1) + wireBytes(kBundle, 2, Packing::Zlib) + "noise" +
                               wireBytes(Frame(105), 3) + wireBytes(kBundle, 4);
    fuzz({stream}, 1.5, [](std::string_view input) {
        const auto frames = cut(input, input.size());
        ASSERT_EQ(cut(input, 7), frames);
        for (const std::string& frame : frames)
            readByClient(frame);
    });
}

// The check word stops nearly all of that, but a hostile server knows how to make one: here the bodies are damaged.
TEST(Fuzz, PackedAndCompressedBodies) {
    PacketCMSendNote note;
    note.Set({}, {{}, {}}, {"title"}, {"text"});
    PacketCMErrorToClient error;
    error.Set(1, VSTRING(u"code"), 2, {"more"});
    fuzz({kBundle.body, server::compressedBody(kBundle.body), bodyOf(note), bodyOf(error)}, 1,
         [&](std::string_view input) {
             const Frame frame(185, std::string(input));
             readByClient(scrambledBytes(frame, 1, Packing::Zlib));
             reads(note, frame.body);
             reads(error, frame.body);

             const std::string wire = wireBytes(frame, 1);
             // Unlike a std::string, the vector has no zero byte behind its last one, so the
             // bundle gets exactly the frame's bytes.
             std::vector<char> exact(wire.begin(), wire.end());
             CMSG_USER_PRESS_PACKET bundle;
             if (!bundle.Get(exact.data(), exact.size()))
                 return;
             const char* previousEnd = exact.data();
             while (const char* inner = bundle.NextFrame()) {
                 ASSERT_GE(inner, previousEnd);
                 // The header takes 16 bytes, so a body length of 3 puts the end 19 bytes on. The
                 // next check catches a negative length, which would put the end before the body.
                 previousEnd = inner + 16 + FrameHeader::of(inner).bodyLength;
                 ASSERT_GE(previousEnd, inner + 16);
                 ASSERT_LE(previousEnd, exact.data() + exact.size());
             }
         });
}

template <class Change>
std::string fullBatch() {
    Change change;
    change.mask.set();
    change.info = *readRecord<decltype(change.info)>(std::string(sizeof change.info, 'x'));
    return modificationBytes<Change>({change, {}, change});
}

/// Whatever was read can be written and read again without change.
template <class Change>
void expectStable(std::string_view input) {
    // Damaged input need not come back byte for byte, so the first pass only makes a form that the
    // second must reproduce.
    const std::string once = modificationBytes(readModifications<Change>(input, INT32_MAX));
    ASSERT_EQ(modificationBytes(readModifications<Change>(once, INT32_MAX)), once);
}

TEST(Fuzz, ArchivesAndNoteStreams) {
    SerializeBuffer notes;
    const int32_t count = 2;
    notes.PushData(sizeof count, &count);
    NoteData note;
    note.title.set("Thanks for the game");
    SetNoteDataStream(notes, note);
    SetNoteDataStream(notes, note);

    // Each seed also goes to the readers of the other types.
    fuzz({fullBatch<ROOMMODINFO>(), fullBatch<USERMODINFO>(), fullBatch<ROOMUSERMODINFO>(),
          std::string(notes.GetDataStream())},
         1.5, [](std::string_view input) {
             expectStable<ROOMMODINFO>(input);
             expectStable<USERMODINFO>(input);
             expectStable<ROOMUSERMODINFO>(input);
             readNoteList(input);
         });
}

} // namespace
