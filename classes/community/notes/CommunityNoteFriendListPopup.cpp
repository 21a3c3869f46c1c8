#include "community/notes/CommunityNoteFriendListPopup.h"

#include "community/CommunityManager.h"
#include "community/PlayerText.h"
#include "community/notes/CommunityNoteSendPopup.h"
#include "facade/GameSystemMgr.h"
#include "ui/ButtonTable.h"
#include "ui/FillList.h"
#include "ui/Making.h"
#include "ui/ShownName.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

class CommunityNoteFriendListItem : public CCZ4UILayerEx {
public:
    void InitUI(CommunityNoteFriendListPopup* picker, const COMMUNITY_BUDDY_INFO& buddy) {
        m_picker = picker;
        nickname = plainName(buddy.nickname);
        showPlayerText(this, "<text>nick_name", shownName(buddy.nickname));
    }

    void UpdateCheckUI(bool check) { GameSystemMgr::ShowZ4Sprite(this, "<scene>check_flag", checked = check); }

    void onCommand(mirel2d::Ref*, const char* command) override {
        pressButton(this, command, {{"<btn>friend_item_btn", [&] { m_picker->CallBack_CheckFriendItem(*this); }}});
    }

    std::string nickname;
    bool checked = false;

private:
    CommunityNoteFriendListPopup* m_picker = nullptr;
};

CommunityNoteFriendListPopup* CommunityNoteFriendListPopup::createPopup(int alreadyNamed) {
    return makePopup<CommunityNoteFriendListPopup>({CommunityNotePopupBase::kArt, "friend_list"},
                                                   &CommunityNoteFriendListPopup::InitPopup, alreadyNamed);
}

void CommunityNoteFriendListPopup::InitPopup(int alreadyNamed) {
    m_alreadyNamed = alreadyNamed;
    const auto makePickerRow = [&](const COMMUNITY_BUDDY_INFO& buddy) {
        auto* row = makeRow<CommunityNoteFriendListItem>({CommunityNotePopupBase::kArt, "note_friend_list_item"},
                                                         &CommunityNoteFriendListItem::InitUI, this, buddy);
        return row ? m_rows.emplace_back(row) : nullptr;
    };
    const auto& friends = CommunityMgr()->GetBuddyInfoVectorByType(eCommunityBuddyType::Friend);
    if (const CCZ4ScrollLayer* list = fillList(this, "<scroll>friend_list", friends, makePickerRow))
        showWhetherEmpty(this, list);
    UpdateCheckUI(false);
}

void CommunityNoteFriendListPopup::UpdateCheckUI(bool allChecked) {
    GameSystemMgr::ShowZ4Sprite(this, "<scene>check", m_allChecked = allChecked);
    for (CommunityNoteFriendListItem* row : m_rows)
        row->UpdateCheckUI(allChecked);
}

bool CommunityNoteFriendListPopup::TestAddCheckItem(int checked) const {
    const bool fits = m_alreadyNamed + checked <= CommunityManager::UserOnceSencNoteCount();
    if (!fits)
        CommunityMgr()->ProcessError(eCommunityError::TooManyRecipients);
    return fits;
}

std::vector<std::string> CommunityNoteFriendListPopup::CheckedNicknames() const {
    std::vector<std::string> nicknames;
    for (const CommunityNoteFriendListItem* row : m_rows) {
        if (row->checked)
            nicknames.push_back(row->nickname);
    }
    return nicknames;
}

void CommunityNoteFriendListPopup::CallBack_CheckFriendItem(CommunityNoteFriendListItem& row) {
    if (row.checked || TestAddCheckItem(std::ssize(CheckedNicknames()) + 1))
        row.UpdateCheckUI(!row.checked);
}

void CommunityNoteFriendListPopup::HandOver() {
    if (CommunityNoteSendPopup* composer = CommunityNoteSendPopup::s_instance) {
        composer->CallBack_AddBuddyList(CheckedNicknames());
        closePopup();
    }
}

void CommunityNoteFriendListPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto toggleAll = [&] {
        if (m_allChecked || TestAddCheckItem(std::ssize(m_rows)))
            UpdateCheckUI(!m_allChecked);
    };
    pressButton(this, command,
                {{kCloseCommand, [&] { closePopup(); }}, {"<btn>check_flag", toggleAll}, {"<btn>select", [&] {
                                                                                              HandOver();
                                                                                          }}});
}
