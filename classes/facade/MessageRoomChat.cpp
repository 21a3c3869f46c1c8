/*
 * Collects what is said in a room and shows the server's news. Room lines are added to the room's
 * RoomChatDataList first and then passed to UpdateRoomChatPopup, which gives them to the open chat
 * popup or, for chat proper, raises the unread count of the game scene. News is kept in
 * m_unreadNews, tied to the user id in m_newsReader, until its strip reports it as read.
 * RepeatUnreadNews can therefore show it again later.
 */
#include "betting/AlarmPopup.h"
#include "community/CommunityManager.h"
#include "community/chat/RoomChatData.h"
#include "community/chat/RoomChatPopup.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "flow/cSceneManager.h"
#include "room/RoomBase.h"
#include "room/online/GameScene.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ShownName.h"
#include "z4/text/Z4StringConvert.h"

using mirel2d::Color4B;

namespace {

constexpr int kAdministratorLine = 1;
constexpr int kLastPlayerLine = 100;
constexpr std::size_t kLongestUserName = 19;

constexpr Color4B kAdministratorNameInk{111, 0, 143, 255};
constexpr Color4B kOtherNameInk{106, 6, 0, 255};
constexpr Color4B kOwnNameInk{19, 24, 115, 255};
constexpr Color4B kSystemNameInk{9, 72, 23, 255};
constexpr Color4B kSpokenInk{0, 0, 0, 255};
constexpr Color4B kProgressInk{178, 52, 52, 255};
constexpr Color4B kRoomNoticeInk{129, 91, 0, 255};

} // namespace

void MessageInterfaceManager::AddRoomChatData(int roomNum, int admin, int rank, Utf16View id, Utf16View nickname,
                                              Utf16View text) {
    RoomBase* room = GameSystem()->FindRoomByRoomNum(roomNum);
    RoomChatDataList* history = room ? room->GetChatDataList() : nullptr;
    // A line for an unknown room or from somebody on the bad list is dropped here, before it is
    // stored, counted as unread or reported to the draft.
    if (!history || CommunityMgr()->CheckBadManByID(id))
        return;
    FixedUtf16<129> said;
    said.set(text);
    RoomChatData line{RoomChatData::kChatting, kSpokenInk, onOneLine(said.utf8())};
    // The admin value also tells the kind of line: up to 100 a player wrote it, and 1 among those
    // is the administrator. With 101 the line gets the system name and colour instead of the
    // sender's.
    line.writtenByPlayer = admin <= kLastPlayerLine;
    if (line.writtenByPlayer) {
        const bool own = GetPlayerMgr()->IsOwnId(id);
        // The player's own words come back through here as well, and the draft is told which text
        // has arrived.
        if (own)
            history->draft->OnRelayed(said.utf8());
        // Only the stored copies are cut to 19 UTF-16 units. The bad list and the test for the own
        // id work on the whole id.
        line.senderId = plainName(Utf16View(id.substr(0, kLongestUserName)));
        line.nickname = plainName(Utf16View(nickname.substr(0, kLongestUserName)));
        line.displayName =
            rank == 0 ? line.nickname : formatText("%s(%s)", line.nickname, GameSystemMgr::RankText(rank));
        // The order of the tests matters: an administrator's own line gets the administrator's
        // colour, not the own one.
        line.nameColour = admin == kAdministratorLine ? kAdministratorNameInk : own ? kOwnNameInk : kOtherNameInk;
    } else {
        line.senderId = line.nickname = line.displayName = tableText("IDS_ZURIV_GAMEINFO_7");
        line.nameColour = kSystemNameInk;
    }
    // The line has been moved into the list, so the popup must get what Add returns and not the
    // local variable.
    UpdateRoomChatPopup(history->Add(std::move(line)));
}

void MessageInterfaceManager::AddRoomMacroChatData(int roomNum, int admin, int rank, Utf16View id,
                                                   Utf16View nickname, int macroIndex, int macroSubIndex) {
    // Index 3 with sub-index 2 looks up IDCM_3_2.
    const _stringTableData* canned =
        cStringTable::sharedClass()->getTableData(formatText("IDCM_%d_%d", macroIndex, macroSubIndex));
    // From here a canned line is treated like a typed one, bad list and colours included. An
    // unknown or empty entry adds nothing.
    if (canned && !canned->text.empty())
        AddRoomChatData(roomNum, admin, rank, id, nickname, Z4StringConvert::Utf8ToUtf16(canned->text));
}

void MessageInterfaceManager::AddRoomTextData(RoomChatDataList* lines, Utf8View text, Color4B colour) {
    // The kind kText keeps these lines out of the unread count.
    if (lines)
        UpdateRoomChatPopup(lines->Add({RoomChatData::kText, colour, std::string(text)}));
}

void MessageInterfaceManager::AddRoomProgressTextData(RoomChatDataList* lines, Utf8View text) {
    AddRoomTextData(lines, formatText("%s%s", tableText("IDSM_ALARM_GAME"), text), kProgressInk);
}

void MessageInterfaceManager::AddRoomNoticeTextData(RoomChatDataList* lines, Utf8View text) {
    AddRoomTextData(lines, tableText("IDS_ZURIV_GAMEDLG_92", text), kRoomNoticeInk);
}

void MessageInterfaceManager::UpdateRoomChatPopup(const RoomChatData& line) {
    // An open popup takes lines of both kinds. Without one, only kChatting lines count as unread,
    // and only while there is a game scene.
    if (RoomChatPopup* popup = RoomChatPopup::GetInstance())
        popup->AddData(line);
    else if (GameScene* scene = GameScene::current(); scene && line.kind == RoomChatData::kChatting)
        scene->IncreaseUnreadChatNotice();
}

void MessageInterfaceManager::AddServerMsg(Utf16View text) {
    if (text.empty())
        return;
    // News left over from another user must not be shown to this one, so the list is emptied when
    // the id has changed.
    if (const std::string& reader = GetPlayerMgr()->GetUserID(); m_newsReader != reader) {
        m_newsReader = reader;
        m_unreadNews.clear();
    }
    // The text is stored before it is shown, so news for which no strip could be opened stays
    // unread and can be repeated.
    ShowNews(m_unreadNews.emplace_back(Z4StringConvert::Utf16ToUtf8(text)));
}

void MessageInterfaceManager::RepeatUnreadNews() {
    // Up to the sign-in, the next player may be somebody else.
    if (GetSceneMgr()->getCurSceneEnum() <= SCENE_LOGIN || m_newsReader != GetPlayerMgr()->GetUserID())
        return;
    for (const std::string& text : m_unreadNews)
        ShowNews(text);
}

void MessageInterfaceManager::ShowNews(const std::string& text) {
    AlarmPopup* strip = ShowAlarmPopup(eAlarmType::None, text);
    if (!strip)
        return;
    // The callback holds its own copy of the text, because the entry it was called with may have
    // been erased by the time the strip is read.
    strip->SetReadNotice([this, text] {
        // Another strip may have the same words.
        if (const auto read = std::ranges::find(m_unreadNews, text); read != m_unreadNews.end())
            m_unreadNews.erase(read);
    });
}

std::string MessageInterfaceManager::MakeColourScriptText(mirel2d::Color3B colour, Utf8View text) {
    return formatText("<style=%d,%d,%d>%s</style>", colour.r, colour.g, colour.b, text);
}
