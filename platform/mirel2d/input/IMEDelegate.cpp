/*
 * Enters each delegate in the IMEDispatcher's list for its lifetime and leaves attaching and
 * detaching to that dispatcher. The Android forms turn a height into rectangles before and after
 * the move, then call the general forms.
 */
#include "mirel2d/input/IMEDelegate.h"

#include "mirel2d/base/Director.h"
#include "mirel2d/input/IMEDispatcher.h"

namespace mirel2d {
namespace {

// A closed keyboard is the same rectangle with height 0.
Rect keyboardRect(float height) {
    return {0, 0, Director::getInstance()->getDeviceScreenSize().width, height};
}

} // namespace

IMEDelegate::IMEDelegate() {
    IMEDispatcher::getInstance()->add(this);
}

// If this delegate is still attached, remove also closes the keyboard, without calling
// didDetachWithIME.
IMEDelegate::~IMEDelegate() {
    IMEDispatcher::getInstance()->remove(this);
}

bool IMEDelegate::attachWithIME() {
    return IMEDispatcher::getInstance()->attach(this);
}

bool IMEDelegate::detachWithIME() {
    return IMEDispatcher::getInstance()->detach(this);
}

bool IMEDelegate::isAttachedWithIME() const {
    return IMEDispatcher::getInstance()->getAttachedDelegate() == this;
}

void IMEDelegate::keyboardWillShowAndroid(float height) {
    IMEKeyboardNotificationInfo info{.begin = keyboardRect(0), .end = keyboardRect(height)};
    keyboardWillShow(info);
}

void IMEDelegate::keyboardWillHideAndroid(float height) {
    IMEKeyboardNotificationInfo info{.begin = keyboardRect(height), .end = keyboardRect(0)};
    keyboardWillHide(info);
}

} // namespace mirel2d
