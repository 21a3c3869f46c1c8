/*
 * Shows a room's chat on a panel that slides in from below. History and draft belong to the
 * RoomChatDataList, so closing the popup loses neither. InitPopup replays the history through
 * AddData, which also shows lines that come later, and a line sent from the entry is not drawn
 * until then. Opening, the keyboard and closing all move the panel through SlideTo, where a new
 * slide replaces the one under way.
 */
#include "community/chat/RoomChatPopup.h"

#include "cGlobal.h"
#include "community/PlayerText.h"
#include "community/chat/RoomChatData.h"
#include "dispatch/PacketProcessManager.h"
#include "facade/GameSystemMgr.h"
#include "facade/MessageInterfaceManager.h"
#include "mirel2d/actions/CallFunc.h"
#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "text/CCZ4FontEx.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4/text/Z4StringConvert.h"
#include "z4render/scroll/CCZ4ScrollBar.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"

using namespace mirel2d;

namespace {

constexpr char kRoomChatArt[] = "spr/zuriv_matching.z4spr";
constexpr char kBeside[] = "<btn>room_chat_close_back";
constexpr float kChatHiddenY = -250;
constexpr float kChatSlideSeconds = 0.5f;
constexpr int kChatSlideTag = 1;
/// Before the oldest line and after the newest.
constexpr int kRoomAtTheEnds = 20;

/// A range of the letters as mark-up again, each in its own colour.
std::string markUpOf(const cLetterList& letters, const cStyleList& styles, int first, int last) {
    // Letters that share a style are wrapped together, and `last` is included in the range. Line
    // breaks are dropped because the result has to stay on a single row. A run without a known
    // style is left without colour.
    std::string text;
    for (const cLetterList::Range run :
         letters.runs(first, last, [](const stLetterInfo& letter) { return letter.style; })) {
        std::string piece = letters.text(run.first, run.last);
        std::erase(piece, '\n');
        const stLetterStyle* style = styles.get(letters.get(run.first)->style);
        text += style ? MessageInterfaceManager::MakeColourScriptText(style->textColor.rgb(), piece) : piece;
    }
    return text;
}

} // namespace

RoomChatPopup* RoomChatPopup::createPopup(const RoomChatDataList& history) {
    return makePopup<RoomChatPopup>(
        {.file = kRoomChatArt, .multiScene = "chat1", .dimmed = false, .open = ePopupActionType::None},
        &RoomChatPopup::InitPopup, history);
}

bool RoomChatPopup::InitPopup(const RoomChatDataList& history) {
    m_list = getControlAs<CCZ4ScrollLayer>("<scroll>chat_list");
    if (!m_list)
        return false;
    m_list->setGapOffSet(kRoomAtTheEnds);
    m_list->getScrollBar()->setVisible(false);
    // The room number is asked for at each sending, not stored when the popup opens.
    m_entry.LieOver(this, "<text>text1", history.draft, [](const std::string& line) {
        GetPacketProcessMan()->SP_SV_ROOM_CHATDATA(GameSystem()->GetActiveRoomNum(),
                                                   Z4StringConvert::Utf8ToUtf16(line));
    });
    showWhetherEmpty(this, m_list);
    for (const RoomChatData& line : history.lines())
        AddData(line);
    // The resting place has to be read before the panel is moved. If it is 40, the panel starts at
    // -210 and slides up to 40.
    m_restingY = getPositionY();
    setPositionY(m_restingY + kChatHiddenY);
    SlideTo(0, kChatSlideSeconds);
    return true;
}

void RoomChatPopup::onEnter() {
    BaseZ4Popup::onEnter();
    // Puts words left in the draft by an earlier popup back into the entry.
    ShowDraft();
}

void RoomChatPopup::AddData(const RoomChatData& line) {
    cStyleList styles;
    cLetterList letters;
    // The test for 0 gives even an empty line its row.
    for (int start = 0; start == 0 || start < letters.size();) {
        CCZ4UILayerEx* row = CCZ4UILayerEx::simpleUI(kRoomChatArt, "chat_list_item");
        CCZ4FontEx* label = row ? row->getControlAsCCZ4FontEx("<text>text") : nullptr;
        if (!label)
            return;
        // The line is parsed once, against the first row's label. The later rows take their share
        // of the same letters and styles.
        if (start == 0)
            cStyleFont::ParseTextLogic(styles, letters,
                                       Z4StringConvert::Utf8ToUtf16(line.GetTextStreamWithColourScript()), label);
        // A negative result means that the rest fits on this row; otherwise it is the first letter
        // of the next one. With 50 letters and a result of 22, the rows hold letters 0 to 21 and
        // 22 to 49.
        const int next = breakBetweenWords(start, GameSystemMgr::Z4FontSetLineTextEx(label, letters, start),
                                           [&](int place) { return letters.get(place)->code; });
        // The row is already broken to fit, so the label must not wrap it again.
        label->m_wordWrap = false;
        label->setText(markUpOf(letters, styles, start, (next < 0 ? letters.size() : next) - 1));
        m_list->addItem(row);
        if (next < 0)
            break;
        start = next;
    }
    showNewestChatRows(m_list);
    showWhetherEmpty(this, m_list);
}

// `y` is an offset from the resting place. The tag goes on the outermost action, so stopping a
// slide also drops the `then` that was to follow it.
void RoomChatPopup::SlideTo(float y, float seconds, std::function<void()> then) {
    FiniteTimeAction* slide = Ease::create(Curve::ExponentialOut, MoveTo::create(seconds, {0, m_restingY + y}));
    if (then)
        slide = Sequence::create({slide, CallFunc::create(std::move(then))});
    slide->setTag(kChatSlideTag);
    stopActionByTag(kChatSlideTag);
    runAction(slide);
}

void RoomChatPopup::CallBack_UpdateKeyboardHeight(int height) {
    // While the chat is closing, a change of the keyboard must not start a slide. It would replace
    // the closing one, and closePopup would not be called.
    if (!getButtonTouchDisable())
        SlideTo(height, 0.1f);
}

void RoomChatPopup::CloseAction() {
    // Has to come before CloseKeyboard, because CallBack_UpdateKeyboardHeight uses this state to
    // leave the closing slide alone.
    setButtonTouchDisable(true);
    // The next tap beside it is for what lies there.
    setClaimTouchesOutside(false);
    if (Node* beside = getControl(kBeside))
        beside->setVisible(false);
    m_entry.CloseKeyboard();
    // The panel makes its own way out, so the popup needs no closing effect after it.
    setPopupCloseActionType(ePopupActionType::None);
    SlideTo(kChatHiddenY, kChatSlideSeconds, [this] { closePopup(); });
}

void RoomChatPopup::onCommand(Ref*, const char* command) {
    const auto close = [&] {
        expectSecondTap(); // which would be for the button that resigns
        CloseAction();
    };
    // With a soft keyboard up, a tap beside the chat only puts that away.
    const auto tapBeside = [&] {
        if (cGlobal::sharedClass()->getKeyboardHeight() == 0)
            CloseAction();
    };
    pressButton(
        this, command,
        {{kCloseCommand, close}, {"<btn>send", [&] { m_entry.Send(); }}, {kBeside, tapBeside, Click::Silent}});
}
