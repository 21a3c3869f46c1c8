// The node that each type of control becomes.

#include "mirel2d/actions/NodeActions.h"
#include "mirel2d/actions/Sequence.h"
#include "z4/anim/FileLinkUtil.h"
#include "z4/anim/XTrackData.h"
#include "z4/file/Z4FileUtils.h"
#include "z4render/label/CCZ4TextTrack.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/layer/CCZ4WebViewLayer.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"
#include "z4render/node/CCZ4RecurseActions.h"
#include "z4render/scroll/CCZ4ScrollLayer.h"
#include "z4render/spine/CCZ4Spine.h"
#include "z4render/sprite/CCZ4SpriteActions.h"

using namespace mirel2d;

namespace {

using eType = CCZ4UIControl::eType;
using ePolicy = CCZ4UIMetaInfo::ePolicy;

// Anchor for controls: with it, the node's position is the middle of its rectangle.
constexpr Vec2 kMiddle{0.5f, 0.5f};

// Turns a scene's alpha into a byte and drops the fraction: 0.5 gives 127.5, so 127. The clamp
// comes first because casting a float outside 0 to 255 to a byte is undefined.
std::uint8_t opacityOf(const XTRACK_SCENE& scene) {
    return static_cast<std::uint8_t>(std::clamp(scene.alpha, 0.f, 1.f) * 255);
}

/// Puts a control into the middle of its rectangle; a child takes its parent's opacity.
void place(Node& node, const CCZ4ControlProperty& property) {
    node.setAnchorPoint(kMiddle);
    node.setPosition(property.center);
    // Without a parent the call returns false and the node keeps the opacity it had; the zero is
    // never applied.
    if (std::uint8_t opacity = 0; CCZ4UILayer::getInheritOpacity(property.parent, opacity))
        node.setOpacity(opacity);
}

// Hides the node at once, because the sequence itself does nothing visible until the delay is
// over. `then` runs after Show, so an animation passed there starts when the node appears, not
// while it is hidden.
void showAfter(Node& node, float delay, FiniteTimeAction* then = nullptr) {
    node.setVisible(false);
    node.runAction(Sequence::create({DelayTime::create(delay), Show::create(), then}));
}

// The layer sits at the rectangle's origin, unlike the controls that go through place, which are
// set by their middle. Null if the node could not be made.
template <class Layer>
Layer* createLayerIn(const Rect& rect) {
    auto* layer = ccz4CreateNode<Layer>();
    if (layer) {
        layer->setContentSize(rect.size);
        layer->setPosition(rect.origin);
    }
    return layer;
}

// The clipping rectangle is given with its origin, in the same coordinates as the layer's
// position, not as a rectangle that starts at zero.
CCZ4ClippingLayer* createClipIn(const Rect& rect) {
    auto* layer = createLayerIn<CCZ4ClippingLayer>(rect);
    if (layer)
        layer->setClippingRect(rect);
    return layer;
}

// Only a lower-case "h" at the very start makes the list horizontal. Any other text, "Horizontal"
// or an empty one included, gives a vertical list.
CCZ4ScrollLayer* createListIn(const Rect& rect, const XTRACK_SCRIPT& script) {
    const auto type = script.text.starts_with('h') ? eScrollLayerType::Horizontal : eScrollLayerType::Vertical;
    return CCZ4ScrollLayer::createScrollLayer(type, rect, nullptr, 0);
}

// The track's own font counts only if the track names one, the layer class is not switched to the
// default font, and the file exists under "font/". In every other case the default font is the
// answer. `track.text` is read unchecked, so call this for text tracks only.
std::string fontFileOf(const XTrackData& track) {
    if (track.text->hasFontFile && !CCZ4UILayer::s_usingDefaultFont4eTEXT) {
        std::string path = "font/" + track.fontFile;
        if (Z4FileUtils::IsFileExist(path))
            return path;
    }
    return CCZ4UILayer::s_defaultFontName;
}

} // namespace

Node* CCZ4UILayer::createDefaultControl(ControlProperty* property) {
    // The code below, createButtonControl included, uses m_uiSprite without asking again, so a
    // layer without its sprite has to leave here.
    const XTrackData* track = property && m_uiSprite ? property->track() : nullptr;
    if (!track)
        return nullptr;
    // The link is tested before the type: a track with a file link takes its node from the other
    // file, whatever control it is. Text and clip tracks with a link therefore become sprites.
    // unlinkedTextTrack applies the same test and must stay in step with this one.
    if (FileLinkUtil::CUrlParser link; CCZ4UIControl::getFileLinkInfo(track, m_fileName.c_str(), link))
        return createLinkedControl(link, *property);

    const Rect& rect = property->rect;
    switch (property->type) {
    case eType::Button:
        return createButtonControl(*track, *property);
    case eType::Scene:
        return createSceneControl(*track, *property);
    case eType::Text:
        // A text control has two forms. The text track is tried first; if it has no text data or
        // its font cannot be made, the track's script is shown instead.
        if (CCZ4Font* label = createTextLabel(*track, *property))
            return label;
        return createScriptLabel(*track, *property);
    case eType::WebView:
        return CCZ4WebViewLayer::createWebViewLayer(track->freeText, rect);
    case eType::Layer:
        return createLayerIn<CCZ4Layer>(rect);
    case eType::Scroll:
        // The direction of the list stands in the script, so a scroll track without one gives no
        // control.
        return track->script ? createListIn(rect, *track->script) : nullptr;
    case eType::Clip:
        return createClipIn(rect);
    case eType::Spine:
        if (track->freeText.empty())
            return nullptr;
        return CCZ4Spine::spineWithPackFileFromJson(track->freeText.c_str(), rect.origin,
                                                    m_uiSprite->getMultiScene(m_multiSceneName));
    default:
        return nullptr;
    }
}

// Makes a button for a button track and a playing sprite for every other type. The link's path is
// used as it stands if the file exists, otherwise it is moved to the default sprite folder.
Node* CCZ4UILayer::createLinkedControl(const FileLinkUtil::CUrlParser& link, ControlProperty& property) {
    const std::string path = Z4FileUtils::IsFileExist(link.path) ? link.path : changeToDefaultSprFolder(link.path);
    const char* file = path.c_str();
    const char* name = link.name.c_str();
    if (property.type == eType::Button) {
        const auto create = link.isMultiScene ? CCZ4MenuItemSprite::itemWithMultiSceneOfFile
                                              : CCZ4MenuItemSprite::itemWithSceneOfFile;
        // The last argument derives the names of the other states: for the linked name "buy" the
        // button looks for "buy_s" when pressed and "buy_d" when disabled.
        return placeLinkedButton(create(file, name, nullptr, nullptr, {}, true), &property);
    }

    CCZ4Sprite* sprite = link.isMultiScene ? CCZ4Sprite::spriteMultiSceneWithFile(file, name)
                                           : CCZ4Sprite::spriteSceneWithFile(file, name);
    if (!sprite)
        return nullptr;
    // The scale is fitted to the property's rectangle first; place then has the last word on
    // anchor and position.
    CCZ4UIControl::adjustNativeScaleWithBoundRect(sprite, &property);
    place(*sprite, property);
    sprite->setAniPlayLoop(m_metaInfo.matchPolicy(ePolicy::LoopScene, property.name));
    // A delayed sprite gets its play action at the end of the sequence, so that the opening frames
    // are not spent while it is hidden.
    if (const float delay = timelineDelay(property); delay > 0)
        showAfter(*sprite, delay, CCZ4InstPlay::create());
    else
        sprite->playAnimation();
    return sprite;
}

Node* CCZ4UILayer::placeLinkedButton(CCZ4MenuItemSprite* button, ControlProperty* property) {
    // When the fitting fails, the button goes back as it is, neither placed nor delayed.
    if (!CCZ4UIControl::adjustNativeScaleWithBoundRect(button, property))
        return button;
    place(*button, *property);
    if (const float delay = timelineDelay(*property); delay > 0)
        showAfter(*button, delay);
    return button;
}

// Seconds until a linked control appears. Zero means no wait, and comes from a missing track, from
// a name that the Timeline policy does not cover, or from a track that starts at once.
float CCZ4UILayer::timelineDelay(const ControlProperty& property) const {
    const XTrackData* track = property.track();
    return track && m_metaInfo.matchPolicy(ePolicy::Timeline, property.name)
               ? CCZ4Sprite::toSeconds(track->startTime)
               : 0;
}

Node* CCZ4UILayer::createButtonControl(const XTrackData& track, ControlProperty& property) {
    if (!track.scene)
        return nullptr;
    // The scene is looked up by name, not by number, because the button adds "_s" and "_d" to that
    // name to find its pressed and disabled scenes.
    const std::string scene(Utf8View(m_uiSprite->getSceneName(track.scene->sceneNo)));
    return placeSceneButton(
        CCZ4MenuItemSprite::itemWithSceneOfFile(m_fileName.c_str(), scene.c_str(), nullptr, nullptr, {}, true),
        &property);
}

Node* CCZ4UILayer::placeSceneButton(CCZ4MenuItemSprite* button, ControlProperty* property) {
    if (!button || !property)
        return button;
    if (property->scale != Vec2{1, 1})
        button->setNativeScale(property->scale);
    // Must come after setNativeScale, which measures the button anew and moves it to the middle of
    // its art. In the other order the control would lose its place in the layout.
    place(*button, *property);
    return adjustTrackAnimation(button, property);
}

Node* CCZ4UILayer::createSceneControl(const XTrackData& track, ControlProperty& property) {
    CCZ4Sprite* sprite =
        track.scene ? CCZ4Sprite::spriteSceneWithFile(m_fileName.c_str(), track.scene->sceneNo) : nullptr;
    if (!sprite)
        return nullptr;
    sprite->setNativeScale(property.scale);
    sprite->makeContentToCenter(0);
    place(*sprite, property);
    // adjustTrackAnimation leaves children alone, so a child is started here and keeps the opacity
    // that place took from its parent. A control without a parent takes the alpha of its own scene
    // and the motion of its track.
    if (property.parent) {
        sprite->playAnimation();
    } else {
        sprite->setOpacity(opacityOf(*track.scene));
        adjustTrackAnimation(sprite, &property);
    }
    // Only ever switches looping on; a scene outside the policy keeps the sprite's own setting.
    if (m_metaInfo.matchPolicy(ePolicy::LoopScene, property.name))
        sprite->setAniPlayLoop(true);
    return sprite;
}

// Null when the track holds no text or the font cannot be made, which sends createDefaultControl
// on to createScriptLabel.
CCZ4Font* CCZ4UILayer::createTextLabel(const XTrackData& track, const ControlProperty& property) const {
    const XTRACK_TEXT* text = track.GetDataAsText();
    CCZ4Font* label = text ? CCZ4Font::fontWithFile(fontFileOf(track), text->fontSize, getFontQuality()) : nullptr;
    if (!label)
        return nullptr;
    label->setTextEncoding(true);
    place(*label, property);
    if (text->hasText)
        label->setText(track.labelText);
    ccz4ApplyTextTrack(*label, *text, property.rect.size);
    // The options for the label are read from the free text, while the words that it shows come
    // from labelText.
    if (text->hasScript)
        label->setRelativeScale(scriptHaveRelativeScale(track.freeText));
    return label;
}

// Uses the layer's font name and size, not the track's. The free text serves twice here: it is
// what the label shows, and it is searched for the relativeScale option.
CCZ4Font* CCZ4UILayer::createScriptLabel(const XTrackData& track, const ControlProperty& property) const {
    CCZ4Font* label =
        track.script ? CCZ4Font::fontWithFile(getFontName(), getFontSize(), getFontQuality()) : nullptr;
    if (!label)
        return nullptr;
    place(*label, property);
    label->setLayoutContent(property.rect.size, CCZ4Font::kAlignLeft, CCZ4Font::kVertCenter);
    label->setText(track.freeText);
    label->setRelativeScale(scriptHaveRelativeScale(track.freeText));
    return label;
}

// Gives a control without a parent the motion of its track. The node comes back in every case,
// null included, so callers can return the result directly.
Node* CCZ4UILayer::adjustTrackAnimation(Node* node, ControlProperty* property) {
    const XTrackData* track = node && property && !property->parent ? property->track() : nullptr;
    if (!track)
        return node;
    // A track that starts at time zero is visible from the first frame, so its alpha has to be
    // right before the motion takes its first step.
    if (track->startTime == 0 && track->scene)
        ccz4RecursiveSetOpacity(node, opacityOf(*track->scene), false, true);
    if (Sequence* motion = getTrackAction(property->trackIndex, true)) {
        // The action would hide it too, but a frame may be drawn before its first step.
        if (track->startTime > 0)
            node->setVisible(false);
        node->runAction(motion);
    }
    return node;
}

// `opacity` stays untouched when there is no node, so the caller must look at the result first.
bool CCZ4UILayer::getInheritOpacity(const Node* node, std::uint8_t& opacity) {
    if (node)
        opacity = node->getOpacity();
    return node != nullptr;
}

// The track of a text control that really became a label. A text track with a file link was turned
// into a sprite by createLinkedControl, so it gives null, as does any other type.
const XTrackData* CCZ4UILayer::unlinkedTextTrack(const ControlProperty* property) const {
    const XTrackData* track = property && property->type == eType::Text ? property->track() : nullptr;
    FileLinkUtil::CUrlParser link;
    return CCZ4UIControl::getFileLinkInfo(track, m_fileName.c_str(), link) ? nullptr : track;
}

const XTRACK_SCRIPT* CCZ4UILayer::getTextScript(const ControlProperty* property) const {
    const XTrackData* track = unlinkedTextTrack(property);
    return track ? track->GetDataAsScript() : nullptr;
}

const XTRACK_TEXT* CCZ4UILayer::getTextTrackData(const ControlProperty* property) const {
    const XTrackData* track = unlinkedTextTrack(property);
    return track ? track->GetDataAsText() : nullptr;
}
