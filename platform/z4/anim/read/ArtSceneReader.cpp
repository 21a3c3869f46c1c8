/*
 * Builds sheets and scenes from nodes and appends them to lists in which a position serves as the
 * number. An item becomes a normal scene and, where written, its pressed, disabled and locked
 * variants. Each scene reads its layers in turn: first the sheet, then the motion with its keys,
 * whose times help decide how long the scene plays. Layers copy sheets by number, so addSheet must
 * have run before a scene that shows them.
 */
#include "z4/anim/read/ArtSceneReader.h"

#include "z4/anim/read/ArtNode.h"

#include <algorithm>

using mirel2d::Rect;
using mirel2d::Vec2;

namespace {

constexpr float kLargestScale = 1000;
constexpr size_t kMostPieces = 200'000;

/// Overwrites what the node says of a pose, but for its position.
void readLook(const ArtNode& node, XPose& pose) {
    // The pose's present values are the fallbacks, so what is not written stays as it was.
    pose.alpha = node["alpha"].number(0, 1, pose.alpha);
    pose.rotation = node["rotation"].number(-ArtNode::kFarthest, ArtNode::kFarthest, pose.rotation);
    const ArtNode scale = node["scale"];
    // A single number scales both axes: 2 gives {2, 2}. An absent scale goes to point(), which
    // returns the old one.
    pose.scale = scale.isNumber() ? Vec2{1, 1} * scale.number(-kLargestScale, kLargestScale)
                                  : scale.point(pose.scale, kLargestScale);
}

XKeyFrame readKey(const ArtNode& node, const XMotion& motion, Vec2 origin) {
    constexpr std::int8_t kEasings[] = {0, XKeyFrame::kEaseIn, XKeyFrame::kEaseOut};
    // A key starts as a copy of the one before, or of the motion's own pose, and so needs to state
    // only what changes.
    XKeyFrame key = motion.keys.empty() ? XKeyFrame{motion} : motion.keys.back();
    // An equal time is allowed: after a key at 300, 300 passes and 299 does not.
    if (!node["time"] || node["time"].time() < static_cast<std::uint32_t>(key.time))
        node.refuse(R"(needs a "time" that is not before the previous key's)");
    key.time = static_cast<std::int32_t>(node["time"].time());
    if (node["at"])
        key.position = origin + node["at"].point();
    else if (node["move"])
        key.position = motion.position + node["move"].point();
    // Not inherited: a key without "ease" is linear. The words stand in the order of kEasings.
    key.easing = kEasings[node["ease"].choice({"linear", "in", "out"})];
    readLook(node, key);
    node.finish();
    return key;
}

/// Moves a sheet so that its middle is its origin, and gives where that middle was.
Vec2 centerOnOrigin(Z4Sheet& sheet) {
    // Has to be taken before anything is shifted. The caller uses it as the layer's position, to
    // make up for the shift.
    const Vec2 middle = sheet.GetRect().center();
    sheet.offset -= middle;
    for (Z4Sheet::Piece& piece : sheet.pieces)
        piece.rect.origin -= middle;
    return middle;
}

} // namespace

XMotion ArtSceneReader::readMotion(const ArtNode& node, Vec2 position, Vec2 origin) {
    XMotion motion;
    motion.position = origin + position;
    motion.pivot = node["pivot"].point();
    readLook(node, motion);
    // The pose must be complete by now, since the first key copies it and moves are measured from
    // it.
    node["keys"].forEach([&](const ArtNode& key) { motion.keys.push_back(readKey(key, motion, origin)); });
    return motion;
}

std::uint32_t ArtSceneReader::restTime(std::uint32_t start, std::uint32_t duration, const XMotion& motion) {
    // A duration above 0 wins over the keys. With start 200, no duration and a last key at 300,
    // the layer rests at 500; without keys it rests at 200.
    return start + (duration > 0 || motion.keys.empty() ? duration : motion.keys.back().time);
}

std::uint32_t ArtSceneReader::readPlayTime(const ArtNode& time, std::uint32_t lastStart, std::uint32_t lastRest) {
    // A written time may cut a movement short but not leave out a layer's start. With the last
    // start at 400 and the last rest at 900, 600 is kept, 300 is refused and no time gives 900.
    if (time && time.time() < lastStart)
        time.refuse("is over before something starts, at " + std::to_string(lastStart));
    return time ? time.time() : lastRest;
}

void ArtSceneReader::addSheet(const ArtNode& node) {
    sheets.push_back(m_shapes.readSheet(node, ArtShapeReader::readFrame(node)));
    node.finish();
}

int ArtSceneReader::addScene(const std::string& name, const ArtNode& node, const std::optional<Rect>& frame) {
    // Taken before the variants are added, so it is the number of the normal state.
    const int sceneNo = static_cast<int>(scenes.size());
    addState(name, node["art"], node["time"], frame);
    for (const auto& [member, suffix] : {std::pair{"pressed", "_s"}, {"disabled", "_d"}, {"locked", "_l"}}) {
        if (node[member])
            addState(name + suffix, node[member], node["time"], frame);
    }
    return sceneNo;
}

int ArtSceneReader::findScene(const std::string& name) const {
    const auto found = m_sceneNumbers.find(name);
    return found == m_sceneNumbers.end() ? -1 : found->second;
}

void ArtSceneReader::addState(const std::string& name, const ArtNode& layers, const ArtNode& time,
                              const std::optional<Rect>& frame) {
    // Reserves the number that the scene gets when it is appended below; no other scene may be
    // added in between. A scene written as "door_s" clashes with the pressed state of "door".
    if (!m_sceneNumbers.emplace(name, scenes.size()).second)
        layers.refuse("makes a second scene \"" + name + '"');
    XSceneData scene{name, 0, {}};
    std::uint32_t lastStart = 0;
    std::uint32_t lastRest = 0;
    layers.forEach([&](const ArtNode& node) {
        const XLayerData& layer = scene.layers.emplace_back(readLayer(node, frame));
        lastStart = std::max(lastStart, layer.startTime);
        lastRest = std::max(lastRest, restTime(layer.startTime, layer.duration, layer.motion));
    });
    scene.playTime = readPlayTime(time, lastStart, lastRest);
    // The frame becomes a layer without pieces, unless the scene has its own of that name. It is
    // added after the play time is settled and does not affect it.
    if (frame && scene.FindLayerIndexByName(kZ4BoundName) < 0)
        scene.layers.push_back({kZ4BoundName, {frame->size.width, frame->size.height, frame->origin, {}}, {}});
    scenes.push_back(std::move(scene));
}

XLayerData ArtSceneReader::readLayer(const ArtNode& node, const std::optional<Rect>& frame) {
    XLayerData layer;
    layer.name = node["name"].text("");
    layer.startTime = node["start"].time();
    layer.duration = node["duration"].time();
    Vec2 position;
    if (const ArtNode number = node["sheet"]) {
        // Checked first, as the range below would otherwise run from 0 to -1.
        if (sheets.empty())
            number.refuse("the file has no sheets");
        layer.sheet = sheets[number.whole(0, static_cast<int>(sheets.size()) - 1, 0)];
        position = node["at"].point();
    } else {
        // The frame is passed with its corner at zero because readMotion adds its origin later;
        // otherwise it would count twice.
        layer.sheet = m_shapes.readSheet(node, frame ? std::optional(Rect({}, frame->size)) : std::nullopt);
        position = centerOnOrigin(layer.sheet);
    }
    // This layer keeps its measures but shows nothing, and its pieces are not counted below.
    if (layer.name == kZ4BoundName)
        layer.sheet.pieces.clear();
    // Layers copy the sheets they show, so a small file could otherwise ask for a great deal.
    m_pieceCount += layer.sheet.pieces.size();
    // The count runs on through all scenes of this reader, joined files included: two layers with
    // the same sheet of 300 pieces count as 600.
    if (m_pieceCount > kMostPieces)
        node.refuse("the file's scenes hold too many shapes");
    layer.motion = readMotion(node, position, frame ? frame->origin : Vec2{});
    node.finish();
    return layer;
}
