#pragma once

#include "ui/layer/CCZ4UILayerEx.h"

struct USERINFO_C;

/// The part of a profile about the rating games on nine lines.
class NineInfoLayer : public CCZ4UILayerEx {
public:
    /// The art of all of the profile.
    static constexpr const char* kFile = "spr/waiting_list.z4spr";

    static NineInfoLayer* simpleUI(const USERINFO_C& user);
    void onCommand(mirel2d::Ref* sender, const char* command) override;

private:
    void InitUI(const USERINFO_C& user);
};
