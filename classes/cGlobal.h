#pragma once

#include "cSingleton.h"
#include "mirel2d/base/Ref.h"

/// What the Java side has reported about the device.
class cGlobal : public mirel2d::Ref, public cRefSingleton<cGlobal> {
public:
    /// In pixels of the device; 0 before the first report.
    float getKeyboardHeight() const { return m_keyboardHeight; }
    void setKeyboardHeight(float height) { m_keyboardHeight = height; }

private:
    float m_keyboardHeight = 0;
};
