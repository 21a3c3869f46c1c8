#include "z4/anim/Z4Sprite.h"

#include "mirel2d/base/Missing.h"
#include "z4/anim/XItems.h"
#include "z4/anim/Z4XSprAni.h"
#include "z4/anim/paint/Z4ArtAtlas.h"
#include "z4/anim/paint/Z4Picture.h"
#include "z4/anim/paint/Z4SheetDrawing.h"
#include "z4/anim/read/ArtReader.h"
#include "z4/res/Z4ResManager.h"

namespace {

bool s_lazyPainting = true;

void paintNow(const Z4Sheet& sheet) {
    for (const Z4Sheet::Piece& piece : sheet.pieces)
        piece.picture->inAtlas();
}

} // namespace

Z4Sprite* Z4Sprite::Sprite(const char* path) {
    const std::string name = path ? path : "";
    return static_cast<Z4Sprite*>(Z4ResManager::Singleton()->FindOrNew(name, kZ4ResSprite, [&]() -> Z4ResObj* {
        Z4Ptr<Z4Sprite> file = z4ReadArtFile(name);
        if (!file)
            mirel2d::reportMissing("art file", name);
        else if (!s_lazyPainting)
            file->LoadAllAtlases();
        return file.release();
    }));
}

Z4Sprite::Z4Sprite(std::vector<Z4Sheet> sheets, std::unique_ptr<Z4XSprAni> animations)
    : m_sheets(std::move(sheets)), m_animations(std::move(animations)) {}

Z4Sprite::~Z4Sprite() = default;

const Z4Sheet* Z4Sprite::GetSheet(int sheetNo) const {
    return z4ItemAt(m_sheets, sheetNo);
}

void Z4Sprite::RenderSheet(const Mat3& matrix, int sheetNo, const XDrawState& state) const {
    if (const Z4Sheet* sheet = GetSheet(sheetNo))
        z4DrawSheet(*sheet, matrix, state.color, state);
}

void Z4Sprite::LoadAllAtlases() const {
    for (const Z4Sheet& sheet : m_sheets)
        paintNow(sheet);
    for (int sceneNo = 0; m_animations && sceneNo < m_animations->GetSceneCount(); ++sceneNo) {
        for (const XLayerData& layer : m_animations->GetScenePt(sceneNo)->layers)
            paintNow(layer.sheet);
    }
}

void Z4Sprite::ReleaseRetainedTextures() {
    Z4ArtAtlas::instance().trim();
}

void Z4Sprite::SetLazyCreateTextureMode(bool lazy) {
    s_lazyPainting = lazy;
}

void Z4Sprite::SetQuarterSizedTextureMode(bool quarter) {
    Z4ArtAtlas::instance().setPngScale(quarter ? 0.5f : 1.0f);
}

void Z4Sprite::setLoadListener(std::function<void(Z4Sprite*)> listener) {
    static const char key = 0;
    Z4ResManager::Singleton()->setListener(
        &key, [listener = std::move(listener)](Z4ResObj* resource, const char*, Z4ResKind kind) {
            if (listener && kind == kZ4ResSprite)
                listener(static_cast<Z4Sprite*>(resource));
        });
}

void Z4Sprite::PushClipper(const mirel2d::Vec2& bottomLeft, const mirel2d::Vec2& bottomRight,
                           const mirel2d::Vec2& topLeft, const mirel2d::Vec2& topRight) {
    z4PushSheetClip({bottomLeft, bottomRight, topRight, topLeft});
}

void Z4Sprite::PopClipper() {
    z4PopSheetClip();
}
