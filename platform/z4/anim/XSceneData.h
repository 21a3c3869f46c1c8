#pragma once

#include "z4/anim/XMotion.h"
#include "z4/anim/XRect.h"
#include "z4/anim/Z4Sheet.h"

#include <cstdint>
#include <string>
#include <vector>

/// The name of the layer or script track that gives the layout rectangle of its scene or multi-scene.
inline constexpr const char* kZ4BoundName = "<bound>";

/// One sheet of a scene and how it moves.
struct XLayerData {
    std::string name;
    Z4Sheet sheet;
    XMotion motion;
    std::uint32_t startTime = 0;
    std::uint32_t duration = 0; ///< 0: shown until the scene ends.

    /// The sheet's rectangle in the scene: frame 0 is the base pose, frame n the n-th key.
    XRectF GetBoundingRect(int frame) const;
    /// Both ends of the duration count.
    bool IsShownAt(std::uint64_t time) const;
};

/// A timed animation made of layers, drawn in order.
struct XSceneData {
    std::string name;
    std::uint32_t playTime = 0; ///< Milliseconds; 0 for a still.
    std::vector<XLayerData> layers;

    int GetLayerCount() const { return static_cast<int>(layers.size()); }
    /// Null for a number that the scene lacks.
    const XLayerData* GetPtrLayer(int layerNo) const;
    /// The first layer of that name, or -1.
    int FindLayerIndexByName(const char* layerName) const;
};
