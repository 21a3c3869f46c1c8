#pragma once

#include "ui/popup/BaseZ4Popup.h"

class CCZ4ScrollLayer;

/// A popup that shows the text of a note as a list of lines.
class CommunityNotePopupBase : public BaseZ4Popup {
public:
    static constexpr char kArt[] = "spr/community_note.z4spr";

protected:
    /// Lays that multi-scene, which holds the list, over the popup.
    void AddNoteScroll(const char* multiScene);
    void UpdateNoteScroll(const std::string& text);

    mirel2d::Color4B m_textColour;

private:
    CCZ4ScrollLayer* m_lines = nullptr;
};
