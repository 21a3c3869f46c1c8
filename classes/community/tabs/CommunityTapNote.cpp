/*
 * Shows the notes of one box as rows, keeps the marks on them and passes what is done with marked
 * notes on to CommunityMgr. The tab owns the state: m_box selects the notes and m_marked holds
 * their ids, while a row knows only its id and asks the tab whether it is marked. ActiveTap and
 * the box buttons lead to ChangeTap, which rebuilds the list and drops the marks. UpdateUIControl
 * rebuilds it too, but keeps the marks of notes that are still listed. Marks must be changed
 * before rows are drawn, and UpdateBottomButton has to follow each change.
 */
#include "community/tabs/CommunityTapNote.h"

#include "community/CommunityManager.h"
#include "community/PlayerText.h"
#include "community/notes/CommunityNoteRecvPopup.h"
#include "community/notes/CommunityNoteSendPopup.h"
#include "facade/GameSystemMgr.h"
#include "platform_common/PCTime.h"
#include "text/CCZ4FontEx.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/FillList.h"
#include "ui/Making.h"
#include "ui/ShownName.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

#include <algorithm>

namespace {

constexpr char kNoteList[] = "<scroll>note_list";

struct NoteBoxControls {
    eCommunityNoteType box;
    const char* button;
    const char* shownMark;
    const char* unreadMark;
};

// ChangeTap, ShowUnreadBoxes and TapUICommand all loop over this table, so a box without a row
// here can neither be chosen nor show that it has unread notes.
constexpr NoteBoxControls kNoteBoxes[] = {
    {eCommunityNoteType::Normal, "<btn>note_tap_normal", "<scene>note_tap_normal_on", "<scene>new_user_note"},
    {eCommunityNoteType::System, "<btn>note_tap_system", "<scene>note_tap_system_on", "<scene>new_system_note"},
    {eCommunityNoteType::Administrator, "<btn>note_tap_admin", "<scene>note_tap_admin_on", "<scene>new_admin_note"},
    {eCommunityNoteType::Permanent, "<btn>note_tap_permanent", "<scene>note_tap_permanent_on",
     "<scene>new_permanent_note"},
};

class NoteListItem : public CCZ4UILayerEx {
public:
    static NoteListItem* simpleUI(CommunityTapNote* tab, const ClientNoteData& note) {
        return makeRow<NoteListItem>({CommunityTap::kArt, "note_list_item"}, &NoteListItem::InitUI, tab, note);
    }

    void UpdateCheckUI() { GameSystemMgr::ShowZ4Sprite(this, "<scene>check2", m_tab->IsMarked(m_noteId)); }

    void onCommand(mirel2d::Ref*, const char* command) override {
        pressButton(this, command,
                    {{"<btn>sel_rect", [&] { Read(); }}, {"<btn>check_rect", [&] { ToggleMark(); }}});
    }

private:
    void InitUI(CommunityTapNote* tab, const ClientNoteData& note) {
        m_tab = tab;
        m_noteId = note.id;
        showPlayerText(this, "<text>name", shownName(note.senderNickname));
        showPlayerText(this, "<text>text", maskedText(note.title.utf8()));
        // A note of 7 March 2024 is dated 24.03.07. The unary plus promotes a narrow integer to
        // int for the %02d, which the remainder already does for the year.
        const tagSYSTEMTIME sent = PCTime(note.time).GetSystemTime();
        GameSystemMgr::SetFontString(this, "<text>date",
                                     formatText("%02d.%02d.%02d", sent.year % 100, +sent.month, +sent.day));
        UpdateReadState(note.has(eCommunityNoteEtcFlag::Read));
        UpdateCheckUI();
    }

    void UpdateReadState(bool read) {
        constexpr mirel2d::Color4B kUnreadInk{61, 59, 53, 255}, kReadInk{98, 93, 79, 255};
        GameSystemMgr::ShowZ4Sprite(this, "<scene>unread", !read);
        if (CCZ4FontEx* sender = getControlAsCCZ4FontEx("<text>name")) {
            sender->setFontSize(read ? 15 : 16);
            sender->setTextColor(read ? kReadInk : kUnreadInk);
        }
    }

    // The row turns to its read look at once, without a rebuild of the list. The popup gets the id
    // alone and has to find the note itself.
    void Read() {
        UpdateReadState(true);
        GameSystem()->ShowPopup(CommunityNoteRecvPopup::createPopup(m_noteId), kTagCommunityNote);
    }

    // The tab has to change first, because UpdateCheckUI draws what IsMarked then answers.
    void ToggleMark() {
        m_tab->ToggleMark(m_noteId);
        UpdateCheckUI();
    }

    CommunityTapNote* m_tab = nullptr;
    int64_t m_noteId = 0;
};

} // namespace

CommunityTapNote* CommunityTapNote::createTap(eCommunityNoteType box) {
    return makeRow<CommunityTapNote>({kArt, "community_note_tap"}, [box](CommunityTapNote& tab) {
        tab.m_box = box;
        // CheckAllNote uses the scroll list without a null test, so a layout that lacks it is
        // reported as a failure here.
        return tab.getControlAs<CCZ4ScrollLayer>(kNoteList) != nullptr;
    });
}

void CommunityTapNote::ActiveTap() {
    // Once a request has returned true, it is not repeated on later visits. After a false the next
    // visit tries again.
    m_listRequested = m_listRequested || CommunityMgr()->RequestNoteList();
    ChangeTap(m_box);
}

void CommunityTapNote::ChangeTap(eCommunityNoteType box) {
    m_box = box;
    for (const NoteBoxControls& controls : kNoteBoxes) {
        GameSystemMgr::EnableZ4MenuItem(this, controls.button, controls.box != box);
        GameSystemMgr::ShowZ4Sprite(this, controls.shownMark, controls.box == box);
    }
    UpdateNoteListUI();
    // Comes after the rebuild, since it also redraws the check mark of each row, and the marks of
    // the previous box must not count for this one.
    CheckAllNote(false);
}

void CommunityTapNote::ShowUnreadBoxes(const std::map<eCommunityNoteType, int>& unread) {
    // Being a key of the map is enough to light the mark. The number is not looked at.
    for (const NoteBoxControls& controls : kNoteBoxes)
        GameSystemMgr::ShowZ4Sprite(this, controls.unreadMark, unread.contains(controls.box));
}

void CommunityTapNote::UpdateNoteListUI() {
    const auto makeRowFor = [this](int64_t noteId) {
        // The list works with ids, so the note is looked up when its row is made, and one that is
        // gone by then yields no row.
        const ClientNoteData* note = CommunityMgr()->FindNoteData(noteId);
        return note ? NoteListItem::simpleUI(this, *note) : nullptr;
    };
    showWhetherEmpty(this, fillLongList(this, kNoteList, ShownNotes(), std::identity(), makeRowFor));
}

std::vector<int64_t> CommunityTapNote::ShownNotes() const {
    std::vector<int64_t> shown;
    for (const auto& [noteId, note] : CommunityMgr()->notes()) {
        if (note.box == m_box)
            shown.push_back(noteId);
    }
    std::ranges::reverse(shown); // the newest first
    return shown;
}

void CommunityTapNote::UpdateUIControl() {
    // Drops the marks of notes that have left the list, before the new rows ask for them.
    const std::vector<int64_t> marked = GetCheckNoteUnique();
    m_marked = {marked.begin(), marked.end()};
    UpdateNoteListUI();
    // The sign for "all" stays on only if it was on and still holds: with 5 and 3 marked, a new
    // note 7 makes the list 7, 5, 3 and turns it off. Both vectors have the order of the list, so
    // they can be compared directly. Two empty ones would be equal, hence the test for empty.
    ShowWhetherAllMarked(m_allMarked && !marked.empty() && marked == ShownNotes());
    UpdateBottomButton();
}

void CommunityTapNote::ShowWhetherAllMarked(bool marked) {
    m_allMarked = marked;
    GameSystemMgr::ShowZ4Sprite(this, "<scene>check2_small", marked);
}

void CommunityTapNote::CheckAllNote(bool marked) {
    ShowWhetherAllMarked(marked);
    m_marked.clear();
    if (marked)
        std::ranges::copy(ShownNotes(), std::inserter(m_marked, m_marked.end()));
    for (Node* row : getControlAs<CCZ4ScrollLayer>(kNoteList)->getContainer()->getChildren())
        static_cast<NoteListItem*>(row)->UpdateCheckUI();
    UpdateBottomButton();
}

void CommunityTapNote::ToggleMark(int64_t noteId) {
    // erase returns 0 when the id was not in the set, which means that the note was unmarked and
    // is to be marked now.
    if (m_marked.erase(noteId) == 0)
        m_marked.insert(noteId);
    UpdateBottomButton();
}

std::vector<int64_t> CommunityTapNote::GetCheckNoteUnique() const {
    std::vector<int64_t> marked = ShownNotes();
    std::erase_if(marked, [this](int64_t noteId) { return !IsMarked(noteId); });
    return marked;
}

void CommunityTapNote::UpdateBottomButton() {
    const bool readOnly = m_box == eCommunityNoteType::Administrator;
    // The Administrator box counts as having no marks, which turns off reply, delete and save in
    // one go. Elsewhere two marked notes allow delete but not reply, which needs exactly one.
    const std::size_t marked = readOnly ? 0 : m_marked.size();
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>reply", marked == 1);
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>delete", marked > 0);
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>save", marked > 0 && m_box != eCommunityNoteType::Permanent);
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>message", !readOnly);
}

// Checks the number of marks itself instead of relying on the button's state. A single marked note
// that can no longer be found is passed over in silence.
void CommunityTapNote::Reply() const {
    if (m_marked.empty())
        CommunityMgr()->ProcessError(eCommunityError::NothingSelected);
    else if (m_marked.size() > 1)
        GameSystem()->Tell(tableText("IDS_MANY_REFLY_ERROR"));
    else if (const ClientNoteData* note = CommunityMgr()->FindNoteData(*m_marked.begin()))
        CommunityNoteSendPopup::Open(note->senderNickname.utf16());
}

void CommunityTapNote::TapUICommand(const char* command) {
    for (const NoteBoxControls& controls : kNoteBoxes)
        pressButton(this, command, {{controls.button, [&] { ChangeTap(controls.box); }}});
    const auto modify = [&](eCommunityModifyNote change) {
        // Saving from the Permanent box is refused here as well as by the disabled button. The ids
        // are filtered through the current list, so a marked note that has left it is not sent.
        if (change == eCommunityModifyNote::Delete || m_box != eCommunityNoteType::Permanent)
            CommunityMgr()->ProcessNoteModify(change, m_box, GetCheckNoteUnique());
    };
    pressButton(this, command,
                {{"<btn>note_list_check_all_rect", [&] { CheckAllNote(!m_allMarked); }},
                 {"<btn>reply", [&] { Reply(); }},
                 {"<btn>save", [&] { modify(eCommunityModifyNote::Save); }},
                 {"<btn>delete", [&] { modify(eCommunityModifyNote::Delete); }},
                 {"<btn>message", [] { CommunityNoteSendPopup::Open(nullptr); }}});
}
