// From the tracks of a multi-scene to control records, controls and decoration.

#include "z4/anim/XMSceneData.h"
#include "z4/anim/XSceneData.h"
#include "z4/text/Z4StringUtil.h"
#include "z4render/layer/CCZ4UILayer.h"
#include "z4render/menu/CCZ4Menu.h"
#include "z4render/menu/CCZ4MenuItemSprite.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

namespace {

using eType = CCZ4UIControl::eType;

// makeControlProperty cuts longer track names to this length. Names that agree up to there become
// one name, and the look-up maps then keep the later control.
constexpr std::size_t kMaxNameLength = 63;
constexpr int kAboveButtonImages = 1;

/// Where a track shows its scene; a turn of the track does not count.
Rect sceneRect(const CCZ4Sprite& uiSprite, const XTRACK_SCENE& scene) {
    // A layer of this name inside the scene sets the area by hand and takes precedence over the
    // extent of the art.
    const XLayerData* mark = uiSprite.getLayer(scene.sceneNo, kZ4BoundName);
    const Rect art = mark ? mark->GetBoundingRect(0).ToRect()
                          : uiSprite.getBoundingRect(CCZ4Sprite::DrawingType::Scene, scene.sceneNo, 0, false);
    // Scaling comes before moving. Art at (-20, -10) of 40 by 20, with scale 2 and position (100,
    // 50), gives (60, 30) of 80 by 40.
    return {art.origin.x * scene.scale.x + scene.position.x, art.origin.y * scene.scale.y + scene.position.y,
            art.size.width * scene.scale.x, art.size.height * scene.scale.y};
}

/// Takes rectangle and scale from the records that count for the control's type. False when the track is no
/// control.
bool measureControl(CCZ4ControlProperty& property, const XTrackData& track) {
    const auto takeScene = [&] {
        if (!track.scene)
            return;
        property.rect = sceneRect(*property.sprite, *track.scene);
        property.scale = track.scene->scale;
    };
    const auto takeScript = [&] {
        if (track.script)
            property.rect = track.script->rect.ToRect();
    };

    switch (property.type) {
    case eType::Bound:
    case eType::Meta:
        return false;
    case eType::Button:
    case eType::Scene:
        if (CCZ4UIControl::isScriptTrack(&track))
            takeScript();
        else
            takeScene();
        // A missing record does not disqualify a track of a known type: its rectangle then stays
        // empty, as makeControlProperty has reset it.
        return true;
    case eType::Text:
        if (track.text)
            property.rect = track.text->rect.ToRect();
        else
            takeScript();
        return true;
    case eType::Scroll:
    case eType::WebView:
    case eType::Custom:
    case eType::Clip:
        takeScript();
        return true;
    default:
        // The script comes second on purpose: a track with both records gets its rectangle from
        // the script and its scale from the scene.
        takeScene();
        takeScript();
        // Words outside the dictionary end here too, and a tag plus a scene or script is enough
        // for them, so a derived layer can create the control. A plain name such as "bg" fails and
        // stays decoration.
        return (track.scene || track.script) && !CCZ4UILayer::typeTokenFromString(property.name).empty();
    }
}

bool marksUIRect(const XTrackData& track) {
    // The tag is looked for in the script's text, not in the name of the track.
    return track.script && z4stricmp(CCZ4UILayer::typeTokenFromString(track.script->text), kZ4BoundName) == 0;
}

} // namespace

bool CCZ4UILayer::initWithMultiSceneOfFile(const char* file, const char* multiScene) {
    if (m_uiNode)
        return false;
    m_fileName = Utf8View(file);
    m_multiSceneName = Utf8View(multiScene);
    if (!CCZ4Layer::init() || !createUIFromMultiScene(m_fileName.c_str(), m_multiSceneName.c_str()))
        return false;
    // Enabling follows the build, so presses are dropped until all controls exist.
    enableUI(true);
    hideListedControls();
    return true;
}

void CCZ4UILayer::hideListedControls() {
    std::string names;
    if (!m_metaInfo.getProperty("trackhide", names, true))
        return;
    // A value of "<btn>ok", "<text>title" is cut at the comma, then quotes and blanks are trimmed
    // from each piece. The controls are only made invisible; getControl still finds them, unlike
    // after setControlInUse.
    for (std::string& name : _split(names, ",")) {
        _trim(name, "\" \t");
        if (Node* control = getControl(name))
            control->setVisible(false);
    }
}

bool CCZ4UILayer::createUIFromMultiScene(const char* file, const char* multiScene) {
    if (m_uiNode || m_uiSprite)
        return false;
    m_uiSprite = CCZ4Sprite::spriteMultiSceneWithFile(file, multiScene);
    if (!m_uiSprite)
        return false;
    m_uiSprite->setVisible(false);
    m_uiNode = CCZ4Node::node();
    addChild(m_uiNode);

    const XMSceneData& tracks = *m_uiSprite->getMultiScene(m_uiSprite->getDrawingNo());
    // Meta information is read in a pass of its own, so control factories can use it even when its
    // track lies behind theirs.
    for (const XTrackData& track : tracks.tracks) {
        if (CCZ4UIControl::isMetaTrack(&track))
            m_metaInfo.load(track.freeText);
    }
    // These bounds are the default. createControls may replace them with a marked rectangle, so it
    // has to run between this call and the placement.
    m_uiSprite->aniGetBoundingRect(&m_uiRect, true);
    createControls(tracks);
    adjustUINodeToPivot(true);
    return true;
}

void CCZ4UILayer::createControls(const XMSceneData& multiScene) {
    int decorationStart = -1; // The track behind the last control; -1 is a scope's "from the first".
    // Decoration is cut into runs between controls. With seven tracks and controls at 3 and 4, the
    // sprites get the scopes -1 to 2 and, after the loop, 5 to 6; nothing lies between the two
    // controls.
    for (int trackNo = 0; trackNo < multiScene.GetTrackCount(); ++trackNo) {
        const XTrackData& track = multiScene.tracks[trackNo];
        ControlProperty record;
        record.trackIndex = trackNo;
        record.sprite = m_uiSprite;
        if (!makeControlProperty(&record, track.name)) {
            if (marksUIRect(track))
                m_uiRect = track.script->rect.ToRect();
            // decorationStart is not moved, so the track stays part of the current decoration run.
            continue;
        }

        // Growing a deque at its end leaves its elements in place, so the pointers kept in
        // m_propertiesByName and given to factories stay valid.
        ControlProperty& property = m_controlProperties.emplace_back(std::move(record));
        m_propertiesByName[property.name] = &property;
        // The decoration is added before the control because siblings of equal order are drawn as
        // they were added.
        if (trackNo > 0 && decorationStart < trackNo)
            addEffectSprite(decorationStart, trackNo - 1);
        // The result may be null. The record can still be found by name then, and the track is
        // left out of the decoration all the same.
        Node* control = onCreateControl(&property);
        addControl(control, property.name, property.parent);
        decorationStart = trackNo + 1;
    }
    if (decorationStart < multiScene.GetTrackCount())
        addEffectSprite(decorationStart, multiScene.GetTrackCount() - 1);
}

void CCZ4UILayer::addEffectSprite(int firstTrack, int lastTrack) {
    // One sprite holds one scope, so each run needs another instance of the same multi-scene.
    CCZ4Sprite* sprite =
        CCZ4Sprite::spriteMultiSceneWithFile(m_uiSprite->getFileName(), m_uiSprite->getDrawingNo());
    if (!sprite)
        return;
    m_effectSprites.emplace_back(sprite);
    sprite->setMultiSceneDrawingTrackScope(firstTrack, lastTrack);
    sprite->playAnimation();
    m_uiNode->addChild(sprite);
}

bool CCZ4UILayer::makeControlProperty(ControlProperty* property, Utf8View name) {
    const XTrackData* track = property && m_uiSprite && !name.empty() ? property->track() : nullptr;
    if (!track)
        return false;
    property->name = name.substr(0, kMaxNameLength);
    property->rect = {};
    property->scale = {1, 1};
    bool isChild = false;
    // Name and type must be set before measuring, since measureControl chooses by both.
    CCZ4UIControl::getControlType(property->name, property->type, isChild);
    if (!measureControl(*property, *track))
        return false;

    if (isChild)
        property->parent = hasControl(m_lastParentName) ? getControl(m_lastParentName) : nullptr;
    else
        m_lastParentName = property->name;
    if (const Node* parent = property->parent)
        property->rect.origin = parent->convertToNodeSpace(m_uiNode->convertToWorldSpace(property->rect.origin));
    property->center = property->rect.center();
    return true;
}

bool CCZ4UILayer::addControl(Node* node, Utf8View name, Node* parent) {
    if (!node || !m_uiNode)
        return false;
    // This list holds the reference that keeps the plain pointers in the two maps valid.
    m_controlNodes.emplace_back(node);
    m_namesByNode[node] = name;
    m_nodesByName[std::string(name)] = node;

    if (auto* item = dynamic_cast<MenuItem*>(node)) {
        // The callback holds the layer by plain pointer. A counted one would form a cycle, as the
        // layer holds the item.
        item->setCallback([this](Ref* sender) { defaultMenuCallback(sender); });
        // From here `node` is the menu, which goes into the tree, while the maps above keep the
        // item.
        node = CCZ4Menu::menuWithItem(item);
        node->setContentSize(m_uiNode->getContentSize());
    } else if (auto* label = dynamic_cast<CCZ4Font*>(node)) {
        if (const auto* sprite = dynamic_cast<CCZ4Sprite*>(parent))
            label->setNativeScale(sprite->getNativeScale());
    }

    if (dynamic_cast<CCZ4MenuItemSprite*>(parent))
        parent->addChild(node, kAboveButtonImages);
    else
        (parent ? parent : m_uiNode.get())->addChild(node);
    return true;
}
