#pragma once

#include "community/CommunityManager.h"
#include "community/notes/CommunityNotePopupBase.h"
#include "dispatch/Registrations.h"
#include "mirel2d/input/KeyboardheightUpdateObserver.h"
#include "platform_common/records/CommunityRecords.h"
#include "ui/Instances.h"
#include "ui/TextEntry.h"
#include "ui/TextInputBoxUpdateStringObserver.h"

#include <set>
#include <string>
#include <vector>

/// Writes a note to users who are named with commas between them. Sending first asks the server who of them
/// exists, and then sends to those. The popup closes once the server has taken the note; until then what was typed
/// comes back with the next one.
class CommunityNoteSendPopup : public CommunityNotePopupBase,
                               public TextInputBoxUpdateStringObserver,
                               public mirel2d::KeyboardheightUpdateObserver {
public:
    static inline CommunityNoteSendPopup* s_instance = nullptr;

    /// Addressed to that nickname, if there is one.
    static CommunityNoteSendPopup* createPopup(Utf16View recipient);
    /// The same, on the current scene.
    static CommunityNoteSendPopup* Open(Utf16View recipient);

    /// Adds those to the recipient line who are not named there yet.
    void CallBack_AddBuddyList(const std::vector<std::string>& nicknames);

    void onEnter() override;
    void onCommand(mirel2d::Ref*, const char* command) override;
    void CallBack_UpdateString(Utf8View text) override { UpdateNoteScroll(std::string(text)); }
    void CallBack_UpdateCarat(bool shown) override {
        CallBack_UpdateString(m_textEntry.text() + (shown ? "I" : ""));
    }
    void CallBack_SetTextColour(mirel2d::Color4B colour) override { m_textColour = colour; }
    void CallBack_UpdateKeyboardHeight(int height) override;

private:
    void InitPopup(Utf16View recipient);
    /// The distinct nicknames of the recipient line, in its order.
    std::vector<std::string> NamedRecipients() const;
    void OnChange();
    void FindUserLogic();
    void PP_CM_NOTE_FIND_USER(const ProtoMSG::MSG_CM_NOTE_FIND_USER& message);
    void SendToThoseFound();
    void PP_CM_SEND_NOTE(const ProtoMSG::RES_CM_SEND_NOTE&);

    CommunityManager::Draft m_preset;
    TextEntry m_recipientEntry;
    TextEntry m_textEntry;

    /// The note that is on its way. Whatever is changed makes another of it.
    struct {
        std::u16string text;
        std::set<std::string> unanswered = {};
        std::vector<COMMUNITY_USER_BASE_INFO> found = {};
        std::string unknown = {}; ///< their names, for the player
        bool isSent = false;
    } m_sending;

    Registrations m_listening{this};
    InstanceMark<CommunityNoteSendPopup> m_mark{this};
};
