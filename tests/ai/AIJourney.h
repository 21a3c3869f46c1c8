#pragma once

#include "flow/cSceneManager.h"
#include "lobby/ResultPopup.h"
#include "room/ai/AIPlayScene.h"
#include "room/ai/AIPlaySettingPopup.h"
#include "room/ai/RoomAIPlay.h"
#include "room/board/BoardLayer.h"
#include "rules/CBdRule.h"
#include "server/ai/AIGames.h"
#include "tests/support/BoardOnStage.h"
#include "tests/support/Journey.h"
#include "ui/popup/PopupListItem.h"

#include <gmock/gmock.h>

/// A journey through the game against the AI.
class AIJourney : public Journey {
public:
    using Journey::Journey;

    /// From the lobby to the settings popup.
    void openSettings() {
        tap("<btn>matching_menu");
        runFor(0.5, 0.1);
        tap("<btn>auto");
        ASSERT_TRUE(reach(SCENE_AI_PLAY));
        runFor(0.6, 0.1);
    }

    /// Opens a drop-down list and taps its item.
    void pick(const char* list, size_t item) {
        tap(list);
        tap(find("<btn>bg", findAll<PopupListItem>().at(item)));
    }

    /// Confirms the settings, and waits for the player's first turn.
    void start() {
        tap("<btn>confirm");
        awaitTurn();
        runFor(4, 0.25);
    }

    /// Until the player is to move or the game is over.
    void awaitTurn() {
        const auto isDue = [] { return room().CheckMyTurn() || isOver(); };
        for (int wait = 0; wait < 100 && !server.runUntil(isDue, 0.05); ++wait)
            runFor(0.25, 0.25);
        ASSERT_TRUE(isDue()) << tree();
    }

    void place(tagPOINTTTYPE point) {
        tap(crossing(point));
        tap("<btn>chacksu");
    }

    /// Plays, lets the AI answer, and compares the screen with the server.
    void play(tagPOINTTTYPE point) {
        place(point);
        ASSERT_FALSE(room().CheckMyTurn()) << "refused: " << point.x << "," << point.y;
        awaitTurn();
        if (isOver())
            return;
        CBdRule board;
        position().replay(board);
        ASSERT_EQ(shownStones(), board.GetBoard().GetStones());
    }

    /// Each pair is the player's move and the quick engine's answer.
    void playOut(std::initializer_list<std::pair<tagPOINTTTYPE, tagPOINTTTYPE>> moves) {
        for (const auto& [own, answer] : moves) {
            server.quickEngine().script = {{server::Choice::Kind::Stone, answer}};
            play(own);
        }
    }

    /// Black walls the left off and white the right, as far as that many rows.
    void buildWalls(int rows) {
        for (int y = 0; y < rows; ++y)
            playOut({{{9, y}, {10, y}}});
    }

    void pass() {
        tap("<btn>pass");
        awaitTurn();
    }

    /// By the button that a broken line brings, and through the sign-in.
    void reconnect() {
        ASSERT_TRUE(runUntil([&] { return find("<btn>reconnection"); }, 15));
        runFor(1.2, 0.2);
        tap("<btn>reconnection");
        ASSERT_TRUE(travelUntil([] { return !AIPlayScene::current(); }));
    }

    const server::Position& position() { return server.service<server::AIGames>().gameOf(account())->position(); }
    static RoomAIPlay& room() { return *AIPlayScene::GetRoom(); }
    static bool isOver() { return !findAll<ResultPopup>().empty(); }
    /// What the result popup says, as a record would: "B+3.5".
    static std::string result() {
        const RESULT_POPUP_INFO& info = findAll<ResultPopup>().at(0)->GetInfo();
        return GetStrFromResult({static_cast<unsigned>(info.winnerColour), static_cast<unsigned>(info.resultKind),
                                 static_cast<unsigned>(info.score * 10)});
    }
};
