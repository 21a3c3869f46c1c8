// Drawing a sprite, and the room that its art takes.

#include "mirel2d/base/KeepAlive.h"
#include "mirel2d/render/GLProgram.h"
#include "mirel2d/render/GLProgramCache.h"
#include "mirel2d/render/GLState.h"
#include "z4/anim/Z4Sprite.h"
#include "z4/anim/Z4XSprAni.h"
#include "z4render/sprite/CCZ4Sprite.h"

namespace mirel2d {

// The numbers are kept in 16 bits, so track numbers must fit in that range.
void CCZ4Sprite::setMultiSceneDrawingTrackScope(int first, int last) {
    m_trackScope = {static_cast<std::int16_t>(first), static_cast<std::int16_t>(last)};
}

void CCZ4Sprite::getMultiSceneDrawingTrackScope(int* first, int* last) const {
    *first = m_trackScope.first;
    *last = m_trackScope.last;
}

// The spine children are placed anew on each draw, so they match the time at which the tracks are
// about to be drawn.
void CCZ4Sprite::draw(Renderer* renderer, const Mat4& transform, std::uint32_t flags) {
    UpdateSpineTransform();
    CCZ4Node::draw(renderer, transform, m_3DTransformNode ? flags | CustomCommand::kFlagRenderAs3D : flags);
}

void CCZ4Sprite::onDraw(const Mat4& transform, std::uint32_t /*flags*/) {
    // A negative time cannot be expressed in the unsigned milliseconds used below, so nothing is
    // drawn for it.
    if (!m_file || m_currentTime < 0)
        return;
    // The cell and scene targets run during the draw and may release the sprite, while the draw
    // state still points into it.
    const auto alive = keepAlive(this);
    // Must be stored before `drawState` copies it; `bindTexture`, called back during the draw,
    // reads it too.
    m_lastTransform = transform;
    const XDrawState state = drawState();
    const std::uint64_t time = toMilliseconds(m_currentTime);
    switch (m_drawingType) {
    case DrawingType::Sheet:
        m_file->RenderSheet(nativeMatrix(), m_drawingNo, state);
        break;
    case DrawingType::Scene:
        getXSprAni()->DrawScene(nativeMatrix(), m_drawingNo, time, isLooping(), state);
        break;
    case DrawingType::MultiScene:
        getXSprAni()->DrawMultiScene(nativeMatrix(), m_drawingNo, time, isLooping(), state);
        break;
    case DrawingType::None:
        break;
    }
}

// Fills a state that borrows from the sprite: the listener, the override lists and the callbacks
// all point back to it. It is therefore good for one draw only and must not outlive the sprite.
XDrawState CCZ4Sprite::drawState() {
    XDrawState state;
    state.transform = m_lastTransform;
    state.color = getZ4Color();
    state.effect = m_sheetEffect;
    state.textureListener = this;
    state.layerOverrides = &m_layerOverrides;
    if (m_drawingCellTarget) {
        state.onCell = [this](XDRAWINGCELLDESC* cell) {
            _callDrawingCellSelector(cell);
            return true;
        };
    }
    // What follows concerns multi-scenes alone; sheets and scenes keep the state's defaults for
    // it.
    if (m_drawingType != DrawingType::MultiScene)
        return state;

    state.scope = m_trackScope;
    state.tint = m_tintColor;
    state.trackOverrides = &m_trackOverrides;
    // The longest spine child in milliseconds, the same length that `UpdateSpineTransform` weighs
    // against the play time when it loops.
    state.spineLength = static_cast<std::uint32_t>(toMilliseconds(longestSpine()));
    if (m_drawingSceneTarget)
        state.onScene = [this](XDRAWINGSCENEDESC* scene) { _callDrawingSceneSelector(scene); };
    return state;
}

// Used for the art and for the linked spines alike, so that both get the same native scale and
// offset.
Mat3 CCZ4Sprite::nativeMatrix() const {
    return Mat3::MakeScale(m_nativeScale) * Mat3::MakeTranslate(m_nativeOffset);
}

void CCZ4Sprite::_callDrawingCellSelector(XDRAWINGCELLDESC* cell) {
    notify(m_drawingCellTarget, cell);
}

void CCZ4Sprite::_callDrawingSceneSelector(XDRAWINGSCENEDESC* scene) {
    notify(m_drawingSceneTarget, scene);
}

// Runs in the middle of a draw, through the listener set in `drawState`. Colour goes to unit 0 and
// the separate alpha to unit 1.
void CCZ4Sprite::bindTexture(bool useAlphaTexture, std::uint32_t texture, std::uint32_t alphaTexture) {
    GLProgram* program = getGLProgram();
    if (texture == 0 || !program)
        return;
    program->setUniformsForBuiltins(m_lastTransform);
    const bool separateAlpha = useAlphaTexture && alphaTexture != 0;
    if (separateAlpha) {
        gl::bindTexture2D(alphaTexture, 1);
        gl::forgetTexture(1);
    }
    gl::bindTexture2D(texture, 0);
    gl::forgetTexture(0);
    // Set on every call, also to 0, because a uniform keeps its value in the program and would
    // otherwise still hold that of the texture before.
    program->setUniformLocationWith1i(program->getUniformLocation(GLProgramCache::kUniformAlphaTexture),
                                      separateAlpha);
}

bool CCZ4Sprite::aniGetBoundingRect(Rect* out, bool applyNative) const {
    const std::optional<Rect> bounds = measure(m_drawingType, m_drawingNo, m_currentTime, applyNative);
    *out = bounds.value_or(Rect());
    return bounds.has_value();
}

Rect CCZ4Sprite::getBoundingRect(DrawingType type, int number, float time, bool applyNative) const {
    return measure(type, number, time, applyNative).value_or(Rect());
}

// An empty result means that there is nothing to measure, which `aniGetBoundingRect` reports as
// false; `getBoundingRect` turns it into an empty rectangle.
std::optional<Rect> CCZ4Sprite::measure(DrawingType type, int number, float time, bool applyNative) const {
    if (time < 0)
        return {};
    Vec2 min, max;
    bool found = false;
    const Z4XSprAni* animations = getXSprAni();
    // A sheet needs no time: an offset of (-10, -20) with a size of 30 by 40 spans up to (20, 20).
    // A missing sheet matches none of the branches and leaves `found` false.
    if (const Z4Sheet* sheet = type == DrawingType::Sheet ? getSheet(number) : nullptr) {
        min = sheet->offset;
        max = min + Vec2{sheet->width, sheet->height};
        found = true;
    } else if (animations && type == DrawingType::Scene) {
        found = animations->GetSceneBoundingArea(min, max, number, toMilliseconds(time), m_playLoop);
    } else if (animations && type == DrawingType::MultiScene) {
        found = animations->GetMSceneBoundingArea(min, max, number, toMilliseconds(time), m_playLoop);
    }
    if (!found)
        return {};
    const Rect bounds = Rect::fromEdges(min.x, min.y, max.x, max.y);
    return applyNative ? withNative(bounds) : bounds;
}

// Anchors count in parts of the size, so 1 is a full height: a base anchor of (0.5, -0.25) becomes
// (0.5, 0.75) for a sheet.
Vec2 CCZ4Sprite::pivotAnchor(const Rect& bounds) const {
    // A sheet hangs from its pivot: the anchor lies one height further up.
    return CCZ4AnimatedNode::pivotAnchor(bounds) + Vec2{0, m_drawingType == DrawingType::Sheet ? 1.0f : 0.0f};
}

} // namespace mirel2d
