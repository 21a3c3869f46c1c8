#pragma once

#include "community/tabs/CommunityTap.h"
#include "platform_common/records/CommunityRecords.h"

#include <cstdint>
#include <map>
#include <set>
#include <vector>

/// The notes of one box, the newest first. Those that are marked can be answered, kept or deleted.
class CommunityTapNote : public CommunityTap {
public:
    static CommunityTapNote* createTap(eCommunityNoteType box);

    void ActiveTap() override;
    void TapUICommand(const char* command) override;
    void UpdateUIControl() override;

    void ChangeTap(eCommunityNoteType box);
    void ShowUnreadBoxes(const std::map<eCommunityNoteType, int>& unread);
    bool IsMarked(int64_t noteId) const { return m_marked.contains(noteId); }
    void ToggleMark(int64_t noteId);

private:
    void UpdateNoteListUI();
    std::vector<int64_t> ShownNotes() const;
    void CheckAllNote(bool marked);
    void ShowWhetherAllMarked(bool marked);
    /// The marked notes in the order of the list.
    std::vector<int64_t> GetCheckNoteUnique() const;
    /// Enables what can be done with the marked notes.
    void UpdateBottomButton();
    void Reply() const;

    eCommunityNoteType m_box{};
    std::set<int64_t> m_marked;
    bool m_allMarked = false;
    bool m_listRequested = false;
};
