#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "mirel2d/base/Mat4.h"
#include "mirel2d/base/Ref.h"

/// An animated 3-D mesh. The game shows none and no model format is built in: without a loader, no file loads.
class Z4Model : public mirel2d::Ref {
public:
    using Loader = std::function<mirel2d::RefPtr<Z4Model>(const std::string& path)>;

    /// The model of a file; null, with a line in the log, when it cannot be loaded.
    static mirel2d::RefPtr<Z4Model> Model(const std::string& path);
    static void setLoader(Loader loader);

    virtual void DrawAnimateMesh(const mirel2d::Mat4& transform, std::uint32_t frame) = 0;

    /// The mesh was made lying down and needs a quarter turn about x.
    bool mustTurnUpright = false;
    std::int64_t startTick = 0;
    std::int32_t firstFrame = 0;
    std::int32_t lastFrame = 0;
    /// Frames per second.
    float frameRate = 0;
    std::int32_t frameMultiplier = 1;
};
