/*
 * Turns the text settings of a track into calls on a label. Horizontal codes without a case fall
 * back to left, vertical ones to centre. An effect whose flag is off is not switched off here, so
 * a reused label may keep it.
 */
#include "z4render/label/CCZ4TextTrack.h"

#include "z4/anim/XTrackData.h"

using namespace mirel2d;

namespace {

constexpr int kOutlineCount = 8;

} // namespace

CCZ4Font::TextAlignment ccz4TextTrackAlignment(std::uint8_t horizontal) {
    switch (horizontal) {
    case XTRACK_TEXT::kCenter:
        return CCZ4Font::kAlignCenter;
    case XTRACK_TEXT::kRight:
        return CCZ4Font::kAlignRight;
    default:
        return CCZ4Font::kAlignLeft;
    }
}

CCZ4Font::VertAlignment ccz4TextTrackVertAlignment(std::uint8_t vertical) {
    switch (vertical) {
    case XTRACK_TEXT::kTop:
        return CCZ4Font::kVertTop;
    case XTRACK_TEXT::kBottom:
        return CCZ4Font::kVertBottom;
    default:
        return CCZ4Font::kVertCenter;
    }
}

void ccz4ApplyTextTrack(CCZ4Font& label, const XTRACK_TEXT& track, const Size& box) {
    label.setTextColor(track.textColor);
    if (track.outline)
        label.setOutline(track.outlineColor, track.outlineThickness, kOutlineCount);
    // Shadow and outline exclude each other: with both flags set, the shadow stays because it is
    // applied last.
    if (track.shadow)
        label.setShadow(track.shadowColor, track.shadowOffset);
    if (track.underline)
        label.setUnderLine(track.underlineColor);
    label.setLayoutContent(box, ccz4TextTrackAlignment(track.horizontal),
                           ccz4TextTrackVertAlignment(track.vertical));
}
