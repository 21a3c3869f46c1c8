#pragma once

#include "flow/cSceneBase.h"

/// Offers the three ways of signing in, and a Go term to read meanwhile. With a remembered channel the sign-in runs
/// by itself.
class LoginScene : public cSceneBase {
public:
    static constexpr int kTermCount = 167;

    bool init() override;
    void StartScene() override;
    void OnCommand(mirel2d::Node* sender, const char* command) override;
    void onKeyReleased(mirel2d::KeyCode key, mirel2d::Event* event) override;

    /// From 1 to kTermCount.
    void ShowTerm(int number);
};
