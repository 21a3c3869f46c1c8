#pragma once

#include "state/PlayerMgr.h"
#include "tests/hostile/Place.h"

#include <set>

/// Holds the game on one screen and tells it spoilt messages; the sanitizers judge. Whenever a message has closed
/// the screen or changed what it stands on, the screen is opened anew. Now and then the player taps on, so that
/// what a message has left behind is used too.
class HostileServer {
public:
    struct Effort {
        int ownDistortions;   ///< of each id that is meant for the screen
        int otherDistortions; ///< of each of the others
        int oneOtherIn;       ///< only so many of the others are sent
        int oneBlowIn = 1;    ///< and only so many of their blows
    };

    HostileServer(Journey& game, const Tour& tour) : m_game(game), m_tour(tour) {}

    /// Throws when the screen cannot be opened, or not in the same state again.
    void sweep(const Place& screen, const Effort& effort, std::uint32_t seed);

    /// Tells the screen all that the tour has for it, as it was, and has `look` see what comes of each message.
    void visit(const Place& screen, const std::function<void()>& look);

    /// Tells the whole tour again with some of its messages spoilt, and puts nothing right in between: what one
    /// message has left behind meets the next, and the popups and taps of a player who carries on.
    void retellTour(std::uint32_t seed);

    /// Gives the ids of the messages that are meant for the screen. Throws when it cannot be opened.
    std::set<int> open(const Place& screen);
    /// Opens the screen as far as it goes, and carries on with whatever there is.
    void useAnyhow(const Place& screen, std::uint32_t seed);

    int delivered() const { return m_delivered; }
    const std::set<int>& idsSent() const { return m_idsSent; }

private:
    /// What decides how far a message gets.
    struct Footing {
        SCENE scene;
        std::string player;
        bool isConnecting, isReturning, isSearching;
        int rooms, roomNum, roomState = 0, moves = 0;
        bool plays = false, isToMove = false, isCounting = false;
        bool operator==(const Footing&) const = default;
    };
    static Footing footing();
    /// A control, and the id of the message that brought it up; 0 for one of the screen's own.
    using Tap = std::pair<int, std::string>;

    Mischief mischiefOf(std::uint32_t seed) const;
    void setBalancesAtLimit(bool upper);
    void deliver(const Mischief::Blow& blow);
    void followTo(SCENE scene);
    void openAnyPopup(Mischief& mischief);
    void strike(const Mischief::Blow& blow, bool isOwn, Mischief& mischief);
    void tapAnything(Mischief& mischief);
    void takePlace();
    void relaunch();
    void leaveEverything();
    void enterGround();
    void openPopup(bool isAnswered);
    bool isPopupOpen() const;
    Circumstances circumstances() const;
    std::set<int> idsMeantForScreen(const std::vector<int>& handledBelow) const;

    Journey& m_game;
    const Tour& m_tour;
    const decltype(PlayerMgr::settings) m_settings = GetPlayerMgr()->settings;
    const Place* m_place = nullptr;
    Footing m_footing{};
    std::set<const void*> m_popups; ///< those that belong to the screen
    int m_lastId = 0;
    Tap m_lastTap;
    std::set<Tap> m_waysOut; ///< those that have ended the program, which is dear to start again
    int m_delivered = 0;
    std::set<int> m_idsSent;
};
