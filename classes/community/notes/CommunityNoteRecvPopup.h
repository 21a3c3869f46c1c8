#pragma once

#include "community/notes/CommunityNotePopupBase.h"
#include "platform_common/NoteStream.h"

/// A received note, which can be answered, kept, deleted and reported.
class CommunityNoteRecvPopup : public CommunityNotePopupBase {
public:
    /// Marks the note as read. Null for a note that is not held.
    static CommunityNoteRecvPopup* createPopup(int64_t noteId);

    void onCommand(mirel2d::Ref*, const char* command) override;

private:
    void InitPopup(const NoteData& note);

    NoteData m_note;
};
