#pragma once

#include "mirel2d/base/Color.h"
#include "mirel2d/base/Mat4.h"
#include "mirel2d/base/Ref.h"
#include "mirel2d/render/Texture.h"

#include <array>
#include <cstdint>
#include <istream>
#include <string>
#include <vector>

/// A rigid 3-D mesh that moves along key frames, lit from the viewer's upper left. Its file is text, word by word:
///
///     rate FRAMES_PER_SECOND    colour R G B    upright (it was made lying down)
///     v X Y Z                   a vertex
///     f A B C                   a face, counter-clockwise from outside, of vertices counted from 0
///     key FRAME X Y Z RX RY RZ  place and turn in degrees; frames rise
class Z4Model : public mirel2d::Ref {
public:
    /// The model of a file; null, with a line in the log, when it cannot be loaded.
    static mirel2d::RefPtr<Z4Model> Model(const std::string& path);

    /// Through the current GL handler and its program. Frames count from the first key.
    void DrawAnimateMesh(const mirel2d::Mat4& transform, std::uint32_t frame);

    /// The mesh was made lying down and needs a quarter turn about x.
    bool mustTurnUpright = false;
    std::int64_t startTick = 0;
    std::int32_t firstFrame = 0;
    std::int32_t lastFrame = 0;
    /// Frames per second.
    float frameRate = 0;
    std::int32_t frameMultiplier = 1;

private:
    using Point = std::array<float, 3>;
    struct Key {
        std::int32_t frame = 0;
        std::array<float, 6> pose{};
    };

    bool read(std::istream& words);
    void makeShades(mirel2d::Color3B colour);
    mirel2d::Mat4 poseAt(double frame) const;

    std::vector<Point> m_corners; ///< Three for each face.
    std::vector<Key> m_keys;
    mirel2d::Texture m_shades{mirel2d::Texture::Format::Color, 2, 1}; ///< From shadow to full light.
};
