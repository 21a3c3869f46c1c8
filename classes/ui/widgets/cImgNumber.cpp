/*
 * Spells a text with one sprite per character, set in a row that can be shrunk and aligned in a
 * box. Each new text throws the old letters away: SetNumber walks through the characters,
 * addLetter builds a sprite of the whole art and hides the named parts that belong to other
 * characters, and placeInBox then scales and shifts the node. The two animations are scheduled
 * callbacks on top of that. One counts a value and sets the text again at each step, the other
 * starts the animations of letters that are already there.
 */
#include "ui/widgets/cImgNumber.h"

#include "cUtil.h"
#include "ui/widgets/CCZ4SpriteACT.h"
#include "z4/anim/XMSceneData.h"
#include "z4/anim/XSceneData.h"
#include "z4/text/Z4StringUtil.h"
#include "z4render/node/CCZ4RecurseActions.h"

#include <algorithm>

using namespace mirel2d;
using namespace ImgNumberDefine;

namespace {

constexpr int kKoreanGroupDigits = 4;

/// Holds any sum or difference of two amounts.
using Wide = __int128;

/// Of the named tracks or layers, leaves only the character's own to be drawn, and gives it; null without one.
template <class Record>
const Record* keepOnly(Utf8View character, const std::vector<Record>& records, const auto& overrideOf) {
    const Record* own = nullptr;
    for (int number = 0; const Record& record : records) {
        // The first match wins, and a later record of the same name is hidden like the others. Of
        // "4", "5", "5" and an unnamed record, the character "5" leaves the first "5" and the
        // unnamed one visible. The number counts skipped records too, since it is the index of the
        // override.
        if (!own && z4stricmp(record.name, character) == 0)
            own = &record;
        else if (!record.name.empty())
            overrideOf(number)->SetHidden(true);
        ++number;
    }
    return own;
}

std::optional<Size> showTrackOf(Utf8View character, CCZ4Sprite& letter) {
    const XTrackData* track = keepOnly(character, letter.getMultiScene(letter.getDrawingNo())->tracks,
                                       [&](int trackNo) { return letter.aniGetOverrideTrackInfo(trackNo); });
    if (!track)
        return {};
    // A track without a scene has a size of zero, which is not the same as no size: the letter is
    // kept and takes up only the gap.
    if (!track->scene)
        return Size();
    // A bound layer in the scene decides the letter's width and height. Only without one is the
    // scene's own bounding rectangle used.
    if (const XLayerData* bound = letter.getLayer(track->scene->sceneNo, kZ4BoundName))
        return bound->GetBoundingRect(0).ToRect().size;
    return letter.getBoundingRect(CCZ4Sprite::DrawingType::Scene, track->scene->sceneNo, 0, false).size;
}

std::optional<Size> showLayerOf(Utf8View character, CCZ4Sprite& letter) {
    const XLayerData* layer = keepOnly(character, letter.getScene(letter.getDrawingNo())->layers,
                                       [&](int layerNo) { return letter.aniGetOverrideLayerInfo(layerNo); });
    return layer ? std::optional(layer->GetBoundingRect(0).ToRect().size) : std::nullopt;
}

float shrinkToFit(float length, float room) {
    // Shrinks but never enlarges: a length of 200 in a room of 50 gives 0.25, in a room of 300 it
    // gives 1.
    return room < length ? room / length : 1;
}

} // namespace

cImgNumber* cImgNumber::ImgNumberWithFile(const char* file, const char* sceneName) {
    return makeInitialized<cImgNumber>(&cImgNumber::initWithFile, file, sceneName);
}

bool cImgNumber::initWithFile(const char* file, const char* sceneName) {
    // Serves only to learn whether the file loads and which kind the name belongs to. A
    // multi-scene goes before a scene of the same name.
    const CCZ4SpriteACT* probe = CCZ4SpriteACT::spriteWithFile(file);
    setOpacity(255);
    if (!probe)
        return false;
    m_isMultiScene = probe->getMultiScene(sceneName) != nullptr;
    if (!m_isMultiScene && !probe->getScene(sceneName))
        return false;
    m_file = file;
    m_sceneName = sceneName;
    return true;
}

void cImgNumber::SetAlign(TextAlignment horizontal, VertAlignment vertical) {
    m_horizontal = horizontal;
    m_vertical = vertical;
}

void cImgNumber::setPosition(const Vec2& position) {
    m_origin = position;
    CCZ4Node::setPosition(position);
}

// The text

void cImgNumber::SetText(const Z4String& text, bool play) {
    // A layout size of zero is passed as no box, which leaves the row at the origin, neither
    // fitted nor aligned.
    SetNumber(text, m_gap, m_fit, m_layoutSize == Size() ? nullptr : &m_layoutSize, play);
}

bool cImgNumber::SetNumber(const Z4String& text, float gap, bool fit, const Size* box, bool play) {
    m_text = text;
    m_gap = gap;
    m_fit = fit;
    m_measuredSize = {};
    m_letterCount = m_lettersStarted = 0;
    // Undoes the scale and the shift that placeInBox left for the previous text.
    setScale(1);
    setPosition(m_origin);
    removeAllChildren();

    for (std::string_view rest = m_text; !rest.empty();) {
        // Takes one whole UTF-8 character. The minimum of one byte keeps the loop moving if the
        // index function gives no progress.
        const std::string_view character = rest.substr(0, std::max(z4UTF8CharNextIndex(rest, 0), 1));
        rest.remove_prefix(character.size());
        if (const std::optional<Size> size = addLetter(character, m_measuredSize.width, play)) {
            // The width so far is also the x of the next letter. Widths of 10, 20 and 30 with a
            // gap of 2 put the letters at 0, 12 and 34 and make 64 in all.
            m_measuredSize.width += size->width + (rest.empty() ? 0 : gap);
            m_measuredSize.height = std::max(m_measuredSize.height, size->height);
        }
    }
    if (box) {
        m_layoutSize = *box;
        placeInBox();
    }
    // The letters are new with every text, so the node's opacity has to be passed on to them
    // again.
    ccz4RecursiveSetOpacity(this, getOpacity(), false, true);
    return true;
}

std::optional<Size> cImgNumber::addLetter(Utf8View character, float x, bool play) {
    const auto create =
        m_isMultiScene ? CCZ4SpriteACT::spriteMultiSceneWithFile : CCZ4SpriteACT::spriteSceneWithFile;
    CCZ4SpriteACT* letter = create(m_file.c_str(), m_sceneName.c_str());
    if (!letter)
        return {};
    const std::optional<Size> size =
        m_isMultiScene ? showTrackOf(character, *letter) : showLayerOf(character, *letter);
    // The letter is dropped before it takes a tag, so tags stay without holes, which UpdateAni1
    // relies on.
    if (!size)
        return {};
    if (play)
        letter->playAnimation();
    letter->setPosition(x, 0);
    addChild(letter, 0, m_letterCount++);
    return size;
}

void cImgNumber::placeInBox() {
    if (m_fit) {
        // One scale for both directions keeps the proportions. A text of 400 by 50 in a box of 200
        // by 40 takes the smaller of 0.5 and 0.8 and measures 200 by 25.
        const float scale = std::min(shrinkToFit(m_measuredSize.width, m_layoutSize.width),
                                     shrinkToFit(m_measuredSize.height, m_layoutSize.height));
        setScale(scale);
        m_measuredSize = {m_measuredSize.width * scale, m_measuredSize.height * scale};
    }
    const float toTheLeft = m_horizontal == TextAlignment::Right    ? 1
                            : m_horizontal == TextAlignment::Center ? 0.5f
                                                                    : 0;
    const float below = m_vertical == VertAlignment::Top ? 1 : m_vertical == VertAlignment::Center ? 0.5f : 0;
    // Calls the base class because the override would store the aligned point as the new origin,
    // and the next text would be shifted from there. A centred text 120 wide in a box of 200 moves
    // right by 40.
    CCZ4Node::setPosition(m_origin + Vec2{(m_layoutSize.width - m_measuredSize.width) * toTheLeft,
                                          (m_layoutSize.height - m_measuredSize.height) * below});
}

// Animations

void cImgNumber::SetAnimateNumber(std::int64_t from, std::int64_t to, float interval, int steps, bool koreanUnits) {
    m_koreanUnits = koreanUnits;
    m_target = to;
    // The difference is taken in 128 bits, as two 64-bit amounts can lie further apart than 64
    // bits hold. The division drops the fraction: 0 to 100 in 30 steps counts by 3, so the 34th
    // tick would reach 102 and is cut to 100.
    m_step = static_cast<std::int64_t>((Wide{to} - from) / (steps != 0 ? steps : 1));
    m_current = m_step != 0 ? from : to;
    showCount();
    if (m_step != 0)
        schedule(&cImgNumber::UpdateAni, interval);
    else
        unschedule(&cImgNumber::UpdateAni);
}

void cImgNumber::UpdateAni(float /*dt*/) {
    const Wide next = Wide{m_current} + m_step;
    // Landing exactly on the target does not count as passed. The timer then runs one more tick,
    // which shows the target again and stops.
    const bool passed = m_step < 0 ? next < m_target : next > m_target;
    m_current = passed ? m_target : static_cast<std::int64_t>(next);
    if (passed)
        unschedule(&cImgNumber::UpdateAni);
    showCount();
}

void cImgNumber::showCount() {
    SetText(m_koreanUnits ? cUtil::NumToKorAccountMoney(m_current, kKoreanGroupDigits, true)
                          : cUtil::NumToMoney(m_current),
            true);
}

void cImgNumber::SetAnimateNumber1(const Z4String& text, float interval) {
    SetText(text, false);
    schedule(&cImgNumber::UpdateAni1, interval);
}

void cImgNumber::UpdateAni1(float /*dt*/) {
    if (m_lettersStarted >= m_letterCount) {
        unschedule(&cImgNumber::UpdateAni1);
        return;
    }
    // Counting first turns the number into a tag from the end: with three letters the ticks start
    // tags 2, 1 and 0, and the fourth tick ends the schedule.
    ++m_lettersStarted;
    if (auto* letter = dynamic_cast<CCZ4Sprite*>(getChildByTag(m_letterCount - m_lettersStarted)))
        letter->playAnimation();
}
