#pragma once

#include "ui/Instances.h"
#include "ui/Making.h"

/// A popup that only tells something, and is closed by its "<btn>close" or "<btn>confirm".
class InfoPopup : public BaseZ4Popup {
public:
    /// Where most of their art is.
    static constexpr const char* kFile = "spr/basic_popup.z4spr";

    void onCommand(mirel2d::Ref* sender, const char* command) override;

protected:
    /// Adds a row of `kFile` to the popup's list. Null when either is missing.
    CCZ4UILayerEx* addRow(const char* rowScene, const char* listName = "<scroll>1");
};
