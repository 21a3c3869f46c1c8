#pragma once

#include "cSingleton.h"

#include <unordered_set>

class CCZ4FontEx;

/// Knows the styled labels of the running scene, to have them drawn again on a new GL surface.
class CFontCachingManager : public cSingleton<CFontCachingManager> {
public:
    void AddFontCachingComponent(CCZ4FontEx* label);
    void RemoveFontCachingComponent(CCZ4FontEx* label) { m_labels.erase(label); }
    /// Drops the cached pictures; each label paints its own again when it is next drawn.
    void FontRestore();

private:
    std::unordered_set<CCZ4FontEx*> m_labels;
};
