/*
 * Moves the player's settings between memory and the engine's key-value store. The switches go
 * through one table in both directions, so their keys cannot drift apart. Numbers are handled
 * singly, because loading checks their ranges.
 */
#include "state/PlayerSettings.h"

#include "mirel2d/storage/UserDefault.h"
#include "state/SoundMgr.h"

namespace {

// A new on/off setting needs a row here to be both loaded and saved.
constexpr std::pair<const char*, bool PlayerSettings::*> kSwitches[] = {
    {"invite", &PlayerSettings::invite},
    {"invite9", &PlayerSettings::invite9},
    {"sound_effect", &PlayerSettings::sound_effect},
    {"sound_move", &PlayerSettings::sound_move},
    {"pressmode", &PlayerSettings::pressmode},
    {"speechbubble", &PlayerSettings::speechbubble},
    {"bCommunityTalkOn", &PlayerSettings::bCommunityTalkOn},
};

} // namespace

void PlayerSettings::load() {
    constexpr float kLongestInterval = 60;
    const auto* store = mirel2d::UserDefault::getInstance();
    *this = {};
    // Each member still holds its default from the reset above and serves as the fallback for a
    // missing key.
    for (const auto& [key, value] : kSwitches)
        this->*value = store->getBool(key, this->*value);
    // A stored 0 or 75 is passed over and the interval stays at 1.
    if (const float stored = store->getFloat("autointerval"); stored > 0 && stored <= kLongestInterval)
        autointerval = stored;
    if (const int stored = store->getInteger("movetype"); stored >= 0 && stored <= kSoundLastStone - kSoundStone)
        movetype = stored;
    if (const int stored = store->getInteger("boardtype"); stored >= 0)
        boardtype = stored;
}

void PlayerSettings::save() const {
    auto* store = mirel2d::UserDefault::getInstance();
    for (const auto& [key, value] : kSwitches)
        store->setBool(key, this->*value);
    store->setFloat("autointerval", autointerval);
    store->setInteger("movetype", movetype);
    store->setInteger("boardtype", boardtype);
    store->setBool("drag", drag);
    store->flush();
}
