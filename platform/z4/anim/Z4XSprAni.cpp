/*
 * Answers lookups and timing questions about scenes and multi-scenes, and finds the area their art
 * covers at a moment. A track can play a scene and a scene holds layers, so an area is gathered
 * from the layers up. Time narrows along the same path: WrapTime puts it on the multi-scene's time
 * line, poseOfTrack checks that the track is active, and sceneTimeOfTrack turns it into the
 * scene's own time. The steps must keep that order, and drawing relies on the same helpers.
 */
#include "z4/anim/Z4XSprAni.h"

#include "z4/anim/XItems.h"

#include <algorithm>
#include <optional>

using mirel2d::Rect;
using mirel2d::Vec2;

namespace {

// The first rectangle is taken as it is, because uniting it with an empty one could pull the
// origin into the area.
void include(std::optional<Rect>& area, const Rect& rect) {
    area = area ? area->united(rect) : rect;
}

// Leaves both corners untouched when there is no area.
bool giveCorners(const std::optional<Rect>& area, Vec2& min, Vec2& max) {
    if (area) {
        min = area->origin;
        max = {area->maxX(), area->maxY()};
    }
    return area.has_value();
}

/// Around the layers that show at a time, after `matrix`.
std::optional<Rect> areaOf(const XSceneData& scene, std::uint64_t time, const Mat3& matrix) {
    const XLayerData* bound = scene.GetPtrLayer(scene.FindLayerIndexByName(kZ4BoundName));
    std::optional<Rect> area;
    for (const XLayerData& layer : scene.layers) {
        // A bound layer shuts out the others even while it is not shown itself, and then there is
        // no area. The shown test must precede the unsigned subtraction below, which needs a time
        // no earlier than startTime.
        if ((bound && &layer != bound) || !layer.IsShownAt(time))
            continue;
        const Mat3 placement = layer.motion.MatrixOf(layer.motion.PoseAt(time - layer.startTime));
        include(area, (placement * matrix).TransformBounds(layer.sheet.GetRect()));
    }
    return area;
}

} // namespace

Z4XSprAni::Z4XSprAni(std::vector<XSceneData> scenes, std::vector<XMSceneData> multiScenes)
    : m_scenes(std::move(scenes)), m_multiScenes(std::move(multiScenes)) {}

int Z4XSprAni::GetScene(const char* name) const {
    return z4NumberOf(m_scenes, name);
}

int Z4XSprAni::GetMScene(const char* name) const {
    return z4NumberOf(m_multiScenes, name);
}

const XSceneData* Z4XSprAni::GetScenePt(int sceneNo) const {
    return z4ItemAt(m_scenes, sceneNo);
}

XMSceneData* Z4XSprAni::GetMScenePt(int multiSceneNo) {
    return z4ItemAt(m_multiScenes, multiSceneNo);
}

const XMSceneData* Z4XSprAni::GetMScenePt(int multiSceneNo) const {
    return z4ItemAt(m_multiScenes, multiSceneNo);
}

XTrackData* Z4XSprAni::GetTrackPt(int multiSceneNo, int trackNo) {
    XMSceneData* multiScene = GetMScenePt(multiSceneNo);
    return multiScene ? multiScene->GetPtrTrack(trackNo) : nullptr;
}

const XTRACK_SCRIPT* Z4XSprAni::GetScriptInfo(int multiSceneNo, const char* scriptName) const {
    const XMSceneData* multiScene = GetMScenePt(multiSceneNo);
    if (!multiScene || !scriptName)
        return nullptr;
    // A match by text is only kept in reserve, because a later track whose name matches still wins
    // over it.
    const XTRACK_SCRIPT* byText = nullptr;
    for (const XTrackData& track : multiScene->tracks) {
        if (track.script && track.name == scriptName)
            return &*track.script;
        if (track.script && !byText && track.script->text == scriptName)
            byText = &*track.script;
    }
    return byText;
}

std::uint32_t Z4XSprAni::GetScenePlayTime(int sceneNo) const {
    const XSceneData* scene = GetScenePt(sceneNo);
    return scene ? scene->playTime : 0;
}

std::uint32_t Z4XSprAni::GetMScenePlayTime(int multiSceneNo) const {
    const XMSceneData* multiScene = GetMScenePt(multiSceneNo);
    return multiScene ? multiScene->playTime : 0;
}

bool Z4XSprAni::CalcTrackPlayTime(int multiSceneNo, const XTrackData* track, std::uint32_t& start,
                                  std::uint32_t& end) const {
    const XMSceneData* multiScene = GetMScenePt(multiSceneNo);
    if (!multiScene || !track)
        return false;
    start = track->startTime;
    // A start of 200 with a duration of 300 ends at 500; the sum is not cut to the play time of
    // the multi-scene.
    end = track->scene && track->scene->duration > 0 ? start + track->scene->duration : multiScene->playTime;
    return true;
}

std::uint64_t Z4XSprAni::WrapTime(std::uint64_t time, std::uint32_t length, bool loop) {
    // Zero needs this branch even in a loop, since time - 1 would wrap round to a huge number. A
    // length of 0 gives 0.
    if (!loop || length == 0 || time == 0)
        return std::min<std::uint64_t>(time, length);
    // With a length of 1000, time 1000 stays 1000 and time 1001 becomes 1.
    return (time - 1) % length + 1;
}

bool Z4XSprAni::poseOfTrack(int multiSceneNo, const XTrackData& track, std::uint64_t time, XPose& pose) const {
    std::uint32_t start = 0;
    std::uint32_t end = 0;
    return CalcTrackPlayTime(multiSceneNo, &track, start, end) && time <= end &&
           track.GetInterpol_Scene(time, pose);
}

// Needs a track with a scene and a time no earlier than its start, so call it after poseOfTrack
// has succeeded.
std::uint64_t Z4XSprAni::sceneTimeOfTrack(const XTrackData& track, int sceneNo, std::uint64_t time) const {
    const std::uint32_t length = GetScenePlayTime(sceneNo);
    const std::uint64_t passes = track.scene->duration > 0 ? track.scene->maxRepeat : 1;
    // Capping at the last whole pass makes a finished track hold the scene's end. With a length of
    // 400 and two passes, 500 ms after the start gives 100, and 1000 ms is capped to 800, which
    // wraps to 400.
    return WrapTime(std::min(time - track.startTime, passes * length), length, true);
}

bool Z4XSprAni::GetSceneBoundingArea(Vec2& min, Vec2& max, int sceneNo, std::uint64_t time, bool loop) const {
    const XSceneData* scene = GetScenePt(sceneNo);
    return scene && giveCorners(areaOf(*scene, WrapTime(time, scene->playTime, loop), Mat3()), min, max);
}

bool Z4XSprAni::GetMSceneBoundingArea(Vec2& min, Vec2& max, int multiSceneNo, std::uint64_t time, bool loop) const {
    const XMSceneData* multiScene = GetMScenePt(multiSceneNo);
    if (!multiScene)
        return false;
    time = WrapTime(time, multiScene->playTime, loop);
    std::optional<Rect> area;
    for (const XTrackData& track : multiScene->tracks) {
        XPose pose;
        const XSceneData* scene = track.scene ? GetScenePt(track.scene->sceneNo) : nullptr;
        // Tracks without a scene drop out first, because the lines below read track.scene.
        if (!scene || !poseOfTrack(multiSceneNo, track, time, pose))
            continue;
        const std::uint64_t sceneTime = sceneTimeOfTrack(track, track.scene->sceneNo, time);
        if (const auto rect = areaOf(*scene, sceneTime, track.scene->MatrixOf(pose)))
            include(area, *rect);
    }
    return giveCorners(area, min, max);
}

XOverrideLists Z4XSprAni::AllocOverrideLayerInfo() const {
    XOverrideLists lists;
    // A scene without layers still gets its own empty list, so that the position of a list equals
    // the scene number.
    for (const XSceneData& scene : m_scenes)
        lists.emplace_back(scene.layers.size());
    return lists;
}

XOverrideLists Z4XSprAni::AllocOverrideTrackInfo() const {
    XOverrideLists lists;
    for (const XMSceneData& multiScene : m_multiScenes)
        lists.emplace_back(multiScene.tracks.size());
    return lists;
}
