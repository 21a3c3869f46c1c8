/*
 * Turns the controls of a UI file into the game's own widgets while the layer is built, and fits
 * them to the screen when it enters a scene. createDefaultControl picks the widget, first by the
 * control's type and then by the tag in its name, and leaves the rest to the base. Custom controls
 * yield no node but leave notes in the layer, which onEnter applies. The typed getters look up the
 * finished widgets by name.
 */
#include "ui/layer/CCZ4ExtendedLayer.h"

#include "text/CCScrollText.h"
#include "text/CCZ4TextFieldEx.h"
#include "text/SCRIPTPARSINGUTIL.h"
#include "ui/widgets/CCZ4MenuItemSpriteEx.h"
#include "ui/widgets/CCZ4ScrollLayerEx.h"
#include "ui/widgets/cImgNumber.h"
#include "z4/anim/FileLinkUtil.h"
#include "z4/anim/XTrackData.h"
#include "z4/text/Z4StringUtil.h"
#include "z4render/layer/CCZ4AnimationUILayer.h"
#include "z4render/popup/CCZ4ResizablePopup.h"

#include <cstdlib>

using namespace mirel2d;

namespace {

/// The places in an image number's text.
enum NumberToken { kFile, kScene, kText, kGap, kHorizontal, kVertical, kScale, kTokenCount };

bool is(const std::string& token, const char* word) {
    return z4stricmp(token, word) == 0;
}

// Anything but "c" or "r", an empty token included, means left; the vertical twin below falls back
// to the centre in the same way.
ImgNumberDefine::TextAlignment horizontalOf(const std::string& token) {
    using enum ImgNumberDefine::TextAlignment;
    return is(token, "c") ? Center : is(token, "r") ? Right : Left;
}

ImgNumberDefine::VertAlignment verticalOf(const std::string& token) {
    using enum ImgNumberDefine::VertAlignment;
    return is(token, "t") ? Top : is(token, "b") ? Bottom : Center;
}

cImgNumber* createImageNumber(const std::string& script, const Rect& rect) {
    std::deque<std::string> tokens = SCRIPTPARSINGUTIL::scriptParser(script);
    if (tokens.empty())
        return nullptr;
    // Pads missing places with empty strings, so that each index below is valid. "num,a,12" ends
    // up with four empty places, which mean a gap of 0, left, centre and a scale of 1.
    tokens.resize(kTokenCount);
    const std::string file = "spr/" + tokens[kFile] + ".z4spr";
    cImgNumber* number = cImgNumber::ImgNumberWithFile(file.c_str(), tokens[kScene].c_str());
    if (!number)
        return nullptr;
    number->setPosition(rect.origin);
    number->SetAlign(horizontalOf(tokens[kHorizontal]), verticalOf(tokens[kVertical]));
    const auto gap = static_cast<float>(std::strtol(tokens[kGap].c_str(), nullptr, 10));
    number->SetNumber(tokens[kText].c_str(), gap, true, &rect.size, true);
    // Empty is tested first because strtof reads an empty string as 0, and a scale of 0 would
    // leave nothing to see.
    number->setScale(tokens[kScale].empty() ? 1 : std::strtof(tokens[kScale].c_str(), nullptr));
    return number;
}

} // namespace

template <std::derived_from<CCZ4UILayer> Base>
void CCZ4ExtendedLayer<Base>::onEnter() {
    Base::onEnter();
    // The scroll notes go first, so a control that is named in both lists has its layout applied
    // last.
    I_RealignScrollExtInfo(this);
    I_RealignVirtualPositionInfo(this);
}

template <std::derived_from<CCZ4UILayer> Base>
Node* CCZ4ExtendedLayer<Base>::createDefaultControl(CCZ4ControlProperty* property) {
    const XTrackData* track = property && this->m_uiSprite ? property->track() : nullptr;
    if (!track)
        return nullptr;
    switch (property->type) {
    case CCZ4UIControl::eType::Text:
        return CCScrollText::Create(property);
    case CCZ4UIControl::eType::Scroll:
        return CCZ4ScrollLayerEx::createFromMetaInfo(property);
    case CCZ4UIControl::eType::Button:
        return createCCZ4MenuItemSpriteEx(property, track);
    default:
        break;
    }

    // The framework has no types for these.
    const std::string tag = Base::typeTokenFromString(property->name);
    if (is(tag, "<imgNum>") || is(tag, "<_imgNum>"))
        return createImageNumber(track->freeText, property->rect);
    if (is(tag, "<input>") || is(tag, "<_input>"))
        return CCZ4TextFieldEx::create(track->freeText, property->rect.size, property->center);
    // Null here means that the control was used up, not that it failed. The custom parser is asked
    // only when the layout parser turns the tag down, and only a control that both refuse reaches
    // the framework.
    if (cLayout::parserLayout(tag, track, m_verticalAnchor, this->m_uiRect) ||
        I_customBackgroundParsing(property, tag, Base::nameTokenFromString(property->name)))
        return nullptr;
    return Base::createDefaultControl(property);
}

template <std::derived_from<CCZ4UILayer> Base>
Node* CCZ4ExtendedLayer<Base>::createCCZ4MenuItemSpriteEx(CCZ4ControlProperty* property, const XTrackData* track) {
    if (!track || !this->m_uiSprite)
        return nullptr;
    const char* file = this->getFileName().c_str();
    // A link wins over the track's own scene, which is looked at only when there is no link.
    if (FileLinkUtil::CUrlParser link; CCZ4UIControl::getFileLinkInfo(track, file, link)) {
        // Both factories have the same signature, so the choice is a plain function pointer and
        // the call is written once.
        const auto create = link.isMultiScene ? CCZ4MenuItemSpriteEx::itemWithMultiSceneOfFile
                                              : CCZ4MenuItemSpriteEx::itemWithSceneOfFile;
        return this->placeLinkedButton(create(link.path.c_str(), link.name.c_str(), nullptr, nullptr, nullptr, {}),
                                       property);
    }
    if (!track->scene)
        return nullptr;
    // Without a link the art comes from the layer's own file: the track holds a scene number, and
    // the factory wants the name.
    const std::string scene(Utf8View(this->m_uiSprite->getSceneName(track->scene->sceneNo)));
    return this->placeSceneButton(
        CCZ4MenuItemSpriteEx::itemWithSceneOfFile(file, scene.c_str(), nullptr, nullptr, nullptr, {}), property);
}

template <std::derived_from<CCZ4UILayer> Base>
CCZ4FontEx* CCZ4ExtendedLayer<Base>::getControlAsCCZ4FontEx(Utf8View name) const {
    // dynamic_cast hands a null on as null, so a missing name needs no test of its own. The five
    // getters below work alike.
    return dynamic_cast<CCZ4FontEx*>(this->getControl(name));
}

template <std::derived_from<CCZ4UILayer> Base>
cImgNumber* CCZ4ExtendedLayer<Base>::getControlAsImgNumber(Utf8View name) const {
    return dynamic_cast<cImgNumber*>(this->getControl(name));
}

template <std::derived_from<CCZ4UILayer> Base>
CCScrollText* CCZ4ExtendedLayer<Base>::getControlAsScrollText(Utf8View name) const {
    return dynamic_cast<CCScrollText*>(this->getControl(name));
}

template <std::derived_from<CCZ4UILayer> Base>
CCZ4TextFieldEx* CCZ4ExtendedLayer<Base>::getControlAsCCZ4TextFieldEx(Utf8View name) const {
    return dynamic_cast<CCZ4TextFieldEx*>(this->getControl(name));
}

template <std::derived_from<CCZ4UILayer> Base>
CCZ4ScrollLayerEx* CCZ4ExtendedLayer<Base>::getControlAsCCZ4ScrollLayerEx(Utf8View name) const {
    return dynamic_cast<CCZ4ScrollLayerEx*>(this->getControl(name));
}

template <std::derived_from<CCZ4UILayer> Base>
CCZ4MenuItemSpriteEx* CCZ4ExtendedLayer<Base>::getControlAsCCZ4MenuItemSpriteEx(Utf8View name) const {
    return dynamic_cast<CCZ4MenuItemSpriteEx*>(this->getControl(name));
}

// The member functions are defined in this source file, so other files can link only against the
// bases instantiated here. A further base needs its own line, and must derive from CCZ4UILayer.
template class CCZ4ExtendedLayer<CCZ4UILayer>;
template class CCZ4ExtendedLayer<CCZ4Popup>;
template class CCZ4ExtendedLayer<CCZ4ResizablePopup>;
template class CCZ4ExtendedLayer<CCZ4AnimationUILayer>;
