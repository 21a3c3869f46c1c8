/*
 * Sends a typed note in two steps: FindUserLogic checks the input and asks the server about the
 * named users, and once the last of them is answered, SendToThoseFound sends the note to those who
 * can receive it. Both steps share m_sending, and answers are matched against it, so one that no
 * longer fits is dropped. An edit goes through OnChange, which empties m_sending and stores both
 * lines as the manager's draft. That draft can fill the next popup, and it is cleared when the
 * answer to a sent note arrives.
 */
#include "community/notes/CommunityNoteSendPopup.h"

#include "CommProtoMSG.pb.h"
#include "STRINGUTIL.h"
#include "community/CommunityManager.h"
#include "community/notes/CommunityNoteFriendListPopup.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "platform_common/GFUtil_SV.h"
#include "platform_common/RecordReader.h"
#include "state/PlayerMgr.h"
#include "state/RoomDataMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "ui/ShownName.h"
#include "z4/text/Z4StringConvert.h"

#include <algorithm>

namespace {

constexpr std::size_t kLongestRecipientName = 19;
constexpr int kMostTypedNoteLetters = 100;
/// Its users cannot receive notes.
constexpr int kSiteWithoutNotes = 8;

/// A short text is its own title; of a longer one the title is the start.
std::u16string titleOfNote(const std::u16string& text) {
    // The buffer keeps 12 units beside its terminator, so a cut title with its three dots is again
    // 15 long: a text of 15 units stays whole, one of 16 becomes its first 12 and the dots.
    constexpr std::size_t kLongestTitle = 15;
    FixedUtf16<13> start;
    start.set(text);
    return text.size() <= kLongestTitle ? text : start.utf16() + u"...";
}

} // namespace

CommunityNoteSendPopup* CommunityNoteSendPopup::createPopup(Utf16View recipient) {
    return makePopup<CommunityNoteSendPopup>({kArt, "send_note_popup"}, &CommunityNoteSendPopup::InitPopup,
                                             recipient);
}

CommunityNoteSendPopup* CommunityNoteSendPopup::Open(Utf16View recipient) {
    return GameSystem()->ShowPopup(createPopup(recipient), kTagCommunityNote);
}

void CommunityNoteSendPopup::InitPopup(Utf16View recipient) {
    // A name over the limit counts as no name at all.
    if (recipient.size() <= kLongestRecipientName)
        m_preset.recipients = plainName(recipient);
    // The draft comes back if no recipient is given or if it was written to the same one. With a
    // draft to "a", opening for "b" starts with an empty text.
    if (const auto& draft = CommunityMgr()->noteDraft;
        m_preset.recipients.empty() || m_preset.recipients == draft.recipients)
        m_preset = draft;
    m_listening.answer(&CommunityNoteSendPopup::PP_CM_NOTE_FIND_USER);
    m_listening.answer(&CommunityNoteSendPopup::PP_CM_SEND_NOTE);
    // Each name needs room for its own length and a comma: 20 for one recipient, 100 for five.
    const int roomForAllNames = CommunityManager::UserOnceSencNoteCount() * (kLongestRecipientName + 1);
    m_recipientEntry = TextEntry::over(this, "<text>name2",
                                       {.placeHolder = tableText("IDS_ZURIV_NINERANK_2"),
                                        .limit = roomForAllNames,
                                        .onEnter = [this] { m_textEntry.openKeyboard(); },
                                        .onChange = [this] { OnChange(); }});
    m_textEntry = TextEntry::over(this, "<text>text2",
                                  {.placeHolder = tableText("IDS_EMPTY_NOTE_DATA"),
                                   .limit = kMostTypedNoteLetters,
                                   .counter = "<text>count",
                                   .onEnter = [this] { FindUserLogic(); },
                                   .onChange = [this] { OnChange(); }});
    AddNoteScroll("note_scroll");
}

void CommunityNoteSendPopup::onEnter() {
    CommunityNotePopupBase::onEnter();
    m_recipientEntry.setText(m_preset.recipients);
    m_textEntry.setText(m_preset.text);
    CallBack_UpdateCarat(false);
}

void CommunityNoteSendPopup::OnChange() {
    // Emptying this makes answers to the earlier text miss: a lookup finds no unanswered name, and
    // a send answer finds isSent false, so it can neither close the popup nor wipe the new draft.
    m_sending = {};
    CommunityMgr()->noteDraft = {m_recipientEntry.text(), m_textEntry.text()};
    CallBack_UpdateCarat(false);
}

void CommunityNoteSendPopup::CallBack_UpdateKeyboardHeight(int height) {
    constexpr float kLift = 60;
    setPositionY(height != 0 ? kLift : 0);
}

void CommunityNoteSendPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto pickFriends = [&] {
        GameSystem()->ShowPopup(CommunityNoteFriendListPopup::createPopup(std::ssize(NamedRecipients())), kTagChat);
    };
    pressButton(this, command,
                {
                    {kCloseCommand, [&] { closePopup(); }},
                    {"<btn>friend_list", pickFriends},
                    {"<btn>send", [&] { FindUserLogic(); }},
                });
}

std::vector<std::string> CommunityNoteSendPopup::NamedRecipients() const {
    std::vector<std::string> names;
    for (std::string name : STRINGUTIL::Split(m_recipientEntry.text(), ",")) {
        STRINGUTIL::trim(name, " ");
        // The length is counted in UTF-16 units, as UTF-8 bytes would refuse names too early: ten
        // Hangul letters are 30 bytes but 10 units. Empty pieces, overlong names and repeats are
        // dropped silently, so "a,, b,a" gives a and b.
        const std::size_t units = Z4StringConvert::Utf8ToUtf16(name).size();
        if (units > 0 && units <= kLongestRecipientName && std::ranges::count(names, name) == 0)
            names.push_back(name);
    }
    return names;
}

void CommunityNoteSendPopup::CallBack_AddBuddyList(const std::vector<std::string>& nicknames) {
    const std::vector<std::string> named = NamedRecipients();
    std::string line = m_recipientEntry.text();
    // Separates the typed names from the added ones: "a" with b added becomes "a,b,".
    // NamedRecipients skips the empty piece after the last comma.
    if (!line.empty() && !nicknames.empty() && !line.ends_with(','))
        line += ',';
    for (const std::string& nickname : nicknames) {
        if (std::ranges::count(named, nickname) == 0)
            line += nickname + ',';
    }
    m_recipientEntry.setText(line);
    OnChange();
}

void CommunityNoteSendPopup::FindUserLogic() {
    const auto refuse = [](const char* textId) { GameSystem()->Tell(tableText(textId)); };
    const std::vector<std::string> names = NamedRecipients();
    if (m_textEntry.text().empty())
        return refuse("IDS_EMPTY_NOTE_DATA");
    if (names.empty())
        return refuse("IDS_EMPTY_NOTE_USER");
    if (std::ssize(names) > CommunityManager::UserOnceSencNoteCount())
        return CommunityMgr()->ProcessError(eCommunityError::TooManyRecipients);
    // While the answer to a sent note is still due, a press does nothing. A running lookup does
    // not block: the press starts m_sending afresh.
    if (GetPacketProcessMan()->KeepsWaitingFor(MsgId::RES_CM_SEND_NOTE))
        return;

    m_sending = {Z4StringConvert::Utf8ToUtf16(m_textEntry.text())};
    std::vector<COMMUNITY_USER_BASE_INFO> sought;
    for (const std::string& name : names) {
        COMMUNITY_USER_BASE_INFO& user = sought.emplace_back();
        user.nickname.set(name);
        if (const SMALLUSERINFO* inLobby = GetRoomDataMgr()->GetUserInfoFromNick(name))
            user.id = inLobby->id;
        // The key is the plain form of the stored nickname, because the answer's records are
        // looked up in that same form.
        m_sending.unanswered.insert(plainName(user.nickname));
    }
    // One's own name refuses the whole note, even with others beside it. m_sending is emptied
    // first, so that no half-prepared note stays behind.
    if (m_sending.unanswered.contains(plainName(GetPlayerMgr()->GetUserInfo().nickname))) {
        m_sending = {};
        return refuse("IDS_NOT_SEND_YOURSELF");
    }
    GetPacketProcessMan()->SP_CM_NOTE_FIND_USER(sought);
    MsgInterfaceMgr()->ShowWaittingPopup(true, 2);
}

void CommunityNoteSendPopup::PP_CM_NOTE_FIND_USER(const ProtoMSG::MSG_CM_NOTE_FIND_USER& answer) {
    if (m_sending.unanswered.empty())
        return;
    for (const auto& user :
         readRecords<COMMUNITY_USER_BASE_INFO>(answer.find_user_array(), answer.find_user_count())) {
        const std::string name = plainName(user.nickname);
        if (m_sending.unanswered.erase(name) == 0) // that of an earlier question
            continue;
        if (!user.userCode.empty() && GFUtil_SV::GetSiteNoFromID(user.id.utf16()) != kSiteWithoutNotes)
            m_sending.found.push_back(user);
        else
            m_sending.unknown += (m_sending.unknown.empty() ? "" : ", ") + name;
    }
    // The names may be answered over several messages: with a and b asked, an answer for a alone
    // leaves b, and nothing is sent yet.
    if (m_sending.unanswered.empty())
        SendToThoseFound();
}

void CommunityNoteSendPopup::SendToThoseFound() {
    // Nobody can receive the note, so the popup stays open with its text and isSent stays false.
    if (m_sending.found.empty()) {
        GameSystem()->Tell(tableText("IDS_NOT_ZURIV_MEMBER"));
        return;
    }
    CommunityMgr()->SendNote(m_sending.found, titleOfNote(m_sending.text), m_sending.text);
    m_sending.isSent = true;
    MsgInterfaceMgr()->ShowWaittingPopup(true, MessageInterfaceManager::kAnswerSeconds);
}

void CommunityNoteSendPopup::PP_CM_SEND_NOTE(const ProtoMSG::RES_CM_SEND_NOTE&) {
    if (!m_sending.isSent)
        return;
    if (!m_sending.unknown.empty())
        GameSystem()->Tell(tableText("IDSM_NOTE_UNKNOWN_RECIPIENTS", asWritten(m_sending.unknown)));
    CommunityMgr()->noteDraft = {};
    closePopup();
}
