#pragma once

#include "mirel2d/audio/AudioEngine.h"

#include <filesystem>
#include <string>
#include <utility>
#include <vector>

/// Notes the effects that are played while it lives, by the stems of their files: "CLICK".
class HeardSounds {
public:
    HeardSounds() {
        mirel2d::AudioEngine::s_effectListener = [this](const std::string& file) {
            m_heard.push_back(std::filesystem::path(file).stem());
        };
    }
    ~HeardSounds() { mirel2d::AudioEngine::s_effectListener = {}; }
    HeardSounds(const HeardSounds&) = delete;

    /// Those since the last call.
    std::vector<std::string> take() { return std::exchange(m_heard, {}); }

private:
    std::vector<std::string> m_heard;
};
