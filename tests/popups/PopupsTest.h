#pragma once

#include "tests/support/Stage.h"
#include "ui/layer/CCZ4UILayerEx.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

inline constexpr const char* kFile = "spr/popups_test.z4spr";

using Log = std::vector<std::string>;

/// For targets that are an object and its member function: writes its word to `heard`.
struct Witness {
    void hear(mirel2d::Ref*) { heard.push_back(word); }
    void hearKey() { heard.push_back(word); }

    Log& heard;
    std::string word;
};

/// The launched game, which knows its design size and its texts.
class PopupsTest : public testing::Test {
protected:
    /// Shows a screen whose commands go to `heard`.
    CCZ4UILayerEx* show(const char* multiScene) {
        CCZ4UILayerEx* layer = stage.show(CCZ4UILayerEx::simpleUI(kFile, multiScene));
        layer->setCommandTarget([this](mirel2d::Node*, const char* command) { heard.push_back(command); });
        return layer;
    }
    /// A target that writes this word to `heard`.
    auto note(std::string word) {
        return [this, word](auto...) { heard.push_back(word); };
    }

    Log heard;
    Stage stage{{.strict = false}}; // the art lacks controls on purpose
};
