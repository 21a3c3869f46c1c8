/*
 * Reads an animation file and those it joins into one sprite. Within a source, sheets come before
 * scenes and scenes before multi-scenes, because the later ones are given what has been gathered
 * so far. The joined files add to the same collections, after the main file, so names and sheet
 * numbers are shared between them. An ArtError drops all that was gathered, and a second attempt
 * starts from nothing.
 */
#include "z4/anim/read/ArtReader.h"

#include "mirel2d/base/Log.h"
#include "z4/anim/Z4XSprAni.h"
#include "z4/anim/read/ArtError.h"
#include "z4/anim/read/ArtExpander.h"
#include "z4/anim/read/ArtNode.h"
#include "z4/anim/read/ArtSceneReader.h"
#include "z4/anim/read/ArtSource.h"
#include "z4/anim/read/ArtTrackReader.h"
#include "z4/file/Z4FileUtils.h"

#include <algorithm>

namespace {

/// Adds what one source holds to what the file has so far.
void readSource(const ArtSource& source, ArtSceneReader& scenes, std::vector<XMSceneData>& multiScenes) {
    // Nodes point into values that the expander owns, so none may be kept beyond this call.
    ArtExpander expander(source);
    const auto forEachIn = [&](const char* sectionName, const auto& visit) {
        const rapidjson::Value* section = source.section(sectionName);
        if (!section)
            return;
        for (const auto& member : section->GetObject()) {
            const std::string name(artTextOf(member.name));
            // The brackets are needed: without them '.' would be added to the pointer, not to the
            // text. The node views `item`, which therefore has to live until `visit` returns.
            const std::string item = sectionName + ('.' + name);
            visit(name, ArtNode(expander.expand(member.value, item), item));
        }
    };

    if (const rapidjson::Value* sheets = source.section("sheets"))
        ArtNode(expander.expand(*sheets, "sheets"), "sheets").forEach([&](const ArtNode& node) {
            scenes.addSheet(node);
        });
    forEachIn("scenes", [&](const std::string& name, const ArtNode& node) {
        scenes.addScene(name, node, ArtShapeReader::readFrame(node));
        // Comes last, when the frame and all states have been read.
        node.finish();
    });
    forEachIn("multiScenes", [&](const std::string& name, const ArtNode& node) {
        // The vector is shared, so this also finds a name that another joined file has used.
        if (std::ranges::count(multiScenes, name, &XMSceneData::name))
            throw ArtError{"multiScenes." + name, "is there twice"};
        multiScenes.push_back(artReadMultiScene(name, node, scenes));
    });
}

Z4Ptr<Z4Sprite> read(const std::string& path, bool patched) {
    const ArtSource source(path, patched);
    ArtSceneReader scenes(path);
    std::vector<XMSceneData> multiScenes;
    readSource(source, scenes, multiScenes);
    if (const rapidjson::Value* joined = source.section("join")) {
        for (const rapidjson::Value& entry : joined->GetArray()) {
            // Entries are read as written, without expansion. A "join" section in a joined file is
            // not followed.
            const std::string joinedPath = ArtNode(entry, "join").filePath();
            try {
                readSource(ArtSource(joinedPath, patched), scenes, multiScenes);
            } catch (const ArtError& error) {
                throw ArtError{joinedPath + ", " + error.item, error.reason};
            }
        }
    }

    std::unique_ptr<Z4XSprAni> animations;
    // A file with sheets alone gives a sprite whose animations are null.
    if (!scenes.scenes.empty() || !multiScenes.empty())
        animations = std::make_unique<Z4XSprAni>(std::move(scenes.scenes), std::move(multiScenes));
    return Z4Ptr<Z4Sprite>(new Z4Sprite(std::move(scenes.sheets), std::move(animations)));
}

} // namespace

Z4Ptr<Z4Sprite> z4ReadArtFile(const std::string& path) {
    try {
        return read(path, true);
    } catch (const ArtError& error) {
        const std::string line = (error.item.empty() ? "" : ", " + error.item) + ": " + error.reason;
        // An error without a reason is not logged.
        if (!error.reason.empty())
            mirel2d::log("Animation file \"%s\"%s", path.c_str(), line.c_str());
    }
    // Without a downloaded cache there is no second attempt. If the second one fails as well, only
    // the first has been logged.
    if (!Z4FileUtils::HasDownloadedCachePath())
        return nullptr;
    try {
        return read(path, false); // a patch may have spoilt what was good
    } catch (const ArtError&) {
        return nullptr;
    }
}
