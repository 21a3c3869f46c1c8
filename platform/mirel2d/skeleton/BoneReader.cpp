// The built-in runtime: it reads atlases and skeletons.

#include "mirel2d/render/Image.h"
#include "mirel2d/skeleton/Bones.h"

#include <rapidjson/document.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <sstream>

namespace mirel2d::skeleton {
namespace {

using rapidjson::Value;
using Pictures = std::map<std::string, std::shared_ptr<Texture>>;

struct PictureAtlas : Atlas {
    Pictures pictures;
};

// Shares the textures with the atlas, so they live on without it.
struct PictureLoader : AttachmentLoader {
    Pictures pictures;
};

/// What is thrown at the first thing that does not fit.
struct BadSkeleton {};

// Leaves the reading at once; readSkeleton() catches the throw and gives null.
void demand(bool holds) {
    if (!holds)
        throw BadSkeleton();
}

// A missing member gives null, but one of the wrong type ends the reading, so callers need to
// handle absence alone.
const Value* memberOf(const Value& object, const char* name, rapidjson::Type type) {
    demand(object.IsObject());
    const auto found = object.FindMember(name);
    demand(found == object.MemberEnd() || found->value.GetType() == type);
    return found == object.MemberEnd() ? nullptr : &found->value;
}

std::string textOf(const Value& object, const char* name) {
    const Value* text = memberOf(object, name, rapidjson::kStringType);
    return text ? text->GetString() : "";
}

// The limit keeps the value well within a float: 1e300 is refused instead of overflowing.
float numberOf(const Value& number) {
    constexpr double kLargest = 1e6;
    demand(number.IsNumber() && std::abs(number.GetDouble()) <= kLargest);
    return static_cast<float>(number.GetDouble());
}

Vec2 pointOf(const Value& object, const char* name) {
    const Value* point = memberOf(object, name, rapidjson::kArrayType);
    demand(!point || point->Size() == 2);
    return point ? Vec2{numberOf((*point)[0]), numberOf((*point)[1])} : Vec2();
}

// Searches just the bones read so far. For a parent, this enforces that it comes before its
// children and rules out cycles; of equal names the first counts.
int boneNamed(const BoneData& data, const std::string& name) {
    const auto found = std::ranges::find(data.bones, name, &BoneData::Bone::name);
    demand(found != data.bones.end());
    return static_cast<int>(found - data.bones.begin());
}

void readBone(const Value& json, const Pictures& pictures, BoneData& data) {
    const std::string parent = textOf(json, "parent"), picture = textOf(json, "picture");
    // Checked here because at() would throw an exception that readSkeleton() doesn't catch.
    demand(picture.empty() || pictures.contains(picture));
    data.bones.push_back({textOf(json, "name"), parent.empty() ? -1 : boneNamed(data, parent), pointOf(json, "at"),
                          picture.empty() ? nullptr : pictures.at(picture), pointOf(json, "pictureAt")});
}

// Times start at 0 or later and may not fall, as poseAt() searches them by halves. Equal times are
// allowed and make a jump: with two keys at 0.5, the pose at 0.5 is the second one's.
std::vector<BoneData::Key> readKeys(const Value& json) {
    std::vector<BoneData::Key> keys;
    demand(json.IsArray());
    for (const Value& key : json.GetArray()) {
        demand(key.IsArray() && key.Size() == 4 && numberOf(key[0]) >= (keys.empty() ? 0 : keys.back().time));
        keys.push_back({numberOf(key[0]), {{numberOf(key[1]), numberOf(key[2])}, numberOf(key[3])}});
    }
    return keys;
}

// Adds to both lists together, since an animation and its motion are matched by index. The bones
// must be complete by now, as each gets a key list, empty if it isn't moved.
void readAnimation(const Value& json, BoneData& data) {
    Animation& animation = data.animations.emplace_back();
    BoneData::Motion& motion = data.motions.emplace_back();
    animation.name = textOf(json, "name");
    motion.keys.resize(data.bones.size());
    if (const Value* keys = memberOf(json, "keys", rapidjson::kObjectType)) {
        for (const auto& [bone, list] : keys->GetObject()) {
            const auto& read = motion.keys[boneNamed(data, bone.GetString())] = readKeys(list);
            // The longest key list sets the duration: lists ending at 0.5 and 1.2 give 1.2. Events
            // don't extend it.
            animation.duration = std::max(animation.duration, read.empty() ? 0 : read.back().time);
        }
    }
    if (const Value* events = memberOf(json, "events", rapidjson::kObjectType)) {
        for (const auto& [name, time] : events->GetObject())
            motion.events.push_back({{name.GetString()}, numberOf(time)});
    }
}

class BoneRuntime : public Runtime {
public:
    // Names are split at any white space, so they can't contain a space. One page that can't be
    // decoded fails the whole atlas, while an empty text gives an atlas without pictures.
    std::unique_ptr<Atlas> readAtlas(std::string_view text, const PageReader& readPage) override {
        auto atlas = std::make_unique<PictureAtlas>();
        std::istringstream names{std::string(text)};
        for (std::string name; names >> name;) {
            const std::string png = readPage(name).value_or("");
            auto image = Image::decode({reinterpret_cast<const std::uint8_t*>(png.data()), png.size()}, name);
            if (!image)
                return nullptr;
            atlas->pictures[name] = std::make_shared<Texture>(std::move(*image));
        }
        return atlas;
    }

    std::unique_ptr<AttachmentLoader> makeAttachmentLoader(Atlas& atlas) override {
        auto loader = std::make_unique<PictureLoader>();
        // The cast throws for an atlas that another runtime made.
        loader->pictures = dynamic_cast<PictureAtlas&>(atlas).pictures;
        return loader;
    }

    /// There is no binary form, and no scale but 1.
    std::unique_ptr<SkeletonData> readSkeleton(std::string_view bytes, bool binary, float scale,
                                               AttachmentLoader& loader) override try {
        rapidjson::Document json;
        // The iterative parser keeps its state off the call stack, so deeply nested input can't
        // exhaust it. The length is passed because the bytes have no terminator.
        demand(!binary && scale == 1 &&
               !json.Parse<rapidjson::kParseIterativeFlag>(bytes.data(), bytes.size()).HasParseError());
        const Value* bones = memberOf(json, "bones", rapidjson::kArrayType);
        const Value* animations = memberOf(json, "animations", rapidjson::kArrayType);
        demand(bones && animations);
        auto data = std::make_unique<BoneData>();
        // Bones go first: the animations look them up by name and size their key lists by them.
        for (const Value& bone : bones->GetArray())
            readBone(bone, dynamic_cast<PictureLoader&>(loader).pictures, *data);
        for (const Value& animation : animations->GetArray())
            readAnimation(animation, *data);
        return data;
    } catch (const BadSkeleton&) {
        // What was read up to the failure has been freed by `data` on the way here.
        return nullptr;
    }

    // Gives null for skeleton data of another runtime's type.
    std::unique_ptr<SkeletonAnimation> makeAnimation(const SkeletonData& data) override {
        const auto* bones = dynamic_cast<const BoneData*>(&data);
        return bones ? makeBonePlayer(*bones) : nullptr;
    }
};

} // namespace

// The built-in runtime is made on the first call and stays, so install(nullptr) can go back to it
// at any later time.
Runtime& Runtime::installed() {
    static BoneRuntime builtIn;
    return s_installed ? *s_installed : builtIn;
}

} // namespace mirel2d::skeleton
