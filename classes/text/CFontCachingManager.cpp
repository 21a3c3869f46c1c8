/*
 * Holds the labels in a set, so one added twice counts once, and refreshes them all on request.
 */
#include "text/CFontCachingManager.h"

#include "text/CCZ4FontEx.h"

void CFontCachingManager::AddFontCachingComponent(CCZ4FontEx* label) {
    if (label)
        m_labels.insert(label);
}

void CFontCachingManager::FontRestore() {
    for (CCZ4FontEx* label : m_labels) {
        label->RestoreRenderTextureFont();
        label->setDirtyZ4FontRenderState();
    }
}
