#pragma once

#include "ui/script/CLuaCommandEx.h"
#include "z4render/popup/CCZ4Popup.h"

#include <concepts>

/// A UI layer or popup of the framework whose buttons the UI script may take over.
template <std::derived_from<CCZ4UILayer> Base>
class CLuaScriptedLayer : public Base, public CLuaCommandEx {
public:
    CLuaScriptedLayer() { Base::enableCommandHandler(true); }

    using CLuaCommandEx::setLuaCommandTarget;
    void setLuaCommandTarget(Utf8View functionName) override { setLuaCommandTarget(functionName, this); }
    void OnLuaCommandTarget() override { this->setCommandTarget(this, &CLuaCommandEx::OnCommand); }

    void onCommandHandler(mirel2d::Ref*, const char*, XTrackData* handlerTrack, bool& handled) override {
        handled = offerHandlerToScript(handlerTrack, !std::derived_from<Base, CCZ4Popup>);
    }
    void onCommandScript(mirel2d::Ref*, const char*, XTrackData* buttonTrack, bool& handled) override {
        handled = offerTrackDataToScript(buttonTrack);
    }
};
