/*
 * Writes and reads notes as items of a stream, with one list of members driving both directions so
 * that their order cannot drift apart. A note list is a count followed by notes, and reading stops
 * at the first note that is incomplete.
 */
#include "platform_common/NoteStream.h"

#include "platform_common/RecordReader.h"
#include "platform_common/SerializeBuffer.h"

#include <tuple>

namespace {

auto itemsOf(auto& note) {
    return std::tie(note.id, note.box, note.senderId, note.senderText, note.senderValue, note.senderNickname,
                    note.title, note.text, note.time, note.flags);
}

void push(SerializeBuffer& stream, const auto& number) {
    stream.PushData(sizeof number, &number);
}

template <size_t Units>
void push(SerializeBuffer& stream, const FixedUtf16<Units>& text) {
    stream.PushString(text.utf16().c_str());
}

bool take(SerializeBuffer& stream, auto& number) {
    return stream.TakeData(&number, sizeof number) >= 0;
}

template <size_t Units>
bool take(SerializeBuffer& stream, FixedUtf16<Units>& text) {
    const auto item = stream.TakeItem();
    // An empty item counts as read but leaves the text as it was, so the caller has to pass a
    // blank note.
    if (item && !item->empty())
        text.set(readText(*item));
    return item.has_value();
}

} // namespace

void SetNoteDataStream(SerializeBuffer& stream, const NoteData& note) {
    std::apply([&](const auto&... item) { (push(stream, item), ...); }, itemsOf(note));
}

bool GetNoteDataStream(NoteData& note, SerializeBuffer& stream) {
    return std::apply([&](auto&... item) { return (take(stream, item) && ...); }, itemsOf(note));
}

std::vector<NoteData> readNoteList(std::string_view field) {
    SerializeBuffer stream;
    int32_t count = 0;
    if (stream.SetDataStream(field))
        take(stream, count);

    std::vector<NoteData> notes;
    // The reset keeps a text of the note before from showing through where the next one has an
    // empty item.
    for (NoteData note; count > 0 && GetNoteDataStream(note, stream); --count, note = {})
        notes.push_back(note);
    return notes;
}
