#pragma once

#include "flow/cSceneBase.h"
#include "tests/hostile/Tour.h"

#include <typeinfo>

/// How to open one screen, without a server: from nowhere in particular, for a player who is signed in.
struct Place {
    using Opening = std::function<void(const Tour&)>;

    /// A scene in one of its states.
    struct Ground {
        const char* name;
        SCENE scene;
        Opening enter;
    };

    Ground ground;
    /// Null for the scene alone.
    const std::type_info* popup = nullptr;
    Opening open = {};
    /// The answers that it waits for once it is open, whoever handles them.
    std::vector<int> answers = {};

    std::string name() const;
};

/// Every scene in each of its states, and every popup.
const std::vector<Place>& allPlaces();
