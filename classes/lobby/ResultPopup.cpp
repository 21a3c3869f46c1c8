/*
 * Presents the outcome of a game: a scene for the kind of result, a sentence put together from
 * word sprites, lines of text, and buttons for a rematch or for closing. The scene is picked
 * before the popup exists; SetUI then keeps a copy of the info, which the drawing methods read and
 * by which a rematch later finds its room. A result without a winner gets neither sentence nor
 * lines. The room is looked up by number at each use and not held, so the popup copes with a room
 * that is gone.
 */
#include "lobby/ResultPopup.h"

#include "facade/GameSystemMgr.h"
#include "room/RoomBase.h"
#include "rules/RecordResult.h"
#include "text/CCZ4FontEx.h"
#include "text/MoneyText.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Controls.h"
#include "ui/Gliding.h"
#include "ui/Making.h"
#include "ui/ShownName.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>
#include <cmath>

using namespace mirel2d;

namespace {

constexpr const char* kResultArt = "spr/popup2.z4spr";
constexpr float kResultSeconds = 30;
constexpr float kSpaceWidth = 10;
// With this cap the number has at most three digits: a score of 1200 is treated as 999.5.
constexpr float kLargestMargin = 999.5f;

// The words of the sentence, by their scenes. A digit's scene is the digit.
constexpr const char* kBlackWord = "101";
constexpr const char* kWhiteWord = "108";
constexpr const char* kByWord = "by";
constexpr const char* kPointsWord = "107";
constexpr const char* kHalfWord = "113";
constexpr const char* kClosingWord = "104";

// Every other kind counts as won, even one without reason words, so winnerColour has to be set for
// it. Any colour but black is then taken for white.
bool hasWinner(const RESULT_POPUP_INFO& info) {
    return info.resultKind != RESULT_DRAW && info.resultKind != RESULT_ENDING_I;
}

const char* resultSceneOf(const RESULT_POPUP_INFO& info) {
    if (!hasWinner(info))
        return info.resultKind == RESULT_DRAW ? "white_tie" : "invalidity";
    if (info.winnerColour == STONE_BLACK)
        return info.newStyle ? "black_win_new" : "black_win";
    return info.newStyle ? "white_win_new" : "white_win";
}

// Spells the number digit by digit: 12 gives "1", "2", the gap and "107". A margin of 0.5 has no
// whole part and gives "113", "107". Zero or less gives no words.
std::vector<std::string> marginWords(float score) {
    const float margin = score > 0 ? std::min(score, kLargestMargin) : 0;
    const int whole = static_cast<int>(margin);
    // Any fraction counts as a half, so scores are expected in steps of 0.5.
    const bool half = margin != std::floor(margin);
    if (whole == 0)
        return half ? std::vector<std::string>{kHalfWord, kPointsWord} : std::vector<std::string>{};

    std::vector<std::string> words;
    for (const char digit : std::to_string(whole))
        words.emplace_back(1, digit);
    words.insert(words.end(), {ResultPopup::kSpace, kPointsWord});
    if (half)
        words.push_back(kHalfWord);
    return words;
}

std::vector<std::string> reasonWords(const RESULT_POPUP_INFO& info) {
    switch (info.resultKind) {
    case RESULT_RESIGNATION:
        return {"102", "103"};
    case RESULT_SCORE:
        return marginWords(info.score);
    case RESULT_TIME:
        return {"105", "106"};
    case RESULT_FORFEIT:
    case RESULT_ENDING_N:
        return {"111", "112"};
    default:
        return {};
    }
}

} // namespace

ResultPopup* ResultPopup::createPopup(const RESULT_POPUP_INFO& info) {
    return makePopup<ResultPopup>({.file = kResultArt,
                                   .multiScene = resultSceneOf(info),
                                   .takesKeyboard = false,
                                   .touchPriority = kUrgentTouchPriority,
                                   .asks = true},
                                  &ResultPopup::SetUI, info);
}

// Puts the colour before the reason and the closing word behind it. White winning by resignation
// gives "108", "102", "103", "104". With a winner there are at least two words, which showSentence
// relies on when it inserts by position.
std::vector<std::string> ResultPopup::MakeStringVector(const RESULT_POPUP_INFO& info) {
    if (!hasWinner(info))
        return {};
    std::vector<std::string> words = reasonWords(info);
    words.insert(words.begin(), info.winnerColour == STONE_BLACK ? kBlackWord : kWhiteWord);
    words.push_back(kClosingWord);
    return words;
}

void ResultPopup::SetUI(const RESULT_POPUP_INFO& info) {
    // This comes first because showSentence and showLines read the member, not the parameter.
    m_info = info;
    if (hasWinner(info)) {
        showSentence();
        showLines();
    }
    // The stake goes on a second line of the rematch button. Without a room or a stake the label
    // is left alone.
    if (const RoomBase* room = GameSystem()->FindRoomByRoomNum(info.roomNum); room && room->GetRoomInfo().stake > 0)
        GameSystemMgr::SetFontString(
            this, "<_text>again",
            tableText("IDSM_RESULTPOPUP_AGAIN") + "\n" +
                tableText("IDSM_STARTPOPUP_FORMAT_1", NumToStringByComma(room->GetRoomInfo().stake)));
    // The rematch button comes with its own close button; without a rematch the other close button
    // stands in, so one way to close is always offered.
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>again", info.canRematch);
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>close", info.canRematch);
    GameSystemMgr::ShowZ4MenuItem(this, "<btn>close2", !info.canRematch);
    AutoCloseAction(kResultSeconds);
    dropIntoPlace(*getUINode());
}

void ResultPopup::showLines() {
    if (!m_info.newStyle) {
        setTextWithoutLinks(this, "<text>nickname", shownName(m_info.nickName));
        return;
    }
    // The player's own colour is known only to the room. Without it the verdict is left alone, but
    // the tiles are still filled.
    if (const RoomBase* room = GameSystem()->FindRoomByRoomNum(m_info.roomNum)) {
        const bool won = room->GetMyStone() == m_info.winnerColour;
        GameSystemMgr::SetFontString(this, "<text>verdict",
                                     tableText(won ? "IDSM_RESULTPOPUP_WON" : "IDSM_RESULTPOPUP_LOST"));
    }
    showTile("score", 1, m_info.scoreText, m_info.rated);
    showTile("power", 2, m_info.powerText, m_info.rated);
    // Same caption and text as the "score" tile. The rated flag shows one of the two and hides the
    // other.
    showTile("record_alone", 1, m_info.scoreText, !m_info.rated);
    showTile("betting", 3, m_info.bettingText, true);
    showTile("price", 4, m_info.prizeText, true);
}

// A tile is three controls sharing a name: the caption, the value with a "2" behind its name, and
// the scene. A hidden tile is filled as well.
void ResultPopup::showTile(const std::string& name, int caption, const Z4String& text, bool shown) {
    const std::string label = "<text>" + name;
    GameSystemMgr::SetFontString(this, label, tableText(formatText("IDSM_RESULTPOPUP_MSG_%d", caption)));
    if (CCZ4FontEx* value = getControlAsCCZ4FontEx(label + "2")) {
        value->setAutoSizeType(kAutoSizeBoth);
        value->setText(text);
        value->setVisible(shown);
    }
    GameSystemMgr::ShowZ4Font(this, label, shown);
    GameSystemMgr::ShowZ4Sprite(this, "<scene>" + name, shown);
}

void ResultPopup::showSentence() {
    Node* frame = getControl("<layer>words");
    if (!frame)
        return;
    Node* sentence = CCZ4Node::node();
    float width = 0;
    std::vector<std::string> words = MakeStringVector(m_info);
    if (m_info.resultKind != RESULT_TIME) // English wins "on time"
        words.insert(words.begin() + 1, kByWord);
    // Index 2 exists for every winner: colour, "by" and closing word make three, and a loss on
    // time has four. Black by 0.5 becomes "101", "by", "0", gap, "113", "107", "104".
    if (words[2] == kHalfWord) // which reads ".5"
        words.insert(words.begin() + 2, {"0", kSpace});
    // The width so far is also the place of the next word. A word without a sprite is skipped and
    // takes up no space.
    for (const std::string& word : words) {
        if (word == kSpace) {
            width += kSpaceWidth;
        } else if (CCZ4Sprite* image = CCZ4Sprite::spriteSceneWithFile(kResultArt, word.c_str())) {
            image->setPosition(width, 0);
            sentence->addChild(image);
            if (Rect bounds; image->aniGetBoundingRect(&bounds, false))
                width += bounds.size.width;
        }
    }
    // Centring has to wait until the full width is known: a sentence of 200 in a frame of 300
    // starts at 50.
    sentence->setPositionX((frame->getContentSize().width - width) / 2);
    frame->addChild(sentence);
}

void ResultPopup::onCommand(Ref*, const char* command) {
    pressButton(this, command,
                {{"<btn>close|<btn>close2", [&] { closePopup(); }, Click::Silent},
                 {"<btn>again", [&] { askForRematch(); }}});
}

void ResultPopup::askForRematch() {
    // The room may have closed while the popup was open; the popup then just closes.
    if (RoomBase* room = GameSystem()->FindRoomByRoomNum(m_info.roomNum))
        room->RequestRematch();
    closePopup();
}
