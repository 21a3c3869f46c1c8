// A spine node made from the JSON text of a track.

#include "z4/anim/XMSceneData.h"
#include "z4render/spine/CCZ4Spine.h"

#include <rapidjson/document.h>

#include <algorithm>
#include <limits>

using namespace mirel2d;

namespace {

using rapidjson::Value;

/// A null value when the key is missing.
const Value& member(const Value& object, const char* key) {
    // One static null value serves each failed lookup, so the reference returned stays valid after
    // the call. The callers' type checks then treat a missing key just like a value of the wrong
    // type. The value passed in must be an object.
    static const Value kMissing;
    const auto found = object.FindMember(key);
    return found == object.MemberEnd() ? kMissing : found->value;
}

std::string textOf(const Value& value) {
    return value.IsString() ? value.GetString() : "";
}

// Clamping comes before the cast because converting a double outside the range of float is
// undefined: 1e300 becomes the largest float. Text such as "0.5" is not a number and gives 0.
float secondsOf(const Value& value) {
    constexpr double kLargest = std::numeric_limits<float>::max();
    return value.IsNumber() ? static_cast<float>(std::clamp(value.GetDouble(), -kLargest, kLargest)) : 0;
}

std::vector<CCZ4Spine::spMixAni> mixesOf(const Value& list) {
    std::vector<CCZ4Spine::spMixAni> mixes;
    if (!list.IsArray())
        return mixes;
    // Elements that are not objects are skipped. An object without "from" or "to" still makes a
    // mix, with an empty name there.
    for (const Value& mix : list.GetArray()) {
        if (mix.IsObject())
            mixes.push_back(
                {textOf(member(mix, "from")), textOf(member(mix, "to")), secondsOf(member(mix, "time"))});
    }
    return mixes;
}

// Each failure, from a missing scene to a track that is no clip box, ends in an empty rectangle,
// which clips nothing.
Rect clipRectOf(const Value& trackName, const XMSceneData* multiScene) {
    if (!multiScene || !trackName.IsString())
        return {};
    const XTrackData* track = multiScene->GetPtrTrack(multiScene->FindTrackIndexByName(trackName.GetString()));
    const XTRACK_CLIPBOX* box = track ? track->GetDataAsClipbox() : nullptr;
    return box ? box->rect.ToRect() : Rect();
}

} // namespace

CCZ4Spine* CCZ4Spine::spineWithPackFileFromJson(const char* json, const Vec2& position,
                                                const XMSceneData* multiScene) {
    rapidjson::Document description;
    // The iterative parser keeps deeply nested text from using up the call stack. The object check
    // must come before the first member lookup.
    if (!json || description.Parse<rapidjson::kParseIterativeFlag>(json).HasParseError() || !description.IsObject())
        return nullptr;
    const std::string path = textOf(member(description, "spine_pack"));
    if (path.empty())
        return nullptr;

    // A number written as 2.0 is not an integer here and falls back to 0, as a missing key does.
    const Value& startIndex = member(description, "start_index");
    // Play is always requested. Only a literal false turns looping off; a missing "start_loop" or
    // the number 0 leaves it on.
    CCZ4Spine* spine =
        spineWithPackFile(path.c_str(), clipRectOf(member(description, "clipping"), multiScene),
                          startIndex.IsInt() ? startIndex.GetInt() : 0, true,
                          !member(description, "start_loop").IsFalse(), mixesOf(member(description, "mix_ani")));
    if (spine)
        spine->setPosition(position);
    return spine;
}
