#pragma once

// Showing what other players wrote, in lists of rows.

#include "z4/text/TextView.h"

#include <string>

class CCZ4ScrollLayer;
class CCZ4UILayer;
namespace mirel2d {
class CCZ4Font;
}

/// What a label is to show of another player's words: with "*" for the forbidden ones.
std::string maskedText(Utf8View text);

/// On one line, shortened to the label's width.
void showPlayerText(CCZ4UILayer* layer, const char* label, Utf8View text);

/// Moves a line's end at `next` back to the start of the word that it splits, unless that word is the whole line.
/// `letterAt` gives a letter of the text; a `next` of -1, the end of the text, stays.
int breakBetweenWords(int start, int next, auto letterAt) {
    if (next < 0 || letterAt(next) == ' ')
        return next < 0 ? next : next + 1;
    for (int place = next; place > start + 1; --place) {
        if (letterAt(place - 1) == ' ' || letterAt(place - 1) == '\n')
            return place;
    }
    return next;
}

/// Puts the words from byte `start` that fit one line on the label. Gives where the rest starts, or -1.
int showLineOfWords(mirel2d::CCZ4Font* label, const std::string& text, int start);

/// A chat keeps its newest twenty rows, and shows the last of them.
void showNewestChatRows(CCZ4ScrollLayer* list);
/// Shows "<scene>no" and "<text>no" when the list is empty.
void showWhetherEmpty(CCZ4UILayer* layer, const CCZ4ScrollLayer* list);
