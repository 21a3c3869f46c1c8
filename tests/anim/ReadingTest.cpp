/*
 * Reads animation files from text and checks what becomes of them: the tracks, scenes and sheets
 * that a good file gives, or the single log line that a bad one leaves. ArtFiles writes each text
 * to the same path, and Z4Sprite loads it from there or shares the object that somebody still
 * holds. Broken cases and fuzzed texts hold the reader to one rule: a file, or no file and one
 * line. The load listener and the download folder are static and are set back by the tests that
 * use them. Links between files are resolved without loading anything.
 */
#include "tests/anim/ArtFiles.h"
#include "tests/support/Fuzz.h"
#include "tests/support/LogCapture.h"
#include "tests/support/Picture.h"
#include "z4/anim/FileLinkUtil.h"

#include <gmock/gmock.h>

using namespace mirel2d;
using testing::AllOf;
using testing::ElementsAre;
using testing::HasSubstr;

namespace {

// Because the multi-scene has a size, a "<bound>" track comes first, and the tracks written here
// are numbered from 1 to 6. Commas after a last item are allowed.
constexpr std::string_view kEveryKind = R"({
  "sheets": [{}, {"rect": [1, 2, 30, 40], "path": "M0 0h9a3 3 0 016 0q1 2 3 4z", "fill": ["#f00", "#00f8"]}],
  "scenes": {"dot": {"art": [{"name": "a", "sheet": 1, "at": [10, 0], "keys": [{"time": 200, "move": [5, 0]}]}]}},
  "multiScenes": {"all": {"size": [480, 880], "tracks": [
    {"name": "<btn>ok", "rect": [20, 30, 100, 40], "scale": [0, 2], "data": {"max": 3}, "start": 50,
     "art": {"radius": 9, "fill": "#123456", "shadow": {"color": "#0008", "blur": 2}}, "pressed": [], "locked": []},
    {"name": "<text>t", "rect": [0, 0, 10, 20], "label": "ID", "align": "right", "valign": "top", "underline": "#f00"},
    {"name": "<scroll>s", "rect": [1, 2, 3, 4], "script": "h", "data": "two", "start": 70},
    {"clip": true, "rect": [5, 6, 7, 8]},
    {"link": "a/b.z4spr?multi=x", "folder": "../art"},
    {"scene": "dot", "start": 100},
  ]}},
})";

// Shows what a part can do: a parameter whose default is null must be given, $w in a default is
// the width of the place where the part is used, and "if" drops an item whose value is empty. "$$"
// stands for a plain dollar sign.
constexpr std::string_view kParts = R"({
  "values": {"gap": 4, "names": {"a": "first"}},
  "parts": {"cell": {"params": {"name": null, "rect": [0, 0, "$w", 10], "note": ""}, "is": [
    {"name": "<layer>${name}", "rect": ["=x + gap", "$y", "=(w - 2 * gap) / -(1 - 3) * 1", "$h"]},
    {"if": "$note", "name": "$note"},
  ]}},
  "multiScenes": {"m": {"size": [108, 50], "tracks": [
    {"for": "key", "in": ["a"], "is": {"part": "cell", "name": "$names.${key}", "start": 5}},
    {"for": "i", "in": 2, "is": {"part": "cell", "name": "$i", "rect": ["=i * 20", 0, 20, 5], "note": "$$5"}},
  ]}},
})";

TEST(Reading, EveryKindOfTrackKeepsWhatItWasGiven) {
    // The folder goes away at the end of this statement, so the file must have read all that it
    // needs by then.
    const auto file = ArtFiles().load(kEveryKind);
    ASSERT_TRUE(file);
    // An empty sheet still takes a number, so that the ones after it keep theirs.
    EXPECT_TRUE(file->GetSheet(0)->pieces.empty());
    EXPECT_EQ(file->GetSheet(1)->GetRect(), Rect(1, 2, 30, 40));
    // Numbers past either end give null.
    EXPECT_FALSE(file->GetSheet(2) || file->GetSheet(-1));

    Z4XSprAni& set = *file->GetXSprAni();
    // The left edge is the sheet's own 1, plus 10 for the layer's place, plus 5 for the key's
    // move.
    EXPECT_EQ(set.GetScenePt(0)->layers.at(0).GetBoundingRect(1).ToRect(), Rect(16, 2, 30, 40));
    // The last track starts at 100 and its scene takes 200.
    EXPECT_EQ(set.GetMScenePlayTime(0), 300u);
    EXPECT_EQ(set.GetScriptInfo(0, "<bound>")->rect.ToRect(), Rect(0, 0, 480, 880));

    const XTRACK_SCENE& button = *set.GetTrackPt(0, 1)->GetDataAsScene();
    // A track with art is placed by its middle: 20 + 100 / 2 is 70 and 30 + 40 / 2 is 50.
    EXPECT_EQ(button.position, (Vec2{70, 50}));
    // The 0 that the file gives for x is read as 1.
    EXPECT_EQ(button.scale, (Vec2{1, 2}));
    EXPECT_GT(button.scriptCount, 0);
    // Data that is no string is kept as JSON without spaces.
    EXPECT_EQ(set.GetTrackPt(0, 1)->freeText, R"({"max":3})");
    // The art became a scene of its own. Each state that the file names adds a scene with a
    // suffix, even if its art is empty: _s for pressed, _l for locked. "disabled" is not named, so
    // there is no _d.
    const std::string face = set.GetScenePt(button.sceneNo)->name;
    EXPECT_GE(set.GetScene((face + "_s").c_str()), 0);
    EXPECT_GE(set.GetScene((face + "_l").c_str()), 0);
    EXPECT_EQ(set.GetScene((face + "_d").c_str()), -1);

    const XTRACK_TEXT& label = *set.GetTrackPt(0, 2)->GetDataAsText();
    EXPECT_TRUE(label.hasText && label.underline && !label.hasFontFile && !label.outline);
    EXPECT_EQ(label.horizontal, XTRACK_TEXT::kRight);
    EXPECT_EQ(label.vertical, XTRACK_TEXT::kTop);
    // The same track is found by its script and by its name.
    EXPECT_EQ(set.GetScriptInfo(0, "h"), set.GetScriptInfo(0, "<scroll>s"));
    EXPECT_EQ(set.GetScriptInfo(0, "h")->time, 70u);
    EXPECT_EQ(set.GetTrackPt(0, 4)->GetDataAsClipbox()->rect.ToRect(), Rect(5, 6, 7, 8));
    // The link's folder is kept as the text of a script.
    EXPECT_EQ(set.GetTrackPt(0, 5)->GetDataAsScript()->text, "link:../art");
    EXPECT_FALSE(set.GetTrackPt(0, 7) || set.GetTrackPt(-1, 0));
}

TEST(Reading, PartsExpandWithTheirParametersFormulasAndLoops) {
    const auto file = ArtFiles().load(kParts);
    ASSERT_TRUE(file);
    std::vector<std::string> names;
    for (const XTrackData& track : file->GetXSprAni()->GetMScenePt(0)->tracks)
        names.push_back(track.name);
    // The first use gives no note, so only its layer is left. The loop's two uses give one, and
    // each adds a second track.
    EXPECT_THAT(names, ElementsAre("<bound>", "<layer>first", "<layer>0", "$5", "<layer>1", "$5"));
    const XTRACK_SCRIPT& first = *file->GetXSprAni()->GetScriptInfo(0, "<layer>first");
    // Without a rect, w is the multi-scene's 108 and gap is 4. So x is 0 + 4 and the width is (108
    // - 8) / 2 * 1 = 50, worked out from left to right.
    EXPECT_EQ(first.rect.ToRect(), Rect(4, 0, 50, 10));
    EXPECT_EQ(first.time, 5u);
    // Here x is 1 * 20 + 4 = 24, and the width is (20 - 8) / 2 = 6.
    EXPECT_EQ(file->GetXSprAni()->GetScriptInfo(0, "<layer>1")->rect.ToRect(), Rect(24, 0, 6, 5));
}

TEST(Reading, FilesAreSharedWhileSomebodyHoldsThem) {
    const ArtFiles files;
    int loads = 0;
    Z4Sprite::setLoadListener([&](Z4Sprite*) { ++loads; });
    auto file = files.load(R"({"sheets": [{}]})");
    EXPECT_STREQ(file->GetFileName(), ArtFiles::kPath);
    // A file without scenes has no set at all, so callers must check for null.
    EXPECT_EQ(file->GetXSprAni(), nullptr);
    // The text on disk has changed, but the path is still held, so the first object is returned
    // and nothing is read.
    EXPECT_EQ(files.load("{}").get(), file.get());
    file.reset();
    // Nobody holds the file any more, so the new text is read, which has no sheets. This is the
    // second load that the listener counts.
    EXPECT_EQ(files.load("{}")->GetSheetCount(), 0);
    EXPECT_EQ(loads, 2);
    // The listener refers to a local variable and must not outlive it.
    Z4Sprite::setLoadListener({});
}

TEST(Reading, ABrokenFileGivesOneLineWithFileItemAndReason) {
    const auto track = [](const std::string& text) {
        return R"({"multiScenes": {"m": {"tracks": [)" + text + "]}}}";
    };
    // The size is given, so that a case fails for its own fault and not for want of one.
    const auto sheet = [](const std::string& text) { return R"({"sheets": [{"size": [9, 9], )" + text + "}]}"; };
    // Each line is looked for inside the logged one, so a case may give just the part that
    // matters. Some cases guard against texts that cost too much: 100000 nested brackets, or 999
    // copies of 100000 letters from a short loop. The line break in the key "fil\nl" is logged as
    // a question mark, or the message would take two lines.
    const struct {
        std::string file;
        const char* line;
    } cases[] = {
        {"", "line 1: The document is empty"},
        {"{\n\"sheets\": [{", "line 2: "},
        {"{\"a file that is cut inside a character \xF0", "line 1: Invalid encoding"},
        {R"({"scene": {}})", "scene: there is no such section"},
        {R"({"scenes": {"a": {}, "a": {}}})", "scenes.a: is there twice"},
        {R"({"scenes": {"a": {"pressed": []}, "a_s": {}}})", "makes a second scene \"a_s\""},
        {R"({"scenes": {"a": {"art": {"sheet": 1}}}, "sheets": [{}]})",
         "a.art[0].sheet: must be a whole number from 0 to 0"},
        {R"({"scenes": {"a": {"time": 5, "art": {"start": 6}}}})", "a.time: is over before something starts"},
        {R"({"use": ["spr/none.z4spr"]})", "use spr/none.z4spr: the file is missing"},
        {R"({"use": ["../secret"]})", "must be a path inside the game's files"},
        {R"({"values": {"a": "$a"}, "sheets": ["$a"]})", "stands for itself"},
        {R"({"parts": {"p": {"is": {"part": "p"}}}, "sheets": [{"part": "p"}]})", "part p: is nested too deeply"},
        {R"({"parts": {"p": {"params": {"n": null}, "is": {}}}, "sheets": [{"part": "p"}]})",
         "\"n\" must be given"},
        {"{\"sheets\": " + std::string(100000, '[') + std::string(100000, ']') + "}", "nested too deeply"},
        {R"({"values": {"text": ")" + std::string(100000, 'a') +
             R"("}, "sheets": [{"for": "i", "in": 999, "is": "$text"}]})",
         "stands for too much"},
        {sheet(R"("fill": "#12345")"), "sheets[0].fill: must be a colour"},
        {sheet(R"("fil\nl": "#fff")"), "\"fil?l\" has no meaning here"},
        {sheet(R"("path": "M0 0L1")"), "sheets[0].path: is no path data"},
        {sheet(R"("radius": "=1 / 0")"), "\"=1 / 0\" gives no number"},
        {sheet(R"("text": "a", "font": "none.ttf")"), "font/none.ttf is missing"},
        {sheet(R"("png": "spr/none.png")"), "sheets[0].png: spr/none.png is missing"},
        {sheet(R"("png": "spr/cut.png")"), "sheets[0].png, cannot be read"},
        {track(R"({"name": "x", "scene": "y"})"), "multiScenes.m.tracks[0](x).scene: there is no scene \"y\""},
        {track(R"({"rect": [0, 0, 1, 1], "art": [], "label": ""})"), "\"label\" has no meaning here"},
        {track(R"({"rect": [0, 0, -1, 1]})"), "rect: must be a rectangle whose size is not negative"},
        {track(R"({"rect": [0, 0, 1e30, 1]})"), "rect[2]: must be a number from -100000 to 100000"},
        {track(R"({"rect": [0, 0, 1, 1], "art": [], "keys": [{"time": 2}, {"time": 1}]})"),
         "keys[1]: needs a \"time\""},
        {track(R"({"link": "a.z4spr"})"), "link: must be \"FILE?scene=NAME\""},
        {track(R"({"part": "buton"})"), "there is no part \"buton\""},
    };
    const ArtFiles files;
    // The first six of the eight bytes that begin a PNG. This file is found, unlike none.png, but
    // cannot be read as a picture.
    files.write("spr/cut.png", "\x89PNG\r\n");
    LogCapture log;
    for (const auto& [file, line] : cases) {
        // Without this the lines of earlier cases would pile up and the exact match below would
        // fail.
        log.clear();
        EXPECT_FALSE(files.load(file)) << line;
        // Exactly one line is allowed, and it must name both the file and the reason.
        EXPECT_THAT(log.lines(), ElementsAre(AllOf(HasSubstr(ArtFiles::kPath), HasSubstr(line))));
    }
    log.clear();
    EXPECT_FALSE(Z4Sprite::Sprite("spr/none.z4spr"));
    EXPECT_THAT(log.lines(), ElementsAre(R"(Animation file "spr/none.z4spr": the file is missing)"));
}

TEST(Reading, ArtThatAPatchHasSpoiltIsAsItCameWithTheGame) {
    const ArtFiles files;
    const TempDir patch;
    // The patch's file of the same name is well formed but lacks "ink". So the fault shows only in
    // the file that uses the colour, and it is still the patch that has to be passed over.
    files.write("spr/colours.z4spr", R"({"values": {"ink": "#000"}})");
    patch.write("spr/colours.z4spr", R"({"values": {}})");
    // Static, so it is set back at the end, before the patch's folder is removed.
    Z4FileUtils::SetDownloadedCachePath(patch.path());
    const LogCapture log;
    EXPECT_TRUE(files.load(R"({"use": ["spr/colours.z4spr"], "sheets": [{"size": [9, 9], "fill": "$ink"}]})"));
    // The spoilt patch is reported once, though the load succeeds in the end.
    EXPECT_EQ(log.lines().size(), 1u);
    Z4FileUtils::SetDownloadedCachePath("");
}

TEST(Reading, DamagedFilesAreRefusedOrCanBePainted) {
    const ArtFiles files;
    LogCapture log;
    // Starts from two texts that use most of the format, so that changed copies get far into the
    // reader before they fail.
    fuzz({std::string(kEveryKind), std::string(kParts)}, 2, [&](std::string_view text) {
        log.clear();
        const auto file = files.load(text);
        // A text is either accepted in silence or refused with one line. On failure, ASSERT leaves
        // just this call of the function, and the fuzzing goes on.
        ASSERT_EQ(log.lines().size(), file ? 0u : 1u) << text;
        if (file)
            file->LoadAllAtlases();
    });
}

// Resolves addresses as a file in spr/ui would use them.
TEST(Links, AreResolvedFromTheFolderOfTheLinkingFile) {
    using namespace FileLinkUtil;
    const auto resolve = [](const char* address) -> std::string {
        CUrlParser link;
        CPathParser base, linked;
        // The order counts: parse fills link.path, init needs it, and combine replaces it with the
        // path from the root.
        if (!link.parse(address) || !base.init("spr/ui/a.z4spr") || !linked.init(link.path.c_str()) ||
            !CPathParser::combine(base, linked, link.path, '/'))
            return "refused";
        return link.path + (link.isMultiScene ? " multi " : " scene ") + link.name;
    };
    EXPECT_EQ(resolve("b.z4spr?scene=x"), "spr/ui/b.z4spr scene x");
    // Backslashes count as slashes, and ".." goes from spr/ui up to spr.
    EXPECT_EQ(resolve("..\\art\\b.z4spr?multi=y"), "spr/art/b.z4spr multi y");
    // A leading slash does not lead to the root. The rest is still taken from the linking file's
    // folder.
    EXPECT_EQ(resolve("/etc/b?scene=x"), "spr/ui/etc/b scene x");
    // In turn: three steps up from a folder only two deep, no scene name, no file name, and no
    // scene asked for.
    for (const char* address : {"../../../b.z4spr?scene=x", "b.z4spr?scene=", "art/?scene=x", "b.z4spr"})
        EXPECT_EQ(resolve(address), "refused") << address;
    EXPECT_FALSE(CMetaParser().parse("linked"));
}

} // namespace
