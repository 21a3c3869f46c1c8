/*
 * Tests the popup base with which a player sets the terms of a game. A small subclass builds the
 * popup and binds each drop-down list to one byte of the game record. A choice in a list writes
 * its index into that byte and runs UpdateData(true), which applies the rules between the terms;
 * UpdateData(false) shows a record that was filled in directly. The tests go both ways and then
 * compare the record, the texts and the state of the buttons.
 */
#include "lobby/matching/PlayPopupBaseEx.h"
#include "platform_common/money/ZurivPremium.h"
#include "state/ClientChannelMgr.h"
#include "state/PlayerMgr.h"
#include "tests/popups/PopupsTest.h"
#include "tests/support/LogCapture.h"
#include "text/CCZ4FontEx.h"
#include "ui/layer/ResizeScrollLayer.h"
#include "ui/popup/PlayPopupListUIEx.h"
#include "ui/widgets/CCZ4MenuItemSpriteEx.h"

using namespace mirel2d;
using enum PlayPopupListUIExType;

namespace {

/// Uses the base as the challenge popup does.
class Challenge : public PlayPopupBaseEx {
public:
    bool build() {
        // Initialization comes first because the lists need the controls of the multi-scene, and
        // CreateListUI precedes the fills because getList has nothing to return before it.
        if (!initWithMultiSceneOfFile(kFile, "challenge", true, ePopupActionType::None, kDimAlpha))
            return false;
        CreateListUI();
        fill(Colour, rule.colourChoice, {"Either", "Black", "White"});
        fill(DumHandicap, rule.handicapIndex, {"Komi 6.5", "No komi", "2 stones", "3 stones"});
        fill(PlayTime, m_playInfo.playTimeIndex, {"5 min", "10 min", "20 min"});
        fill(BetMoney, rule.stakeIndex, {"None", "1,000", "5,000"});
        CreateBaseWin();
        return true;
    }
    void onCommand(Ref*, const char* command) override {
        // A command that belongs to no list closes whichever list is open.
        if (!CheckListClick(command))
            CloseAllListUI();
    }
    std::string textOf(const char* name) const { return getControlAsCCZ4FontEx(name)->getText(); }
    bool isOpen(PlayPopupListUIExType type) const { return getList(type)->getListLayer()->isVisible(); }

    // A reference into the popup's own record: a test that writes here changes the very bytes the
    // lists are bound to.
    BD_RULE& rule = m_playInfo.rule;

private:
    void fill(PlayPopupListUIExType type, std::uint8_t& byte, std::initializer_list<const char*> choices) {
        PlayPopupListUIEx* list = getList(type);
        // The list keeps this address, so the byte has to live as long as the list does. Those
        // passed in build() are part of the popup's own record.
        list->SetBoundByte(&byte);
        list->SetChangeCallback([this] { UpdateData(true); });
        // The choices are added between lock and unlock, so the list updates its items once and
        // not for each choice.
        list->LockUpdateItem();
        for (const char* choice : choices)
            list->AddItem(choice);
        list->UnlockUpdateItem();
    }
};

class PlayPopupTest : public PopupsTest {
protected:
    // Initialization follows the order of declaration: the lobby is shown first so that the popup
    // lies over it, and the popup must exist before its rule can be referred to.
    CCZ4UILayerEx* lobby = show("lobby");
    Challenge* popup = stage.add(makeInitialized<Challenge>(&Challenge::build));
    BD_RULE& rule = popup->rule;
};

TEST_F(PlayPopupTest, ShowsTheRecordAndOneListAtATime) {
    // Has to exist before the calls whose messages are counted below.
    const LogCapture log;
    rule.colourChoice = rule.gameKind = rule.forbidsEstimates = 1;
    // Index 2 is the third choice of the stake list, "5,000".
    rule.stakeIndex = 2;
    popup->InitCommonUI();
    popup->UpdateData(false);
    popup->UpdateMyPlayMoneyInfo();
    popup->UpdateBottomCheckBox();
    stage.runFor(0.2, 0.1);
    stage.picture().save("popups_challenge");
    EXPECT_EQ(popup->textOf("<text>sub_money") + popup->textOf("<text>money"), "Stake5,000");
    // The art has no such control. Its absence may be logged once, not again at each update.
    EXPECT_EQ(log.count("NotFound <text>info2 Font"), 1);
    EXPECT_FALSE(stage.find("<scene>dot5"));
    EXPECT_TRUE(stage.find("<scene>dot6"));

    // The second tap opens the colours and thereby closes the play times; a third, on the same
    // arrow, closes the colours too.
    stage.tap("<btn>arrow3");
    stage.tap("<btn>arrow1");
    stage.picture().save("popups_challenge_open");
    EXPECT_TRUE(popup->isOpen(Colour));
    EXPECT_FALSE(popup->isOpen(PlayTime));
    stage.tap("<btn>arrow1");
    EXPECT_FALSE(popup->isOpen(Colour));
}

TEST_F(PlayPopupTest, AFriendlyGameWithAHandicapHasNoStake) {
    // The stake is lost only when a friendly game meets a handicap of index 2: friendly with "No
    // komi" keeps it, and so does graded with "3 stones". The cases share one popup and their
    // order matters, since the unknown kind 3 has to find the buttons as the friendly game before
    // it left them.
    const struct {
        std::uint8_t kind;
        int handicap;
        bool hasStake;
        bool offersGraded;
    } cases[] = {{kFriendlyGame, 2, false, true},
                 {kGradedGame, 3, true, false},
                 {kFriendlyGame, 1, true, true},
                 {3, 2, true, true}, // An unknown kind leaves the buttons as they were.
                 {kBettingGame, 2, true, false}};
    for (const auto& each : cases) {
        SCOPED_TRACE(testing::Message() << +each.kind << ", " << each.handicap);
        rule = {};
        rule.stakeIndex = 1;
        rule.gameKind = each.kind;
        popup->UpdateData(false);
        // Selecting runs the change callback, and that is where the stake is reset from 1 to 0.
        popup->getList(DumHandicap)->OnSelectItem(each.handicap);
        EXPECT_EQ(rule.stakeIndex, each.hasStake ? 1 : 0);
        EXPECT_EQ(popup->textOf("<text>money"), each.hasStake ? "1,000" : "None");
        // The click counts as handled even if the stake list refuses to open.
        EXPECT_TRUE(popup->CheckListClick("<btn>arrow4"));
        EXPECT_EQ(popup->isOpen(BetMoney), each.hasStake);
        popup->CloseAllListUI();
        EXPECT_EQ(popup->getControlAsCCZ4MenuItemSpriteEx("<btn>grade")->isEnabled(), each.offersGraded);
        // Exactly one of the two buttons is enabled in each case, hence the NE.
        EXPECT_NE(popup->getControlAsCCZ4MenuItemSpriteEx("<btn>closeness")->isEnabled(), each.offersGraded);
    }
}

TEST_F(PlayPopupTest, ShowsThePlayMoneyExceptForABettingGame) {
    // This data is a singleton, so it is reset at the end of the test; otherwise the fee of 2,500
    // would reach later tests.
    CPremiumData::GetInstance()->GetPremiumData(0)->playCost = 2500;
    popup->UpdateMyPlayMoneyInfo();
    EXPECT_EQ(popup->textOf("<text>game_money"), "Table fee: 2,500 gold");
    rule.gameKind = kBettingGame;
    popup->UpdateMyPlayMoneyInfo();
    EXPECT_EQ(popup->textOf("<text>game_money"), "Table fee: none");
    *CPremiumData::GetInstance() = {};
}

TEST_F(PlayPopupTest, SpeedChannelsKeepTheirOwnLastChoices) {
    // A copy, not the pointer, to compare with after the other group has been written.
    const LastPlaySettings ordinary = *GetPlayerMgr()->GetPlaySetLastData();
    // Each field gets a different value, so that two of them swapped on the way would show.
    rule.timeLimitIndex = 4;
    rule.byoyomiCountIndex = 5;
    rule.byoyomiSecondsIndex = 6;
    rule.boardLineIndex = 7;
    popup->getList(PlayTime)->OnSelectItem(1);
    // The current group decides which settings GetPlaySetLastData returns, so the same call gives
    // {4, 5, 6, 7, 1} here and the ordinary ones after switching back.
    GetClientChannelMgr()->SetCurrentGroup(ClientChannelMgr::kSpeedGroup);
    popup->SaveLastPlayInfo();
    EXPECT_EQ(*GetPlayerMgr()->GetPlaySetLastData(), (LastPlaySettings{4, 5, 6, 7, 1}));
    GetClientChannelMgr()->SetCurrentGroup(1);
    EXPECT_EQ(*GetPlayerMgr()->GetPlaySetLastData(), ordinary);
}

} // namespace
