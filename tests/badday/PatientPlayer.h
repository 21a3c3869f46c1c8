#pragma once

#include "flow/cSceneBase.h"
#include "tests/support/Stage.h"

#include <initializer_list>
#include <map>

/// Somebody at the real client who goes by what the screen offers, and presses only what a finger can reach.
class PatientPlayer {
public:
    /// A moment without news may last that long.
    explicit PatientPlayer(Stage& stage, double longestMoment = 0.3)
        : stage(stage), m_longestMoment(longestMoment) {}

    Stage& stage;

    /// Lets a moment pass, and reads the screen. False while it is changing by itself.
    bool look();

    static bool isIn(SCENE scene);
    /// In that scene, with no popup over it.
    static bool standsIn(SCENE scene);
    /// Presses the first of these buttons that was on offer at the last look; false when none was.
    bool press(std::initializer_list<const char*> buttons);
    /// What anybody does who is not about anything: agrees to reconnect, closes notices, signs in, goes back.
    void headForLobby();

    /// The scene, its words and its buttons, for a failure.
    std::string describeScreen() const;

private:
    void wait();

    double m_longestMoment;
    std::map<std::string, mirel2d::Vec2> m_offered;
    std::uint64_t m_framesHeard = 0;
    int m_quietFrames = 0;
};
