#pragma once

#include "ui/layer/Interface_customBackground.h"
#include "ui/script/CLuaScriptedLayer.h"

class CCScrollText;
class CCZ4FontEx;
class CCZ4MenuItemSpriteEx;
class CCZ4ScrollLayerEx;
class CCZ4TextFieldEx;
class cImgNumber;

/// What the game's layers and popups have in common: the controls of their UI become the game's widgets.
///
///     <text>    CCZ4FontEx, or CCScrollText      <btn>      CCZ4MenuItemSpriteEx
///     <scroll>  CCZ4ScrollLayerEx                <input>    CCZ4TextFieldEx
///     <imgNum>  cImgNumber, from "file,scene,text,gap,l|c|r,t|c|b,scale"
///     <layout>  no node: the layer's anchor and rectangle
///     <custom>  no node: see Interface_customBackground
///
/// All other controls are the framework's. The bases that it exists for are listed at the end of its source file.
template <std::derived_from<CCZ4UILayer> Base>
class CCZ4ExtendedLayer : public CLuaScriptedLayer<Base>, public Interface_customBackground {
public:
    void onEnter() override;
    mirel2d::Node* createDefaultControl(CCZ4ControlProperty* property) override;
    /// From the track's scene or its link; null when it has neither.
    mirel2d::Node* createCCZ4MenuItemSpriteEx(CCZ4ControlProperty* property, const XTrackData* track);

    // Null for a missing control, and for one of another class.

    CCZ4FontEx* getControlAsCCZ4FontEx(Utf8View name) const;
    cImgNumber* getControlAsImgNumber(Utf8View name) const;
    CCScrollText* getControlAsScrollText(Utf8View name) const;
    CCZ4TextFieldEx* getControlAsCCZ4TextFieldEx(Utf8View name) const;
    CCZ4ScrollLayerEx* getControlAsCCZ4ScrollLayerEx(Utf8View name) const;
    CCZ4MenuItemSpriteEx* getControlAsCCZ4MenuItemSpriteEx(Utf8View name) const;
};

extern template class CCZ4ExtendedLayer<CCZ4UILayer>;
extern template class CCZ4ExtendedLayer<CCZ4Popup>;
