/*
 * Gives the text-sized popup the same back-key handling as CCZ4PopupEx, creation by multi-scene
 * name or number, and a timed removal. The timer keeps the address of the caller's pointer until
 * it fires, then clears that pointer and removes the popup.
 */
#include "ui/popup/CCZ4ResizablePopupEx.h"

#include "mirel2d/base/KeepAlive.h"
#include "ui/popup/BackKeyRule.h"
#include "z4render/sprite/CCZ4Sprite.h"

using namespace mirel2d;

CCZ4ResizablePopupEx* CCZ4ResizablePopupEx::simplePopup(const char* file, const char* multiScene, bool dimmed,
                                                        ePopupOpenActionType openType) {
    return makeInitialized<CCZ4ResizablePopupEx>([&](CCZ4ResizablePopupEx& popup) {
        return popup.initWithMultiSceneOfFile(file, multiScene, dimmed, openType);
    });
}

CCZ4ResizablePopupEx* CCZ4ResizablePopupEx::simplePopup(const char* file, int multiSceneNo, bool dimmed,
                                                        ePopupOpenActionType openType) {
    // The sprite serves only to turn the number into a name. A file that gives no sprite, or a
    // number without a name, ends in null.
    const CCZ4Sprite* art = CCZ4Sprite::spriteWithFile(file);
    const char* name = art ? art->getMultiSceneName(multiSceneNo) : nullptr;
    return name ? simplePopup(file, name, dimmed, openType) : nullptr;
}

Node* CCZ4ResizablePopupEx::createDefaultControl(ControlProperty* property) {
    // Scroll controls go to CCZ4ResizablePopup directly, past the extended layer; a null property
    // takes the other way.
    if (property && property->type == CCZ4UIControl::eType::Scroll)
        return CCZ4ResizablePopup::createDefaultControl(property);
    return CCZ4ExtendedLayer::createDefaultControl(property);
}

void CCZ4ResizablePopupEx::onKeyReleased(KeyCode key, Event* event) {
    if (!ccz4HearsAsBackKey(*this, key))
        return;
    const auto alive = keepAlive(this);
    if (const std::function<void()> target = m_onBackKey)
        target();
    // The target has run by now, but a popup that does not close on the key leaves the event to
    // other listeners.
    if (!getIsKeypad_closePopupEnabled())
        return;
    if (event)
        event->stopPropagation();
    closePopup();
}

void CCZ4ResizablePopupEx::timeToSayGoodbye(float seconds, Node** slot) {
    m_goodbyeEnabled = true;
    m_goodbyeSlot = slot;
    schedule(&CCZ4ResizablePopupEx::callbackSayGoodbye, seconds);
}

void CCZ4ResizablePopupEx::callbackSayGoodbye(float) {
    // The slot is cleared before the removal, which may destroy this popup and the member with it.
    if (m_goodbyeSlot)
        *m_goodbyeSlot = nullptr;
    removeFromParent();
}
