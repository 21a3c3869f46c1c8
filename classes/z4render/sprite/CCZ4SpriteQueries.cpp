// Looking into the file behind a sprite, and the sprite's own overrides of it.

#include "z4/anim/Z4Sprite.h"
#include "z4/anim/Z4XSprAni.h"
#include "z4render/sprite/CCZ4Sprite.h"

namespace mirel2d {
namespace {

// The text belongs to the record and lasts no longer than it does. A null record gives null, so
// the lookups can be chained without tests in between.
template <class Record>
const char* nameOf(const Record* record) {
    return record ? record->name.c_str() : nullptr;
}

} // namespace

const Z4Sheet* CCZ4Sprite::getSheet(int sheetNo) const {
    return m_file ? m_file->GetSheet(sheetNo) : nullptr;
}

// Gives -1 for a null name or a sprite without animation data.
int CCZ4Sprite::getSceneNo(const char* name) const {
    return getXSprAni() && name ? getXSprAni()->GetScene(name) : -1;
}

int CCZ4Sprite::getMultiSceneNo(const char* name) const {
    return getXSprAni() && name ? getXSprAni()->GetMScene(name) : -1;
}

// An Item holds a name or a number, and a name that is set wins. The file is tested first, so
// nothing is looked up without one.
const XSceneData* CCZ4Sprite::getScene(Item scene) const {
    return getXSprAni() ? getXSprAni()->GetScenePt(scene.name ? getSceneNo(scene.name) : scene.number) : nullptr;
}

const char* CCZ4Sprite::getSceneName(int sceneNo) const {
    return nameOf(getScene(sceneNo));
}

// Shared by getMultiScene and getScriptInfo, so both read an Item in the same way.
int CCZ4Sprite::multiSceneNoOf(Item multiScene) const {
    return multiScene.name ? getMultiSceneNo(multiScene.name) : multiScene.number;
}

XMSceneData* CCZ4Sprite::getMultiScene(Item multiScene) const {
    return getXSprAni() ? getXSprAni()->GetMScenePt(multiSceneNoOf(multiScene)) : nullptr;
}

const char* CCZ4Sprite::getMultiSceneName(int multiSceneNo) const {
    return nameOf(getMultiScene(multiSceneNo));
}

// The layer's name is looked up within the scene that was found, since layer numbers count per
// scene. A missing scene ends the search with null.
const XLayerData* CCZ4Sprite::getLayer(Item scene, Item layer) const {
    const XSceneData* data = getScene(scene);
    return data ? data->GetPtrLayer(layer.name ? data->FindLayerIndexByName(layer.name) : layer.number) : nullptr;
}

int CCZ4Sprite::getLayerNo(Item scene, const char* layerName) const {
    const XSceneData* data = getScene(scene);
    return data && layerName ? data->FindLayerIndexByName(layerName) : -1;
}

const char* CCZ4Sprite::getLayerName(Item scene, int layerNo) const {
    return nameOf(getLayer(scene, layerNo));
}

// Answers for a sprite that shows a scene; other drawing types give an empty rectangle. With
// applyNative, even the empty rectangle of a missing layer goes through withNative.
Rect CCZ4Sprite::aniGetLayerBound(Item layer, int frame, bool applyNative) const {
    if (m_drawingType != DrawingType::Scene)
        return {};
    const XLayerData* data = aniGetLayer(layer);
    const Rect bounds = data ? data->GetBoundingRect(frame).ToRect() : Rect();
    return applyNative ? withNative(bounds) : bounds;
}

// The multi-scene counterpart of getLayer, but the record it gives can be written to, although the
// method is const.
XTrackData* CCZ4Sprite::getTrack(Item multiScene, Item track) const {
    XMSceneData* data = getMultiScene(multiScene);
    return data ? data->GetPtrTrack(track.name ? data->FindTrackIndexByName(track.name) : track.number) : nullptr;
}

int CCZ4Sprite::getTrackNo(Item multiScene, const char* trackName) const {
    const XMSceneData* data = getMultiScene(multiScene);
    return data && trackName ? data->FindTrackIndexByName(trackName) : -1;
}

const char* CCZ4Sprite::getTrackName(Item multiScene, int trackNo) const {
    return nameOf(getTrack(multiScene, trackNo));
}

const XTRACK_SCRIPT* CCZ4Sprite::getScriptInfo(Item multiScene, const char* scriptName) const {
    return getXSprAni() && scriptName ? getXSprAni()->GetScriptInfo(multiSceneNoOf(multiScene), scriptName)
                                      : nullptr;
}

// Gives 0 for a missing script as well as for one at time 0; getScriptInfo tells the two apart.
float CCZ4Sprite::getScriptDelay(Item multiScene, const char* scriptName) const {
    const XTRACK_SCRIPT* script = getScriptInfo(multiScene, scriptName);
    return script ? toSeconds(script->time) : 0;
}

Rect CCZ4Sprite::getScriptRect(Item multiScene, const char* scriptName) const {
    const XTRACK_SCRIPT* script = getScriptInfo(multiScene, scriptName);
    return script ? script->rect.ToRect() : Rect();
}

// Lists the sounds in the order of the query and leaves out empty names. A file name that the
// query gives twice is listed twice.
std::vector<std::string> CCZ4Sprite::getAllSoundFileList() const {
    std::vector<std::string> files;
    XQUERYMSCENE_SOUND sound;
    while (getXSprAni() && getXSprAni()->QueryAllSound(sound)) {
        if (*sound.fileName)
            files.emplace_back(sound.fileName);
    }
    return files;
}

// The table for the whole file is made at the first request, so a sprite without overrides carries
// none. The pointer leads into m_layerOverrides and must not be kept once that table is replaced
// or cleared.
XOVERRIDEINFO* CCZ4Sprite::getOverrideLayerInfo(int sceneNo, int layerNo) {
    // This test also covers the lines below: a layer can only be found when there is animation
    // data, and the table is indexed without a check of its own.
    if (!getLayer(sceneNo, layerNo))
        return nullptr;
    if (m_layerOverrides.empty())
        m_layerOverrides = getXSprAni()->AllocOverrideLayerInfo();
    return &m_layerOverrides[sceneNo][layerNo];
}

// Works like getOverrideLayerInfo with a table of its own, indexed by multi-scene and then by
// track.
XOVERRIDEINFO* CCZ4Sprite::getOverrideTrackInfo(int multiSceneNo, int trackNo) {
    if (!getTrack(multiSceneNo, trackNo))
        return nullptr;
    if (m_trackOverrides.empty())
        m_trackOverrides = getXSprAni()->AllocOverrideTrackInfo();
    return &m_trackOverrides[multiSceneNo][trackNo];
}

// A name is turned into a number first, because the override table knows only numbers. One that is
// not found is left to the test in getOverrideLayerInfo.
XOVERRIDEINFO* CCZ4Sprite::aniGetOverrideLayerInfo(Item layer) {
    return getOverrideLayerInfo(shownScene(), layer.name ? aniGetLayerNo(layer.name) : layer.number);
}

XOVERRIDEINFO* CCZ4Sprite::aniGetOverrideTrackInfo(Item track) {
    return getOverrideTrackInfo(shownMultiScene(), track.name ? aniGetTrackNo(track.name) : track.number);
}

} // namespace mirel2d
