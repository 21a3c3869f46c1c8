#pragma once

#include "mirel2d/base/Geometry.h"
#include "z4/anim/XDrawState.h"
#include "z4/anim/XMSceneData.h"
#include "z4/anim/XQuery.h"
#include "z4/anim/XSceneData.h"
#include "z4/math/Mat3.h"

#include <cstdint>
#include <vector>

/// The scenes and multi-scenes of an animation file. Times are whole milliseconds. A name that is absent gives -1;
/// a number that is absent gives null, 0 or false, and draws nothing.
class Z4XSprAni {
public:
    Z4XSprAni(std::vector<XSceneData> scenes, std::vector<XMSceneData> multiScenes);

    int GetSceneCount() const { return static_cast<int>(m_scenes.size()); }
    int GetMSceneCount() const { return static_cast<int>(m_multiScenes.size()); }
    int GetScene(const char* name) const;
    int GetMScene(const char* name) const;
    const XSceneData* GetScenePt(int sceneNo) const;
    XMSceneData* GetMScenePt(int multiSceneNo);
    const XMSceneData* GetMScenePt(int multiSceneNo) const;
    XTrackData* GetTrackPt(int multiSceneNo, int trackNo);
    /// The first script record whose track name, or else whose own text, is `scriptName`.
    const XTRACK_SCRIPT* GetScriptInfo(int multiSceneNo, const char* scriptName) const;

    std::uint32_t GetScenePlayTime(int sceneNo) const;
    std::uint32_t GetMScenePlayTime(int multiSceneNo) const;
    /// When a track is active, both ends included. A track without a duration stays until the multi-scene ends.
    bool CalcTrackPlayTime(int multiSceneNo, const XTrackData* track, std::uint32_t& start,
                           std::uint32_t& end) const;
    /// The place of `time` in an animation of that length. A loop shows its end, not its start, at every whole
    /// pass.
    static std::uint64_t WrapTime(std::uint64_t time, std::uint32_t length, bool loop);

    /// The corners around the art that is active at a time; false when there is none. Script, text and clip
    /// rectangles do not count, and a scene with a "<bound>" layer counts as that layer.
    bool GetSceneBoundingArea(mirel2d::Vec2& min, mirel2d::Vec2& max, int sceneNo, std::uint64_t time,
                              bool loop) const;
    bool GetMSceneBoundingArea(mirel2d::Vec2& min, mirel2d::Vec2& max, int multiSceneNo, std::uint64_t time,
                               bool loop) const;

    /// Move the record to the next event in [from, to), in order of time, then track; false when there is none
    /// left. With loop every pass fires again. Without, an event at the very end belongs to the window that reaches
    /// it.
    bool QueryMSceneSound(XQUERYMSCENE_SOUND& query, int multiSceneNo, std::uint64_t from, std::uint64_t to,
                          bool loop) const;
    bool QueryMSceneScript(XQUERYMSCENE_SCRIPT& query, int multiSceneNo, std::uint64_t from, std::uint64_t to,
                           bool loop) const;
    /// Moves the record to the next sound event of the whole file.
    bool QueryAllSound(XQUERYMSCENE_SOUND& query) const;

    /// Zeroed records for every layer of every scene, and for every track of every multi-scene.
    XOverrideLists AllocOverrideLayerInfo() const;
    XOverrideLists AllocOverrideTrackInfo() const;

    /// The scope of drawing requests that bring none of their own.
    XTrackScope GetDrawingTrackScope() const { return m_defaultScope; }

    void DrawScene(const Mat3& matrix, int sceneNo, std::uint64_t time, bool loop, const XDrawState& state) const;
    void DrawMultiScene(const Mat3& matrix, int multiSceneNo, std::uint64_t time, bool loop,
                        const XDrawState& state) const;

private:
    bool poseOfTrack(int multiSceneNo, const XTrackData& track, std::uint64_t time, XPose& pose) const;
    std::uint64_t sceneTimeOfTrack(const XTrackData& track, int sceneNo, std::uint64_t time) const;
    void drawLayers(const Mat3& matrix, int sceneNo, std::uint64_t time, Z4ColorB color,
                    const XDrawState& state) const;

    std::vector<XSceneData> m_scenes;
    std::vector<XMSceneData> m_multiScenes;
    XTrackScope m_defaultScope;
};
