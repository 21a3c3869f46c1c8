/*
 * Draws a scene, or the tracks of a multi-scene, by way of drawLayers, which hands the sheets to
 * z4DrawSheet. The public methods wrap the time first, since drawLayers takes it as the scene's
 * own time. Matrices and colours build up on the way down: the track's pose and override come
 * first, then those of the layer, so their alphas multiply.
 */
#include "z4/anim/Z4Sprite.h"
#include "z4/anim/Z4XSprAni.h"
#include "z4/anim/paint/Z4SheetDrawing.h"

#include <algorithm>

namespace {

// The fraction is cut off, so 255 at half alpha becomes 127. The product must stay within 0 to 255
// to fit the byte.
Z4ColorB faded(Z4ColorB color, float alpha) {
    color.a = static_cast<std::uint8_t>(color.a * alpha);
    return color;
}

} // namespace

void Z4XSprAni::DrawScene(const Mat3& matrix, int sceneNo, std::uint64_t time, bool loop,
                          const XDrawState& state) const {
    drawLayers(matrix, sceneNo, WrapTime(time, GetScenePlayTime(sceneNo), loop), state.color, state);
}

void Z4XSprAni::DrawMultiScene(const Mat3& matrix, int multiSceneNo, std::uint64_t time, bool loop,
                               const XDrawState& state) const {
    const XMSceneData* multiScene = GetMScenePt(multiSceneNo);
    if (!multiScene)
        return;
    // While longer skeletons finish their pass, the tracks hold their end.
    time = WrapTime(time, std::max(multiScene->playTime, state.spineLength), loop);
    // With a play time of 1000 and a spineLength of 1500, a looped time of 1200 holds at 1000, and
    // 1600 starts the next pass at 100.
    time = std::min<std::uint64_t>(time, multiScene->playTime);
    // A scope of -1 to -1 stands for none given.
    const XTrackScope scope = state.scope.first == -1 && state.scope.last == -1 ? m_defaultScope : state.scope;
    const Z4ColorB color = z4Modulate(state.color, state.tint);

    for (int i = std::max<int>(scope.first, 0); i < multiScene->GetTrackCount() && scope.Contains(i); ++i) {
        const XOVERRIDEINFO& change = z4FindOverride(state.trackOverrides, multiSceneNo, i);
        // The scope and the override go by the place i, while the track drawn there may be another
        // one.
        const int trackNo = change.Resolve(i);
        const XTrackData* track = multiScene->GetPtrTrack(trackNo);
        XPose pose;
        if (!track || track->showLevel > Z4Sprite::getShowDeviceLevel() ||
            !poseOfTrack(multiSceneNo, *track, time, pose))
            continue;
        XDRAWINGSCENEDESC drawn{trackNo, track->scene->sceneNo};
        if (state.onScene)
            state.onScene(&drawn);
        // The scene number is read back from the record, so a number that the callback writes
        // there decides both the scene drawn and the length its time wraps to.
        drawLayers(track->scene->MatrixOf(pose) * matrix, drawn.sceneNo,
                   sceneTimeOfTrack(*track, drawn.sceneNo, time), faded(change.Tint(color), pose.alpha), state);
    }
}

void Z4XSprAni::drawLayers(const Mat3& matrix, int sceneNo, std::uint64_t time, Z4ColorB color,
                           const XDrawState& state) const {
    const XSceneData* scene = GetScenePt(sceneNo);
    for (int i = 0; scene && i < scene->GetLayerCount(); ++i) {
        const XOVERRIDEINFO& change = z4FindOverride(state.layerOverrides, sceneNo, i);
        const int layerNo = change.Resolve(i);
        const XLayerData* layer = scene->GetPtrLayer(layerNo);
        if (!layer || layer->sheet.pieces.empty() || !layer->IsShownAt(time))
            continue;
        // Layers that are empty or not shown never reach the callback, and a false answer from it
        // skips the layer.
        if (XDRAWINGCELLDESC cell{sceneNo, layerNo, &layer->sheet}; state.onCell && !state.onCell(&cell))
            continue;
        const XPose pose = layer->motion.PoseAt(time - layer->startTime);
        z4DrawSheet(layer->sheet, layer->motion.MatrixOf(pose) * matrix, faded(change.Tint(color), pose.alpha),
                    state);
    }
}
