#pragma once

#include <functional>
#include <initializer_list>
#include <string_view>

namespace mirel2d {
class Node;
}

enum class Click { Heard, Silent };

/// What a screen does for one button, or for several that mean the same.
struct Button {
    std::string_view name; ///< In any case. Several are separated by '|'.
    std::function<void()> action;
    Click click = Click::Heard;
};

/// The body of an `onCommand`: plays the click and does what the table has for the command. A popup whose buttons
/// are locked, or that is closing, does nothing. The action may destroy the screen. False when no action ran.
///
///     pressButton(this, command, {{"<btn>close|<btn>cancel", [&] { closePopup(); }},
///                                 {"<btn>send", [&] { Send(); }}});
bool pressButton(mirel2d::Node* screen, const char* command, std::initializer_list<Button> table);

/// The same for a family of numbered buttons: "<btn>tab3" of the stem "<btn>tab" calls the action with 3.
bool pressNumberedButton(mirel2d::Node* screen, const char* command, std::string_view stem, int first, int last,
                         const std::function<void(int number)>& action, Click click = Click::Heard);

void playClick();
