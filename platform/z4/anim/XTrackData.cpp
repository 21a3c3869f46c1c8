#include "z4/anim/XTrackData.h"

bool XTrackData::GetInterpol_Scene(std::uint64_t time, XPose& pose) const {
    if (!scene || time < startTime)
        return false;
    pose = scene->PoseAt(time - startTime);
    return true;
}
