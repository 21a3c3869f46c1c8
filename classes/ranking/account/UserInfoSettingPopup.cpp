/*
 * Lets a new player choose a nickname and a grade in two round trips to the server. A typed name
 * passes the local checks, goes out for the server's check, and only a free answer turns on the
 * button that registers it together with the grade. m_strAskedNick holds the name under way and
 * m_strCheckedNick the one found free; comparing the latter with the text field decides which of
 * the two buttons works. UpdateUI() therefore has to run after each change to the text or to the
 * checked name.
 */
#include "ranking/account/UserInfoSettingPopup.h"

#include "CommProtoMSG.pb.h"
#include "analytics/Q9orvunLogAPI.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/QuarvelinMgr.h"
#include "mirel2d/base/Clock.h"
#include "platform_common/AccountCodes.h"
#include "platform_common/GFUtil_SV.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4/text/Z4StringConvert.h"

#include <strings.h>

#include <algorithm>

using namespace mirel2d;

namespace {

/// More than kLongestNickname: who types or pastes too much is told so and mends the name, rather than losing its
/// end.
constexpr int kTypedNameLimit = 19;

/// Such as an emoji, which the servers cannot store.
bool hasFourByteCharacter(Utf8View text) {
    // Four bytes in UTF-8 are exactly the code points above U+FFFF: U+1F600 is caught, while the
    // Hangul U+AC00 takes three bytes and passes.
    return std::ranges::any_of(Z4StringConvert::Utf8ToUtf32(text), [](char32_t letter) { return letter > 0xFFFF; });
}

/// What the lobby would have shown at its start, had there been no set-up.
void showSignInView() {
    const GameConfigValues& config = GameSystem()->GetGameConfig();
    if (config.showNotice)
        KWMgr()->displayNoticeView(QuarvelinMgr::kNoticeAtStart);
}

} // namespace

UserInfoSettingPopup* UserInfoSettingPopup::createPopup() {
    return makePopup<UserInfoSettingPopup>({"spr/basic_popup.z4spr", "setting"}, &UserInfoSettingPopup::SetUI);
}

void UserInfoSettingPopup::SetUI() {
    // Enter acts as whichever button is on at that moment, through the same command path as a
    // press.
    m_nickname =
        TextEntry::over(this, "<text>nickname",
                        {.placeHolder = tableText("IDS_GIBO_FINDEDIT_REFTEXT"),
                         .limit = kTypedNameLimit,
                         .onEnter = [this] { sendCommand(IsNickChecked() ? "<btn>register" : "<btn>overlap"); },
                         .onChange = [this] { UpdateUI(); }});
    m_listening.answer(&UserInfoSettingPopup::PP_RES_CHECK_NEWNICKNAME);
    m_listening.answer(&UserInfoSettingPopup::PP_RES_SET_NEWNICKNAME);
    // A step of 0 moves nothing and only writes the text of the initial grade.
    RefreshChangeGradeUI(0);
    UpdateUI();
}

void UserInfoSettingPopup::onCommand(Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>arrow1", [&] { RefreshChangeGradeUI(-1); }},
                 {"<btn>arrow2", [&] { RefreshChangeGradeUI(+1); }},
                 {"<btn>overlap", [&] { SendCheckName(); }},
                 {"<btn>register", [&] { SendSetInfo(); }}});
}

void UserInfoSettingPopup::RefreshChangeGradeUI(int step) {
    // Stops at either end instead of wrapping round: a step of -1 from index 0 stays at 0. The
    // text ids count from 1, so index 0 shows the text ending in 1.
    m_iGradeIndex = std::clamp(m_iGradeIndex + step, 0, StartingGrade::kCount - 1);
    GameSystemMgr::SetFontString(this, "<text>grade", numberedText("IDSM_ZURIV_CONFIGRANK_", m_iGradeIndex + 1));
}

bool UserInfoSettingPopup::IsNickChecked() const {
    // Letter case is ignored. Without the test for empty, an untouched field would equal the empty
    // checked name and offer the registration. An edit after the check makes this false, and
    // typing the checked name again makes it true.
    return !m_strCheckedNick.empty() && strcasecmp(m_strCheckedNick.c_str(), m_nickname.text().c_str()) == 0;
}

void UserInfoSettingPopup::UpdateUI() {
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>register", IsNickChecked());
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>overlap", !IsNickChecked());
}

bool UserInfoSettingPopup::ProcessNickError() {
    m_nickname.closeKeyboard();
    const std::string name = m_nickname.text();
    // The local check runs only on names without such a character.
    const auto error =
        hasFourByteCharacter(name) ? GameSystemMgr::kNickNotAllowed : GameSystem()->LocalCheckNewNickName(name);
    if (error == GameSystemMgr::kNickOk)
        return false;
    // The name stays: the player mends it rather than typing it again.
    MsgInterfaceMgr()->ShowChangeNickNameError(error);
    return true;
}

void UserInfoSettingPopup::SendCheckName() {
    // The name is judged first, so a bad one is explained even while an answer is awaited. Leaving
    // here during the wait also keeps m_strAskedNick the name that the pending answer is about.
    if (ProcessNickError() || GetPacketProcessMan()->KeepsWaitingFor(MsgId::RES_SV_CHECK_NEWNICKNAME))
        return;
    m_strAskedNick = m_nickname.text();
    const int site = GFUtil_SV::GetSiteNoFromID(GetPlayerMgr()->GetUserInfo().id.utf16());
    MsgInterfaceMgr()->ShowWaittingPopup(true, MessageInterfaceManager::kAnswerSeconds);
    GetPacketProcessMan()->SP_REQ_CHECK_NEWNICKNAME(static_cast<ENUM_SITENO>(site), m_strAskedNick);
}

void UserInfoSettingPopup::SendSetInfo() {
    // The text is judged again, since this sends what the field holds now and not
    // m_strCheckedNick.
    if (ProcessNickError() || GetPacketProcessMan()->KeepsWaitingFor(MsgId::RES_SV_SET_NEWNICKNAME))
        return;
    MsgInterfaceMgr()->ShowWaittingPopup(true, MessageInterfaceManager::kAnswerSeconds);
    // m_iGradeIndex is only a position in the list; codeAt() turns it into the code that is sent.
    GetPacketProcessMan()->SP_REQ_FIRST_SET(StartingGrade::codeAt(m_iGradeIndex), m_nickname.text());
}

void UserInfoSettingPopup::PP_RES_CHECK_NEWNICKNAME(const ProtoMSG::RES_SV_CHECK_NEWNICKNAME& answer) {
    MsgInterfaceMgr()->ShowCheckNickResult(answer.flag(), m_strAskedNick);
    // Any other answer also forgets an earlier free name. After "Anna" was free and "Bob" was not,
    // going back to "Anna" needs a new check. The name recorded is the one asked about, so text
    // typed during the wait does not count as checked.
    m_strCheckedNick = answer.flag() == kNicknameFree ? m_strAskedNick : "";
    UpdateUI();
}

void UserInfoSettingPopup::PP_RES_SET_NEWNICKNAME(const ProtoMSG::RES_SV_SET_NEWNICKNAME& answer) {
    // A refusal leaves the popup open with its name and grade, so the player can change them and
    // try again.
    if (answer.flag() != kNicknameSet) {
        MsgInterfaceMgr()->ShowChangeNickNameError(answer.flag());
        return;
    }
    showSignInView();
    GetLogAPI()->Join(Clock::wallSeconds(), KWMgr()->getPlayerId());
    closePopup();
}
