/*
 * Lets the player tick friends and hands their names to the open note. A friend is known by the
 * index into m_nicknames, which InitPopup fills once, and the rows, m_checked and HandOver all use
 * that index. Rows hold no tick of their own: they ask the picker, and have to be redrawn when its
 * set changes. Ticks are limited together with the recipients the note already has.
 */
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

namespace {

constexpr char kFriendList[] = "<scroll>friend_list";

class CommunityNoteFriendListItem : public CCZ4UILayerEx {
public:
    static CommunityNoteFriendListItem* simpleUI(CommunityNoteFriendListPopup* picker, int index) {
        return makeRow<CommunityNoteFriendListItem>(
            {CommunityNotePopupBase::kArt, "note_friend_list_item"}, [&](CommunityNoteFriendListItem& row) {
                // Picker and index have to be set before UpdateCheckUI, which asks the picker
                // about this index.
                row.m_picker = picker;
                row.m_index = index;
                showPlayerText(&row, "<text>nick_name", asWritten(picker->NicknameOf(index)));
                row.UpdateCheckUI();
            });
    }

    void UpdateCheckUI() { GameSystemMgr::ShowZ4Sprite(this, "<scene>check_flag", m_picker->IsChecked(m_index)); }

    void onCommand(mirel2d::Ref*, const char* command) override {
        pressButton(this, command, {{"<btn>friend_item_btn", [&] {
                                         // The picker may refuse the tick, so the flag is then
                                         // redrawn from its answer and not simply flipped.
                                         m_picker->CallBack_CheckFriendItem(m_index);
                                         UpdateCheckUI();
                                     }}});
    }

private:
    CommunityNoteFriendListPopup* m_picker = nullptr;
    int m_index = 0;
};

} // namespace

CommunityNoteFriendListPopup* CommunityNoteFriendListPopup::createPopup(int alreadyNamed) {
    return makePopup<CommunityNoteFriendListPopup>({CommunityNotePopupBase::kArt, "friend_list"},
                                                   &CommunityNoteFriendListPopup::InitPopup, alreadyNamed);
}

void CommunityNoteFriendListPopup::InitPopup(int alreadyNamed) {
    m_alreadyNamed = alreadyNamed;
    std::vector<int> indexes;
    for (const COMMUNITY_BUDDY_INFO& buddy :
         CommunityMgr()->GetBuddyInfoVectorByType(eCommunityBuddyType::Friend)) {
        // The size before the name is added is the index the name will get: 0 for the first
        // friend, 1 for the second.
        indexes.push_back(static_cast<int>(m_nicknames.size()));
        m_nicknames.push_back(plainName(buddy.nickname));
    }
    // The names have to be complete by now, because each row reads its own through NicknameOf.
    if (const CCZ4ScrollLayer* list = fillLongList(this, kFriendList, std::move(indexes), std::identity(),
                                                   std::bind_front(CommunityNoteFriendListItem::simpleUI, this)))
        showWhetherEmpty(this, list);
    CheckAll(false);
}

// Sets or clears every tick, then redraws the rows. It does not test the limit, so a caller that
// ticks all has to do that first.
void CommunityNoteFriendListPopup::CheckAll(bool check) {
    m_allChecked = check;
    GameSystemMgr::ShowZ4Sprite(this, "<scene>check", check);
    m_checked.clear();
    // With `check` false the loop does not run, and the set stays empty.
    for (int index = 0; check && index < std::ssize(m_nicknames); ++index)
        m_checked.insert(index);
    if (const auto* list = getControlAs<CCZ4ScrollLayer>(kFriendList)) {
        // The cast needs every child of the container to be a friend row. Another kind of node in
        // this list would break it.
        for (Node* row : list->getContainer()->getChildren())
            static_cast<CommunityNoteFriendListItem*>(row)->UpdateCheckUI();
    }
}

bool CommunityNoteFriendListPopup::TestAddCheckItem(int checked) const {
    // Recipients already in the note count too. If 3 are named and the limit were 5, two ticks
    // would fit and a third would be refused with an error.
    const bool fits = m_alreadyNamed + checked <= CommunityManager::UserOnceSencNoteCount();
    if (!fits)
        CommunityMgr()->ProcessError(eCommunityError::TooManyRecipients);
    return fits;
}

void CommunityNoteFriendListPopup::CallBack_CheckFriendItem(int index) {
    // erase returns 1 for a friend who was ticked, and the tick is then gone without a test.
    // Otherwise the limit is tested with one more than the present ticks.
    if (m_checked.erase(index) == 0 && TestAddCheckItem(static_cast<int>(m_checked.size()) + 1))
        m_checked.insert(index);
}

void CommunityNoteFriendListPopup::HandOver() {
    // Without an open composer nothing happens, and the popup keeps its ticks.
    if (CommunityNoteSendPopup* composer = CommunityNoteSendPopup::s_instance) {
        std::vector<std::string> chosen;
        // The set is sorted, so names go over in the order of the friend list. Tapping friend 4
        // and then friend 1 hands over 1 first.
        for (const int index : m_checked)
            chosen.push_back(m_nicknames[index]);
        composer->CallBack_AddBuddyList(chosen);
        closePopup();
    }
}

void CommunityNoteFriendListPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto toggleAll = [&] {
        // Clearing needs no test. Ticking all is tested with the number of all friends, however
        // many are ticked already, and is refused as a whole if they do not fit.
        if (m_allChecked || TestAddCheckItem(static_cast<int>(m_nicknames.size())))
            CheckAll(!m_allChecked);
    };
    pressButton(this, command,
                {
                    {kCloseCommand, [&] { closePopup(); }},
                    {"<btn>check_flag", toggleAll},
                    {"<btn>select", [&] { HandOver(); }},
                });
}
