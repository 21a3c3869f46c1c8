/*
 * Builds a button from up to three sprites, for the normal, pressed and disabled states, and runs
 * its press effect, click sound and greying. The ways to create it from scenes, multi-scenes or
 * sheets all end in initWithSprite, where autoInitByToolRelated fits the images to a bounding
 * rectangle. Images set later take over the layout of the ones they replace. A press stores the
 * scale and rotation as the base, and the release or the activation brings them back.
 * kPressActionTag marks whatever press action is running, so that a new press can tell an
 * unfinished effect from a button at rest.
 */
#include "z4render/menu/CCZ4MenuItemSprite.h"

#include "TextFormat.h"
#include "mirel2d/actions/Ease.h"
#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "mirel2d/base/Log.h"
#include "z4/anim/XSceneData.h"
#include "z4/anim/XTrackData.h"
#include "z4render/CCZ4AudioHelper.h"
#include "z4render/label/CCZ4Font.h"
#include "z4render/node/CCZ4RecurseActions.h"

#include <utility>

namespace mirel2d {
namespace {

using DrawingType = CCZ4Sprite::DrawingType;

// Colour of a disabled button that has no image of its own for that state.
constexpr Color3B kGreyed{190, 190, 190};
constexpr float kPressSeconds = 0.6f;
constexpr float kReleaseSeconds = 0.1f;

/// Shows and plays the named scene or multi-scene; false, and no report, when the file lacks it.
bool showIfPresent(CCZ4Sprite& sprite, DrawingType type, const char* name) {
    if (type == DrawingType::Scene)
        return sprite.getScene(name) && sprite.setSceneWithName(name, true);
    return sprite.getMultiScene(name) && sprite.setMultiSceneWithName(name, true);
}

// Null for an empty name or one that the file lacks. The button then simply has no image for that
// state.
CCZ4Sprite* optionalImage(DrawingType type, const char* file, const std::string& name) {
    CCZ4Sprite* sprite = name.empty() ? nullptr : CCZ4Sprite::spriteWithFile(file);
    return sprite && showIfPresent(*sprite, type, name.c_str()) ? sprite : nullptr;
}

/// A sprite even when the file lacks the name, which the sprite then reports.
CCZ4Sprite* replacementImage(bool (CCZ4Sprite::*show)(const char*, bool), const char* file, const char* name) {
    // A null name gives a null sprite, which the setters take as "keep the present image".
    CCZ4Sprite* sprite = name ? CCZ4Sprite::spriteWithFile(file) : nullptr;
    if (sprite)
        (sprite->*show)(name, true);
    return sprite;
}

// A negative number, such as -1, stands for no image.
CCZ4Sprite* sheetImage(const char* file, int sheetNo) {
    CCZ4Sprite* sprite = sheetNo >= 0 ? CCZ4Sprite::spriteWithFile(file) : nullptr;
    if (sprite)
        sprite->setSheet(sheetNo);
    return sprite;
}

// Lets a new image sit exactly where the old one did, so that a swap does not move the button's
// art.
void takeOverLayout(CCZ4Sprite& sprite, const CCZ4Sprite* from) {
    if (!from)
        return;
    sprite.setContentSize(from->getContentSize());
    sprite.setNativeOffset(from->getNativeOffset());
    sprite.setTag(from->getTag());
}

/// A button on a button answers for its own labels.
void dimLabelsBelow(Node& node, bool dimmed) {
    for (Node* child : node.getChildren()) {
        if (auto* label = dynamic_cast<CCZ4Font*>(child))
            label->setDimmed(dimmed);
        // The walk stops at a nested menu item but goes on through all other nodes, labels
        // included.
        if (!dynamic_cast<MenuItem*>(child))
            dimLabelsBelow(*child, dimmed);
    }
}

} // namespace

CCZ4MenuItemSprite* CCZ4MenuItemSprite::itemWithMultiSceneOfFile(const char* file, const char* normal,
                                                                 const char* selected, const char* disabled,
                                                                 Callback callback, bool deriveStateNames) {
    return makeInitialized<CCZ4MenuItemSprite>(&CCZ4MenuItemSprite::initWithMultiSceneOfFile, file, normal,
                                               selected, disabled, std::move(callback), deriveStateNames);
}

CCZ4MenuItemSprite* CCZ4MenuItemSprite::itemWithSceneOfFile(const char* file, const char* normal,
                                                            const char* selected, const char* disabled,
                                                            Callback callback, bool deriveStateNames) {
    return makeInitialized<CCZ4MenuItemSprite>(&CCZ4MenuItemSprite::initWithSceneOfFile, file, normal, selected,
                                               disabled, std::move(callback), deriveStateNames);
}

CCZ4MenuItemSprite* CCZ4MenuItemSprite::itemWithSheetOfFile(const char* file, int normal, int selected,
                                                            int disabled, Callback callback) {
    return makeInitialized<CCZ4MenuItemSprite>(&CCZ4MenuItemSprite::initWithSheetOfFile, file, normal, selected,
                                               disabled, std::move(callback));
}

CCZ4MenuItemSprite* CCZ4MenuItemSprite::itemWithSprite(CCZ4Sprite* normal, CCZ4Sprite* selected,
                                                       CCZ4Sprite* disabled, Callback callback) {
    return makeInitialized<CCZ4MenuItemSprite>(&CCZ4MenuItemSprite::initWithSprite, normal, selected, disabled,
                                               std::move(callback));
}

bool CCZ4MenuItemSprite::initWithMultiSceneOfFile(const char* file, const char* normal, const char* selected,
                                                  const char* disabled, Callback callback, bool deriveStateNames) {
    return initWithNames(DrawingType::MultiScene, file, normal, selected, disabled, std::move(callback),
                         deriveStateNames);
}

bool CCZ4MenuItemSprite::initWithSceneOfFile(const char* file, const char* normal, const char* selected,
                                             const char* disabled, Callback callback, bool deriveStateNames) {
    return initWithNames(DrawingType::Scene, file, normal, selected, disabled, std::move(callback),
                         deriveStateNames);
}

// Shared by the scene and multi-scene forms. The file and the normal name must not be null, but an
// empty normal name is accepted and gives a button without a normal image.
bool CCZ4MenuItemSprite::initWithNames(DrawingType type, const char* file, const char* normal, const char* selected,
                                       const char* disabled, Callback callback, bool deriveStateNames) {
    if (!file || !normal)
        return false;
    const char* kind = type == DrawingType::Scene ? "Scene" : "MultiScene";
    setName(formatText("Q9 Button :%s %s : %s", file, kind, normal));

    std::string selectedName(Utf8View{selected});
    std::string disabledName(Utf8View{disabled});
    CCZ4Sprite* normalImage = *normal ? CCZ4Sprite::spriteWithFile(file) : nullptr;
    // A missing normal scene is logged, yet the button is still built with that sprite. No state
    // names are derived then; the names passed in stay in force.
    if (normalImage && !showIfPresent(*normalImage, type, normal)) {
        systemLog(LogPriority::Error, "mirel2d assert", "%s function:initWith%sOfFile line:%d",
                  "Z4RenderMirel/CCZ4Menu", kind, __LINE__);
    } else if (normalImage && deriveStateNames) {
        // For "ok" the pressed image is "ok_s" and the disabled one "ok_d". These replace any
        // names that the caller gave; optionalImage passes over those that the file lacks.
        selectedName = std::string(normal) + "_s";
        disabledName = std::string(normal) + "_d";
    }
    return initWithSprite(normalImage, optionalImage(type, file, selectedName),
                          optionalImage(type, file, disabledName), std::move(callback));
}

bool CCZ4MenuItemSprite::initWithSheetOfFile(const char* file, int normal, int selected, int disabled,
                                             Callback callback) {
    // Only the normal sheet is required; the other two may be negative.
    if (!file || normal < 0)
        return false;
    setName(formatText("Q9 Button :%s normalSheet : %d", file, normal));
    return initWithSprite(sheetImage(file, normal), sheetImage(file, selected), sheetImage(file, disabled),
                          std::move(callback));
}

bool CCZ4MenuItemSprite::initWithSprite(CCZ4Sprite* normal, CCZ4Sprite* selected, CCZ4Sprite* disabled,
                                        Callback callback) {
    if (!initWithNormalSprite(normal, selected, disabled, std::move(callback)))
        return false;
    // With an image for the disabled state, that image shows the difference and no grey is set
    // here.
    if (!disabled)
        m_disabledColor = kGreyed;
    // Needs the images in place, so it follows initWithNormalSprite. Its result is not passed on:
    // a button without a normal sprite is not an error here.
    autoInitByToolRelated();
    return true;
}

// Swaps the images of an existing button. Unlike the init methods it derives no state names, and a
// null name leaves that state's image as it is.
void CCZ4MenuItemSprite::setMultiSceneOfFile(const char* file, const char* normal, const char* selected,
                                             const char* disabled) {
    const auto show = &CCZ4Sprite::setMultiSceneWithName;
    setSprites(replacementImage(show, file, normal), replacementImage(show, file, selected),
               replacementImage(show, file, disabled));
}

void CCZ4MenuItemSprite::setSceneOfFile(const char* file, const char* normal, const char* selected,
                                        const char* disabled) {
    const auto show = &CCZ4Sprite::setSceneWithName;
    setSprites(replacementImage(show, file, normal), replacementImage(show, file, selected),
               replacementImage(show, file, disabled));
}

void CCZ4MenuItemSprite::setSheetOfFile(const char* file, int normal, int selected, int disabled) {
    setSprites(sheetImage(file, normal), sheetImage(file, selected), sheetImage(file, disabled));
}

// The normal image goes first, because the other two take their layout from it when they have no
// predecessor.
void CCZ4MenuItemSprite::setSprites(CCZ4Sprite* normal, CCZ4Sprite* selected, CCZ4Sprite* disabled) {
    setNormalSprite(normal);
    setSelectedSprite(selected);
    setDisabledSprite(disabled);
}

void CCZ4MenuItemSprite::setNormalSprite(CCZ4Sprite* sprite) {
    if (!sprite)
        return;
    // Must run before setNormalImage, while getNormalSprite still returns the old image.
    takeOverLayout(*sprite, getNormalSprite());
    setNormalImage(sprite);
}

void CCZ4MenuItemSprite::setSelectedSprite(CCZ4Sprite* sprite) {
    if (!sprite)
        return;
    // A first pressed image has no predecessor, so it takes the layout of the normal one.
    takeOverLayout(*sprite, getSelectedSprite() ? getSelectedSprite() : getNormalSprite());
    setSelectedImage(sprite);
}

void CCZ4MenuItemSprite::setDisabledSprite(CCZ4Sprite* sprite) {
    if (!sprite)
        return;
    takeOverLayout(*sprite, getDisabledSprite() ? getDisabledSprite() : getNormalSprite());
    setDisabledImage(sprite);
}

// Null also when the image is some other kind of node; callers must check.
CCZ4Sprite* CCZ4MenuItemSprite::getNormalSprite() const {
    return dynamic_cast<CCZ4Sprite*>(getNormalImage());
}

CCZ4Sprite* CCZ4MenuItemSprite::getSelectedSprite() const {
    return dynamic_cast<CCZ4Sprite*>(getSelectedImage());
}

CCZ4Sprite* CCZ4MenuItemSprite::getDisabledSprite() const {
    return dynamic_cast<CCZ4Sprite*>(getDisabledImage());
}

// Replaces the default swelling with an action of the caller's. The tag is what lets
// beginPressEffect and undoPressEffect find and stop it. Null is ignored and so does not bring the
// default back.
void CCZ4MenuItemSprite::setSelectedAction(Action* action) {
    if (!action)
        return;
    stopActionByTag(kPressActionTag);
    action->setTag(kPressActionTag);
    m_selectedAction = action;
}

void CCZ4MenuItemSprite::setNativeScale(const Vec2& scale) {
    for (CCZ4Sprite* image : {getNormalSprite(), getSelectedSprite(), getDisabledSprite()}) {
        if (image)
            image->setNativeScale(scale);
    }
    // The bounds depend on the native scale, so they are measured again. This also moves the
    // button to the middle of its bounds: set the position after the scale, not before.
    autoInitByToolRelated();
}

// Measures the normal image, makes the button as large as its bounds, and starts the animations.
// Returns false, with nothing changed, if there is no normal sprite.
bool CCZ4MenuItemSprite::autoInitByToolRelated() {
    CCZ4Sprite* normal = getNormalSprite();
    if (!normal)
        return false;
    normal->setNativeOffset({});
    normal->setPreviousTime(normal->getCurrentTime());
    Rect bound = normal->getBoundingRect(normal->getDrawingType(), normal->getDrawingNo(), 0, true);
    // May replace `bound` with the rectangle marked in the art, so position and size are taken
    // only afterwards.
    setBoundRect(normal, bound);
    setPosition(bound.center());
    setContentSize(bound.size);
    normal->setAniPlayLoop(true);
    normal->playAnimation();

    // The pressed image plays once per press, while the disabled one loops.
    for (const auto& [image, loops] :
         {std::pair{getSelectedSprite(), false}, std::pair{getDisabledSprite(), true}}) {
        if (!image)
            continue;
        image->jumpTo(0);
        image->setAniPlayLoop(loops);
        image->playAnimation();
        // `bound` still holds the normal image's rectangle when the first image gets here. An
        // image without a mark is fitted to it; one with a mark of its own overwrites it. The
        // button's size no longer changes.
        setBoundRect(image, bound);
    }
    return true;
}

// `bound` goes in as the fallback and comes out as the rectangle used. A layer named kZ4BoundName
// is preferred; a multi-scene may carry a script track of that name instead. With neither, the
// caller's rectangle stays.
void CCZ4MenuItemSprite::setBoundRect(CCZ4Sprite* image, Rect& bound) {
    if (!image)
        return;
    // The mark is measured in the art's own space: an earlier offset would shift the image twice.
    image->setNativeOffset({});
    if (image->aniGetLayer(kZ4BoundName)) {
        bound = image->aniGetLayerBound(kZ4BoundName, 0, true);
    } else if (image->getDrawingType() == DrawingType::MultiScene) {
        // The track's rectangle is unscaled, so the native scale is applied here: at a scale of 2,
        // a mark at 10, 20 with size 100 by 40 becomes 20, 40 with size 200 by 80.
        if (const XTRACK_SCRIPT* mark = image->getScriptInfo(image->getDrawingNo(), kZ4BoundName))
            bound =
                Mat4::scaling(image->getNativeScale().x, image->getNativeScale().y).transform(mark->rect.ToRect());
    }
    image->adjustContentWithBound(bound, {0, 0});
}

// Shows the pressed state. An action from setSelectedAction runs whether or not there is a pressed
// image; the default swelling is only for buttons that have neither.
void CCZ4MenuItemSprite::selected() {
    if (!isEnabled())
        return;
    MenuItemSprite::selected();
    CCZ4Sprite* image = getSelectedSprite();
    if (image) {
        // Rewinds, since the animation was stopped somewhere along the way at the last release.
        image->jumpTo(0);
        image->playAnimation();
    }
    // Has to store the base before any action below starts to change it.
    beginPressEffect();
    if (m_selectedAction) {
        runAction(m_selectedAction);
    } else if (!image) {
        // From the base scale, or quick presses would let the button grow and grow.
        const Vec2 swollen{m_baseScale.x * m_pressScale.x, m_baseScale.y * m_pressScale.y};
        // With a base scale of 2 and a press scale of 1.1 the target is 2.2, however often the
        // button is pressed.
        Action* swell = Ease::create(Curve::ElasticOut, ScaleTo::create(kPressSeconds, swollen.x, swollen.y));
        swell->setTag(kPressActionTag);
        runAction(swell);
    }
}

void CCZ4MenuItemSprite::unselected() {
    if (!isEnabled())
        return;
    MenuItemSprite::unselected();
    CCZ4Sprite* image = getSelectedSprite();
    if (image)
        image->stopAnimation();
    // A button with a pressed image and no action of its own never changed its scale, so there is
    // nothing to undo.
    if (!image || m_selectedAction)
        undoPressEffect();
}

void CCZ4MenuItemSprite::activate() {
    if (!isEnabled())
        return;
    // Jumps back to the base instead of gliding. Reset and sound come before the base class, whose
    // callback may remove the button; nothing is touched after it.
    resetToBase();
    playClickSound();
    MenuItemSprite::activate();
}

void CCZ4MenuItemSprite::setEnabled(bool enabled) {
    // More than a shortcut: disabling twice would store the grey as m_enabledColor, and the button
    // would stay grey when enabled again.
    if (enabled == isEnabled())
        return;
    if (!enabled) {
        m_enabledColor = getColor();
        // It will not hear the finger lift, and would stay swollen.
        if (isSelected())
            CCZ4MenuItemSprite::unselected();
    }
    // The colour reaches the children too. The flag itself changes last, because unselected above
    // does nothing once the button is disabled.
    ccz4RecursiveSetColor(this, enabled ? m_enabledColor : m_disabledColor, false, true);
    MenuItemSprite::setEnabled(enabled);
}

void CCZ4MenuItemSprite::visit(Renderer* renderer, const Mat4& parentTransform, std::uint32_t flags) {
    // The old value buys one more pass after the dimming ends, which brings the labels back to
    // normal. While it lasts, the walk is repeated on each visit, so labels added meanwhile are
    // dimmed as well; otherwise the children are not walked at all.
    const bool wereDimmed = std::exchange(m_captionsDimmed, dimsCaptions());
    if (m_captionsDimmed || wereDimmed)
        dimLabelsBelow(*this, m_captionsDimmed);
    MenuItemSprite::visit(renderer, parentTransform, flags);
}

// Stores the base only when no press action is running. During a swell or its undoing the scale is
// somewhere in between, say 1.05 for a base of 1, and storing that would make the button grow with
// quick presses. In that case the action is stopped and the earlier base stays valid.
void CCZ4MenuItemSprite::beginPressEffect() {
    if (getActionByTag(kPressActionTag)) {
        stopActionByTag(kPressActionTag);
        return;
    }
    m_baseScale = {getScaleX(), getScaleY()};
    m_baseRotation = getRotation();
}

void CCZ4MenuItemSprite::undoPressEffect() {
    stopActionByTag(kPressActionTag);
    Action* undo = Spawn::create({ScaleTo::create(kReleaseSeconds, m_baseScale.x, m_baseScale.y),
                                  RotateTo::create(kReleaseSeconds, m_baseRotation)});
    // Carries the same tag as the press, so a new press during the return is recognised and keeps
    // the old base.
    undo->setTag(kPressActionTag);
    runAction(undo);
}

void CCZ4MenuItemSprite::resetToBase() {
    // Ends every action on the button, not just the press effect, so a motion that someone else
    // started on it stops too.
    stopAllActions();
    setScale(m_baseScale.x, m_baseScale.y);
    setRotation(m_baseRotation);
}

void CCZ4MenuItemSprite::playClickSound() const {
    // An empty name means a silent button.
    if (!m_clickSound.empty())
        CCZ4AudioHelper::sharedHelper()->playEffect(m_clickSound.c_str(), false, 1, 1);
}

} // namespace mirel2d
