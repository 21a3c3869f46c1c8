/*
 * Builds skeleton packs in memory, writes them to a temporary folder and loads them as nodes,
 * checking playback, drawing, mixing and the refusal of bad data. The fixture first installs a
 * fake runtime whose skeletons record what the node tells them, so most node logic is tested
 * without real poses. Tests that need real poses uninstall it before they load anything and use
 * the built-in runtime with a small arm. The checks on damaged bytes start from one good pack and
 * change it at known offsets.
 */
#include "mirel2d/render/Image.h"
#include "mirel2d/render/QuadBatch.h"
#include "mirel2d/render/Renderer.h"
#include "tests/sprite/SpriteStage.h"
#include "tests/support/Fuzz.h"
#include "tests/support/LogCapture.h"
#include "z4/anim/XMSceneData.h"
#include "z4/file/Z4FileUtils.h"
#include "z4render/spine/CCZ4Spine.h"
#include "z4render/spine/SimplePack.h"

#include <zlib.h>

#include <sstream>

using namespace mirel2d;
using namespace mirel2d::skeleton;
using testing::ElementsAre;

namespace {

// The content is given unpacked; compressed only decides how packOf stores it.
struct PackFile {
    std::string name;
    std::string content;
    bool compressed = false;
};

// Copies the number's memory as it stands, so the width of a field in the pack follows from T.
// That is why callers name int32_t or uint16_t when they pass a size_t.
template <class T>
std::string bytesOf(T number) {
    return {reinterpret_cast<const char*>(&number), sizeof number};
}

std::string deflated(const std::string& content) {
    // compressBound gives the longest possible result, so compress has enough room. It writes the
    // real length back into size, and the rest of the buffer is cut off.
    std::string out(compressBound(content.size()), 0);
    uLongf size = out.size();
    compress(reinterpret_cast<Bytef*>(out.data()), &size, reinterpret_cast<const Bytef*>(content.data()),
             content.size());
    return out.substr(0, size);
}

// Lays out a 20-byte header (12 bytes of id, a 1 and the file count), then one entry for each
// file, then the contents. An entry holds the name's length and the name, the unpacked size, the
// stored size or 0 if not compressed, and the offset from the start of the pack.
std::string packOf(const std::vector<PackFile>& files) {
    std::string table = "SPINE PACK.." + bytesOf(1) + bytesOf<int32_t>(files.size());
    size_t tableSize = table.size();
    for (const PackFile& file : files)
        tableSize += 14 + file.name.size();
    std::string body;
    for (const PackFile& file : files) {
        const std::string stored = file.compressed ? deflated(file.content) : file.content;
        table += bytesOf<uint16_t>(file.name.size()) + file.name + bytesOf<int32_t>(file.content.size()) +
                 bytesOf<int32_t>(file.compressed ? stored.size() : 0) + bytesOf<int32_t>(tableSize + body.size());
        // Added only after the entry is written, because the entry's offset is the length of the
        // body before this file.
        body += stored;
    }
    return table + body;
}

// The atlas asks for "A.png" while the page is stored as "a.png", so loading this pack also needs
// a lookup that ignores case.
const std::string kHero =
    packOf({{"a.json", "walk 0.5 run 2 jump 1", true}, {"a.atlas", "A.png"}, {"a.png", "pixels", true}});

/// A green square that notes what it is told.
struct FakeSkeleton : SkeletonAnimation {
    // Notes the name and the loop flag, for example "walk looped" or just "run". The same entry is
    // returned for any track, so the node sees a current track whatever it asks for.
    TrackEntry* setAnimation(int, const std::string& name, bool loop) override {
        playing = name + (loop ? " looped" : "");
        return &entry;
    }
    TrackEntry* addAnimation(int, const std::string&, bool, float) override { return nullptr; }
    TrackEntry* setEmptyAnimation(int, float) override { return nullptr; }
    TrackEntry* addEmptyAnimation(int, float, float) override { return nullptr; }
    void setEmptyAnimations(float) override {}
    TrackEntry* getCurrent(int) override { return &entry; }
    void clearTrack(int) override {}
    void clearTracks() override {}
    void setMix(const std::string& from, const std::string& to, float time) override {
        mixes[from + ">" + to] = time;
    }
    bool setSkin(const std::string&) override { return false; }
    // Adds up the time exactly as the node hands it over, to be compared with the node's own
    // clock.
    void update(float dt) override { elapsed += dt; }
    Rect getBoundingBox() const override { return box; }
    void draw(Renderer* renderer, const Mat4& transform, std::uint32_t) override {
        // The command is a member and holds the transform by value, so both outlast this call if
        // the renderer runs the command later.
        command.func = [this, transform] {
            QuadBatch::instance().addRect(transform, box, {0, 255, 0, settings.opacity});
        };
        renderer->addCommand(&command);
    }

    Rect box{0, 0, 40, 40};
    std::string playing;
    std::map<std::string, float> mixes;
    float elapsed = 0;
    TrackEntry entry;
    CustomCommand command;
};

/// Its atlas is the name of one page, its skeleton a list of names and durations.
struct FakeRuntime : Runtime {
    std::unique_ptr<Atlas> readAtlas(std::string_view text, const PageReader& readPage) override {
        // Only a page whose bytes are "pixels" gives an atlas. A missing page therefore makes the
        // whole load fail.
        return readPage(text) == "pixels" ? std::make_unique<Atlas>() : nullptr;
    }
    std::unique_ptr<AttachmentLoader> makeAttachmentLoader(Atlas&) override {
        return std::make_unique<AttachmentLoader>();
    }
    std::unique_ptr<SkeletonData> readSkeleton(std::string_view bytes, bool binary, float,
                                               AttachmentLoader&) override {
        // Noted on each parse, so the length of reads also shows how often a skeleton was really
        // read.
        reads.push_back(binary ? "binary" : "text");
        auto data = std::make_unique<SkeletonData>();
        std::istringstream words{std::string(bytes)};
        // Takes pairs of name and duration until one is incomplete. The text "?" has a name but no
        // duration, so no animation is stored and the result is null.
        for (Animation animation; words >> animation.name >> animation.duration;)
            data->animations.push_back(animation);
        // The move has to be written out, since a conditional expression does not move a local
        // variable by itself.
        return data->animations.empty() ? nullptr : std::move(data);
    }
    std::unique_ptr<SkeletonAnimation> makeAnimation(const SkeletonData&) override {
        return std::make_unique<FakeSkeleton>();
    }

    std::vector<std::string> reads;
};

struct Spine : SpriteStage {
    Spine() {
        // The runtime is installed by pointer to a member, so the destructor must uninstall it
        // before the fixture goes. The folder joins the search path so that "hero.pack" is found
        // by its bare name.
        Runtime::install(&runtime);
        Z4FileUtils::AddSearchPath(folder.path());
        folder.write("hero.pack", kHero);
    }
    ~Spine() override {
        Z4FileUtils::RemoveSearchPath(folder.path());
        Runtime::install(nullptr);
    }

    CCZ4Spine* load(const std::string& pack) {
        // Each pack gets a file name of its own, because a pack loaded again under the same name
        // is shared and not read anew. The number also names the failing case in messages.
        const std::string path = folder.write(std::to_string(++packs) + ".pack", pack);
        return CCZ4Spine::spineWithPackFile(path.c_str(), {}, 0, true, false, {});
    }
    // Valid only for a node loaded while the fake runtime was installed; the cast itself checks
    // nothing.
    static FakeSkeleton& skeletonOf(CCZ4Spine* spine) {
        return static_cast<FakeSkeleton&>(*spine->getSpineSkeleton());
    }
    /// For the built-in runtime: two limbs with a stone at their end.
    std::vector<PackFile> armFiles() {
        // Paints a plain image, saves it and reads the file back, so the pack holds real PNG
        // bytes. Each call overwrites the same file, which is harmless because it is read at once.
        const auto png = [&](int width, int height, Color4B colour) {
            Image image(width, height);
            for (int pixel = 0; pixel < width * height; ++pixel)
                image.setPixel(pixel % width, pixel / width, colour);
            image.save(folder.path() + "/part.png");
            return folder.read("part.png");
        };
        return {{"arm.json", *Z4FileUtils::GetFileData("samples/arm.json")},
                {"arm.atlas", "limb.png\nstone.png\n"},
                {"limb.png", png(100, 20, {224, 160, 58, 255})},
                {"stone.png", png(40, 40, {244, 238, 224, 255})}};
    }

    FakeRuntime runtime;
    TempDir folder;
    int packs = 0;
};

TEST_F(Spine, APackNeedsASkeletonAndAnAtlas) {
    const PackFile atlas{"a.atlas", "a.png"}, page{"a.png", "pixels"}, text{"a.json", "walk 1"};
    // The binary skeleton wins although the text one comes first in the pack, and its name is
    // recognised in capitals and with a further ending. The text is not even parsed.
    CCZ4Spine* both = load(packOf({text, {"A.SKEL.bytes", "run 1"}, atlas, page}));
    ASSERT_TRUE(both);
    EXPECT_STREQ(both->getAnimationName(0), "run");
    EXPECT_THAT(runtime.reads, ElementsAre("binary"));

    EXPECT_FALSE(load(packOf({atlas, page})));
    EXPECT_FALSE(load(packOf({text, page})));
    // Here the atlas is present but the page it names is not.
    EXPECT_FALSE(load(packOf({text, atlas})));
    EXPECT_FALSE(load(packOf({{"a.json", "?"}, atlas, page})));
}

TEST_F(Spine, TheBuiltInRuntimePosesMixesAndReportsTheEnd) {
    // Must come before the load, since the runtime in place at that moment builds the skeleton.
    Runtime::install(nullptr);
    std::vector<PackFile> files = armFiles();
    CCZ4Spine* arm = stage.show(load(packOf(files)));
    arm->setPosition(120, 380);
    std::vector<std::string> heard;
    arm->listeners().event = [&](auto, auto, const CCZ4Spine::spEvent* event) {
        heard.push_back(event->data->name);
    };
    arm->listeners().complete = [&](auto, const TrackEntry* entry) { heard.push_back(entry->animation->name); };
    arm->connectSkeletonListeners();
    stage.runFor(0.6);
    stage.picture().save("spare_skeleton");
    stage.runFor(1);
    EXPECT_THAT(heard, ElementsAre("halfway", "lift"));
    EXPECT_TRUE(arm->aniIsPaused());
    // The arm is raised: the stone's centre is 100 up and half its side of 40 adds 20.
    EXPECT_NEAR(arm->getBoundingBox().maxY(), 120, 0.1);

    arm->setAniPlayLoop(true);
    arm->setAnimation("rest", true, true);
    stage.runFor(0.075, 0.075); // half of the mix
    // Halfway the arm stands at 45 degrees. The stone's centre is 100 * sqrt(0.5) = 70.7 up, and
    // the stone, turned onto its corner, adds half a diagonal, 28.3, which makes 99.
    EXPECT_NEAR(arm->getBoundingBox().maxY(), 100 * std::sqrt(0.5) + 20 * std::sqrt(2.0), 0.5);
    arm->addAnimation(0, "lift", false, 0);
    // One pass of "rest" takes two seconds, so 3.5 seconds let it complete and leave time for the
    // queued "lift" to be heard to its end.
    stage.runFor(3.5, 0.1);
    EXPECT_THAT(heard, ElementsAre("halfway", "lift", "rest", "halfway", "lift"));

    // Only the last "lower" in the skeleton's text is changed, to a word of the same length, and
    // that alone must make the load fail.
    files[0].content.replace(files[0].content.rfind("lower"), 5, "elbow");
    EXPECT_FALSE(load(packOf(files)));
}

TEST_F(Spine, EmptyAnimationsLeadBackSlowlyAndClearedTracksAtOnce) {
    Runtime::install(nullptr);
    CCZ4Spine* arm = stage.show(load(packOf(armFiles())));
    const auto top = [&] { return arm->getBoundingBox().maxY(); };
    // Heights of the box's top: 120 with the arm raised, 99 at 45 degrees, and 20 with it flat,
    // where only half the stone rises above the bone.
    constexpr float kRaised = 120, kHalfway = 99, kFlat = 20;
    // At double time scale the 0.1 seconds run after each act are 0.2 seconds for the tracks, half
    // of the 0.4-second mix. A slow return is therefore at 99 when it is measured, while a cleared
    // track is already at 20.
    arm->setTimeScale(2);
    EXPECT_EQ(arm->getTimeScale(), 2);
    arm->setMixDuration(0.4f);
    const struct {
        const char* what;
        std::function<void()> act;
        float top;
    } cases[] = {
        {"one track", [&] { arm->setEmptyAnimation(0, 0.4f); }, kHalfway},
        {"once it has ended", [&] { arm->addEmptyAnimation(0, 0.4f, 0); }, kHalfway},
        {"all tracks, as the node mixes", [&] { arm->setEmptyAnimations(-1); }, kHalfway},
        {"a cleared track", [&] { arm->clearTrack(0); }, kFlat},
        {"another cleared track", [&] { arm->setEmptyAnimation(1, 0), arm->clearTrack(1); }, kRaised},
        {"no tracks", [&] { arm->clearTracks(); }, kFlat},
    };
    for (const auto& [what, act, expected] : cases) {
        // Lifts the arm again before each act, so no case depends on how the one before it ended.
        arm->setAnimation("lift", true, false);
        stage.runFor(0.6, 0.1);
        EXPECT_NEAR(top(), kRaised, 0.1) << what;
        act();
        stage.runFor(0.1, 0.01);
        EXPECT_NEAR(top(), expected, 10) << what;
        // While an empty animation mixes in it still counts as the track's current one; only
        // clearing track 0 leaves null there.
        EXPECT_EQ(arm->getCurrent(0) != nullptr, expected > kFlat) << what;
    }
}

TEST_F(Spine, ItNamesItsPartsAndMarksThemForDebugging) {
    Runtime::install(nullptr);
    CCZ4Spine* arm = stage.show(load(packOf(armFiles())));
    EXPECT_STREQ(arm->getSkeletonFileName(), "arm.json");
    EXPECT_STREQ(arm->getAtlasFileName(), "arm.atlas");
    EXPECT_EQ(arm->getAnimation("rest"), arm->getAnimation(1));
    arm->setRepeatCount(3);
    // Three passes of two seconds each.
    EXPECT_EQ(arm->getAnimationLength("rest", false), 6);
    EXPECT_TRUE(arm->setSkin("default"));
    EXPECT_FALSE(arm->setSkin("gold"));

    arm->setPosition(120, 380);
    // Without tracks the arm lies flat, which puts the bones on one horizontal line.
    arm->clearTracks();
    arm->setDebugSlotsEnabled(true);
    arm->setDebugBonesEnabled(true);
    EXPECT_TRUE(arm->getDebugSlotsEnabled() && arm->getDebugBonesEnabled());
    stage.step();
    const Picture picture = stage.picture().save("sprite_spine_marks");
    // The first bone is at x 120 and the last 200 further, at 320. Marks 4 units wide around them
    // reach from 118 to 322, hence the width of 204.
    EXPECT_EQ(picture.boundsOf(kRed), Rect(118, 378, 204, 4)) << "from the first bone to the last";
    // The point is 10 units off the last bone both ways, inside the stone but clear of the red
    // mark. The colour fits blue laid over the stone at about 0.31: red falls from 244 to 167, and
    // blue rises from 224 to 234.
    EXPECT_TRUE(isNear(picture.at({330, 390}), {167, 163, 234, 255})) << "a blue veil over the stone";
}

TEST_F(Spine, DamagedPacksAreRefusedWithTheirReason) {
    // Overwrites as many bytes as the argument's type has, so the length of the pack stays the
    // same and the types in the cases matter.
    const auto with = [](size_t at, auto number) {
        return std::string(kHero).replace(at, sizeof number, bytesOf(number));
    };
    // Offsets of the file count and of the first entry's fields. The entry starts at 20, and its
    // name "a.json" fills bytes 22 to 27, so the unpacked size follows at 28.
    constexpr size_t kCount = 16, kNameLength = 20, kSize = 28, kStoredSize = 32, kOffset = 36;
    const std::pair<std::string, const char*> cases[] = {
        {"", "invalid pack data"},
        {with(0, 's'), "invalid file id"},
        {kHero.substr(0, 18), "invalid pack data"},
        {kHero.substr(0, kHero.size() - 1), "invalid pack data"},
        {with(kCount, -1), "invalid pack data"},
        {with(kNameLength, uint16_t{5000}), "invalid pack data"},
        {with(kSize, INT32_MAX), "invalid pack data"},
        {with(kSize, 5), "invalid pack data"},
        {with(kSize, 22), "invalid pack data"},
        {with(kStoredSize, -1), "invalid pack data"},
        {with(kOffset, -8), "invalid pack data"},
        {with(kOffset, 0), "uncompress failed"},
    };
    // The unpacked size of a.json is really 21, so 5 and 22 are both refused as invalid. Offset 0
    // lies within the pack and passes the range checks, but the bytes there are the header and not
    // compressed data, so it fails later and with another message.
    for (const auto& [pack, reason] : cases) {
        // A fresh capture for each case, so that exactly one line is expected from each load.
        const LogCapture log;
        EXPECT_FALSE(load(pack)) << "case " << packs;
        EXPECT_THAT(log.lines(), ElementsAre(std::string("SimplePack::ErrorMessage:: ") + reason))
            << "case " << packs;
    }
}

TEST(SimplePack, SurvivesAnyDamage) {
    const LogCapture quiet;
    int unpacked = 0;
    fuzz({kHero}, 1, [&](std::string_view bytes) {
        const auto pack = SimplePack::open(bytes);
        for (const char* part : {".json", ".atlas", ".png"}) {
            const SimplePack::Entry* entry = pack ? pack->findContaining(part) : nullptr;
            std::string buffer;
            if (const auto file = entry ? SimplePack::unpack(*entry, buffer) : std::nullopt) {
                // However the bytes are damaged, a file that does unpack must have the size its
                // entry promises.
                EXPECT_EQ(std::string(*file).size(), entry->size);
                ++unpacked;
            }
        }
    });
    // Guards against a run in which no file unpacks at all and the size check is never reached.
    EXPECT_GT(unpacked, 0);
}

TEST_F(Spine, ADescriptionFallsBackToDefaultsAndSharesItsPack) {
    const XMSceneData* tracks = Sprite::spriteWithFile(kArt)->getMultiScene("puppets");
    const auto make = [&](const std::string& members) {
        return CCZ4Spine::spineWithPackFileFromJson((R"({"spine_pack": "hero.pack", )" + members + "}").c_str(), {},
                                                    tracks);
    };
    // 2.5 is no index and 0 is no boolean, so both fall back to their defaults: the first
    // animation, looped.
    EXPECT_EQ(skeletonOf(make(R"("start_index": 2.5, "start_loop": 0)")).playing, "walk looped");
    EXPECT_EQ(skeletonOf(make(R"("start_index": 1, "start_loop": false)")).playing, "run");
    // A whole number beyond the three animations does not fall back to the first one; nothing is
    // chosen.
    EXPECT_EQ(make(R"("start_index": 7)")->getAnimationNo(), -1);
    EXPECT_EQ(make(R"("clipping": "window")")->getClipRect(), Rect(0, 0, 320, 880));
    EXPECT_EQ(make(R"("clipping": "carrier")")->getClipRect(), Rect());
    auto mixes = skeletonOf(make(R"("mix_ani": [3, {"from": "run", "to": "jump", "time": 1}])")).mixes;
    // Three animations give 3 * 3 ordered pairs, each set to 0.15 unless the list says otherwise.
    // The stray 3 in the list is passed over. The size is checked first because looking up a
    // missing key would add it.
    EXPECT_EQ(mixes.size(), 9u);
    EXPECT_EQ(mixes["run>run"], 0.15f);
    EXPECT_EQ(mixes["run>jump"], 1);
    // All the nodes made above come from one pack, and its skeleton was parsed just once.
    EXPECT_THAT(runtime.reads, ElementsAre("text"));

    for (const char* json : {"", "{", "[]", "{}", R"({"spine_pack": 1})"})
        EXPECT_FALSE(CCZ4Spine::spineWithPackFileFromJson(json, {}, nullptr)) << json;
}

TEST_F(Spine, ItsClockRunsBesideTheSkeletonAndEndsOnCompletion) {
    CCZ4Spine* spine = stage.add(load(kHero));
    EXPECT_FALSE(spine->setAnimation("fly", true, false));
    ASSERT_TRUE(spine->setAnimation("jump", true, false));
    // An index of -1 plays the current animation again, here still "jump" with number 2.
    ASSERT_TRUE(spine->setAnimation(-1, true, false));
    EXPECT_EQ(spine->getAnimationNo(), 2);
    int completions = 0;
    spine->listeners().complete = [&](CCZ4Spine*, TrackEntry*) { ++completions; };

    spine->setAniSpeed(2);
    skeletonOf(spine).elapsed = 0;
    stage.step(15);
    // 15 steps are a quarter of a second. The node's clock runs at double speed and shows 0.5,
    // while the skeleton's update receives the plain 0.25.
    EXPECT_NEAR(spine->getCurrentTime(), 0.5f, 0.001f);
    EXPECT_NEAR(skeletonOf(spine).elapsed, 0.25f, 0.001f);
    // The fake skeleton reports no completion itself, so the test does. Halfway through the
    // one-second "jump" the report is passed on to the listener but does not end the animation;
    // once the clock has reached 1 it does.
    spine->SpineCompleteListener(spine->getCurrentTrack());
    EXPECT_TRUE(spine->aniIsPlaying());
    stage.runFor(1);
    spine->SpineCompleteListener(spine->getCurrentTrack());
    EXPECT_TRUE(spine->aniIsPaused());
    EXPECT_EQ(spine->getCurrentTime(), 1);
    EXPECT_EQ(completions, 2);

    // A box without height leaves nothing to divide by, and the anchor must still come out as a
    // usable number.
    skeletonOf(spine).box = {5, 5, 10, 0};
    spine->aniMakeContentToPivot();
    EXPECT_EQ(spine->getAnchorPoint(), (Vec2{0, 1}));
}

TEST_F(Spine, ChildrenFollowTheirTrackInsideTheClipBox) {
    Sprite* sprite = multiScene("puppets");
    auto* orphan = static_cast<CCZ4Spine*>(sprite->getChildByName("<_spine>orphan"));
    auto* rider = static_cast<CCZ4Spine*>(sprite->getChildByName("<_spine>rider"));
    ASSERT_EQ(sprite->getChildrenCount(), 2);
    // Only the rider is linked to track 1; the orphan is a child without a link there.
    EXPECT_THAT(*sprite->FindSpineLinks(1), ElementsAre(rider));
    orphan->setVisible(false);
    EXPECT_EQ(stage.picture().boundsOf(kGreen), Rect(100, 140, 40, 40));

    // The end of the second pass shows the last frame, where the clip box cuts the rider in half.
    sprite->setAniPlayLoop(true);
    sprite->setCurrentTime(2);
    // The rider would reach from 300 to 340, and the clip box ends at x 320, which leaves 20
    // units. The green of 127 comes from the opacity the node has handed to the skeleton, about
    // half.
    EXPECT_EQ(stage.picture().save("sprite_spine").boundsOf({0, 127, 0, 255}), Rect(300, 140, 20, 40));

    sprite->aniGetOverrideTrackInfo("carrier")->SetColor(kRed);
    stage.step();
    EXPECT_EQ(rider->getColor(), kRed.rgb());
    // The first argument takes over the link of the second, so the orphan now receives the track's
    // red.
    sprite->ReplaceSpineLink(orphan, rider);
    stage.step();
    EXPECT_EQ(orphan->getColor(), kRed.rgb());
    sprite->ReplaceSpineLink(rider, orphan);
    orphan->setAnimation("run", true, true);
    // One pass took one second before. The orphan's "run" lasts two, and the sprite's length grows
    // to match; the list length gives the same time as 2000.
    EXPECT_EQ(sprite->aniGetLength(), 2);
    EXPECT_EQ(sprite->getSpineListLength(), 2000);

    // A linked child may leave by itself: the next step and the clearing of the links must cope
    // with its absence.
    rider->removeFromParent();
    stage.step();
    sprite->ClearSpineLink();
    EXPECT_FALSE(sprite->FindSpineLinks(1));
    sprite->setSheet(1);
    // Changing the sheet takes the orphan out of the running scene, although its link was cleared
    // before.
    EXPECT_FALSE(orphan->getRunningScheduler());
}

} // namespace
