/*
 * Shows a looping search effect and a text whose dots change with the clock. The buttons pass the
 * stop to the lobby and leave the popup itself open.
 */
#include "lobby/matching/MatchingWaitPopup.h"

#include "facade/GameSystemMgr.h"
#include "lobby/LobbyScene.h"
#include "mirel2d/base/Clock.h"
#include "text/TableText.h"
#include "ui/ButtonTable.h"
#include "ui/Making.h"
#include "z4render/sprite/CCZ4Sprite.h"

MatchingWaitPopup* MatchingWaitPopup::CreatePopup() {
    return makePopup<MatchingWaitPopup>({.file = LobbyScene::kArtFile,
                                         .multiScene = "finding",
                                         .open = ePopupActionType::None,
                                         .touchPriority = kUrgentTouchPriority},
                                        &MatchingWaitPopup::ClearUI);
}

void MatchingWaitPopup::ClearUI() {
    // Sets the text without dots so that the label is filled before the first scheduled update.
    GameSystemMgr::SetFontString(this, "<text>finding", tableText("IDSM_AUTO_MATCHING"));
    for (const auto& sprite : m_effectSprites)
        sprite->setAniPlayLoop(true);
    schedule(&MatchingWaitPopup::UpdateUI, 0.5f);
}

void MatchingWaitPopup::UpdateUI(float) {
    // The second on the clock gives one to three dots without a counter: second 7 gives 7 % 3 + 1
    // = 2. Updating every half second keeps the text close to the change of second.
    const std::string dots(mirel2d::Clock::wallSeconds() % 3 + 1, '.');
    GameSystemMgr::SetFontString(this, "<text>finding", formatText("%s%s", tableText("IDSM_AUTO_MATCHING"), dots));
}

void MatchingWaitPopup::onCommand(mirel2d::Ref*, const char* command) {
    const auto stop = [] {
        // With no lobby there is no search to stop here, and the press has no effect.
        if (LobbyScene* lobby = LobbyScene::current())
            lobby->StopAutoChallenge();
    };
    pressButton(this, command, {{"<btn>cancel|<btn>close", stop}});
}
