#pragma once

#include "mirel2d/base/Color.h"
#include "z4/text/TextView.h"

/// Shows elsewhere what is being typed into a text entry.
class TextInputBoxUpdateStringObserver {
public:
    virtual void CallBack_UpdateString(Utf8View text) = 0;
    virtual void CallBack_UpdateCarat(bool shown) = 0;
    virtual void CallBack_SetTextColour(mirel2d::Color4B colour) = 0;

protected:
    ~TextInputBoxUpdateStringObserver() = default;
};
