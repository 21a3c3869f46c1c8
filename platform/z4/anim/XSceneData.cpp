#include "z4/anim/XSceneData.h"

#include "z4/anim/XItems.h"

XRectF XLayerData::GetBoundingRect(int frame) const {
    const int keyCount = static_cast<int>(motion.keys.size());
    const XPose* pose = &motion;
    if (frame > 0 && keyCount > 0)
        pose = &motion.keys[std::min(frame, keyCount) - 1];
    const mirel2d::Rect rect = motion.MatrixOf(*pose).TransformBounds(sheet.GetRect());
    return {rect.minX(), rect.maxY(), rect.maxX(), rect.minY()};
}

bool XLayerData::IsShownAt(std::uint64_t time) const {
    return time >= startTime && (duration == 0 || time - startTime <= duration);
}

const XLayerData* XSceneData::GetPtrLayer(int layerNo) const {
    return z4ItemAt(layers, layerNo);
}

int XSceneData::FindLayerIndexByName(const char* layerName) const {
    return z4NumberOf(layers, layerName);
}
