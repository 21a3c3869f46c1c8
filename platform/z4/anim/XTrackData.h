#pragma once

#include "z4/anim/XMotion.h"
#include "z4/anim/XRect.h"
#include "z4/math/Z4ColorB.h"

#include <cstdint>
#include <optional>
#include <string>

/// Places a scene on the time line: base position, alpha, rotation and scale (never 0), pivot and keys.
struct XTRACK_SCENE : XMotion {
    std::int32_t sceneNo = -1;
    std::int32_t maxRepeat = 1;   ///< The scene plays this often at most, then holds its end.
    std::uint32_t duration = 0;   ///< Milliseconds; 0: the scene plays once and stays.
    std::int32_t scriptCount = 0; ///< Above 0 when the track carries free text.
};

struct XTRACK_CLIPBOX {
    XRect rect;
};

/// A named rectangle and point in time. Its `text` is independent of the track's free text.
struct XTRACK_SCRIPT {
    std::string text;
    std::int32_t value = 0; ///< Unless the file says otherwise, 1 when the track carries free text.
    XRect rect;
    std::uint32_t time = 0;
};

/// The look of a label. Its text, font file and options are on the track.
struct XTRACK_TEXT {
    enum Horizontal : std::uint8_t { kCenter = 0, kLeft = 1, kRight = 2 };
    enum Vertical : std::uint8_t { kMiddle = 0, kTop = 1, kBottom = 2 };

    XRect rect;
    float fontSize = 18;
    Z4ColorB textColor = kZ4White;
    bool outline = false;
    Z4ColorB outlineColor = kZ4White;
    float outlineThickness = 0;
    bool shadow = false;
    Z4ColorB shadowColor = kZ4White;
    mirel2d::Vec2 shadowOffset{0, 0};
    bool underline = false;
    Z4ColorB underlineColor = kZ4White;
    std::uint8_t horizontal = kCenter;
    std::uint8_t vertical = kMiddle;
    bool hasText = false;
    bool hasFontFile = false;
    bool hasScript = false; ///< The track carries free text.
};

/// One track of a multi-scene.
struct XTrackData {
    enum Kind : std::int32_t { kScene = 1, kSound = 2, kClipBox = 3, kScript = 4, kText = 5 };

    Kind kind = kScript;
    std::string name;
    std::string freeText; ///< "The track's text": JSON, an address, options; empty when there is none.
    std::uint32_t startTime = 0;
    std::int32_t exclusion = 0; ///< Not 0: spine children do not follow this track.
    std::int16_t showLevel = 0; ///< Drawn only on devices of at least this level.

    std::string labelText; ///< Text tracks: the text or its string-table key.
    std::string fontFile;  ///< Text tracks: a file name under "font/".
    std::string soundFile; ///< Sound tracks.

    std::optional<XTRACK_SCENE> scene;
    std::optional<XTRACK_CLIPBOX> clipBox;
    std::optional<XTRACK_SCRIPT> script; ///< A scene track may have one too.
    std::optional<XTRACK_TEXT> text;

    /// Each is null when the track has no such record.
    const XTRACK_SCENE* GetDataAsScene() const { return scene ? &*scene : nullptr; }
    const XTRACK_CLIPBOX* GetDataAsClipbox() const { return clipBox ? &*clipBox : nullptr; }
    const XTRACK_SCRIPT* GetDataAsScript() const { return script ? &*script : nullptr; }
    const XTRACK_TEXT* GetDataAsText() const { return text ? &*text : nullptr; }

    /// The pose at a time of the multi-scene; false unless this is a scene track that has started by then.
    bool GetInterpol_Scene(std::uint64_t time, XPose& pose) const;
};
