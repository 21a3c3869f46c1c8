#pragma once

#include <cstdint>
#include <map>
#include <vector>

#include "community/tabs/CommunityTap.h"
#include "platform_common/records/CommunityRecords.h"

/// The notes of one box, the newest first. Those that are marked can be answered, kept or deleted.
class CommunityTapNote : public CommunityTap {
public:
    static CommunityTapNote* createTap(eCommunityNoteType box);

    void ActiveTap() override;
    void TapUICommand(const char* command) override;
    void UpdateUIControl() override { ChangeTap(m_box); }

    void ChangeTap(eCommunityNoteType box);
    void ShowUnreadBoxes(const std::map<eCommunityNoteType, int>& unread);
    /// Enables what can be done with the marked notes.
    void UpdateBottomButton();

private:
    void UpdateNoteListUI();
    void CheckAllNote(bool marked);
    std::vector<int64_t> GetCheckNoteUnique() const;
    void Reply() const;

    eCommunityNoteType m_box{};
    bool m_allMarked = false;
    bool m_listRequested = false;
};
