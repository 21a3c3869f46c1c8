// Making a sprite, and choosing what it shows.

#include "z4render/sprite/CCZ4Sprite.h"

#include "mirel2d/base/Missing.h"
#include "z4/anim/Z4Sprite.h"
#include "z4/anim/Z4XSprAni.h"

namespace mirel2d {
namespace {

// Constructing a string from a null pointer is undefined, so null becomes an empty text.
std::string textOf(const char* text) {
    return text ? text : "";
}

} // namespace

CCZ4Sprite* CCZ4Sprite::spriteWithFile(const char* path) {
    return makeInitialized<CCZ4Sprite>(&CCZ4Sprite::initWithFile, path);
}

CCZ4Sprite* CCZ4Sprite::spriteSheetWithFile(const char* path, int sheetNo) {
    return makeInitialized<CCZ4Sprite>(&CCZ4Sprite::initSheetWithFile, path, sheetNo);
}

CCZ4Sprite* CCZ4Sprite::spriteSceneWithFile(const char* path, int sceneNo) {
    // The init method is overloaded for a number and a name. The lambda picks one by its argument,
    // where a plain member pointer would be ambiguous.
    return makeInitialized<CCZ4Sprite>([&](CCZ4Sprite& sprite) { return sprite.initSceneWithFile(path, sceneNo); });
}

CCZ4Sprite* CCZ4Sprite::spriteSceneWithFile(const char* path, const char* name) {
    return makeInitialized<CCZ4Sprite>([&](CCZ4Sprite& sprite) { return sprite.initSceneWithFile(path, name); });
}

CCZ4Sprite* CCZ4Sprite::spriteMultiSceneWithFile(const char* path, int multiSceneNo) {
    return makeInitialized<CCZ4Sprite>(
        [&](CCZ4Sprite& sprite) { return sprite.initMultiSceneWithFile(path, multiSceneNo); });
}

CCZ4Sprite* CCZ4Sprite::spriteMultiSceneWithFile(const char* path, const char* name, bool attachSpine) {
    auto* made =
        makeInitialized<CCZ4Sprite>([&](CCZ4Sprite& sprite) { return sprite.initMultiSceneWithFile(path, name); });
    // The spine link is attached only after the init has chosen the multi-scene, and with the same
    // name.
    if (made && attachSpine)
        made->attachSpineLink(name);
    return made;
}

CCZ4Sprite::CCZ4Sprite() = default;
CCZ4Sprite::~CCZ4Sprite() = default;

bool CCZ4Sprite::initWithFile(const char* path) {
    // A sprite takes its file once; a second init fails and keeps the first file.
    if (m_file || !CCZ4Node::init())
        return false;
    m_file.reset(path ? Z4Sprite::Sprite(path) : nullptr);
    // The name is set even when the file did not load, so the node still tells which path was
    // tried.
    setName("Q9CCZ4Sprite : " + textOf(path));
    return m_file != nullptr;
}

// Shared by the inits that also choose what to show. It loads the file and then replaces the
// general name with the path followed directly by the item: "hero" and "sheetNo : 3" give
// "herosheetNo : 3".
bool CCZ4Sprite::initNamed(const char* path, const std::string& item) {
    if (!initWithFile(path))
        return false;
    // The path cannot be null here, because initWithFile fails for a null path.
    setName(path + item);
    return true;
}

bool CCZ4Sprite::initSheetWithFile(const char* path, int sheetNo) {
    // The sheet is chosen only after the file has loaded, since its number is checked against that
    // file. A number that does not exist makes the whole init fail.
    return initNamed(path, "sheetNo : " + std::to_string(sheetNo)) && setSheet(sheetNo);
}

bool CCZ4Sprite::initSceneWithFile(const char* path, int sceneNo) {
    // The scene is selected at time 0 but not played; the caller starts it.
    return initNamed(path, "sceneNo : " + std::to_string(sceneNo)) && setScene(sceneNo, false);
}

bool CCZ4Sprite::initSceneWithFile(const char* path, const char* name) {
    return initNamed(path, "sceneName : " + textOf(name)) && setSceneWithName(name, false);
}

bool CCZ4Sprite::initMultiSceneWithFile(const char* path, int multiSceneNo) {
    return initNamed(path, "multiSceneNo : " + std::to_string(multiSceneNo)) && setMultiScene(multiSceneNo, false);
}

bool CCZ4Sprite::initMultiSceneWithFile(const char* path, const char* name) {
    return initNamed(path, "multiSceneName : " + textOf(name)) && setMultiSceneWithName(name, false);
}

const char* CCZ4Sprite::getFileName() const {
    // Null until a file is loaded, which is why the error report below goes through textOf.
    return m_file ? m_file->GetFileName() : nullptr;
}

Z4XSprAni* CCZ4Sprite::getXSprAni() const {
    return m_file ? m_file->GetXSprAni() : nullptr;
}

void CCZ4Sprite::LoadAllAtlases() {
    if (m_file)
        m_file->LoadAllAtlases();
}

bool CCZ4Sprite::setSheet(int sheetNo) {
    // The check comes before any change, so after a failure the sprite shows what it showed
    // before. reportMissing always returns false, which becomes the result here.
    if (!isValidSheet(sheetNo))
        return reportMissing(ErrorCallBack::kSheetNo, std::to_string(sheetNo));
    m_drawingType = DrawingType::Sheet;
    m_drawingNo = sheetNo;
    // Choosing a sheet ends the play and removes the update. Unlike select, it does not rewind the
    // clock.
    stopAnimation();
    return true;
}

bool CCZ4Sprite::setScene(int sceneNo, bool play) {
    if (!isValidScene(sceneNo))
        return reportMissing(ErrorCallBack::kSceneNo, std::to_string(sceneNo));
    // Drawing type and number change together in select, because the number has a meaning only
    // within its type.
    select(DrawingType::Scene, sceneNo, play);
    return true;
}

bool CCZ4Sprite::setMultiScene(int multiSceneNo, bool play) {
    if (!isValidMultiScene(multiSceneNo))
        return reportMissing(ErrorCallBack::kMultiSceneNo, std::to_string(multiSceneNo));
    select(DrawingType::MultiScene, multiSceneNo, play);
    return true;
}

bool CCZ4Sprite::setSceneWithName(const char* name, bool play) {
    // Without animation data there is nothing to search, so this fails without a report.
    if (!getXSprAni())
        return false;
    const int sceneNo = getSceneNo(name);
    // An unknown name is reported by its text. A known one goes through setScene, so that the
    // number passes the same check as one given directly.
    return sceneNo < 0 ? reportMissing(ErrorCallBack::kSceneName, textOf(name)) : setScene(sceneNo, play);
}

bool CCZ4Sprite::setMultiSceneWithName(const char* name, bool play) {
    if (!getXSprAni())
        return false;
    const int multiSceneNo = getMultiSceneNo(name);
    // Works as for scenes, but reports under its own kind, so a listener can tell the two apart.
    return multiSceneNo < 0 ? reportMissing(ErrorCallBack::kMultiSceneName, textOf(name))
                            : setMultiScene(multiSceneNo, play);
}

void CCZ4Sprite::select(DrawingType type, int number, bool play) {
    m_drawingType = type;
    m_drawingNo = number;
    // The rewind cannot be left to playAnimation, which returns at once when the node is already
    // playing. Without it a new scene would begin at the old scene's time. With play false, a
    // running play is not stopped; it carries on with the new scene from 0.
    jumpTo(0);
    if (play)
        playAnimation();
}

bool CCZ4Sprite::reportMissing(ErrorCallBack::Kind kind, const std::string& text) const {
    // Qualified because the member of the same name hides the free function. For scene 7 of "hero"
    // the text is "7 in hero".
    mirel2d::reportMissing("scene or sheet", text + " in " + textOf(getFileName()));
    // The callback is optional and is called only when a file is loaded, as otherwise the file
    // name would be null. The text pointer is valid only during the call.
    if (s_pErrorCallBack && m_file)
        s_pErrorCallBack->onError(getFileName(), kind, text.c_str());
    return false;
}

} // namespace mirel2d
