#pragma once

#include <optional>

#include "flow/cSceneBase.h"

/// Brings the game's data up to date. Not built yet: it shows nothing and only notes the free storage.
class PatchScene : public cSceneBase {
public:
    void DoneGetStorageFreeSpaceByMega(int megabytes) { m_freeMegabytes = megabytes; }
    std::optional<int> freeMegabytes() const { return m_freeMegabytes; }

private:
    std::optional<int> m_freeMegabytes;
};
