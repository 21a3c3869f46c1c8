#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/anim/Z4Sheet.h"

#include <map>
#include <memory>
#include <optional>
#include <string>

namespace mirel2d {
class Image;
}
class ArtNode;
struct Z4Shape;

/// Reads the sheets and shapes of one animation file.
class ArtShapeReader {
public:
    static constexpr float kLargestFont = 400;

    explicit ArtShapeReader(std::string fileName) : m_fileName(std::move(fileName)) {}

    /// The rectangle that a node has by its "rect" or its "size" (around the origin); nothing with neither.
    static std::optional<mirel2d::Rect> readFrame(const ArtNode& node);

    /// The sheet that a node's shape or "shapes" make, lying at the node's "rect" or else filling `frame`.
    /// The caller reads its own members and finishes the node.
    Z4Sheet readSheet(const ArtNode& node, const std::optional<mirel2d::Rect>& frame);

private:
    struct Png {
        std::shared_ptr<const mirel2d::Image> image;
        size_t hash = 0;
    };

    mirel2d::Rect readPlace(const ArtNode& node, const std::optional<mirel2d::Rect>& frame);
    void addShape(const ArtNode& node, const mirel2d::Rect& place, Z4Sheet& sheet);
    void readPng(const ArtNode& node, Z4Shape& shape);
    const Png& loadPng(const ArtNode& path);

    std::string m_fileName;
    std::map<std::string, Png> m_pngs;
};
