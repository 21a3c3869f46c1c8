#pragma once

#include "tests/badday/Errand.h"

#include <memory>

// Each is shared with the children of the calling process.

/// From the logo to the lobby, with a remembered account.
std::shared_ptr<Errand> signingIn();
/// A direct match for gold against a house player: a stone, two passes, the count.
std::shared_ptr<Errand> playingOnline();
/// A game against the AI: a stone each, a hint, the count.
std::shared_ptr<Errand> playingTheAI();
/// The same, but the AI resigns.
std::shared_ptr<Errand> beatingTheAI();
/// The way back into those games after a first loss of the connection.
std::shared_ptr<Errand> comingBackOnline();
std::shared_ptr<Errand> comingBackToTheAI();
/// An online game, with an estimate before it is ended.
std::shared_ptr<Errand> estimating();
/// A try at a problem whose free ones are used up.
std::shared_ptr<Errand> tryingAProblem();
/// A free try, and the problem's next move.
std::shared_ptr<Errand> askingForTheNextMove();
/// Hints for diamonds, and then out of the mail box.
std::shared_ptr<Errand> buyingHints();
/// One switch of the preferences and one of the local account.
std::shared_ptr<Errand> changingSettings();
/// Two new versions of the data, in three archives.
std::shared_ptr<Errand> takingAPatch();
