#pragma once

#include "z4/anim/XSceneData.h"
#include "z4/anim/read/ArtShapeReader.h"

#include <map>
#include <optional>
#include <string>
#include <vector>

class ArtNode;

/// Collects the sheets and scenes of one animation file.
class ArtSceneReader {
public:
    explicit ArtSceneReader(const std::string& fileName) : m_shapes(fileName) {}

    /// The base pose and keys of a layer or track that stands at `position`. Positions count from `origin`.
    static XMotion readMotion(const ArtNode& node, mirel2d::Vec2 position, mirel2d::Vec2 origin = {});
    /// When something that starts at `start` has come to rest.
    static std::uint32_t restTime(std::uint32_t start, std::uint32_t duration, const XMotion& motion);
    /// The stated play time, which must reach the last start; or else the last time of rest.
    static std::uint32_t readPlayTime(const ArtNode& time, std::uint32_t lastStart, std::uint32_t lastRest);

    void addSheet(const ArtNode& node);
    /// Adds the scene of a node's "art" and those of its states, and gives the first one's number.
    int addScene(const std::string& name, const ArtNode& node, const std::optional<mirel2d::Rect>& frame);
    /// -1 for an unknown name.
    int findScene(const std::string& name) const;

    std::vector<Z4Sheet> sheets;
    std::vector<XSceneData> scenes;

private:
    void addState(const std::string& name, const ArtNode& layers, const ArtNode& time,
                  const std::optional<mirel2d::Rect>& frame);
    XLayerData readLayer(const ArtNode& node, const std::optional<mirel2d::Rect>& frame);

    ArtShapeReader m_shapes;
    std::map<std::string, int> m_sceneNumbers;
    size_t m_pieceCount = 0;
};
