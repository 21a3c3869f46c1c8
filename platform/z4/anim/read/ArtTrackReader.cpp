/*
 * Builds a multi-scene: an optional bounding track, then one track for each item of "tracks", then
 * the play time from the latest start and the latest rest. readTrack settles the members that all
 * kinds share and picks the kind; the readers of the kinds build on the free text and start time
 * set by then. Tracks with art of their own add scenes to the shared ArtSceneReader, and tracks
 * refer to scenes by number.
 */
#include "z4/anim/read/ArtTrackReader.h"

#include "z4/anim/FileLinkUtil.h"
#include "z4/anim/read/ArtNode.h"
#include "z4/anim/read/ArtSceneReader.h"

#include <algorithm>
#include <cmath>
#include <limits>

using mirel2d::Rect;
using mirel2d::Vec2;

namespace {

constexpr float kWidestOutline = 100;
/// Track scopes and replacements are 16 bits wide.
constexpr size_t kMostTracks = std::numeric_limits<std::int16_t>::max();

// Hands the range of T on as the limits, so that the cast does not cut a value off.
template <class T>
T readWhole(const ArtNode& node, T fallback, T least = std::numeric_limits<T>::min()) {
    return static_cast<T>(node.whole(least, std::numeric_limits<T>::max(), fallback));
}

// Gives left, top, right, bottom with y pointing up: a rectangle at (10, 20) of 30 by 40 becomes
// 10, 60, 40, 20. Halves are rounded away from zero.
XRect edgesOf(const Rect& rect) {
    const auto whole = [](float value) { return static_cast<std::int32_t>(std::lround(value)); };
    return {whole(rect.minX()), whole(rect.maxY()), whole(rect.maxX()), whole(rect.minY())};
}

// Needs the track's free text and start time already set. Without a "value" the script gets 1 when
// there is free text and 0 when there is none.
void readScript(const ArtNode& node, const std::string& text, XTrackData& track) {
    track.script = {text, readWhole<std::int32_t>(node["value"], !track.freeText.empty()),
                    node["rect"] ? edgesOf(node["rect"].rect()) : XRect(), track.startTime};
}

void readLink(const ArtNode& node, XTrackData& track) {
    if (node["data"])
        node["data"].refuse("a link's free text is its address");
    // The address takes the place of the free text, so "data" would be lost. It is set before
    // readScript, whose default value depends on it.
    track.freeText = node["link"].text();
    if (!FileLinkUtil::CUrlParser().parse(track.freeText.c_str()))
        node["link"].refuse(R"(must be "FILE?scene=NAME" or "FILE?multi=NAME")");
    readScript(node, node["folder"] ? "link:" + node["folder"].text() : "link", track);
}

void readScene(const ArtNode& node, ArtSceneReader& scenes, XTrackData& track) {
    XTRACK_SCENE scene;
    Vec2 position;
    if (const ArtNode name = node["scene"]) {
        // Finds only scenes that have been added by now.
        scene.sceneNo = scenes.findScene(name.text());
        if (scene.sceneNo < 0)
            name.refuse("there is no scene \"" + name.text() + '"');
        position = node["at"].point();
    } else {
        // Around its own origin, where controls expect it when they turn, scale or stretch it.
        const Rect rect = node["rect"].rect();
        // Numbered by the scenes so far: with five of them, the name is "#5".
        const std::string ownName = '#' + std::to_string(scenes.scenes.size());
        // A rectangle at (100, 50) of 40 by 20 gives art from (-20, -10) to (20, 10), and the
        // scene is placed at (120, 60).
        scene.sceneNo = scenes.addScene(ownName, node, Rect(-rect.size.center(), rect.size));
        position = rect.center();
    }
    // Overwrites only the motion part, so the scene number stays. The scale comes with it, which
    // is why it is corrected afterwards.
    static_cast<XMotion&>(scene) = ArtSceneReader::readMotion(node, position);
    // Controls divide by the base scale.
    scene.scale = {std::isnormal(scene.scale.x) ? scene.scale.x : 1,
                   std::isnormal(scene.scale.y) ? scene.scale.y : 1};
    scene.duration = node["duration"].time();
    scene.maxRepeat = readWhole<std::int32_t>(node["repeat"], 1, 1);
    scene.scriptCount = !track.freeText.empty();
    track.kind = XTrackData::kScene;
    track.scene = std::move(scene);
    // A scene can carry a script as well; the track's kind stays that of a scene.
    if (node["script"])
        readScript(node, node["script"].text(), track);
}

void readTextEffects(const ArtNode& node, XTRACK_TEXT& text) {
    if (const ArtNode outline = node["outline"]) {
        text.outline = true;
        text.outlineColor = outline["color"].color();
        text.outlineThickness = outline["width"].number(0, kWidestOutline, 1);
        outline.finish();
    }
    if (const ArtNode shadow = node["shadow"]) {
        text.shadow = true;
        text.shadowColor = shadow["color"].color();
        text.shadowOffset = shadow["offset"].point({1, -1}, kWidestOutline);
        shadow.finish();
    }
    if (const ArtNode underline = node["underline"]) {
        text.underline = true;
        text.underlineColor = underline.color();
    }
}

void readLabel(const ArtNode& node, XTrackData& track) {
    track.kind = XTrackData::kText;
    track.labelText = node["label"].text();
    track.fontFile = node["font"] ? node["font"].filePath() : "";
    XTRACK_TEXT& text = track.text.emplace();
    text.rect = edgesOf(node["rect"].rect());
    text.fontSize = node["fontSize"].number(1, ArtShapeReader::kLargestFont, text.fontSize);
    text.textColor = node["color"] ? node["color"].color() : kZ4White;
    // The words stand in the order of the codes.
    text.horizontal = static_cast<std::uint8_t>(node["align"].choice({"center", "left", "right"}));
    text.vertical = static_cast<std::uint8_t>(node["valign"].choice({"middle", "top", "bottom"}));
    // These flags mirror the strings, so the label, font and free text must be settled before.
    text.hasText = !track.labelText.empty();
    text.hasFontFile = !track.fontFile.empty();
    text.hasScript = !track.freeText.empty();
    readTextEffects(node, text);
}

// The first telling member wins, in the order of the branches. Members of another kind are then
// left unread: beside a "scene", a "label" is not looked at.
XTrackData readTrack(const ArtNode& node, ArtSceneReader& scenes) {
    XTrackData track;
    track.name = node["name"].text("");
    // Data that is not a text is kept as its JSON.
    track.freeText = node["data"].isText() ? node["data"].text() : node["data"].json();
    track.startTime = node["start"].time();
    track.exclusion = node["excluded"].flag();
    track.showLevel = readWhole<std::int16_t>(node["showLevel"], 0);
    if (node["scene"] || node["art"]) {
        readScene(node, scenes, track);
    } else if (node["label"]) {
        readLabel(node, track);
    } else if (node["sound"]) {
        track.kind = XTrackData::kSound;
        track.soundFile = node["sound"].filePath();
    } else if (node["clip"].flag()) {
        track.kind = XTrackData::kClipBox;
        track.clipBox = {edgesOf(node["rect"].rect())};
    } else if (node["link"]) {
        readLink(node, track);
    } else {
        // A track with the name of the bound needs no "script", as the name serves for it.
        readScript(node, node["script"].text(track.name == kZ4BoundName ? kZ4BoundName : ""), track);
    }
    node.finish();
    return track;
}

std::uint32_t restTimeOf(const XTrackData& track, const ArtSceneReader& scenes) {
    if (!track.scene)
        return track.startTime;
    const std::uint32_t motionRests =
        ArtSceneReader::restTime(track.startTime, track.scene->duration, *track.scene);
    const std::uint32_t sceneRests = track.startTime + scenes.scenes[track.scene->sceneNo].playTime;
    // A scene with a duration rests when its motion does. With duration 0 its own play time counts
    // too: started at 100 with a play time of 500, it rests at 600 or later.
    return track.scene->duration > 0 ? motionRests : std::max(motionRests, sceneRests);
}

} // namespace

XMSceneData artReadMultiScene(const std::string& name, const ArtNode& node, ArtSceneReader& scenes) {
    XMSceneData multiScene{name, 0, {}};
    if (node["rect"] || node["size"]) {
        XTrackData& bound = multiScene.tracks.emplace_back();
        bound.name = kZ4BoundName;
        bound.script = {kZ4BoundName, 0,
                        edgesOf(node["rect"] ? node["rect"].rect() : Rect({}, node["size"].size()))};
    }
    std::uint32_t lastStart = 0;
    std::uint32_t lastRest = 0;
    node["tracks"].forEach([&](const ArtNode& item) {
        // The bounding track counts as well. Testing before adding keeps the number within 16
        // bits.
        if (multiScene.tracks.size() == kMostTracks)
            item.refuse("is one track too many");
        const XTrackData& track = multiScene.tracks.emplace_back(readTrack(item, scenes));
        lastStart = std::max(lastStart, track.startTime);
        // Looks the scene up by its number, so it must follow readTrack, which may have just added
        // that scene.
        lastRest = std::max(lastRest, restTimeOf(track, scenes));
    });
    multiScene.playTime = ArtSceneReader::readPlayTime(node["time"], lastStart, lastRest);
    node.finish();
    return multiScene;
}
