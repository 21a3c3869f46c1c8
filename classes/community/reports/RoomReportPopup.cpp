/*
 * Builds a report from three drop-down fields, the type, the target and the reason, and asks for
 * confirmation before a handler takes it on. Offer fills a field and forgets its choice, Choose
 * records a new one, and OpenOnly keeps at most one list open. The type governs the rest:
 * ChangeReportType refills the reasons and, for a report of talk, lists the speakers as targets.
 * SendPlayReport and SendTalkReport then read the chosen indexes and add the room's chat.
 */
#include "community/reports/RoomReportPopup.h"

#include "community/PlayerText.h"
#include "community/chat/RoomChatData.h"
#include "community/reports/RoomReportCallAdminPopup.h"
#include "dispatch/ResultNotice.h"
#include "facade/GameSystemMgr.h"
#include "facade/handlers/CommunityHandlers.h"
#include "platform_common/money/ZurivPremium.h"
#include "room/RoomBase.h"
#include "room/RoomUser.h"
#include "state/PlayerMgr.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "ui/ShownName.h"
#include "ui/layer/ResizeScrollLayer.h"
#include "z4/text/Z4StringConvert.h"
#include "z4render/node/CCZ4Node.h"

#include <algorithm>

namespace {

// The controls of one drop-down field. Of the two marks one shows while the list is closed and the
// other while it is open; the scenes are named the other way round, so the closed mark is an
// "open_" scene.
struct ReportFieldControls {
    const char* button;
    const char* shown;
    const char* closedMark;
    const char* openMark;
    const char* list;
    int zOrder;
};

// Indexed by RoomReportPopup::Field, so the rows must keep the order type, target, reason. The
// z-orders put the type's list above the reason's, and that above the target's.
constexpr ReportFieldControls kReportFields[] = {
    {"<btn>btn_accuse", "<text>select_accuse", "<scene>open_accuse", "<scene>close_accuse", "accuse_ex0", 300},
    {"<btn>btn_nickname", "<text>select_nick", "<scene>open_nick", "<scene>close_nick", "accuse_ex", 100},
    {"<btn>btn_reason", "<text>select_reason", "<scene>open_reason", "<scene>close_reason", "accuse_ex2", 200},
};

class RoomReportListItem : public CCZ4UILayerEx {
public:
    void InitUI(const std::string& text, std::function<void()> choose) {
        showPlayerText(this, "<text>select_reason", asWritten(text));
        m_choose = std::move(choose);
    }
    void onCommand(mirel2d::Ref*, const char* command) override {
        pressButton(this, command, {{"<btn>sel_btn", m_choose}});
    }

private:
    std::function<void()> m_choose;
};

template <std::size_t MostUnits>
std::u16string GetChatStr(RoomBase& room) {
    // A room without a history gives an empty text. The extra unit in the buffer is for the
    // terminator, so up to MostUnits units of chat remain.
    const RoomChatDataList* history = room.GetChatDataList();
    FixedUtf16<MostUnits + 1> start;
    start.set(history ? history->GetStreamData() : std::string());
    return start.utf16();
}

/// The ids of the first three others in the room, with commas between them.
std::string GetWatchStr(const RoomBase& room) {
    constexpr int kMostWitnesses = 3;
    const auto* users = room.GetNickRoomUserInfoMap();
    if (!users)
        return {};
    std::string ids;
    int count = 0;
    for (const auto& [nickname, user] : *users) {
        const std::string id = user->m_id;
        // Users without an id and the player are passed over before counting, so they take none of
        // the three places.
        if (id.empty() || id == GetPlayerMgr()->GetUserID())
            continue;
        ids += (ids.empty() ? "" : ",") + id;
        if (++count == kMostWitnesses)
            break;
    }
    return ids;
}

} // namespace

RoomReportPopup* RoomReportPopup::simpleUI(int roomNum) {
    return makePopup<RoomReportPopup>({kArt, "accuse"}, &RoomReportPopup::InitUI, roomNum);
}

void RoomReportPopup::OutSideClose() {
    if (s_instance)
        s_instance->closePopup();
}

bool RoomReportPopup::InitUI(int roomNum) {
    m_roomNum = roomNum;
    for (const Field field : {kType, kTarget, kReason}) {
        ResizeScrollLayer* layer = m_fields[field].layer =
            ResizeScrollLayer::simpleUI(kArt, kReportFields[field].list);
        // Offer and OpenOnly use the layers without a check, so all three must exist before either
        // is called.
        if (!layer)
            return false;
        layer->setMaxLayerSize({300, 300});
        getUINode()->addChild(layer, kReportFields[field].zOrder);
    }
    Offer(kType, {{tableText("IDSM_REPORT_TYPE_1")}, {tableText("IDSM_REPORT_TYPE_2")}}, "IDSM_REPORT_TYPE_1");
    // m_type is still kNoReport here, so this counts as a change and fills the target and reason
    // fields.
    ChangeReportType(kPlayReport);
    // The report button stays off until onCommand gets a press other than closing, cancelling or
    // calling an administrator.
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>accuse", false);
    return true;
}

void RoomReportPopup::ChangeReportType(ReportType type) {
    // Picking the current type again ends here, which keeps the target and reason already chosen.
    if (std::exchange(m_type, type) == type)
        return;
    const bool talk = type == kTalkReport;
    GameSystemMgr::SetFontString(this, kReportFields[kType].shown, numberedText("IDSM_REPORT_TYPE_", type));

    std::vector<Choice> reasons;
    // Both types get six reasons. The flags leave out 2, while the reasons for talk are numbered
    // by position: the third entry is flag 4 for a game and reason 3 for talk.
    for (const int flag : {1, 3, 4, 5, 6, 7})
        reasons.push_back({talk ? numberedText("IDSM_REPORT_REASON_", std::ssize(reasons) + 1)
                                : numberedText("IDS_GIBO_FLAG", flag)});
    Offer(kReason, reasons, "IDSM_REPORT_PLEASE_SEL_REASON");

    const std::vector<Choice> targets = talk ? Speakers() : std::vector<Choice>();
    // Offer gets a copy, as targets is still read below to decide whether the target button shows.
    Offer(kTarget, targets,
          !talk             ? "IDS_ZURIV_LIST_COL_39"
          : targets.empty() ? "IDS_ZURIV_BADUSERDLG_7"
                            : "IDSM_REPORT_PLEASE_SEL_TARGET");
    GameSystemMgr::ShowZ4Sprite(this, "<scene>bg2", targets.empty());
    GameSystemMgr::ShowZ4MenuItem(this, kReportFields[kTarget].button, !targets.empty());
    OpenOnly(kFieldCount);
}

std::vector<RoomReportPopup::Choice> RoomReportPopup::Speakers() const {
    RoomBase* room = GameSystem()->FindActiveRoom(m_roomNum);
    if (!room || !room->GetChatDataList())
        return {};
    const std::string ownId = plainName(GetPlayerMgr()->GetUserInfo().id);
    std::vector<Choice> speakers;
    for (const RoomChatData& line : room->GetChatDataList()->lines()) {
        // Each sender is listed once, under the nickname of their first line in the history, and
        // the player is left out.
        if (line.writtenByPlayer && line.senderId != ownId &&
            std::ranges::count(speakers, line.senderId, &Choice::userId) == 0)
            speakers.push_back({line.nickname, line.senderId});
    }
    return speakers;
}

void RoomReportPopup::Offer(Field field, std::vector<Choice> choices, const char* promptId) {
    ResizeScrollLayer* layer = m_fields[field].layer;
    layer->RemoveAllItem();
    layer->lockUpdateItem();
    // A row remembers just its index, so the rows and the choices of a field must be replaced
    // together.
    for (int index = 0; index < std::ssize(choices); ++index)
        layer->addItem(makeRow<RoomReportListItem>({kArt, "accuse_list"}, &RoomReportListItem::InitUI,
                                                   choices[index].text,
                                                   [this, field, index] { Choose(field, index); }));
    layer->resizeWithScroll();
    layer->unlockUpdateItem();
    // The new DropDown has chosen at -1, so an old index cannot point into the new list. The
    // choices are moved only now because the loop above still reads them.
    m_fields[field] = {layer, std::move(choices)};
    showPlayerText(this, kReportFields[field].shown, tableText(promptId));
}

void RoomReportPopup::Choose(Field field, int index) {
    m_fields[field].chosen = index;
    showPlayerText(this, kReportFields[field].shown, asWritten(m_fields[field].choices[index].text));
    OpenOnly(kFieldCount);
    // This refills the target and reason lists but leaves the type's own list alone, so the row
    // whose press is being handled is not removed under it. Any index but 0 means a report of
    // talk.
    if (field == kType)
        ChangeReportType(index == 0 ? kPlayReport : kTalkReport);
}

void RoomReportPopup::OpenOnly(Field open) {
    for (const Field field : {kType, kTarget, kReason}) {
        // A field without choices shows neither mark nor list. That is the target's state in a
        // game report, and in a report of talk where nobody else has spoken.
        const bool usable = !m_fields[field].choices.empty();
        GameSystemMgr::ShowZ4Sprite(this, kReportFields[field].closedMark, usable && field != open);
        GameSystemMgr::ShowZ4Sprite(this, kReportFields[field].openMark, usable && field == open);
        m_fields[field].layer->setVisible(usable && field == open);
    }
}

void RoomReportPopup::Toggle(Field field) {
    // An open list is closed by opening none.
    OpenOnly(m_fields[field].layer->isVisible() ? kFieldCount : field);
}

void RoomReportPopup::SendPlayReport() {
    RoomBase* room = GameSystem()->FindActiveRoom();
    const DropDown& reason = m_fields[kReason];
    if (!room)
        return;
    if (reason.chosen < 0)
        return showResultNotice("IDS_ZURIV_GIBO112_1");
    // The player's id and the reason's text go ahead of the chat. The limit of 2000 units holds
    // for the chat alone, so the whole text can be longer.
    const Z4String head =
        tableText("IDS_ZURIV_GAMEINFO_38", GetPlayerMgr()->GetUserID(), reason.choices[reason.chosen].text);
    auto* handler = RoomReportGameHandler::CreateHandler(
        m_roomNum, reason.chosen + 1, Z4StringConvert::Utf8ToUtf16(head) + GetChatStr<2000>(*room));
    GameSystem()->AskYesNo(tableText("IDS_ZURIV_GAMEINFO_34"), kTagMessageBox, handler->yes());
}

void RoomReportPopup::SendTalkReport() {
    const DropDown &target = m_fields[kTarget], &reason = m_fields[kReason];
    if (target.chosen < 0)
        return showResultNotice("IDS_ZURIV_BADUSERDLG_2");
    if (reason.chosen < 0)
        return showResultNotice("IDS_ZURIV_GIBO112_1");
    RoomBase* room = GameSystem()->FindRoomByRoomNum(m_roomNum);
    if (!room)
        return;
    const std::u16string chat = GetChatStr<4000>(*room);
    // A report of talk needs chat to show and is refused without it; a game report goes on with
    // its heading alone.
    if (chat.empty()) {
        GameSystem()->Tell(tableText("IDS_ZURIV_GAMEINFO_39"));
        return;
    }
    const Choice& speaker = target.choices[target.chosen];
    const RoomReportTalkHandler::Report report{m_roomNum,
                                               speaker.userId.c_str(),
                                               speaker.text.c_str(),
                                               reason.choices[reason.chosen].text.c_str(),
                                               GetWatchStr(*room).c_str(),
                                               chat.c_str()};
    GameSystem()->AskYesNo(tableText("IDS_BAD_CONFIRM"), kTagMessageBox,
                           RoomReportTalkHandler::CreateHandler(report)->yes());
}

void RoomReportPopup::CallAdministrator() {
    // Two conditions come first, paid premium and a game in play. If either fails, the player gets
    // a notice and this popup stays open; otherwise the popup for the reasons takes its place.
    if (!ZurivPremium::IsPaidPremium(GetPlayerMgr()->GetUserInfo().premiumCode))
        return showResultNotice("IDS_ZURIV_ADD_42");
    if (!GetPlayerMgr()->CheckPlayGame())
        return showResultNotice("IDS_ZURIV_ADD_43");
    GameSystem()->ShowPopup(RoomReportCallAdminPopup::simpleUI(m_roomNum), kTagRoomReport);
    closePopup();
}

void RoomReportPopup::onCommand(mirel2d::Ref*, const char* command) {
    // These presses are handled first and end here, since they may close the popup and must not
    // enable the report button.
    if (pressButton(this, command,
                    {
                        {"<btn>close|<btn>cancel", [&] { closePopup(); }},
                        {"<btn>overlap", [&] { CallAdministrator(); }},
                    }))
        return;
    // Any other press enables the button, even before a reason is chosen, so the send methods
    // check the choices themselves.
    GameSystemMgr::EnableZ4MenuItem(this, "<btn>accuse", true);
    pressButton(this, command,
                {{"<btn>accuse", [&] { m_type == kPlayReport ? SendPlayReport() : SendTalkReport(); }},
                 {"<btn>select_game", [&] { ChangeReportType(kPlayReport); }},
                 {"<btn>select_converse", [&] { ChangeReportType(kTalkReport); }},
                 {kReportFields[kType].button, [&] { Toggle(kType); }},
                 {kReportFields[kTarget].button, [&] { Toggle(kTarget); }},
                 {kReportFields[kReason].button, [&] { Toggle(kReason); }}});
}
