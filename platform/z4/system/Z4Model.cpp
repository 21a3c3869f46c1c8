/*
 * Reads a text mesh into a flat list of triangle corners and a list of key poses, then draws it at
 * a given frame. Drawing joins the interpolated pose with the caller's transform, works out one
 * brightness for each face and uses it as a coordinate in a two-pixel texture. The frame rate, the
 * start tick and the upright flag are not applied here; they are left to the caller.
 */
#include "z4/system/Z4Model.h"

#include "mirel2d/base/Log.h"
#include "mirel2d/render/GLState.h"
#include "z4/file/Z4FileUtils.h"
#include "z4/gl/CZ4GL.h"

#include <algorithm>
#include <cmath>
#include <numbers>
#include <sstream>

using namespace mirel2d;

namespace {

constexpr float kHighestFrameRate = 1000;
constexpr std::int32_t kLastFrame = 1'000'000;

/// 0 for a face that is turned away from the light, 1 for one that looks straight at it.
float lightOn(const std::array<float, 3>* face, const Mat4& turn) {
    constexpr float kLight[] = {-0.4f, 0.5f, 0.77f};
    // The wrap-around of the axis lets one formula give all three parts of the cross product: for
    // axis 2 it uses x and y.
    const auto edge = [&](int corner, int axis) { return face[corner][axis % 3] - face[0][axis % 3]; };
    float normal[3] = {};
    for (int axis = 0; axis < 3; ++axis) {
        const float across = edge(1, axis + 1) * edge(2, axis + 2) - edge(1, axis + 2) * edge(2, axis + 1);
        // Only the 3x3 part of the matrix is used, since a direction must not be moved by the
        // offset.
        for (int row = 0; row < 3; ++row)
            normal[row] += turn.m[4 * axis + row] * across;
    }
    // Dividing by the length takes out the size of the face. A face without area has length 0 and
    // counts as unlit, which avoids a division by zero.
    const float length = std::hypot(normal[0], normal[1], normal[2]);
    return length > 0
               ? std::max((normal[0] * kLight[0] + normal[1] * kLight[1] + normal[2] * kLight[2]) / length, 0.f)
               : 0;
}

} // namespace

RefPtr<Z4Model> Z4Model::Model(const std::string& path) {
    auto model = makeRef<Z4Model>();
    // A file without data is read as empty text, which fails in `read` because it has no faces.
    if (std::istringstream words(Z4FileUtils::GetFileData(path).value_or("")); model->read(words))
        return model;
    mirel2d::log("%s: not a model that can be loaded", path.c_str());
    return nullptr;
}

bool Z4Model::read(std::istream& words) {
    std::vector<Point> vertices;
    std::array<int, 3> colour{255, 255, 255};
    const auto readAll = [&](auto& numbers) {
        for (auto& number : numbers)
            words >> number;
    };
    for (std::string word; words >> word;) {
        if (word == "rate") {
            words >> frameRate;
        } else if (word == "colour") {
            readAll(colour);
        } else if (word == "upright") {
            mustTurnUpright = true;
        } else if (word == "v") {
            readAll(vertices.emplace_back());
        } else if (word == "f") {
            std::array<std::size_t, 3> face{};
            readAll(face);
            // A face can name only vertices that stand before it in the file: after three
            // vertices, index 3 is refused. This must come before the corners are copied.
            if (std::ranges::max(face) >= vertices.size())
                return false;
            m_corners.insert(m_corners.end(), {vertices[face[0]], vertices[face[1]], vertices[face[2]]});
        } else if (word == "key") {
            Key key;
            words >> key.frame;
            readAll(key.pose);
            // Starting from -1 allows frame 0 as the first key and refuses negative ones. Strictly
            // rising frames are what poseAt relies on for its search and for a divisor above zero.
            const int lastBefore = m_keys.empty() ? -1 : lastFrame;
            if (key.frame <= lastBefore)
                return false;
            m_keys.push_back(key);
            firstFrame = m_keys.front().frame;
            lastFrame = key.frame;
        } else {
            return false;
        }
        // A file may end right after its last number, which sets only the end flag; a missing or
        // malformed number sets the fail flag.
        if (words.fail())
            return false;
    }
    makeShades({static_cast<std::uint8_t>(colour[0]), static_cast<std::uint8_t>(colour[1]),
                static_cast<std::uint8_t>(colour[2])});
    return !m_corners.empty() && frameRate >= 0 && frameRate <= kHighestFrameRate && lastFrame <= kLastFrame;
}

void Z4Model::makeShades(Color3B colour) {
    const auto third = [](std::uint8_t value) { return static_cast<std::uint8_t>(value / 3); };
    const std::uint8_t pixels[] = {third(colour.r), third(colour.g), third(colour.b), 255,
                                   colour.r,        colour.g,        colour.b,        255};
    m_shades.write(0, 0, 2, 1, pixels);
}

Mat4 Z4Model::poseAt(double frame) const {
    if (m_keys.empty())
        return {};
    // `frame` must not lie before the first key, or there is no previous key to start from. After
    // the last key `next` is the end, and the last pose stays.
    const auto next = std::ranges::find_if(m_keys, [&](const Key& key) { return key.frame > frame; });
    auto pose = std::prev(next)->pose;
    for (std::size_t index = 0; next != m_keys.end() && index < pose.size(); ++index) {
        const Key& last = *std::prev(next);
        // Halfway between frames 10 and 20 the factor is 0.5. Angles are mixed as plain numbers,
        // so going from 350 to 10 degrees passes through 180.
        pose[index] = std::lerp(pose[index], next->pose[index],
                                static_cast<float>((frame - last.frame) / (next->frame - last.frame)));
    }
    constexpr float kRadians = std::numbers::pi_v<float> / 180;
    return Mat4::translation(pose[0], pose[1], pose[2]) * Mat4::rotationZ(pose[5] * kRadians) *
           Mat4::rotationY(pose[4] * kRadians) * Mat4::rotationX(pose[3] * kRadians);
}

void Z4Model::DrawAnimateMesh(const Mat4& transform, std::uint32_t frame) {
    // The division is done in floating point, so with a multiplier of 4, frame 6 lies 1.5 key
    // frames after the first key.
    const Mat4 placed = transform * poseAt(firstFrame + static_cast<double>(frame) / frameMultiplier);
    std::vector<Vec2> shades;
    // The three corners of a face share one value, which shades it evenly: light 0 gives 0.25, the
    // middle of the dark pixel, and light 1 gives 0.75, the middle of the bright one.
    for (std::size_t corner = 0; corner < m_corners.size(); corner += 3)
        shades.insert(shades.end(), 3,
                      {0.25f + lightOn(&m_corners[corner], placed) / 2, 0.5f}); // between the two pixels' middles

    CZ4GL* handler = CZ4GL::getInstance();
    handler->PushMatrix();
    handler->MultMatrixf(placed.data());
    handler->BindTexture(m_shades.name());
    handler->EnableVertexAttribs(gl::kFlagPosition | gl::kFlagTexCoord);
    handler->VertexAttribPointer(gl::kAttribPosition, 3, GL_FLOAT, false, 0, m_corners.data());
    handler->VertexAttribPointer(gl::kAttribTexCoord, 2, GL_FLOAT, false, 0, shades.data());
    handler->DrawArrays(GL_TRIANGLES, 0, static_cast<int>(m_corners.size()));
    handler->PopMatrix();
}
