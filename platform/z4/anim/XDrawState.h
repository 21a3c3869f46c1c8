#pragma once

#include "mirel2d/base/Mat4.h"
#include "z4/math/Z4ColorB.h"

#include <cstdint>
#include <functional>
#include <vector>

struct Z4Sheet;

/// How sheets are combined with what is behind them.
struct Z4SheetEffect {
    /// The art is multiplied by the colour.
    enum eTexEnvType : std::int32_t { kModulate = 0 };

    /// GL's factors, for premultiplied colours; both 0 for plain alpha blending.
    std::int32_t blendSource = 0;
    std::int32_t blendDestination = 0;
    eTexEnvType texEnvType = kModulate;
    Z4ColorB color = kZ4White;
};

/// Changes how one sprite draws one layer or track, without touching the shared file.
struct XOVERRIDEINFO {
    enum Flag : std::uint16_t { kUseHidden = 1 << 0, kUseReplacement = 1 << 1, kUseColor = 1 << 3 };

    std::uint16_t flags = 0;
    std::uint8_t hidden = 0;
    std::int16_t replacement = 0; ///< The track or layer drawn in this one's place.
    Z4ColorB color{0, 0, 0, 0};

    void SetHidden(bool hide) {
        flags |= kUseHidden;
        hidden = hide;
    }
    void SetColor(const Z4ColorB& multiplier) {
        flags |= kUseColor;
        color = multiplier;
    }
    /// The number to draw in place of `own`; -1 when hidden.
    int Resolve(int own) const {
        return (flags & kUseHidden) && hidden ? -1 : flags & kUseReplacement ? replacement : own;
    }
    Z4ColorB Tint(const Z4ColorB& base) const { return flags & kUseColor ? z4Modulate(base, color) : base; }
};

/// One list per scene (or multi-scene), one record per layer (or track).
using XOverrideLists = std::vector<std::vector<XOVERRIDEINFO>>;

/// The record of an item; one that changes nothing when there are no lists or no such item.
const XOVERRIDEINFO& z4FindOverride(const XOverrideLists* lists, int listNo, int itemNo);

/// The tracks from `first` to `last`; a negative end limits nothing.
struct XTrackScope {
    std::int16_t first = -1;
    std::int16_t last = -1;

    bool Contains(int trackNo) const { return trackNo >= first && (last < 0 || trackNo <= last); }
};

/// A layer about to be drawn.
struct XDRAWINGCELLDESC {
    int sceneNo = -1;
    int layerNo = -1;
    const Z4Sheet* sheet = nullptr;
};

/// A scene track about to be drawn; the callback may change the scene.
struct XDRAWINGSCENEDESC {
    int trackNo = -1;
    int sceneNo = -1;
};

/// Hears which texture art is drawn from.
class Z4TextureListener {
public:
    virtual ~Z4TextureListener() = default;
    /// Called when art goes on with another texture than the art before it, whoever drew that.
    virtual void bindTexture(bool useAlphaTexture, std::uint32_t texture, std::uint32_t alphaTexture) = 0;
};

/// All that one caller adds to one drawing request. Files are shared, so none of it is kept in them.
struct XDrawState {
    mirel2d::Mat4 transform; ///< From the art's space to the world.
    Z4ColorB color = kZ4White;
    Z4SheetEffect effect;
    Z4TextureListener* textureListener = nullptr;

    const XOverrideLists* layerOverrides = nullptr;
    std::function<bool(XDRAWINGCELLDESC*)> onCell; ///< False leaves the layer out.

    // Multi-scenes only.
    XTrackScope scope; ///< Both ends -1: the animation set's default.
    Z4ColorB tint = kZ4White;
    const XOverrideLists* trackOverrides = nullptr;
    std::function<void(XDRAWINGSCENEDESC*)> onScene;
    std::uint32_t spineLength = 0; ///< The loop's length in milliseconds, when above the play time.
};
