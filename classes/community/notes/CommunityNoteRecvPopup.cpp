/*
 * Shows a received note and lets the player save, delete, answer or report it. The buttons work
 * from the copy in m_note, and changes go through the CommunityManager. Saving and deleting close
 * the popup, while a report leaves it open.
 */
#include "community/notes/CommunityNoteRecvPopup.h"

#include "community/CommunityManager.h"
#include "community/PlayerText.h"
#include "community/notes/CommunityNoteSendPopup.h"
#include "facade/GameSystemMgr.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "ui/ShownName.h"

CommunityNoteRecvPopup* CommunityNoteRecvPopup::createPopup(int64_t noteId) {
    // An unknown id opens nothing and gives null.
    ClientNoteData* note = CommunityMgr()->FindNoteData(noteId);
    auto* reader = note ? makePopup<CommunityNoteRecvPopup>({kArt, "recv_note_popup"},
                                                            &CommunityNoteRecvPopup::InitPopup, *note)
                        : nullptr;
    // The note counts as read only once its popup has been made.
    if (reader)
        CommunityMgr()->UpdateNoteEtcFlag(note, eCommunityNoteEtcFlag::Read);
    return reader;
}

void CommunityNoteRecvPopup::InitPopup(const NoteData& note) {
    // A copy, so that the buttons still have id, box and sender whatever becomes of the manager's
    // note.
    m_note = note;
    showPlayerText(this, "<text>name2", shownName(note.senderNickname));
    AddNoteScroll("note_scroll_short");
    UpdateNoteScroll(maskedText(note.text.utf8()));

    // An administrator's note can only be read, so all four buttons are hidden as well as
    // disabled.
    const bool readOnly = note.box == eCommunityNoteType::Administrator;
    for (const char* action : {"<btn>save", "<btn>delete", "<btn>reply", "<btn>warn"})
        GameSystemMgr::ShowEnableZ4MenuItem(this, action, !readOnly, !readOnly);
    // A permanent note is already saved. The button stays visible but disabled, and this has to
    // follow the loop, which would enable it again.
    if (note.box == eCommunityNoteType::Permanent)
        GameSystemMgr::EnableZ4MenuItem(this, "<btn>save", false);
}

void CommunityNoteRecvPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto reply = [&] {
        // If the composer does not open, the note stays on the screen.
        if (CommunityNoteSendPopup::Open(m_note.senderNickname.utf16()))
            closePopup();
    };
    const auto modify = [&](eCommunityModifyNote change) {
        // Box and id are taken from m_note before the popup that holds it is closed.
        CommunityMgr()->ProcessNoteModify(change, m_note.box, {m_note.id});
        closePopup();
    };
    pressButton(this, command,
                {{kCloseCommand, [&] { closePopup(); }},
                 {"<btn>warn", [&] { CommunityMgr()->ProcessNoteReport(m_note.id); }},
                 {"<btn>reply", reply},
                 {"<btn>save", [&] { modify(eCommunityModifyNote::Save); }},
                 {"<btn>delete", [&] { modify(eCommunityModifyNote::Delete); }}});
}
