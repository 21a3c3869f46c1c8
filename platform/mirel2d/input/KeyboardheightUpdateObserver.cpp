/*
 * Enters each observer in the IMEDispatcher's list when it is built and takes it out when it is
 * destroyed.
 */
#include "mirel2d/input/KeyboardheightUpdateObserver.h"

#include "mirel2d/input/IMEDispatcher.h"

namespace mirel2d {

KeyboardheightUpdateObserver::KeyboardheightUpdateObserver() {
    IMEDispatcher::getInstance()->m_heightObservers.push_back(this);
}

KeyboardheightUpdateObserver::~KeyboardheightUpdateObserver() {
    std::erase(IMEDispatcher::getInstance()->m_heightObservers, this);
}

} // namespace mirel2d
