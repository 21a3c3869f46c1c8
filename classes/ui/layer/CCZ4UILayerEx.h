#pragma once

#include "ui/layer/CCZ4ExtendedLayer.h"

/// The base of the game's screens, panels and list rows.
class CCZ4UILayerEx : public CCZ4ExtendedLayer<CCZ4UILayer> {
public:
    /// Autoreleased; null when the file or the multi-scene is missing.
    static CCZ4UILayerEx* simpleUI(const char* file, const char* multiScene);
    /// Games in progress have no layers of their own kind: always null.
    static CCZ4UILayerEx* simpleUIForIngame(const char* /*file*/, const char* /*multiScene*/) { return nullptr; }
    /// Builds the UI where it was drawn, and shifts it by the layer's anchor.
    bool initWithMultiSceneOfFile(const char* file, const char* multiScene);

    /// Stretches the panel and its sprites upwards until the text of that label fits.
    void resizeHeightbyFont(Utf8View labelName);
    /// Shows or hides all controls, but not the decoration.
    void setControlDataVisible(bool visible);

    /// A mark for the layer's users.
    virtual bool getRecursiveTouchEnabled() const { return m_recursiveTouchEnabled; }
    virtual void setRecursiveTouchEnabled(bool enabled) { m_recursiveTouchEnabled = enabled; }

private:
    bool m_recursiveTouchEnabled = false;
};
