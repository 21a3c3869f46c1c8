#pragma once

#include "rules/Stone.h"

#include <optional>
#include <string>

class CCZ4UILayer;

/// The card of black or of white on a play screen: the art's part "playerCards".
class PlayerPanel {
public:
    static constexpr int kNoNation = -1;

    struct Byoyomi {
        int periods;
        int seconds;
        bool operator==(const Byoyomi&) const = default;
    };

    struct Content {
        std::string nickname = {}; ///< with or without its site prefix
        std::string grade = {};    ///< these two share a place; an empty one is hidden
        std::string rating = {};
        int nation = kNoNation;
        int captures = 0;
        int seconds = 0;
        std::optional<Byoyomi> byoyomi = {};
        bool toMove = false;
        bool lastSeconds = false; ///< the card turns red
        bool operator==(const Content&) const = default;
    };

    PlayerPanel() = default;
    /// The layer must outlive the panel's use.
    PlayerPanel(CCZ4UILayer* ui, eStone colour);

    /// Meant to be called every frame: it touches only what has changed.
    void show(const Content& content);

private:
    /// The control whose name is the format filled with the seat's number, which is its colour's.
    std::string control(const char* format) const;
    void showPlayer(const Content& content);
    void UpdateNationUI(int nation);
    void showFace(const Content& content);
    void showNumbers(const Content& content);

    CCZ4UILayer* m_ui = nullptr;
    eStone m_colour = STONE_BLACK;
    std::optional<Content> m_shown;
};
