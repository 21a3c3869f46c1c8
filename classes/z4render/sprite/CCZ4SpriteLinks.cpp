// The spine children of a sprite, and how they follow its tracks.

#include "z4/anim/Z4XSprAni.h"
#include "z4render/layer/CCZ4UIControl.h"
#include "z4render/spine/CCZ4Spine.h"
#include "z4render/sprite/CCZ4Sprite.h"

#include <algorithm>

namespace mirel2d {
namespace {

/// The box of the first clip-box track after `trackNo`.
const XTRACK_CLIPBOX* clipBoxAfter(const XMSceneData& multiScene, int trackNo) {
    const auto& tracks = multiScene.tracks;
    // `trackNo` must be a valid track. For the last one the range is empty and the result null.
    const auto found =
        std::ranges::find(tracks.begin() + trackNo + 1, tracks.end(), XTrackData::kClipBox, &XTrackData::kind);
    return found == tracks.end() ? nullptr : found->GetDataAsClipbox();
}

// Needs a script track: its free text names the pack file and the origin of its rectangle is
// passed along. Null when the track holds no script or the spine does not load, and
// `attachSpineLink` then adds no child.
CCZ4Spine* makeSpine(const XMSceneData& multiScene, int trackNo) {
    const XTrackData& track = multiScene.tracks[trackNo];
    const XTRACK_SCRIPT* script = track.GetDataAsScript();
    if (!script)
        return nullptr;
    auto* spine =
        CCZ4Spine::spineWithPackFileFromJson(track.freeText.c_str(), script->rect.ToRect().origin, &multiScene);
    if (!spine)
        return nullptr;
    if (const XTRACK_CLIPBOX* box = clipBoxAfter(multiScene, trackNo))
        spine->setClipRect(box->rect.ToRect());
    spine->setName(track.name);
    return spine;
}

} // namespace

// A new list on each call, so changes to the children do not disturb a loop over it.
std::vector<CCZ4Spine*> CCZ4Sprite::spineChildren() const {
    std::vector<CCZ4Spine*> spines;
    for (Node* child : getChildren()) {
        if (auto* spine = dynamic_cast<CCZ4Spine*>(child))
            spines.push_back(spine);
    }
    return spines;
}

// 0 without spine children, so the value can go straight into a maximum with the play time.
float CCZ4Sprite::longestSpine() const {
    float longest = 0;
    for (const CCZ4Spine* spine : spineChildren())
        longest = std::max(longest, spine->aniGetLength());
    return longest;
}

// With tracks 0 plain, 1 and 2 child spines and 3 a plain spine, 1 and 2 are linked to track 0,
// and 3 becomes the parent for later ones. A spine that is no child, or has no parent before it,
// is added but follows nothing. Earlier children and links stay, so a second call adds a second
// set.
void CCZ4Sprite::attachSpineLink(const char* multiSceneName) {
    const XMSceneData* multiScene = getMultiScene(multiSceneName);
    if (!multiScene)
        return;
    int parentTrackNo = -1;
    for (int trackNo = 0; trackNo < multiScene->GetTrackCount(); ++trackNo) {
        auto type = CCZ4UIControl::eType::None;
        bool isChild = false;
        CCZ4UIControl::getControlType(multiScene->tracks[trackNo].name, type, isChild);
        if (CCZ4Spine* spine = type == CCZ4UIControl::eType::Spine ? makeSpine(*multiScene, trackNo) : nullptr) {
            if (isChild && parentTrackNo >= 0)
                AddSpineLink(parentTrackNo, spine);
            addChild(spine, 0);
        }
        if (!isChild)
            parentTrackNo = trackNo;
    }
    // Gives the new spines a pose before the first draw, provided that a multi-scene is already
    // shown; the pose comes from that one, not from the name given here.
    UpdateSpineTransform();
}

// The pointer leads into the map and holds until the links are cleared.
std::vector<Node*>* CCZ4Sprite::FindSpineLinks(int trackNo) {
    const auto found = m_spineLinks.find(trackNo);
    return found == m_spineLinks.end() ? nullptr : &found->second;
}

// Changes the links only, not the children. The new node must also be a child of the sprite, or
// `followTrack` will not reach it.
void CCZ4Sprite::ReplaceSpineLink(Node* newNode, Node* oldNode) {
    for (auto& [trackNo, nodes] : m_spineLinks) {
        if (const auto found = std::ranges::find(nodes, oldNode); found != nodes.end())
            *found = newNode;
    }
}

void CCZ4Sprite::UpdateSpineTransform() {
    const XMSceneData* multiScene = m_spineLinks.empty() ? nullptr : getMultiScene(shownMultiScene());
    if (!multiScene)
        return;

    std::uint64_t time = toMilliseconds(m_currentTime);
    // The longer of the two sets the loop: with a play time of 2000 ms and a spine of 3000 ms it
    // is 3000, so the tracks do not restart before the spine is through. A length of 0 is not
    // wrapped.
    const auto loopLength =
        std::max(multiScene->playTime, static_cast<std::uint32_t>(toMilliseconds(longestSpine())));
    if (isLooping() && loopLength != 0)
        time = Z4XSprAni::WrapTime(time, loopLength, true);

    // Each end falls back by itself: an own scope of (2, -1) with a default of (0, 5) gives 2 to
    // 5.
    const XTrackScope byDefault = getXSprAni()->GetDrawingTrackScope();
    const XTrackScope scope{m_trackScope.first == -1 ? byDefault.first : m_trackScope.first,
                            m_trackScope.last == -1 ? byDefault.last : m_trackScope.last};
    for (int trackNo = 0; trackNo < multiScene->GetTrackCount(); ++trackNo) {
        if (!scope.Contains(trackNo))
            continue;
        const XOVERRIDEINFO& change = z4FindOverride(&m_trackOverrides, m_drawingNo, trackNo);
        // The resolved number is passed on, so a replaced track takes both links and pose from its
        // replacement, but the tint from its own record.
        followTrack(change.Resolve(trackNo), time, change.Tint(getZ4Color()));
    }
}

// On each early return the linked spines keep the matrix and colour they got last; they are not
// hidden.
void CCZ4Sprite::followTrack(int trackNo, std::uint64_t time, Z4ColorB color) {
    const std::vector<Node*>* linked = FindSpineLinks(trackNo);
    const XTrackData* track = aniGetTrack(trackNo);
    if (!linked || !track || track->exclusion != 0 || track->kind != XTrackData::kScene)
        return;
    std::uint32_t start = 0, end = 0;
    XPose pose;
    if (!getXSprAni()->CalcTrackPlayTime(m_drawingNo, track, start, end) || time < start || time > end ||
        !track->GetInterpol_Scene(time, pose))
        return;

    const Mat3 matrix = track->GetDataAsScene()->MatrixOf(pose) * nativeMatrix();
    // Clamped before it is scaled, as a product above 255 would not fit the byte: an alpha of 0.5
    // on 200 gives 100, and 1.5 leaves 200.
    color.a = static_cast<std::uint8_t>(std::clamp(pose.alpha, 0.0f, 1.0f) * color.a);
    // By way of the children, because a link outlives a node that was removed.
    for (CCZ4Spine* spine : spineChildren()) {
        if (std::ranges::find(*linked, spine) != linked->end())
            spine->updateSpineLink(matrix, color);
    }
}

} // namespace mirel2d
